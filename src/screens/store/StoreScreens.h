// Makes the screens of this folder known by name, for their templates, and to whoever opens them without knowing them.
#pragma once

void RegisterStoreScreens();
