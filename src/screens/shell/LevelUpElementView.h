// One line of a level-up: an old value and the new one.
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/list/ElementListAdapter.h"

class LevelUpElementViewModel : public UICollectionViewModel {
public:
    std::string IconPath;  // a sprite of the main atlas
    std::string Msg, From, To;
    engine::Color Color32 = engine::Color::White;  // of the icon

    void Init() {}
    void OnBtnClicked() {}
};

class LevelUpElementView : public UICollectionView<LevelUpElementViewModel> {
    DESCRIBED(LevelUpElementView)
public:
    engine::Ref<engine::Button> Btn;
    engine::Ref<engine::Image> Icon;
    engine::Ref<engine::Text> Msg, From, To;

    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<LevelUpElementViewModel> itemData, int itemIndex) override;
};

using LevelUpElementViewHolder = ElementViewHolder<LevelUpElementView>;
class LevelUpElementListAdapter : public ElementListAdapter<LevelUpElementView, LevelUpElementViewModel> {};
