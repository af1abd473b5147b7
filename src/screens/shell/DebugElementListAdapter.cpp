/*
 * Shows rows that grow between the list's expected height and the measured height of their text
 * plus detail. A spare row, set up in OnStart from the same template, does the measuring, and each
 * row model keeps its result until it is marked stale. A tap fills expanding_, which OnUpdate then
 * advances, so one row moves at a time. The open amount lives in the row model, not in its holder.
 */
#include "screens/shell/DebugElementListAdapter.h"

#include <cmath>

#include "engine/run/Loop.h"

using namespace engine;

void MyParams::Describe(TypeBuilder<MyParams>& type) {
    type.Base<ListParams>();
}

void FitterVH::CollectViews() {
    MyVH::CollectViews();
    CSF = &root->Owner().AddComponent<ContentSizeFitter>();
    CSF->SetVertical(ContentSizeFitter::FitMode::Preferred);
    root->SetAnchors({0, 0}, {1, 0});
    root->SetPivot({0.5f, 1});
    root->SetSizeWithAnchors(Axis::Vertical, 1234);
    // The anchors stretch the line to its parent's width, so text wraps as it would there, while
    // this offset keeps it out of sight.
    root->SetAnchoredPosition({0, -30000});
}

void DebugElementListAdapter::InitAdapter(Action<> initAction) {
    if (std::exchange(initCalled_, true)) return;
    if (IsInitialised()) {
        initAction();
    } else {
        initialised += std::move(initAction);
    }
}

void DebugElementListAdapter::OnStart() {
    fitter_.Init(*Parameters.itemTemplate, GetViewport(), -1);
    ListAdapter::OnStart();
}

std::unique_ptr<MyVH> DebugElementListAdapter::CreateViewsHolder(int itemIndex) {
    auto holder = ListAdapter::CreateViewsHolder(itemIndex);
    // The handler keeps the holder, not the index, so a tap uses whichever row the holder shows at
    // that moment.
    holder->LogElementView->ExpandBtn->onClick += [this, made = holder.get()] { OnExpandCollapseButtonClicked(*made); };
    return holder;
}

void DebugElementListAdapter::UpdateViewsHolder(MyVH& holder) {
    auto& row = Data[holder.itemIndex];
    holder.LogElementView->SetItemData(row, holder.itemIndex);
    if (row->ExpandedAmount > 0) ScheduleTwinPass();
}
void DebugElementListAdapter::UpdateItemSizeOnTwinPass(ViewsHolder& holder) {
    holder.root->SetSizeWithAnchors(Axis::Vertical, UpdateAndGetModelCurrentSize(*Data[holder.itemIndex]));
    ListAdapter::UpdateItemSizeOnTwinPass(holder);
}

float DebugElementListAdapter::UpdateAndGetModelExpandedSize(LogElementViewModel& row) {
    if (!row.HasPendingExpandedSizeChange()) return row.ExpandedSize;
    // The measuring line must not become the row's own view.
    fitter_.LogElementView->Text->SetText(row.Text() + "\n" + row.Detail());
    // The height is read right after, so the layout has to be rebuilt first or it would belong to
    // the previous text.
    Layout::RebuildNow(*fitter_.root);
    row.ExpandedSize = fitter_.root->Height();
    row.SetHasPendingExpandedSizeChange(false);
    return row.ExpandedSize;
}
float DebugElementListAdapter::UpdateAndGetModelCurrentSize(LogElementViewModel& row) {
    // With an expected size of 50, a full size of 250 and an amount of 0.5 this gives 150.
    return std::lerp(ExpectedSize(), UpdateAndGetModelExpandedSize(row), row.ExpandedAmount);
}

double DebugElementListAdapter::Now() const {
    return Parameters.useUnscaledTime ? Time::Unscaled() : Time::Game();
}

void DebugElementListAdapter::OnExpandCollapseButtonClicked(const MyVH& holder) {
    // A running move jumps to its end first, which leaves its row at exactly 0 or 1.
    if (expanding_) AdvanceExpandCollapseAnimation(true);
    float from = Data[holder.itemIndex]->ExpandedAmount;
    expanding_ = Expanding{holder.itemIndex, Now(), from, from == 1 ? 0.f : 1.f};
}

void DebugElementListAdapter::AdvanceExpandCollapseAnimation(bool finish) {
    auto way = *expanding_;
    float t = finish ? 1 : std::min(float(Now() - way.start) / ExpandSeconds, 1.f);
    auto& row = *Data[way.index];
    // The root makes the move quick at first: after 0.05 of 0.2 seconds t is 0.25 and the row is
    // already half way.
    row.ExpandedAmount = way.from + (way.to - way.from) * std::sqrt(t);
    ChangeItemSize(way.index, UpdateAndGetModelCurrentSize(row));
    if (t >= 1) expanding_.reset();
}

void DebugElementListAdapter::OnUpdate() {
    ListAdapter::OnUpdate();
    if (IsInitialised() && expanding_) AdvanceExpandCollapseAnimation();
}
void DebugElementListAdapter::OnDisabled() {
    expanding_.reset();
    ListAdapter::OnDisabled();
}
void DebugElementListAdapter::OnItemCountChanged(int, int) {
    // The stored index may mean another row once rows come or go, so the move is dropped.
    expanding_.reset();
}
void DebugElementListAdapter::OnAreaResized() {
    // A new width can wrap the text differently, so measured heights no longer hold.
    for (auto& row : Data) row->SetHasPendingExpandedSizeChange(true);
}
