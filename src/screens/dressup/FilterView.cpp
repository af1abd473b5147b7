#include "screens/dressup/FilterView.h"

#include "core/SoundManager.h"
#include "engine/run/Tween.h"
#include "game/GameManager.h"

using namespace engine;

void FilterView::Describe(TypeBuilder<FilterView>& type) {
    type.Base<UIView<FilterViewModel>>();
    FIELDS(Positioner, FilterList, FilterSelectionListAdapter, mStickeyHeadItem, ApplyBtn, ResetBtn, CloseBtn);
}

void FilterView::FinishInit() {
    UIView::FinishInit();
    FilterViewModel& panel = *ViewModel();
    OnTap(MEMBER(*this, ApplyBtn), [&panel] { panel.Apply(); });
    OnTap(MEMBER(*this, ResetBtn), [&panel] { panel.Reset(); });
    OnTap(MEMBER(*this, CloseBtn), [&panel] {
        SoundManager::Instance()->Play(SoundTag::NormalButton);
        panel.Close();
    });
    Follow(MEMBER(panel, PanelPosition), &FilterView::OnPanelPositionChanged);
    Follow(MEMBER(panel, RemoveSelectedFilterIndex),
           [this](int index) { FilterSelectionListAdapter->RemoveItemsFrom(index, 1); });
    Follow(MEMBER(panel, AddSelectedFilter), [this](const std::shared_ptr<FilterSelectedElementViewModel>& chip) {
        FilterSelectionListAdapter->InsertItemAtEnd(chip);
    });
    GameManager::Instance->DelayFrame(3, WhileAlive(this, [this] { ShowLists(); }));
}

// By now the panel has been told what it is for.
void FilterView::ShowLists() {
    auto panel = ViewModel();
    if (!panel || !panel->FilterTreeListDataHandler) return;
    tree_.InitListView(*FilterList, panel->FilterTreeListDataHandler, "FilterElementHeaderView", "FilterElementView");
    tree_.AddStickeyHeadHandler(*mStickeyHeadItem);
    Follow(MEMBER(*panel, ReloadFilterShownItem), [this] { FilterList->RefreshAllShown(); });
    FilterSelectionListAdapter->InitAdapter(
        WhileAlive(this, [this] { FilterSelectionListAdapter->SetItems(ViewModel()->SelectedElementList); }));
}

void FilterView::OnPanelPositionChanged(float position) {
    auto* sheet = Positioner.Get();
    Tween::To([sheet] { return sheet->Pivot(); }, [sheet](Vec2 pivot) { sheet->SetPivot(pivot); },
              Vec2(position > 0 ? 0 : 1, sheet->Pivot().y), 0.6f)
        .Target(sheet);
}
