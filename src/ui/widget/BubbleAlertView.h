// A short message that slides in over everything and goes by itself.
#pragma once

#include "engine/ui/Text.h"
#include "ui/view/UIView.h"

class BubbleAlertViewModel : public BaseViewModel {
public:
    void Init(std::string msg) { Msg = std::move(msg); }

    std::string Msg;
};

class BubbleAlertView : public UIView<BubbleAlertViewModel> {
    DESCRIBED(BubbleAlertView)
public:
    engine::Ref<engine::Text> Msg;

    void FinishInit() override;
    void OnTweenFinished();  // its template calls it when the message has gone
};
