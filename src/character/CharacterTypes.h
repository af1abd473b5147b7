// Makes the avatar's components known to scene files.
#pragma once

void RegisterCharacterTypes();
