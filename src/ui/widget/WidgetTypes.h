// Makes the widgets that screens share known to scene files and view templates.
#pragma once

void RegisterWidgetTypes();
