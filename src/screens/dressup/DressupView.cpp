/*
 * Ties the controls of the dress-up screen to its view model. Taps go to the model, and changes of
 * its properties come back through the Follow bindings, which set texts, swap panels and show or
 * hide buttons. FinishInit makes these bindings group by group, and BindTabs ends by switching on
 * the first tab, which starts the first load. The frames around controls belong to one shared
 * UIEffectManager, so the review button, the photo steps and the tutorial have to give way to each
 * other there. Undo and redo take their visibility from the history in CharacterManager, not from
 * the model.
 */
#include "screens/dressup/DressupView.h"

#include "character/CharacterManager.h"
#include "data/LocalizationService.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "game/GameManager.h"
#include "screens/shell/HUDView.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/animation/Animations.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;
using Stat = StatisticsService::FirstStat;

// The first group is inherited, the others are declared in the header. ProductTabBackBtnClicked
// and brands_ are state of the running screen and stay out of the description.
void DressupView::Describe(TypeBuilder<DressupView>& type) {
    type.Base<UIView<DressupViewModel>>();
    FIELDS(RightPanelLayoutGroupRect, Positioner, ExpandBtnImage, RightPanelLayoutElement);
    FIELDS(DescriptionContainer, Description, RightPanelContainer, ReviewBtn, ProfileSnapshotReadyBtn, ReviewText,
           ExpandBtn, ZoomBtn, UserEquipmentBtn, UsePreviousBtn, UseNextBtn, UnownedProductIndicator);
    FIELDS(ProductToggle, LookToggle, PoseToggle, SubProductListToggle, SubProductTypeToggle, ProductTab, CategoryTab,
           DressupElementListAdapter, ProductListFrame, ProductTabBackBtn, ProductTabFilterBtn, ProductTabBackTrans,
           ProductTabTitle, EmptyContainer, EmptyText, ResetText, ResetBtn);
    FIELDS(DressupCategoryListAdapter, CategoryLayoutGroup, CategoryTabTitle, BrandExpandToggle, BrandTabElementGroup,
           BrandGroupTitle, BrandArrow, BrandListView);
    FIELDS(SnapShotBtn, ProfileSnapShotBtn, Finder, SnapShotContainer, ProfileSnapShotContainer,
           TrackingRequirementText, DealWarningText, TrackingRequirementContainer, TrackingMissing, TrackingTick,
           DealWarningLayout, DealBtn);
    FIELDS(CheckRequirementBubble, CheckEquippedItemBubble, CheckUndoBubble, RotationTutorialBubble, ZoomBubble,
           RotationTutorialImage);
}

// With its event, also when it was on before.
static void TurnOn(Toggle& toggle) {
    // The handlers run even for a toggle that is on already. BindTabs needs this to fill the first
    // tab, whatever state the toggles start in.
    toggle.IsOn() ? toggle.onValueChanged(true) : toggle.SetIsOn(true);
}
// Takes a Ref as well as a plain pointer, since both can be dereferenced. The false is the place
// of asFirstSibling in Guide.
static void ShowHighlight(const auto& control) {
    UIEffectManager::Instance->Highlight(&RectOf(*control), false);
}
// Others stay as they are while this one has none.
static void HideHighlight(const auto& control) {
    auto& effects = *UIEffectManager::Instance;
    if (effects.IsHightlightTarget(*control)) effects.DisableHighlight(&RectOf(*control));
}

// The order of the bindings matters. BindTabs fires toggle events into the model, so the grid has
// to be listening by then, and BindGuide asks whether the undo button is visible, which BindStage
// has settled.
void DressupView::FinishInit() {
    UIView::FinishInit();
    StayBelowTopBar();
    // What hangs from the top row lies over her headline.
    if (auto hud = UIViewController::Instance()->GetView<HUDView>()) hud->GetTransform().SetAsLastSibling();
    ReviewText->SetText(GlobalNamingText().Review());
    // Read before BindStage connects IsExpanded, whose handler expands or folds the panel.
    PanelWidth = RightPanelLayoutElement->MinWidth();
    UnownedProductIndicator->SetCanDisplayText(true);
    BindStage();
    BindReview();
    BindProducts();
    BindTabs();
    BindSnapshots();
    BindGuide();
}

void DressupView::OnPause(bool paused) {
    // Coming back from a pause does nothing. OnQuit calls this with true, so quitting keeps the
    // look in the same way.
    if (auto model = ViewModel(); paused && model) model->KeepLook();
}

// --- The avatar and the tools beside her

void DressupView::BindStage() {
    DressupViewModel& model = *ViewModel();
    OnTap(MEMBER(*this, ExpandBtn), &DressupView::OnExpandBtn);
    Follow(MEMBER(model, IsExpanded), [this] { ToggleExpand(true); });
    Follow(
        MEMBER(model, UnownedProductCount), [this](int count) { UnownedProductIndicator->SetCount(count); }, true);
    // Deals and prizes bring her clothes while she is being dressed.
    auto& profile = *Kovrel::KVS::Ask::Player()->UserData;
    // The model works out anew what she wears as soon as the list of owned products changes, so a
    // purchase made from this screen shows without reopening it.
    Follow(MEMBER(profile, OwenedProducts), [&model] { model.UpdateElement(); });
    GameManager::Instance->DelayFrame(2, WhileAlive(this, [this] { PlaceCamera(); }));
    OnTap(MEMBER(*this, UserEquipmentBtn),
          [this, &model] { PanelIsOpen() ? model.UserEquipmentClicked() : model.ShowWornItems(); });
    OnTap(MEMBER(*this, UsePreviousBtn), [&model] { model.UndoBtnClicked(); });
    // The property is no more than a signal here: its value is ignored, and the history decides
    // whether there is a step to go back to. Redo works the same way.
    Follow(
        MEMBER(model, ReloadUndoBtn),
        [this] { UsePreviousBtn->Owner().SetActive(CharacterManager::Instance->HasPreviousHistory()); }, true);
    OnTap(MEMBER(*this, UseNextBtn), [&model] { model.RedoBtnClicked(); });
    Follow(
        MEMBER(model, ReloadRedoBtn),
        [this] { UseNextBtn->Owner().SetActive(CharacterManager::Instance->HasNextHistory()); }, true);
    OnTap(MEMBER(*this, ZoomBtn), [this] { NextZoomLevel(); });
    ConnectStage(UIViewController::Instance()->GetView<DressupBackgroundView>());
}

void DressupView::OnTurned(float x) {
    ViewModel()->OnDragX(x);
}

// The button has two uses. Normally it expands or folds the panel; during a photo step it is also
// the way back to dressing.
void DressupView::OnExpandBtn() {
    auto model = ViewModel();
    ToggleExpand(false);
    if (!model->ShowSnapShotBtn && !model->ShowProfileSnapShotBtn) return;
    // Back to dressing: the HUD's back button leaves the screen again.
    model->OnBackBtnClicked = nullptr;
    // Each setter comes back through BindSnapshots into OnPhotoStep, which returns the hidden
    // controls. The flags have to be down by then, because ShowUserEquipmentBtn reads them from
    // the model.
    if (model->ShowSnapShotBtn) model->SetShowSnapShotBtn(false);
    if (model->ShowProfileSnapShotBtn) model->SetShowProfileSnapShotBtn(false);
    model->UpdateElement();  // for the photo she has taken off what isn't paid
}

// --- Requirements and deals

void DressupView::BindReview() {
    DressupViewModel& model = *ViewModel();
    Follow(
        MEMBER(model, ShowReviewBtn), [this](bool show) { ReviewBtn->Owner().SetActive(show); }, true);
    OnTap(MEMBER(*this, ReviewBtn), [&model] { model.OnReviewBtnClicked(); });
    // The clothes make room: a short review would stand in front of them.
    Follow(MEMBER(model, IsReviewed), [this](bool on) {
        auto* panel = RightPanelLayoutElement->GetComponent<CanvasGroup>();
        // Input is cut at once while the fade takes 0.3 seconds, so clothes that are still half
        // visible can't be tapped behind the review.
        panel->interactable = !on;
        Tween::To([panel] { return panel->Alpha(); }, [panel](float alpha) { panel->SetAlpha(alpha); }, on ? 0.f : 1.f,
                  0.3f)
            .Target(panel);
    });
    OnTap(MEMBER(*this, DealBtn), [&model] { model.OnDealBtnClicked(); });
    Follow(MEMBER(model, ShowDealWarning), [this](bool show) {
        DealWarningLayout->SetActive(show);
        DealWarningText->SetText(ViewModel()->DealWarning);
    });
}

// Runs when IsAllRequirementMet changes and again when a photo step ends, since OnPhotoStep clears
// the frames that this method may have set.
void DressupView::OnRequirementMetChanged() {
    auto model = ViewModel();
    std::string review = GlobalNamingText().Review();
    ReviewText->SetText(review);
    // Without a contest or career there is nothing to count: the plain word stays and the colours
    // are left alone.
    if (!model->Contest && !model->Career) return;
    auto& effects = *UIEffectManager::Instance;
    const AtlasManager& colors = *AtlasManager::Instance;
    auto* image = ReviewBtn->Owner().GetComponent<Image>();
    if (model->IsAllRequirementMet) {
        // While the shutter has the frame, the review button must not take it away.
        if (!effects.IsHightlightTarget(*SnapShotBtn)) ShowHighlight(ReviewBtn);
        image->SetColor(colors.ReadyColor);
        ReviewText->SetColor(colors.NormalColor);
    } else {
        image->SetColor(colors.NormalColor);
        ReviewText->SetColor(colors.DarkTextColor);
        // The tutorial bubble at this button has a frame of its own, which has to last as long as
        // the bubble does.
        if (!model->ClickReviewBubble) HideHighlight(ReviewBtn);
    }
    // With two of three requirements met, the localized word is followed by " (2/3)".
    ReviewText->SetText(review + Format(" ({0}/{1})", model->RequirementMet, model->TotalRequirements));
}

// --- Products and the icons to choose them by

void DressupView::BindProducts() {
    DressupViewModel& model = *ViewModel();
    auto& grid = *DressupElementListAdapter;
    // The paging parameters and FetchMore are in place before InitAdapter, so the grid can ask for
    // further pages from the start.
    grid.Parameters.preFetchedItemsCount = model.NumbersPerFetch;
    grid.FetchMore = [&model] { return model.FetchProductList(); };
    grid.InitAdapter(WhileAlive(this, [this] { SetProducts(); }));
    Follow(MEMBER(model, ReloadProductList), [this] { SetProducts(); });
    Follow(MEMBER(model, ReFreshProductList), [this] { RefreshProducts(); });
    Follow(MEMBER(model, MaxProductsCount),
           [this] { DressupElementListAdapter->Parameters.totalCapacity = ViewModel()->GridCapacity(); });
    // Categories and brands share one handler, because whether the brands get a row of their own
    // depends on both lists.
    Follow(MEMBER(model, ReloadCategoryList), [this] { SetCategoryItems(); });
    Follow(MEMBER(model, ReloadBrandList), [this] { SetCategoryItems(); });
    EmptyText->SetText(LocalizationService()->GetGlobalNamingByTag("NoProducts"));
    ResetText->SetText(GlobalNamingText().Reset());
    // The adapter may be ready before or after this view. If it is not, the same call is made up
    // later.
    if (DressupCategoryListAdapter->IsInitialised()) {
        SetCategoryItems();
    } else {
        DressupCategoryListAdapter->initialised += WhileAlive(this, [this] { SetCategoryItems(); });
    }
}

// Shows a new list from its beginning. RefreshProducts, in contrast, keeps the items and doesn't
// scroll.
void DressupView::SetProducts() {
    auto& grid = *DressupElementListAdapter;
    // Nothing is lost by leaving early: the callback given to InitAdapter calls this again once
    // the grid is ready.
    if (!grid.IsInitialised()) return;
    // An empty grid has no cell 0 to scroll to.
    if (grid.CellCount() > 0) grid.ScrollTo(0);
    grid.SetItems(ViewModel()->ProductVMList);
    // What belongs to a deal has words of its own.
    EmptyContainer->SetActive(ViewModel()->ProductVMList.empty() && !ViewModel()->ShowDealWarning);
}
void DressupView::RefreshProducts() {
    if (DressupElementListAdapter->IsInitialised()) DressupElementListAdapter->Refresh();
}
void DressupView::SetCategoryItems() {
    auto& groups = ViewModel()->CategoryHeaderVMList;
    // Jobs have the brands among the categories, and some tabs have none.
    bool folded =
        !ViewModel()->BrandVMList.empty() && std::ranges::none_of(groups, [](auto& one) { return one->Id == "Brand"; });
    DressupCategoryListAdapter->TitleAbove = folded ? "" : GlobalNamingText().Category();
    if (DressupCategoryListAdapter->IsInitialised()) DressupCategoryListAdapter->ResetData(groups);
    BrandExpandToggle->Owner().SetActive(folded);
    BrandTabElementGroup->Owner().SetActive(folded);
}

// --- Tabs

void DressupView::BindTabs() {
    DressupViewModel& model = *ViewModel();
    // These handlers run when a toggle goes off as well as on, so they look at IsOn themselves.
    OnTap(MEMBER(*this, ProductToggle), [this] { OnMainTabChanged(*ProductToggle, DressupMainTab::ProductTab); });
    OnTap(MEMBER(*this, LookToggle), [this] { OnMainTabChanged(*LookToggle, DressupMainTab::LookTab); });
    OnTap(MEMBER(*this, PoseToggle), [this] { OnMainTabChanged(*PoseToggle, DressupMainTab::PoseTab); });
    // TurnOn rather than SetIsOn, so that the model can ask for the tab in use once more and still
    // have it loaded. None changes nothing.
    Follow(MEMBER(model, SelectMainTab), [this](DressupMainTab tab) {
        if (tab == DressupMainTab::ProductTab) TurnOn(*ProductToggle);
        if (tab == DressupMainTab::LookTab) TurnOn(*LookToggle);
        if (tab == DressupMainTab::PoseTab) TurnOn(*PoseToggle);
    });
    OnTap(MEMBER(*this, SubProductListToggle),
          [this] { OnSubTabChanged(SubProductTab::SubTabDressupObject, SubProductListToggle->IsOn()); });
    OnTap(MEMBER(*this, SubProductTypeToggle),
          [this] { OnSubTabChanged(SubProductTab::SubTabCategory, SubProductTypeToggle->IsOn()); });
    OnTap(MEMBER(*this, BrandExpandToggle), [this] { OnBrandExpandChanged(BrandExpandToggle->IsOn()); });
    Follow(MEMBER(model, SelectSubProductTab), [this](SubProductTab tab) {
        TurnOn(tab == SubProductTab::SubTabCategory ? *SubProductTypeToggle : *SubProductListToggle);
    });
    Follow(
        MEMBER(model, ProductTitle),
        [this](const std::string& title) {
            // A title of "*" is a placeholder: the names of what was chosen are put in its place
            // at the moment the title changes.
            ProductTabTitle->SetText(title == "*" ? ViewModel()->ChosenNames() : title);
        },
        true);
    OnTap(MEMBER(*this, ProductTabBackBtn), &DressupView::BackToCategories);
    OnTap(MEMBER(*this, ResetBtn), &DressupView::BackToCategories);
    Follow(
        MEMBER(model, HighlightBack),
        [this](bool on) {
            // There is no branch for false: OnSubTabChanged takes the frame away once the player
            // has gone back.
            if (on) ShowHighlight(ProductTabBackTrans);
        },
        true);
    OnTap(MEMBER(*this, ProductTabFilterBtn), [&model] { model.OnFilterClicked(); });
    Follow(
        MEMBER(model, ShowProductTabFilterBtn), [this](bool show) { ProductTabFilterBtn->Owner().SetActive(show); },
        true);
    // The main tab comes first, then its panel: the screen starts with the clothes, at the icons
    // of the categories.
    TurnOn(*ProductToggle);
    TurnOn(*SubProductTypeToggle);
}

void DressupView::BackToCategories() {
    // Set before the toggle, whose event runs OnSubTabChanged, and that reads the flag to end the
    // tutorial step. It tells the player's own way back from a switch made by the model.
    ProductTabBackBtnClicked = true;
    TurnOn(*SubProductTypeToggle);
}

void DressupView::OnMainTabChanged(Toggle& toggle, DressupMainTab tab) {
    auto& effects = *UIEffectManager::Instance;
    // The mark of the selected tab is found by position, so it has to stay the first child of each
    // toggle in the layout.
    SceneObject& mark = toggle.GetTransform().Child(0)->Owner();
    // The tab that is left just fades its mark. What follows is for the tab that was opened.
    if (!toggle.IsOn()) return effects.PlayFadeOut(mark);
    effects.PlayFadeIn(mark);
    auto model = ViewModel();
    auto player = ServiceManager::Instance()->UserDataService;
    if (tab == DressupMainTab::LookTab) {
        // The statistic outlasts the screen, while the flag in the model tells the running guide
        // that the player was here. Both are set before OnMainToggled, so the model finds them up
        // to date.
        player->LogFirstStat(Stat::TUTORIAL_MAKEUP_CLICKED);
        HideHighlight(LookToggle);
        model->TutorialLookClicked = true;
    }
    if (tab == DressupMainTab::PoseTab) {
        player->LogFirstStat(Stat::TUTORIAL_POSE_CLICKED);
        HideHighlight(PoseToggle);
        model->TutorialPoseClicked = true;
    }
    model->OnMainToggled(tab, true);
    // An open brand row still holds the brands of the previous tab. It is filled again after
    // OnMainToggled, as ShowBrands goes by the model's current tab.
    if (BrandExpandToggle->IsOn()) OnBrandExpandChanged(true);
}

void DressupView::OnSubTabChanged(SubProductTab tab, bool isOn) {
    // Just the toggle that comes on swaps the two panels. The event of the one going off is still
    // passed to the model below.
    if (isOn) {
        ProductTab->SetActive(tab == SubProductTab::SubTabDressupObject);
        CategoryTab->SetActive(tab == SubProductTab::SubTabCategory);
    }
    if (tab == SubProductTab::SubTabCategory && ProductTabBackBtnClicked) {
        HideHighlight(ProductTabBackTrans);
        ViewModel()->TutorialBackClicked = true;
    }
    ViewModel()->OnSubProductToggle(tab, isOn);
}

// Also called without a tap, by OnMainTabChanged, to refill and measure the row anew when the tab
// changes.
void DressupView::OnBrandExpandChanged(bool isOn) {
    static constexpr float ClosedHeight = 40;
    Log::Line(std::string("OnExpandBrandBtnToggled: ") + (isOn ? "True" : "False"));
    float height = ClosedHeight;
    BrandListView->Owner().SetActive(isOn);
    BrandArrow->SetLocalEuler({0, 0, isOn ? 180.f : 0.f});
    if (isOn) {
        // The brands are filled in before the list is measured, otherwise the height would be that
        // of the previous content.
        ShowBrands();
        height = BrandListView->ContentSize();
    }
    // Group and viewport get the same height: 40 when closed, or the content's size when open, so
    // a content of 300 makes both 300 high and leaves nothing to scroll inside.
    BrandTabElementGroup->SetSizeWithAnchors(Axis::Vertical, height);
    BrandListView->GetViewport().SetSizeWithAnchors(Axis::Vertical, height);
    // Rebuilds the column at once, so that its layout agrees with the new height without waiting
    // for a later pass.
    Layout::RebuildNow(*CategoryLayoutGroup);
}

// Those of the tab in use; the pose tab has brought its own along.
void DressupView::ShowBrands() {
    auto model = ViewModel();
    switch (model->CurrentMainTab) {
        case DressupMainTab::LookTab:
            model->SetBrandList(2);
            break;
        case DressupMainTab::ProductTab:
            model->SetBrandList(1);
            break;
        case DressupMainTab::None:
            model->SetBrandList(0);
            break;
        case DressupMainTab::PoseTab:
            break;
    }
    // The list view is set up with its "Row" template once. After that just the items are
    // exchanged.
    if (brands_.IsInited()) {
        brands_.SetNewItemList(model->BrandVMList);
    } else {
        brands_.InitListView(*BrandListView, "Row", model->BrandVMList);
    }
}

// --- The steps of the photos

void DressupView::BindSnapshots() {
    DressupViewModel& model = *ViewModel();
    OnTap(MEMBER(*this, SnapShotBtn), [&model] { model.OnSnapShotBtnClicked(); });
    Follow(MEMBER(model, ShowSnapShotBtn), [this](bool on) { OnPhotoStep(*SnapShotContainer, *SnapShotBtn, on); });
    // Both containers are hidden by hand. Running OnPhotoStep for that would also clear frames and
    // change the other buttons.
    SnapShotContainer->SetActive(false);
    Follow(
        MEMBER(model, ShowProfileSnapShotReadyBtn),
        [this](bool show) { ProfileSnapshotReadyBtn->Owner().SetActive(show); }, true);
    OnTap(MEMBER(*this, ProfileSnapshotReadyBtn), [&model] { model.OnProfileSnapShotReadyBtnClicked(); });
    OnTap(MEMBER(*this, ProfileSnapShotBtn), [&model] { model.OnProfileSnapShotBtnClicked(); });
    Follow(MEMBER(model, ShowProfileSnapShotBtn),
           [this](bool on) { OnPhotoStep(*ProfileSnapShotContainer, *ProfileSnapShotBtn, on); });
    ProfileSnapShotContainer->SetActive(false);
    CategoryTabTitle->SetText(GlobalNamingText().Category());
    BrandGroupTitle->SetText(GlobalNamingText().Brand());
}

// Swaps the dressing controls for a shutter and back. Both kinds of photo share it and differ in
// their container and button.
void DressupView::OnPhotoStep(SceneObject& container, Button& shutter, bool on) {
    // Comes before StandBelowHeadline, since HasHeadline depends on whether this container is
    // active.
    DescriptionContainer->SetActive(!on);
    StandBelowHeadline();
    container.SetActive(on);
    ZoomBtn->Owner().SetActive(!on);
    ShowUserEquipmentBtn();
    // After the photo, undo and redo return just when the history has a step in that direction;
    // the review buttons below likewise follow their flags in the model.
    UseNextBtn->Owner().SetActive(!on && CharacterManager::Instance->HasNextHistory());
    UsePreviousBtn->Owner().SetActive(!on && CharacterManager::Instance->HasPreviousHistory());
    auto model = ViewModel();
    ReviewBtn->Owner().SetActive(model->ShowReviewBtn && !on);
    ProfileSnapshotReadyBtn->Owner().SetActive(model->ShowProfileSnapShotReadyBtn && !on);
    // Clears whatever frame is left from dressing or from the shutter. It has to precede both
    // branches, which may set a new one.
    UIEffectManager::Instance->DisableHighlight();
    if (on) {
        PlaceFinder();
        ShowHighlight(&shutter);
    } else {
        OnRequirementMetChanged();
    }
}

// Around what the photo will show. It reaches up behind the wallet, and on long phones over the sides of the screen.
void DressupView::PlaceFinder() {
    constexpr float Margin = 12, MarksInset = 8;
    auto& screen = RectTransform();
    // Width of a 9:16 photo at full screen height plus 8 for the marks on either side, but at
    // least 12 away from the screen's edges. At a height of 640 that is 360 + 16 = 376; a screen
    // 500 wide allows 476 and keeps 376, one 360 wide cuts it to 336.
    Finder->SetSizeWithAnchors(Axis::Horizontal,
                               std::min(screen.Height() * 9 / 16 + 2 * MarksInset, screen.Width() - 2 * Margin));
    // The left offset is read after the width was set and passed back unchanged. The lower edge
    // stays above what RoomBelow reports, and never less than 12 from the bottom.
    Finder->SetOffsetMin({Finder->OffsetMin().x, std::max(RoomBelow(), Margin)});
}

// Not before the player has been through the first career, and not while she takes a photo.
void DressupView::ShowUserEquipmentBtn() {
    auto model = ViewModel();
    UserEquipmentBtn->Owner().SetActive(
        ServiceManager::Instance()->UserDataService->ContainFirstStat(Stat::TUTORIAL_DONE) && !model->ShowSnapShotBtn &&
        !model->ShowProfileSnapShotBtn);
}

// --- The tutorial

void DressupView::BindGuide() {
    DressupViewModel& model = *ViewModel();
    Follow(
        MEMBER(model, IsAllRequirementMet), [this] { OnRequirementMetChanged(); }, true);
    Follow(
        MEMBER(model, TrackingContestRequirement),
        [this] {
            // The requirement shown above the clothes; null hides the whole row. Tick and missing
            // mark exclude each other.
            auto requirement = ViewModel()->TrackingContestRequirement;
            TrackingRequirementContainer->SetActive(requirement != nullptr);
            if (!requirement) return;
            TrackingRequirementText->SetText(requirement->Description);
            const bool met = ViewModel()->IsTrackedRequirementMet();
            TrackingMissing->SetActive(!met);
            TrackingTick->SetActive(met);
        },
        true);
    // These two just set frames. OnMainTabChanged removes them when the player opens the tab.
    Follow(MEMBER(model, HightLightLookTab), [this] { ShowHighlight(LookToggle); });
    Follow(MEMBER(model, HighlightPoseTab), [this] { ShowHighlight(PoseToggle); });
    ShowStory();
    ShowUserEquipmentBtn();

    Follow(
        MEMBER(model, ClickReviewBubble),
        [this](bool show) {
            // The text is read at the moment the flag changes, so the model has to set
            // ClickReviewBubbleText before it shows the bubble. ZoomBubbleText below has the same
            // rule.
            Guide(*CheckRequirementBubble, *ReviewBtn, show, true, ViewModel()->ClickReviewBubbleText);
        },
        true);
    Follow(
        MEMBER(model, ShowEquippedItemBubble),
        [this, &model](bool show) {
            Guide(*CheckEquippedItemBubble, *UserEquipmentBtn, show, false,
                  GlobalNamingText().CheckEquippedItemsBubble(), {&model, &DressupViewModel::UserEquipmentClicked},
                  true);
        },
        true);
    Follow(
        MEMBER(model, ShowUndoBubble),
        [this, &model](bool show) {
            // With nothing to undo the button is hidden, and a frame would surround an empty
            // place. The bubble then stands alone, without a mask.
            if (show && !UsePreviousBtn->Owner().ActiveSelf()) return CheckUndoBubble->SetActive(true, true);
            Guide(*CheckUndoBubble, *UsePreviousBtn, show, true, GlobalNamingText().UndoBubble(),
                  {&model, &DressupViewModel::UndoBtnClicked});
        },
        true);
    Follow(MEMBER(model, ShowRotationTutorial), &DressupView::GuideRotation, true);
    Follow(
        MEMBER(model, ShowZoomBubble),
        [this](bool show) {
            std::string text = ViewModel()->ZoomBubbleText;
            // The tick appears with the last of the zoom texts, ZoomBubble3. A tap inside the
            // frame is passed on as a click of the real button, so it takes the usual path to
            // NextZoomLevel.
            Guide(*ZoomBubble, *ZoomBtn, show, text == GlobalNamingText().ZoomBubble3(), text,
                  WhileAlive(this, [this] { ZoomBtn->Click(); }));
        },
        true);
    Follow(
        MEMBER(model, HighlightDressupList),
        [this](bool on) { on ? ShowHighlight(ProductListFrame) : HideHighlight(ProductListFrame); }, true);
}

bool DressupView::HasHeadline() const {
    auto model = ViewModel();
    return (model->Contest || model->Career) && DescriptionContainer->ActiveSelf();
}

// What the look is for.
void DressupView::ShowStory() {
    // If both were set, the career's description would win. With neither, the parent of the text
    // is hidden.
    auto model = ViewModel();
    Description->GetTransform().Parent()->Owner().SetActive(model->Contest || model->Career);
    if (model->Career) {
        Description->SetText(model->Career->ShortDescription());
    } else if (model->Contest) {
        Description->SetText(model->Contest->ShortDescription);
    }
}

// Builds the dark mask for a tutorial step: onTap answers a tap on the framed control, and a tap
// on the dark rest makes the bubble play its animation, if it has one.
static MaskParam DarkAround(const BubbleText& bubble, Action<> onTap) {
    MaskParam mask;
    mask.withMask = true;
    mask.words = &bubble.Owner();
    mask.isUILayerOverlay = UIViewController::Instance()->IsUIOverlayLayer(TypeOf<DressupView>());
    mask.highlightCallback = std::move(onTap);
    // Holds a Ref and checks it, because the mask's callback can be called when the bubble no
    // longer exists.
    mask.bgCallback = [bubble = Ref(&bubble)] {
        auto* motion = bubble ? bubble->Owner().GetComponent<Common::ScaleAnimation>() : nullptr;
        if (motion) motion->Play();
    };
    return mask;
}

void DressupView::Guide(BubbleText& bubble, const Button& control, bool show, bool withTick, const std::string& text,
                        Action<> onTap, bool asFirstSibling) {
    bubble.SetActive(show, withTick);
    if (!show) return HideHighlight(&control);
    bubble.SetText(text);
    std::optional<MaskParam> mask;
    // Without a tap action there is no mask: the control is framed, and the rest of the screen
    // stays bright and usable.
    if (onTap) mask = DarkAround(bubble, std::move(onTap));
    UIEffectManager::Instance->Highlight(&RectOf(control), asFirstSibling, mask);
}

// This step ends by dragging, not tapping. The mask therefore has no tap action and is marked
// forDrag; the turning reaches the model through OnTurned and OnDragX.
void DressupView::GuideRotation(bool show) {
    RotationTutorialBubble->SetActive(show, true);
    RotationTutorialBubble->SetText(GlobalNamingText().RotationBubble());
    if (!show) return HideHighlight(RotationTutorialImage);
    MaskParam mask = DarkAround(*RotationTutorialBubble, nullptr);
    mask.forDrag = true;
    UIEffectManager::Instance->Highlight(RotationTutorialImage, false, mask);
}
