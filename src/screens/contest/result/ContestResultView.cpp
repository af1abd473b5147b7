/*
 * Plays the result of a contest or career as a timeline of tweens: the score counts up, the
 * verdict and rank fade in, and the prizes follow from the last place to the first. The end of the
 * first place's tween collects the prizes, as a tap on the button does, and both go through
 * Collect. FinishInit sets all this up from a view model that is already filled. A result that
 * needs no animation takes the same path with durations of zero. The tabs switch between the
 * result page and the page of worn products.
 */
#include "screens/contest/result/ContestResultView.h"

#include "core/SoundManager.h"
#include "core/binding/BindingManager.h"
#include "core/util/ToggleExtensions.h"
#include "engine/base/Text.h"
#include "screens/contest/result/ContestPrizes.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

static constexpr const char* TabTweens = "ContestResultMainToggle";
// In seconds: how long the score counts, how far apart the prizes appear and how long the panel
// scrolls.
static constexpr float CountSeconds = 2, RewardSeconds = 0.7f, ScrollSeconds = 0.5f;
static constexpr size_t ProductPlace = 2;  // the third prize is the product, with a picture of its own

void ContestResultView::Describe(TypeBuilder<ContestResultView>& type) {
    type.Base<UIView<ContestResultViewModel>>();
    FIELDS(ProductToggle, ResultToggle, Title, CollectBtn, Image, CollectText, RewardList, Rank, ResultMsg, Score, Star,
           ResultPanelSR, ResultPanelRT, ResultContent, DressupElementListAdapter, ResultPage, ProductPage);
    OPTIONAL_FIELDS(Description, ProgressBar, ListView);
}

void ContestResultView::FinishInit() {
    UIView::FinishInit();
    auto model = ViewModel();
    StayBetweenBars();
    // The handlers are bound before ResultToggle is set below, so that its change can reach
    // OnMainToggleChanged.
    BindTabs();
    Title->SetText(model->Title);
    Verdict verdict = GetVerdict();
    ResultMsg->SetText(verdict.text);
    Rank->SetText(GlobalNamingText().Rank() + " " + model->Rank);
    bool animated = model->CanPlayAnimation();
    // Zero seconds lets a result without animation use the same tweens, with no sound.
    float seconds = animated ? CountSeconds : 0;
    if (animated) SoundManager::Instance()->Play(SoundTag::IncrementScore);
    CountUp(seconds);
    // With a count of 2 seconds the verdict starts to fade in at 1.6, just before the count ends,
    // and the rank with its sound at 2.
    FadeIn(*ResultMsg, seconds, 0.8f * seconds);
    FadeIn(*Rank, seconds, seconds).OnStart([animated, sound = verdict.sound] {
        if (animated) SoundManager::Instance()->Play(sound);
    });
    // One second after the count, so at 3 when animated.
    SetRewards(seconds + 1, animated);
    CoreExtensions::ToggleExtensions::Set(*ResultToggle, true, true);
    CollectText->SetText(GlobalNamingText().Collect());
    // Kept before anything can be collected here, because ShowCollected later tells an old payment
    // from a new one by it.
    paidBefore_ = model->IsRewarded();
    if (!model->IsRewarded()) {
        OnTap(MEMBER(*this, CollectBtn), &ContestResultView::Collect);
    }
    // Greys the button of a result that was paid earlier; for an unpaid one it changes nothing
    // yet.
    ShowCollected();
    Follow(MEMBER(*model, ImagePath), MEMBER(*this, Image), true);
    DressupElementListAdapter->InitAdapter({this, &ContestResultView::SetProducts});
}

// The products that the catalogue still knows can always be looked at.
void ContestResultView::BindTabs() {
    for (auto [toggle, tag] : {std::pair(ProductToggle, ContestResultEnum::ProductTab),
                               std::pair(ResultToggle, ContestResultEnum::ResultTab)}) {
        // Toggle and tag are captured as copies, since the pair of the loop is gone when the
        // handler runs.
        toggle->onValueChanged += WhileAlive(
            this, [this, toggle = toggle, tag = tag](bool isOn) { OnMainToggleChanged(*toggle, tag, isOn); });
    }
}

// Picks the text and sound by the first limit that is met, from the best down. In a contest the
// top verdict goes by rank and the others by the contest's bands; without a contest the fixed
// percentages count. A career of 85 gets the excellent text, one of 70 the well done.
ContestResultView::Verdict ContestResultView::GetVerdict() const {
    auto model = ViewModel();
    auto& texts = GlobalNamingText();
    int percent = model->ScorePercent;
    int best = 90, great = 80, good = 70;
    bool top = percent >= best;
    if (auto& contest = model->Contest) {
        int rank = model->ContestEntityInfo->GetRank();
        // Rank 0 means no rank yet, and without this check it would pass as better than first.
        top = rank != 0 && rank <= contest->TopLowValue;
        great = ContestPrizes::Band(contest->RewardItemScore);
        good = ContestPrizes::Band(contest->GoodPrizeScore);
    }
    if (top) return {texts.ContestFabulousMsg(), SoundTag::WonChallenge};
    if (percent >= great) return {texts.ContestExcellentMsg(), SoundTag::GreatChallenge};
    if (percent >= good) return {texts.ContestWelldoneMsg(), SoundTag::GoodChallenge};
    return {texts.ContestGoodMsg(), SoundTag::ParticipantChallenge};
}

void ContestResultView::CountUp(float seconds) {
    int percent = ViewModel()->ScorePercent;
    Score->SetText(NumberText(int64_t(percent)));
    Tween::To([] { return 0; }, [this](int now) { Score->SetText(Format("{0}%", now)); }, percent, seconds)
        .Target(this);
    // The star starts from the slider's present value, whereas the number above starts from 0.
    Tween::To([this] { return Star->GetValue(); }, [this](float now) { Star->SetValue(now); }, float(percent), seconds)
        .Target(this);
}

Tween ContestResultView::FadeIn(Graphic& graphic, float seconds, float delay) {
    return Tween::To([&graphic] { return graphic.Alpha(); }, [&graphic](float now) { graphic.SetAlpha(now); }, 1.f,
                     seconds)
        .Delay(delay)
        .Target(this);
}

// --- Prizes, the last place first

void ContestResultView::SetRewards(float animationDelay, bool playAnimation) {
    size_t prizes = ViewModel()->CRVM.size();
    // Places without a prize are hidden, and prizes beyond the last place are not shown.
    for (size_t i = 0; i < RewardList.size(); ++i) {
        RewardList[i]->SetActive(i < prizes);
        if (i >= prizes) continue;
        // The highest index comes first. With three places and an animationDelay of 3, index 2
        // starts at 3.0 seconds, index 1 at 3.7 and index 0 at 4.4. The sum goes by places, not
        // prizes, so a missing third prize leaves its time empty.
        float delay = float(RewardList.size() - (i + 1)) * RewardSeconds + animationDelay;
        ShowReward(i, playAnimation ? RewardSeconds : 0, playAnimation ? delay : 0);
    }
}

// Finds a part of a prize's place by name and throws when the part or its component is missing, so
// a broken layout shows up at once and not as a null later on.
template <class T>
static T& PartOf(const SceneObject& place, const char* name) {
    Transform* part = place.GetTransform().FindDeep(name);
    T* component = part ? part->GetComponent<T>() : nullptr;
    if (!component) throw InvalidOperationError(Format("The place of a prize has no {0}.", name));
    return *component;
}

void ContestResultView::ShowReward(size_t index, float seconds, float delay) {
    SceneObject& place = *RewardList[index];
    auto& row = *ViewModel()->CRVM[index];
    // This place has a RawImage where the others have an Image, so the order of CRVM matters: the
    // money rows have to fill the places before it.
    if (index == ProductPlace) {
        productPicture_.OnValueChanged(PartOf<RawImage>(place, "Icon"), row.IconPath);
    } else {
        prizePicture_.OnValueChanged(PartOf<engine::Image>(place, "Icon"), row.IconPath);
    }
    PartOf<Graphic>(place, "Tick").Owner().SetActive(row.IsMetReq);
    PartOf<Graphic>(place, "Cross").Owner().SetActive(!row.IsMetReq);
    PartOf<Text>(place, "Score").SetText(row.Score);
    PartOf<Text>(place, "Amount").SetText(row.Message);
    // Tick and cross share this group, which stays invisible until the prize has its turn.
    auto& mark = PartOf<CanvasGroup>(place, "TickCrossContainer");
    mark.SetAlpha(0);
    Tween::To([&mark] { return mark.Alpha(); }, [&mark](float now) { mark.SetAlpha(now); }, 1.f, seconds)
        .Delay(delay)
        .Target(this)
        .OnStart([this, index, isMet = row.IsMetReq, animated = seconds > 0] {
            if (animated) OnRewardSeen(index, isMet);
        })
        .OnComplete([this, index] {
            // Index 0 is the last in time, so its end collects everything. This also runs without
            // animation, and the view model's own flags keep the money from being paid twice.
            if (index == 0) Collect();
        });
}

void ContestResultView::OnRewardSeen(size_t index, bool isMet) {
    // The last place is the first in time, so the panel scrolls when the prizes begin and not
    // again for each of them.
    if (index == RewardList.size() - 1) {
        Tween::To([this] { return ResultPanelSR->VerticalPosition(); },
                  [this](float now) { ResultPanelSR->SetVerticalPosition(now); }, 0.f, ScrollSeconds)
            .Target(this);
    }
    SoundManager::Instance()->Play(isMet ? SoundTag::Tick : SoundTag::Cross);
}

void ContestResultView::Collect() {
    ViewModel()->OnCollectBtnClicked();
    ShowCollected();
}

// Can be called at any time, as it does nothing until the view model counts as rewarded.
void ContestResultView::ShowCollected() {
    if (!ViewModel()->IsRewarded()) return;
    CollectText->SetText(paidBefore_ ? GlobalNamingText().AlreadyCollected() : GlobalNamingText().Collected());
    CollectBtn->GetComponent<engine::Image>()->SetColor(AtlasManager::Instance->LightGrey);
}

// --- Tabs

void ContestResultView::SetProducts() {
    auto model = ViewModel();
    // The adapter calls this through the action given in FinishInit; products are handed over once
    // it reports itself initialised.
    if (model && DressupElementListAdapter->IsInitialised()) DressupElementListAdapter->SetItems(model->ProductVMList);
}

void ContestResultView::OnMainToggleChanged(Toggle& toggle, ContestResultEnum tag, bool isOn) {
    // Finishes what still runs under this tag before new fades start.
    Tween::CompleteAll(TabTweens);
    ViewModel()->OnMainToggled(int(tag), isOn);
    (tag == ContestResultEnum::ResultTab ? ResultPage : ProductPage)->SetActive(isOn);
    // The pill must be the first child of its toggle.
    SceneObject& pill = toggle.GetTransform().Child(0)->Owner();
    auto effects = UIEffectManager::Instance;
    // Without an effect manager the page still switches and the pill stays as it is.
    if (effects) isOn ? effects->PlayFadeIn(pill) : effects->PlayFadeOut(pill);
}

void ContestResultView::OnUpdate() {
    UIView::OnUpdate();
    // Scrolling is allowed once the content is at least as high as its panel, asked anew on each
    // update because either height can change.
    ResultPanelSR->vertical = ResultContent->Height() >= ResultPanelRT->Height();
}
