#include "screens/shell/LevelUpView.h"

#include "core/SoundManager.h"
#include "data/Currency.h"
#include "data/MainUIAtlas.h"
#include "engine/base/Text.h"
#include "screens/shell/LevelUpProductView.h"
#include "screens/steps/OtherScreens.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using enum CurrencyType;

// What a level pays of a currency: its base, by a factor that the makers may raise for a while.
static int LevelReward(CurrencyType type, int base) {
    using Tag = FirebaseRemoteConfigService::Tag;
    Tag tag = type == CURRENCY_COIN  ? Tag::LEVELUP_COINS_MULTIPLE
              : type == CURRENCY_GEM ? Tag::LEVELUP_GEMS_MULTIPLE
                                     : Tag::LEVELUP_TICKETS_MULTIPLE;
    auto text = ServiceManager::Instance()->FirebaseRemoteConfigService->GetConfigValueByTag(tag);
    float factor = ReadFloat(text).value_or(0);
    return int(RoundHalfToEven(double(factor == 0 ? 1 : factor) * base));
}

void LevelUpViewModel::Init(std::shared_ptr<Level> newLevel) {
    SoundManager::Instance()->Play(SoundTag::LevelUp, true);
    NewLevel = std::move(newLevel);
    // Of this level, also when the player has reached the next one while the popup waited.
    if (!LevelUpProductElementViewModel::CardsOf(NewLevel->Products()).empty()) {
        Open<LevelUpProductView>([level = NewLevel](LevelUpProductViewModel& popup) { popup.Init(level); });
    }
    AddRow(MainUIAtlas::Profile, "Level", NewLevel->LevelId - 1, NewLevel->LevelId, Color::Bytes(183, 183, 183));
    std::erase(UserDataService()->UserData->UnpaidLevels, NewLevel->LevelId);  // stored together with the money
    Pay(CURRENCY_COIN, NewLevel->RewardCoin);
    Pay(CURRENCY_GEM, NewLevel->RewardGem);
    Pay(CURRENCY_TICKET, NewLevel->RewardTicket);
    UserDataService()->Save();
    OnPropertyChanged(MEMBER(*this, LevelUpVMList));
    if (UserDataService()->UserData->UserLevel <= 10) {
        UserDataService()->LogFirstStat("LevelFunnel_" + std::to_string(NewLevel->LevelId));
    }
}

void LevelUpViewModel::Pay(CurrencyType type, int base) {
    if (base <= 0) return;
    int amount = LevelReward(type, base), before = UserDataService()->GetBalance(type);
    AddRow(CurrencyTool::GetCurrencyIcon(type), CurrencyTool::GetCurrencyName(type, nullptr), before, before + amount);
    GiveCurrency(type, amount, TransactionPlace::LevelUp);
}

void LevelUpViewModel::AddRow(std::string icon, std::string text, int from, int to, Color color) {
    auto row = std::make_shared<LevelUpElementViewModel>();
    row->IconPath = std::move(icon);
    row->Msg = std::move(text);
    row->From = std::to_string(from);
    row->To = std::to_string(to);
    row->Color32 = color;
    LevelUpVMList.push_back(std::move(row));
}

void LevelUpViewModel::OnBtnClicked() {
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    UIViewController::Instance()->CloseView(*this);
}

void LevelUpView::Describe(TypeBuilder<LevelUpView>& type) {
    type.Base<UIView<LevelUpViewModel>>().Marker<IPopupView>();
    FIELDS(Btn, BtnText, Title, Icon, LevelUpElementListAdapter);
}

void LevelUpView::FinishInit() {
    UIView::FinishInit();
    auto model = ViewModel();
    OnTap(MEMBER(*this, Btn), &Model::OnBtnClicked);
    Title->SetText(model->NewLevel->LevelUpMessage());
    BtnText->SetText(GlobalNamingText().Continue());
    LevelUpElementListAdapter->InitAdapter({this, &LevelUpView::OnUpdateLevelElementList});
    Follow(MEMBER(*model, LevelUpVMList), &LevelUpView::OnUpdateLevelElementList);
    RawImageBindAction().OnValueChanged(*Icon, model->NewLevel->ImagePath());
}

void LevelUpView::OnUpdateLevelElementList() {
    auto model = ViewModel();
    if (!model || model->LevelUpVMList.empty() || !LevelUpElementListAdapter->IsInitialised()) return;
    LevelUpElementListAdapter->SetItems(model->LevelUpVMList);
}
