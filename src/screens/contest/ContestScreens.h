// Makes the screens of this folder known by name, for their templates.
#pragma once

void RegisterContestScreens();
