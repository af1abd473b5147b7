#include "screens/shell/DailyBonusView.h"

#include "engine/base/Text.h"
#include "engine/run/Tween.h"

using namespace engine;

void DailyBonusViewModel::OnCollectBtnClicked() {
    if (!IsFulfilled()) return;
    MarkCollected();
    GiveReward();
    OnPropertyChanged(MEMBER(*this, UpdateUI));
}

void DailyBonusView::Describe(TypeBuilder<DailyBonusView>& type) {
    type.Base<UIView<DailyBonusViewModel>>();
    FIELDS(Btn, Title, Description, Background, GemImage, LayoutElement);
}

void DailyBonusView::FinishInit() {
    UIView::FinishInit();
    auto gift = ViewModel();
    OnTap(MEMBER(*this, Btn), &Model::OnCollectBtnClicked);
    Follow(
        MEMBER(*gift, UpdateUI), [this] { UpdateUI(nullptr); }, true);
}

void DailyBonusView::UpdateUI(std::function<void()> OnComplete) {
    auto gift = ViewModel();
    auto& texts = GlobalNamingText();
    bool available = gift->IsFulfilled();
    Title->SetText(texts.DailyReward());
    Description->SetText(available ? texts.TapToCollect() : Format(texts.DailyRewardTime(), gift->NextDate()));
    Background->Owner().SetActive(available);
    Tween::To([this] { return LayoutElement->PreferredHeight(); },
              [this](float height) { LayoutElement->SetPreferredHeight(height); }, 140.f, 0.3f)
        .Delay(0.5f)
        .Target(this)
        .OnComplete(std::move(OnComplete));
}
