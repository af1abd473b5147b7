// The categories that a new player is led to in the first game, one after the other. The view-model of the dress-up
// screen is one of these; the icon of a category frames itself when its flag is raised.
#pragma once

#include "ui/view/BaseViewModel.h"

class CategoryHighlightViewModel : public BaseViewModel {
public:
    PROPERTY(HighlightDressCategory, bool)
    PROPERTY(HighlightShoeCategory, bool)
    PROPERTY(HighlightHairCategory, bool)
    PROPERTY(HighlightPoseCategory, bool)
};
