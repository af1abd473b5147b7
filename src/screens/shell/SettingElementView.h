// A row of the settings: a switch, a choice, or the way to another page.
#pragma once

#include "engine/run/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/list/UICollectionView.h"

// Carries what one row shows, plus the event that gives it its behaviour. Nothing in here changes
// IsOn on a tap: a handler of OnClicked has to do it, and gets the row itself to read or change.
class SettingElementViewModel : public UICollectionViewModel {
public:
    std::string Title, Value;
    std::string TitleIcon;  // of the main atlas
    bool ShowEnterIcon = false, ShowToggle = false;
    PROPERTY(IsOn, bool)
    engine::Event<SettingElementViewModel&> OnClicked;

    void OnBtnClicked() { OnClicked(*this); }
    // Raises the same event as the row's button, so a handler can't tell the two taps apart.
    void OnToggleBtnClicked() { OnClicked(*this); }
};

class SettingElementView : public UICollectionView<SettingElementViewModel> {
    DESCRIBED(SettingElementView)
public:
    engine::Ref<engine::Button> Btn, ToggleButton;
    engine::Ref<engine::Image> TitleIcon, EnterIcon, ToggleBG;
    engine::Ref<engine::Text> Title, Value;
    engine::Ref<engine::SceneObject> ToggleContainer;
    engine::Ref<engine::RectTransform> Toggle;  // the knob
    engine::Color ToggleOnColor, ToggleOffColor;

    void SetItemData(std::shared_ptr<SettingElementViewModel> itemData, int itemIndex) override;

private:
    void ShowSwitch(bool isOn, bool atOnce);
    // The knob's current move, kept so that the next change can stop it before starting its own.
    engine::Tween slide_;
};
