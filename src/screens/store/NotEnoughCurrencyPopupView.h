// Tells the player how much of which currency is missing, and leads to the shop where it can be had.
//
//   Open<NotEnoughCurrencyPopupView>([](auto& popup) { popup.Init(CurrencyType::CURRENCY_GEM, 12); });
#pragma once

#include "data/CurrencyType.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/list/ListViewHandler.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"
#include "ui/widget/BasicIconElementView.h"

// What is missing of one currency, as the player's balance is now.
struct NotEnoughCurrencyInfo {
    NotEnoughCurrencyInfo(::CurrencyType t, int cost);
    ::CurrencyType CurrencyType;
    std::string CurrencySpriteName, CurrencyName;
    int CurrencyAmount = 0;
};

class NotEnoughCurrencyPopupViewModel : public BaseViewModel {
public:
    std::vector<NotEnoughCurrencyInfo> CurrencyList;
    std::vector<std::shared_ptr<BasicIconElementViewModel>> EntityList;
    bool GoToIAP = false;  // she went to the shop; read it in OnClosed

    void Init(std::vector<NotEnoughCurrencyInfo> currencyList);
    void Init(CurrencyType t, int cost) { Init({NotEnoughCurrencyInfo(t, cost)}); }
    void GotoIAPCenter();
    void OnCloseBtnClicked();
    std::string Message() const;  // "You need 3 more Gems "
};

class NotEnoughCurrencyPopupView : public UIView<NotEnoughCurrencyPopupViewModel>, public IPopupView {
    DESCRIBED(NotEnoughCurrencyPopupView)
public:
    engine::Ref<engine::Text> Title, Message;
    engine::Ref<engine::Button> CloseBtn;
    engine::Ref<engine::Image> CurrencyIcon, DoubleCurrencyIcon;
    engine::Ref<engine::ListView> ContestResultListView;

    void FinishInit() override;

private:
    ListViewHandler<BasicIconElementView, BasicIconElementViewModel> entries_;
};
