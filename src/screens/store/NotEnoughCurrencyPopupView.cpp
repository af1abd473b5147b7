#include "screens/store/NotEnoughCurrencyPopupView.h"

#include "data/LocalizationService.h"
#include "engine/base/Text.h"
#include "screens/store/IAPView.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

NotEnoughCurrencyInfo::NotEnoughCurrencyInfo(::CurrencyType t, int cost) : CurrencyType(t) {
    using enum ::CurrencyType;
    if (t != CURRENCY_TICKET && t != CURRENCY_GEM && t != CURRENCY_COIN) return;
    auto& texts = Kovrel::KVS::Ask::Texts()->GlobalNamingText;
    CurrencyAmount = cost - Kovrel::KVS::Ask::Player()->GetBalance(t);
    CurrencySpriteName = CurrencyTool::GetCurrencyIconDetail(t);
    bool one = CurrencyAmount < 2;
    CurrencyName = t == CURRENCY_TICKET ? (one ? texts.Ticket() : texts.Tickets())
                   : t == CURRENCY_COIN ? texts.Coins()
                   : one                ? texts.Gem()
                                        : texts.Gems();
}

void NotEnoughCurrencyPopupViewModel::Init(std::vector<NotEnoughCurrencyInfo> currencyList) {
    CurrencyList = std::move(currencyList);
    GoToIAP = false;
    auto store = std::make_shared<BasicIconElementViewModel>();
    store->ItemName = GlobalNamingText().PremiumStore();
    store->OnBtnClicked = WhileAlive(this, [this](BasicIconElementViewModel&) {
        GoToIAP = true;
        OnCloseBtnClicked();
        GotoIAPCenter();
    });
    EntityList.push_back(store);
}
void NotEnoughCurrencyPopupViewModel::GotoIAPCenter() {
    if (auto store = UIViewController::Instance()->GetView<IAPView>()) return store->ShowGems();
    Open<IAPView>();
}
void NotEnoughCurrencyPopupViewModel::OnCloseBtnClicked() {
    UIViewController::Instance()->CloseView(*this);
}

std::string NotEnoughCurrencyPopupViewModel::Message() const {
    auto& texts = GlobalNamingText();
    std::string all;
    for (auto& missing : CurrencyList) {
        std::string part = JoinWords(
            {Format("<color=#21A092>{0}</color>", missing.CurrencyAmount), texts.more(), missing.CurrencyName});
        all = all.empty() ? part : JoinWords({all, texts.And(), part});
    }
    return JoinWords({texts.YouNeed(), all}) + " ";
}

void NotEnoughCurrencyPopupView::Describe(TypeBuilder<NotEnoughCurrencyPopupView>& type) {
    type.Base<UIView<NotEnoughCurrencyPopupViewModel>>().Marker<IPopupView>();
    FIELDS(Title, Message, CloseBtn, CurrencyIcon, DoubleCurrencyIcon, ContestResultListView);
}

void NotEnoughCurrencyPopupView::FinishInit() {
    UIView::FinishInit();
    auto popup = ViewModel();
    auto& missing = popup->CurrencyList;
    Title->SetText(GlobalNamingText().NotEnoughTitle());
    OnTap(MEMBER(*this, CloseBtn), &Model::OnCloseBtnClicked);
    entries_.InitListView(*ContestResultListView, "ElementView", popup->EntityList);
    CurrencyIcon->Owner().SetActive(missing.size() == 1);
    DoubleCurrencyIcon->Owner().SetActive(missing.size() > 1);
    if (missing.empty()) return;
    Message->SetText(popup->Message());
    CoreExtensions::ImageExtensions::SetSprite(*CurrencyIcon, *AtlasManager::Instance->MainUIAtlas,
                                               missing.front().CurrencySpriteName);
}
