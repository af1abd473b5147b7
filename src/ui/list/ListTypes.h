// Makes the components of lists known to scene files and view templates.
#pragma once

void RegisterListTypes();
