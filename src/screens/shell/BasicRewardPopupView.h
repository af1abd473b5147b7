// "+250 coins": shows the player one currency that was just credited, counts it up and closes by itself. Several
// currencies show one popup after the other.
//
//   GiveCurrency(CurrencyType::CURRENCY_GEM, 5, TransactionPlace::Vote);      credits them, too
#pragma once

#include "data/CurrencyType.h"
#include "engine/run/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"

class BasicRewardPopupViewModel : public BaseViewModel {
public:
    ::CurrencyType CurrencyType = ::CurrencyType::CURRENCY_NONE;
    int Amount = 0;
    engine::Tween Tween;             // the amount on its way up
    std::string CurrencySpriteName;  // of the main atlas

    void Init(::CurrencyType type, int amount);
    void OnCloseBtnClicked();

private:
    bool waitForClose_ = false;
};

class BasicRewardPopupView : public UIView<BasicRewardPopupViewModel>, public IPopupView {
    DESCRIBED(BasicRewardPopupView)
public:
    engine::Ref<engine::Image> CurrencyIcon;
    engine::Ref<engine::Text> Title, Message;
    engine::Ref<engine::Button> CloseBtn;

    void Init() override;
    void FinishInit() override;

private:
    void FillPurse();
};
