#include "screens/dressup/FilterSelectedElementView.h"

#include "game/GameManager.h"

using namespace engine;

void FilterSelectedElementView::Describe(TypeBuilder<FilterSelectedElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(DisplayName, Btn, layout, layoutRT);
}

void FilterSelectedElementView::SetItemData(std::shared_ptr<FilterSelectedElementViewModel> itemData,
                                            Action<> onFinish) {
    OnApplyFinish = std::move(onFinish);
    SetItemData(std::move(itemData), 0, 0);
}
void FilterSelectedElementView::SetItemData(std::shared_ptr<FilterSelectedElementViewModel> itemData, int headerIndex,
                                            int itemIndex) {
    TreeElementView::SetItemData(itemData, headerIndex, itemIndex);
    if (itemData) ApplyBindings();
}

void FilterSelectedElementView::ApplyBindings() {
    // The tap may remove the very chip.
    OnTap(MEMBER(*this, Btn), [this] { std::shared_ptr(ViewModel())->OnBtnClicked(); });
    DisplayName->SetText(ViewModel()->DisplayName);
    Layout::RebuildNow(*layoutRT);
    GameManager::Instance->DelayFrame(3, WhileAlive(this, [this] { OnApplyFinish(); }));
}
