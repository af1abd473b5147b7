// The side panel of worn items, see UserEquipmentViewModel.
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "screens/dressup/DressupElementView.h"
#include "screens/dressup/UserEquipmentViewModel.h"
#include "ui/list/GridListViewHandler.h"

class UserEquipmentView : public UIView<UserEquipmentViewModel> {
    DESCRIBED(UserEquipmentView)
public:
    engine::Ref<engine::Text> Title;
    engine::Ref<engine::ListView> ProductListView;
    engine::Ref<engine::Button> BackBtn;
    engine::Ref<engine::RectTransform> BackBtnTarget;  // what the tutorial frames
    engine::Ref<engine::SceneObject> BuyItemContainer;
    engine::Ref<engine::Text> EmptyText, BuyTitle, BuyMsg, BuyBtnText;
    engine::Ref<engine::Button> BuyBtn;
    engine::Ref<engine::Text> CoinText, GemText;
    engine::Ref<engine::SceneObject> CoinContainer, GemContainer;

    void Init() override;
    void FinishInit() override;
    void UpdateBuyUI();

private:
    void OnBack();
    void HighlightBack(bool on);

    GridListViewHandler<DressupElementView, DressupElementViewModel> products_;
};
