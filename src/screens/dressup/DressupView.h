// The dress-up screen: the avatar, and beside her the clothes. One tap and she wears them. It shows what its model
// says; how she is looked at is in StageControls.
//
//   Open<DressupView>([contest](DressupViewModel& dressup) { dressup.InitContest(contest); });
#pragma once

#include "engine/ui/Toggle.h"
#include "screens/dressup/DressupCategoryListAdapter.h"
#include "screens/dressup/DressupElementListAdapter.h"
#include "screens/dressup/DressupViewModel.h"
#include "screens/dressup/StageControls.h"
#include "ui/list/GridListViewHandler.h"
#include "ui/widget/IndicatorView.h"

class DressupView : public UIView<DressupViewModel>, public StageControls {
    DESCRIBED(DressupView)
public:
    engine::Ref<engine::SceneObject> DescriptionContainer;
    engine::Ref<engine::Text> Description;
    engine::Ref<engine::Transform> RightPanelContainer;  // side panels open in it
    engine::Ref<engine::Button> ReviewBtn, ProfileSnapshotReadyBtn;
    engine::Ref<engine::Text> ReviewText;
    engine::Ref<engine::Button> ExpandBtn, ZoomBtn;

    engine::Ref<engine::Button> UserEquipmentBtn, UsePreviousBtn, UseNextBtn;
    engine::Ref<IndicatorView> UnownedProductIndicator;

    engine::Ref<engine::Toggle> ProductToggle, LookToggle, PoseToggle;
    engine::Ref<engine::Toggle> SubProductListToggle, SubProductTypeToggle;
    engine::Ref<engine::SceneObject> ProductTab, CategoryTab;  // what these two show
    engine::Ref<::DressupElementListAdapter> DressupElementListAdapter;
    engine::Ref<engine::RectTransform> ProductListFrame;  // the list itself shows nothing beside its cells
    engine::Ref<engine::Button> ProductTabBackBtn, ProductTabFilterBtn;
    engine::Ref<engine::RectTransform> ProductTabBackTrans;
    engine::Ref<engine::Text> ProductTabTitle;
    engine::Ref<engine::SceneObject> EmptyContainer;  // when nothing is left to choose from
    engine::Ref<engine::Text> EmptyText, ResetText;
    engine::Ref<engine::Button> ResetBtn;

    engine::Ref<::DressupCategoryListAdapter> DressupCategoryListAdapter;
    engine::Ref<engine::RectTransform> CategoryLayoutGroup;
    engine::Ref<engine::Text> CategoryTabTitle;
    engine::Ref<engine::Toggle> BrandExpandToggle;
    engine::Ref<engine::RectTransform> BrandTabElementGroup;
    engine::Ref<engine::Text> BrandGroupTitle;
    engine::Ref<engine::RectTransform> BrandArrow;
    engine::Ref<engine::ListView> BrandListView;

    engine::Ref<engine::Button> SnapShotBtn, ProfileSnapShotBtn;
    engine::Ref<engine::SceneObject> SnapShotContainer, ProfileSnapShotContainer;
    engine::Ref<engine::RectTransform> Finder;  // the marks around the photo to be
    engine::Ref<engine::Text> TrackingRequirementText, DealWarningText;
    engine::Ref<engine::SceneObject> TrackingRequirementContainer, TrackingMissing, TrackingTick, DealWarningLayout;
    engine::Ref<engine::Button> DealBtn;

    bool ProductTabBackBtnClicked = false;  // the tutorial waits for it
    engine::Ref<BubbleText> CheckRequirementBubble, CheckEquippedItemBubble, CheckUndoBubble, RotationTutorialBubble,
        ZoomBubble;
    engine::Ref<engine::RectTransform> RotationTutorialImage;

    DressupView() : StageControls(static_cast<BaseView&>(*this)) {}
    void FinishInit() override;
    void OnRequirementMetChanged();
    // Phones end games that wait in the background.
    void OnPause(bool paused) override;
    void OnQuit() override { OnPause(true); }

protected:
    bool IsExpanded() const override { return ViewModel()->IsExpanded; }
    bool HasHeadline() const override;
    void OnZoomFinished(bool initial) override { ViewModel()->OnZoomFinished(initial); }
    void OnTurned(float x) override;
    void OnPositionerMoved(float shown) override { ViewModel()->OnPositionerMoved(shown); }

private:
    // The bindings, in the order in which they answer.
    void BindStage();
    void BindReview();
    void BindProducts();
    void BindTabs();
    void BindSnapshots();
    void BindGuide();

    void SetProducts();
    void RefreshProducts();
    void SetCategoryItems();
    void BackToCategories();
    void OnMainTabChanged(engine::Toggle& toggle, DressupMainTab tab);
    void OnSubTabChanged(SubProductTab tab, bool isOn);
    void OnBrandExpandChanged(bool isOn);
    void ShowBrands();
    void ShowUserEquipmentBtn();
    void PlaceFinder();
    void OnPhotoStep(engine::SceneObject& container, engine::Button& shutter, bool on);
    void OnExpandBtn();
    void ShowStory();
    // A bubble of the tutorial, with a frame around what it speaks of. With a tap the rest of the screen is dark.
    void Guide(BubbleText& bubble, const engine::Button& control, bool show, bool withTick, const std::string& text,
               engine::Action<> onTap = nullptr, bool asFirstSibling = false);
    void GuideRotation(bool show);

    GridListViewHandler<BasicIconElementView, BasicIconElementViewModel> brands_;
};
