// Makes the classes of the view framework known by name, for scene files and view templates.
#pragma once

void RegisterViewTypes();
