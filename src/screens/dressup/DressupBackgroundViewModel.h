// Which picture stands behind the avatar.
#pragma once

#include "ui/view/BaseViewModel.h"

class DressupBackgroundViewModel : public BaseViewModel {
public:
    std::string ImagePath;  // empty: the studio

    void Init(const std::string& fashionPath) { ImagePath = fashionPath; }
};
