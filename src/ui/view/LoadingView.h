// The two signs that the player has to wait: for an answer, and for a network that comes and goes.
#pragma once

#include "ui/view/UIView.h"

class LoadingViewModel : public BaseViewModel {
public:
    void Init() {}
    void OnBtnClicked() {}
};
class LoadingView : public UIView<LoadingViewModel> {
public:
    void Init() override;
};

class NetworkUnstableViewModel : public BaseViewModel {
public:
    void Init() {}
    void OnBtnClicked() {}
};
class NetworkUnstableView : public UIView<NetworkUnstableViewModel> {
public:
    void Init() override;
};
