// Puts the game together: makes its classes known to scenes and views, and tells the application object how its screens
// open. Called once, before the first scene.
#pragma once

void SetUpGame();
