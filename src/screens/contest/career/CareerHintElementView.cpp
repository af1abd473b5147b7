#include "screens/contest/career/CareerHintElementView.h"

#include "data/LocalizationService.h"
#include "game/GameManager.h"
#include "screens/steps/RewardVideo.h"
#include "services/UserDataService.h"
#include "ui/binding/ImageBindAction.h"
#include "ui/effect/UIEffectManager.h"

using namespace engine;

std::vector<std::shared_ptr<CareerHintElementViewModel>> CareerHintElementViewModel::RowsOf(const DB::Career& career) {
    auto list = career.CareerHintList();
    std::stable_sort(list.begin(), list.end(), [](auto& a, auto& b) { return a->Order < b->Order; });
    std::vector<std::shared_ptr<CareerHintElementViewModel>> rows;
    for (auto& hint : list) rows.push_back(std::make_shared<CareerHintElementViewModel>(hint));
    return rows;
}

void CareerHintElementViewModel::Init(std::shared_ptr<DB::CareerHint> careerHint) {
    CareerHint = std::move(careerHint);
    if (!CareerHint->IsUnlocked()) SetAdLoaded(RewardVideo::Prepare());
}

void CareerHintElementViewModel::OnBuyBtnClicked() {
    if (HighlightHint) SetHighlightHint(false);
    GameManager::Instance->SpendCurrency(
        CareerHint->CurrencyTypeEnum(), CareerHint->Cost,
        [this](bool paid) {
            if (paid) OnAdWatched();
        },
        TransactionPlace::CareerHint);
}

void CareerHintElementViewModel::OnWatcdAdBtnClicked() {
    // She has earned it, whatever has become of the panel.
    auto self = std::static_pointer_cast<CareerHintElementViewModel>(shared_from_this());
    if (!AdWatched()) RewardVideo::Show([self] { self->OnAdWatched(); });
}

void CareerHintElementViewModel::OnAdWatched() {
    UserDataService()->UpdateUnlockedCareerHintId(CareerHint->CareerId, CareerHint->CareerHintId);
    OnPropertyChanged(MEMBER(*this, AdWatched));
}

void CareerHintElementView::Describe(TypeBuilder<CareerHintElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(HintTitle, UnlockText, HintText, WatchText, CostText, UnlockObject, ButtonContainer, BuyBtn, WatchBtn,
           CostImage);
}

void CareerHintElementView::SetItemData(std::shared_ptr<CareerHintElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    if (itemData) ApplyBindings();
}

void CareerHintElementView::ApplyBindings() {
    auto hint = ViewModel();
    HintTitle->SetText(GlobalNamingText().Hint());
    UnlockText->SetText(GlobalNamingText().Hint());
    OnTap(MEMBER(*this, BuyBtn), &Model::OnBuyBtnClicked);
    OnTap(MEMBER(*this, WatchBtn), &Model::OnWatcdAdBtnClicked);
    Follow(MEMBER(*hint, AdWatched), &CareerHintElementView::Refresh, true);
    Follow(
        MEMBER(*hint, HighlightHint),
        [this](bool on) {
            auto effects = UIEffectManager::Instance;
            if (on) return effects->Highlight(&RectOf(*BuyBtn), false);
            if (effects->IsHightlightTarget(*BuyBtn)) effects->DisableHighlight(&RectOf(*BuyBtn));
        },
        true);
}

void CareerHintElementView::Refresh() {
    auto hint = ViewModel();
    bool unlocked = hint->AdWatched();
    WatchBtn->Owner().SetActive(hint->AdLoaded);
    ImageBindAction().OnValueChanged(*CostImage, hint->CareerHint->CurrencyIcon());
    CostText->SetText(std::to_string(hint->CareerHint->Cost));
    WatchText->SetText(GlobalNamingText().Free());
    UnlockObject->SetActive(!unlocked);
    ButtonContainer->SetActive(!unlocked);
    HintText->Owner().SetActive(unlocked);
    if (unlocked) HintText->SetText(hint->CareerHint->HintMessage());
}
