// The player's own page, one of the five main screens: picture, name and level, and below them three tabs with her
// figures, her letters and her looks.
#pragma once

#include "engine/ui/InputField.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "screens/shell/ProfileViewModel.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/list/GridListViewHandler.h"
#include "ui/list/ListViewHandler.h"
#include "ui/view/ViewMarkers.h"
#include "ui/widget/BubbleText.h"

class ProfileView : public UIView<ProfileViewModel>, public ISingletonView {
    DESCRIBED(ProfileView)
public:
    engine::Ref<engine::Toggle> ProfileToggle, InBoxToggle, ProfileResultToggle;
    engine::Ref<engine::Toggle> ResultAllToggle, ResultFashionTogggle, ResultMakeupTogggle, ResultTop10Togggle;
    engine::Ref<engine::Text> ProfileToggleText, InBoxText, ResultToggleText, NoEntriesText, StyleMyLookText, XP,
        LevelText;
    engine::Ref<engine::SceneObject> ProfileContainer, InBoxContainer, ProfileResultContainer;
    engine::Ref<engine::ListView> ProfileInfoList, InBoxList, ProfileResultList;
    engine::Ref<IndicatorView> InBoxIndicator;
    engine::Ref<engine::RawImage> PlayerIcon;
    engine::Ref<engine::Image> PlayerDefaultIcon;
    engine::Ref<engine::Button> EditIconBtn, EditIconBtn2, EditNameBtn, EditNameBtn2, StyleLookBtn, LevelBtn;
    engine::Ref<engine::RectTransform> SnapShotBtnRT, EditNameBtnRT;
    engine::Ref<BubbleText> SnapShotBubbleText, EditNameBubbleText;
    engine::Ref<engine::InputField> EditNameInputField;
    engine::Ref<engine::Slider> LevelBar;

    void RefreshPlayerIcon();

    void Init() override;
    void FinishInit() override;
    void OnDestroyed() override;

private:
    void BindTabs();
    void BindLists();
    void BindButtons();
    void BindTutorial();
    void ShowLevel();
    void OnMainToggleChanged(const engine::Ref<engine::Toggle>& toggle, ProfileToggleTag tag, bool isOn);
    void OnResultToggleChanged(ProfileResultTag tag, bool isOn);
    void UpdateInBox();
    void ShowResults();
    void OnEditNameBtnClicked();
    void OnNameEdited(const std::string& text);
    void OnEditIconClicked();
    void ShowHint(bool on, bool forced, BubbleText& bubble, const engine::Ref<engine::RectTransform>& target,
                  const std::string& text, void (ProfileView::*onTapped)());

    std::shared_ptr<RawImageBindAction> imageBind_;
    ListViewHandler<ProfileInfoElementView, ProfileInfoElementViewModel> infos_;
    ListViewHandler<InBoxElementView, InBoxElementViewModel> letters_;
    GridListViewHandler<ProfileResultElementView, ProfileResultElementViewModel> results_;
    bool firstMainToggleInit_ = true, firstResultInit_ = true;  // the screen opens without sounds
    ProfileResultTag currentProfileResultTag_ = ProfileResultTag::ALL;
};
