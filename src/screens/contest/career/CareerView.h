// An empty screen with one button, kept for careers.
#pragma once

#include "engine/ui/Button.h"
#include "ui/view/UIView.h"

class CareerViewModel : public BaseViewModel {
public:
    void Init() {}
    void OnBtnClicked() {}
};

class CareerView : public UIView<CareerViewModel> {
    DESCRIBED(CareerView)
public:
    engine::Ref<engine::Button> Btn;
    void FinishInit() override;
};
