#include "screens/contest/career/CareerDetailPanelView.h"

#include "core/SoundManager.h"
#include "data/LocalizationService.h"
#include "screens/dressup/DressupViewModel.h"
#include "screens/steps/BuyBox.h"
#include "services/UserDataService.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;

// --- What the panel knows

void CareerDetailPanelViewModel::Init(std::shared_ptr<DB::Career> career, ::DetailState state,
                                      Ref<::DressupViewModel> dressupViewModel) {
    DressupViewModel = std::move(dressupViewModel);
    Init(std::move(career), state);
}

void CareerDetailPanelViewModel::Init(std::shared_ptr<DB::Career> career, ::DetailState state) {
    Career = std::move(career);
    DetailState = state;
    CareerHintList = CareerHintElementViewModel::RowsOf(*Career);
    Review();
}

void CareerDetailPanelViewModel::Review() {
    LookReviewViewModel::Review();
    auto selected = WhileAlive(this, [this](CareerRequirementElementViewModel& row) { OnRequirementSeleted(row); });
    SetCareerRequirementList(CareerRequirementElementViewModel::RowsOf(*Career, [&](auto& requirement) {
        return std::make_shared<CareerRequirementElementViewModel>(this, requirement, selected);
    }));
    OnPropertyChanged(MEMBER(*this, RefreshRequirements));
}

void CareerDetailPanelViewModel::OnRequirementSeleted(CareerRequirementElementViewModel& row) {
    if (!DressupViewModel) return;
    DressupViewModel->OnRequirementClicked(row);
    AnimClose();
}

void CareerDetailPanelViewModel::OnStyleLookClicked() {
    UIViewController::Instance()->CloseView(*this);
}

void CareerDetailPanelViewModel::OnSubmitBtnClicked() {
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    LookReviewViewModel::OnSubmitBtnClicked();
}

void CareerDetailPanelViewModel::OnNoBtnClicked() {
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    LookReviewViewModel::OnNoBtnClicked();
}

// --- The panel

void CareerDetailPanelView::Describe(TypeBuilder<CareerDetailPanelView>& type) {
    type.Base<UIView<CareerDetailPanelViewModel>>();
    FIELDS(LeftCanvas, Positioner, LeftCoinText, LeftGemText, Title, Description, SubmitText, StyleLookText,
           IncompleteTitleText, IncompleteDescriptionText, RequirementTitle, HintTitle, BuyTitle, BuyMsg, BuyBtnText,
           NoBtnText, CoinText, GemText, StyleLookBtn, SubmitBtn, BuyBtn, NoBtn, IncompleteBtn, Outside,
           BuyItemContainer, CoinContainer, GemContainer, CareerRequirementListViewLayout, DescriptionRoom,
           CareerRequirementListView, CareerHintListView, More);
    OPTIONAL_FIELDS(ClosePanelAnimation);
}

void CareerDetailPanelView::Init() {
    UIView::Init();
    LeftCanvas->SetAlpha(0);
}

void CareerDetailPanelView::FinishInit() {
    UIView::FinishInit();
    StayBelowTopBar();
    auto panel = ViewModel();
    auto& profile = *Kovrel::KVS::Ask::Player()->UserData;
    // A hint that she buys here costs her some of it.
    Follow(MEMBER(profile, Coin), MEMBER(*this, LeftCoinText), true);
    Follow(MEMBER(profile, Gem), MEMBER(*this, LeftGemText), true);
    Title->SetText(panel->Career->Title());
    Description->SetText(panel->Career->Description());
    DescriptionRoom->GetComponent<ScrollRect>()->onValueChanged += WhileAlive(this, [this](Vec2) { ShowMore(); });
    InitButtons();
    ShowTexts();  // the story gets what room they leave
    hints_.InitListView(*CareerHintListView, "CareerHintElementView", panel->CareerHintList);
    requirements_.InitListView(*CareerRequirementListView, "CareerRequirementElementView",
                               panel->CareerRequirementList);
    Follow(
        MEMBER(*panel, CareerRequirementList),
        [this] {
            auto rows = float(ViewModel()->CareerRequirementList.size());
            CareerRequirementListViewLayout->SetMinHeight(rows * 90 + 30);
        },
        true);
    Follow(MEMBER(*panel, RefreshRequirements), &CareerDetailPanelView::Refresh, true);
    SlideTo(Positioner, 1, Ease::InOutQuart);
}

void CareerDetailPanelView::InitButtons() {
    auto panel = ViewModel();
    OnTap(MEMBER(*this, StyleLookBtn), &Model::OnStyleLookClicked);
    OnTap(MEMBER(*this, Outside), &Model::AnimClose);
    OnTap(MEMBER(*this, SubmitBtn), &Model::OnSubmitBtnClicked);
    OnTap(MEMBER(*this, BuyBtn), &Model::OnBuyBtnClicked);
    OnTap(MEMBER(*this, NoBtn), &Model::OnNoBtnClicked);
    Follow(MEMBER(*panel, PlayClose), &CareerDetailPanelView::SlideOut);
    SubmitBtn->Owner().SetActive(false);
    BuyItemContainer->SetActive(false);
}

void CareerDetailPanelView::ShowTexts() {
    auto& texts = GlobalNamingText();
    SubmitText->SetText(texts.Snapshot());
    StyleLookText->SetText(texts.StyleLook());
    IncompleteTitleText->SetText(texts.IncompleteLook());
    IncompleteDescriptionText->SetText(texts.IncompleteLookDescription());
    RequirementTitle->SetText(texts.Requirement());
    HintTitle->SetText(texts.Hint());
}

void CareerDetailPanelView::Refresh() {
    auto panel = ViewModel();
    requirements_.SetNewItemList(panel->CareerRequirementList, false);
    requirements_.RefreshAllShownItem();
    auto& rows = panel->CareerRequirementList;
    bool check = panel->DetailState == DetailState::PreSubmit;
    bool complete = check && std::all_of(rows.begin(), rows.end(), [](auto& row) { return row->IsMetRequirement; });
    bool mustBuy = !panel->NotOwnedItem.empty() && WornProducts::CareersNeedOwned();
    SubmitBtn->Owner().SetActive(complete && !mustBuy);
    BuyItemContainer->SetActive(complete && mustBuy);
    IncompleteBtn->Owner().SetActive(check && !complete);
    FillBuyBox(panel->NotOwnedItem,
               {BuyTitle, BuyMsg, BuyBtnText, NoBtnText, CoinText, GemText, CoinContainer, GemContainer});
    FitParts();
    HintTitle->Owner().SetActive(!panel->CareerHintList.empty() && CareerHintListView->Owner().ActiveSelf());
    auto price = WornProducts::PriceOf(panel->NotOwnedItem);
    if (price.Coin > 0 || price.Gem > 0) {
        Tween::To([this] { return LeftCanvas->Alpha(); }, [this](float alpha) { LeftCanvas->SetAlpha(alpha); }, 1.f,
                  0.5f)
            .Target(LeftCanvas.Get());
    }
    if (complete && !mustBuy) UIEffectManager::Instance->Highlight(&RectOf(*SubmitBtn), false);
}

// The story is seen whole where there is room for it; elsewhere it scrolls.
void CareerDetailPanelView::FitParts() {
    constexpr float Line = 39, FewLines = 2.5f * Line, Tails = 6;  // of the last letters
    DescriptionRoom->Owner().SetActive(true);
    CareerHintListView->Owner().SetActive(true);
    const float story = RectOf(*Description).Height() + Tails, least = std::min(story, FewLines);
    DescriptionRoom->SetPreferredHeight(least);
    const float left = FitPanel(*Positioner, {&DescriptionRoom->Owner(), &CareerHintListView->Owner()});
    const float lines = std::floor((least + left) / Line - 0.5f) + 0.5f;
    DescriptionRoom->SetPreferredHeight(least + left >= story ? story : std::max(lines * Line, least));
    ShowMore();
}

void CareerDetailPanelView::ShowMore() {
    bool atEnd = DescriptionRoom->GetComponent<ScrollRect>()->VerticalPosition() < 0.01f;
    More->SetActive(!atEnd && RectOf(*Description).Height() > RectOf(*DescriptionRoom).Height() + 1);
}

void CareerDetailPanelView::SlideOut() {
    Outside->Owner().SetActive(false);
    SlideAway(*this, Positioner, Ease::InOutQuart);
    if (ClosePanelAnimation) ClosePanelAnimation->Play("Close");
}
