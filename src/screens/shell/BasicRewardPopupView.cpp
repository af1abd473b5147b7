#include "screens/shell/BasicRewardPopupView.h"

#include "core/SoundManager.h"
#include "core/util/ImageExtensions.h"
#include "data/Currency.h"
#include "game/GameManager.h"
#include "screens/shell/HUDView.h"
#include "ui/effect/CoinFlight.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

static const char* SoundOf(CurrencyType type) {
    switch (type) {
        case CurrencyType::CURRENCY_COIN:
            return SoundTag::Cash;
        case CurrencyType::CURRENCY_GEM:
            return SoundTag::Gem;
        case CurrencyType::CURRENCY_TICKET:
            return SoundTag::Ticket;
        default:
            return nullptr;
    }
}

void BasicRewardPopupViewModel::Init(::CurrencyType type, int amount) {
    CurrencyType = type;
    waitForClose_ = true;
    if (const char* sound = SoundOf(type)) SoundManager::Instance()->Play(sound, true);
    Amount = amount;
    CurrencySpriteName = CurrencyTool::GetCurrencyIconDetail(type);
    GameManager::Instance->Delay(2.5f, WhileAlive(this, [this] {
                                     if (waitForClose_) UIViewController::Instance()->CloseView(*this);
                                 }));
}

void BasicRewardPopupViewModel::OnCloseBtnClicked() {
    if (!std::exchange(waitForClose_, false)) return;
    Tween.Kill();
    UIViewController::Instance()->CloseView(*this);
}

void BasicRewardPopupView::Describe(TypeBuilder<BasicRewardPopupView>& type) {
    type.Base<UIView<BasicRewardPopupViewModel>>().Marker<IPopupView>();
    FIELDS(CurrencyIcon, Title, Message, CloseBtn);
}

void BasicRewardPopupView::Init() {
    UIView::Init();
    if (auto* shine = CurrencyIcon->GetComponent<ShineEffect>()) shine->Play();
}

void BasicRewardPopupView::FinishInit() {
    UIView::FinishInit();
    auto reward = ViewModel();
    CoreExtensions::ImageExtensions::SetSprite(*CurrencyIcon, *AtlasManager::Instance->MainUIAtlas,
                                               reward->CurrencySpriteName);
    Message->SetText("0");
    if (reward->Amount >= 100) SoundManager::Instance()->Play(SoundTag::IncrementCoin, true);
    auto shown = std::make_shared<int>(0);
    reward->Tween = Tween::To([shown] { return *shown; },
                              [this, shown](int amount) {
                                  *shown = amount;
                                  Message->SetText(std::to_string(amount));
                              },
                              reward->Amount, 1.5f)
                        .Target(this);
    OnTap(MEMBER(*this, CloseBtn), &Model::OnCloseBtnClicked);
    GameManager::Instance->Delay(0.8f, WhileAlive(this, [this] { FillPurse(); }));
}

void BasicRewardPopupView::FillPurse() {
    constexpr int Most = 9;
    auto reward = ViewModel();
    auto hud = UIViewController::Instance()->GetView<HUDView>();
    auto purse = reward && hud ? hud->PlaceOf(reward->CurrencyType) : nullptr;
    if (purse) FlyCoins(RectTransform(), *CurrencyIcon, *purse, std::min(reward->Amount, Most));
}
