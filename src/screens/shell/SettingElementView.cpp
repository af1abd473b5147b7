/*
 * Shows one row of the settings and keeps its switch in step with the view-model. SetItemData
 * fills the texts, turns the optional parts on or off and follows IsOn; ShowSwitch then colours
 * the background and moves the knob. A tap goes to the view-model alone, so the switch moves only
 * once IsOn has changed.
 */
#include "screens/shell/SettingElementView.h"

#include "core/util/ImageExtensions.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

void SettingElementView::Describe(TypeBuilder<SettingElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(Btn, ToggleButton, TitleIcon, EnterIcon, ToggleBG, Title, Value, ToggleContainer, Toggle, ToggleOnColor,
           ToggleOffColor);
}

void SettingElementView::SetItemData(std::shared_ptr<SettingElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    if (!itemData) return;
    TitleIcon->Owner().SetActive(!itemData->TitleIcon.empty());
    if (!itemData->TitleIcon.empty())
        CoreExtensions::ImageExtensions::SetSprite(*TitleIcon, *AtlasManager::Instance->MainUIAtlas,
                                                   itemData->TitleIcon);
    Title->SetText(itemData->Title);
    Value->SetText(itemData->Value);
    EnterIcon->Owner().SetActive(itemData->ShowEnterIcon);
    ToggleContainer->SetActive(itemData->ShowToggle);
    OnTap(MEMBER(*this, Btn), &Model::OnBtnClicked);
    OnTap(MEMBER(*this, ToggleButton), &Model::OnToggleBtnClicked);
    // The flag is true for the first call alone: a freshly filled row puts its knob in place at
    // once, and later changes slide.
    Follow(
        MEMBER(*itemData, IsOn),
        [this, first = true](bool isOn) mutable { ShowSwitch(isOn, std::exchange(first, false)); }, true);
}

void SettingElementView::ShowSwitch(bool isOn, bool atOnce) {
    // A slide still under way would go on writing the position and pull the knob towards its
    // former side.
    slide_.Kill();
    ToggleBG->SetColor(isOn ? ToggleOnColor : ToggleOffColor);
    // The knob goes to x 45 when on and to -47 when off; its height stays as laid out.
    Vec2 place{isOn ? 45.f : -47.f, Toggle->AnchoredPosition().y};
    if (atOnce) return Toggle->SetAnchoredPosition(place);
    slide_ = Tween::To([knob = Toggle] { return knob->AnchoredPosition(); },
                       [knob = Toggle](Vec2 at) { knob->SetAnchoredPosition(at); }, place, 0.4f)
                 .Target(Toggle.Get());
}
