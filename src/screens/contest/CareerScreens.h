// Makes the contest hub, the careers and the panels with their requirements known by name, for their templates.
#pragma once

void RegisterCareerScreens();
