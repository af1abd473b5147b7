/*
 * Shows the developers' panel: a button list, a log list, a statistics list and three clock texts.
 * Init wires taps, flags and the adapters' ready actions; FinishInit hides the panel to the left
 * and follows the view model's lists. Each list can become ready before or after its rows arrive,
 * so both events lead to the same update method, which returns early until the list is ready. The
 * adapters hold their own row vectors, which are trimmed here apart from the view model's.
 */
#include "screens/shell/DebugView.h"

#include "core/UIThreadDispatcher.h"
#include "engine/base/Text.h"
#include "engine/device/Input.h"
#include "engine/run/Tween.h"
#include "game/GameManager.h"
#include "screens/shell/LevelUpView.h"
#include "screens/store/NewDealPopupView.h"
#include "services/DealService.h"
#include "services/LevelService.h"
#include "services/ServiceManager.h"
#include "services/TimeManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using Kovrel::Threading::UIThreadDispatcher;

void DebugButton::Describe(TypeBuilder<DebugButton>& type) {
    type.Base<Component>();
    FIELDS(Button, Label, Number);
}

void DebugView::Describe(TypeBuilder<DebugView>& type) {
    type.Base<UIView<DebugViewModel>>().Marker<IDebugView>();
    FIELDS(ShowBtn, CloseBtn, ShowBtnCanvasGroup, Positioner, ButtonListView, DebugElementListAdapter,
           StatsElementListAdapter, LastUpdateTime, GameTime, CurrentTime);
}

void DebugView::Init() {
    UIView::Init();
    auto panel = ViewModel();
    OnTap(MEMBER(*this, ShowBtn), [this] { SlideTo({0, 0}); });
    OnTap(MEMBER(*this, CloseBtn), &DebugView::SlideOut);
    Follow(MEMBER(*panel, Minimize), &DebugView::SlideOut);
    Follow(MEMBER(*panel, ShowDebugUI), &DebugView::ApplyDisplayFlag);
    DebugElementListAdapter->InitAdapter({this, &DebugView::OnUpdateEntity});
    StatsElementListAdapter->InitAdapter({this, &DebugView::OnUpdateStats});
}

void DebugView::FinishInit() {
    UIView::FinishInit();
    // Both offsets get the same value, so the panel moves without changing size. A width of 600
    // puts both at -600.
    Vec2 hidden{-Positioner->Width(), 0};
    Positioner->SetOffsetMax(hidden);
    Positioner->SetOffsetMin(hidden);
    auto panel = ViewModel();
    Follow(MEMBER(*panel, Logs), &DebugView::OnUpdateEntity, true);
    Follow(MEMBER(*panel, StatsLogs), &DebugView::OnUpdateStats, true);
    ButtonListView->Init(int(panel->DebugButtonInfoList.size()), [this](int index) { return OnButtonUpdate(index); });
    Follow(MEMBER(*panel, DebugButtonInfoList), &DebugView::OnUpdateButtonList, true);
}

// Moves both edges by equal tweens from wherever they are now, so a slide can also start from a
// half-open position.
void DebugView::SlideTo(Vec2 offset) {
    Tween::To([this] { return Positioner->OffsetMax(); }, [this](Vec2 to) { Positioner->SetOffsetMax(to); }, offset,
              0.5f)
        .Target(this);
    Tween::To([this] { return Positioner->OffsetMin(); }, [this](Vec2 to) { Positioner->SetOffsetMin(to); }, offset,
              0.5f)
        .Target(this);
}
void DebugView::SlideOut() {
    SlideTo({-Positioner->Width(), 0});
}

void DebugView::ApplyDisplayFlag() {
    bool show = ViewModel()->ShowDebugUI;
    // Only the alpha changes; the button's object itself stays active.
    ShowBtnCanvasGroup->SetAlpha(show ? 1 : 0);
    if (auto& overlay = GameManager::Instance->PerformanceOverlay) overlay->SetActive(show);
}

ListItem* DebugView::OnButtonUpdate(int index) {
    auto& buttons = ViewModel()->DebugButtonInfoList;
    // The list may ask for an index that does not exist; null tells it that there is no item.
    if (index < 0 || index >= int(buttons.size())) return nullptr;
    auto* item = dynamic_cast<DebugButton*>(ButtonListView->NewItem("TempBtn"));
    item->Label->SetText(buttons[size_t(index)].Text);
    item->Number->SetText(std::to_string(index + 1) + "  )");
    // Without this, a used item handed back by NewItem would also run the action of its earlier
    // row.
    item->Button->onClick.Clear();
    // The action is copied into the handler, so it does not depend on the vector staying where it
    // is.
    item->Button->onClick += [button = item->Button, action = buttons[size_t(index)].Action] { action(*button); };
    return item;
}
void DebugView::OnUpdateButtonList() {
    ButtonListView->SetItemCount(int(ViewModel()->DebugButtonInfoList.size()), false);
}

void DebugView::OnUpdateEntity() {
    auto panel = ViewModel();
    auto& list = *DebugElementListAdapter;
    if (!panel || !list.IsInitialised()) return;
    // An empty list takes all rows at once, and these already include the latest one.
    if (list.Data.Count() == 0) return list.SetItem(panel->Logs);
    // The same row can be announced twice, by the list getting ready and by a change of Logs;
    // comparing pointers keeps it from being added again.
    if (!panel->LatestLog || list.Data[list.Data.Count() - 1] == panel->LatestLog) return;
    list.AddOneItemAtEnd(panel->LatestLog);
    // The oldest rows stand at the front. With 1001 rows the second argument is 1 and one row
    // goes; below 1000 it is negative and there is nothing to trim.
    list.Data.Remove(0, list.Data.Count() - DebugViewModel::MostRows);
}

void DebugView::OnUpdateStats() {
    auto panel = ViewModel();
    if (!panel || !StatsElementListAdapter->IsInitialised()) return;
    // Read before queueing. If two events arrive while the list is empty, both actions set the
    // whole of StatsLogs, so neither event is lost or doubled.
    bool held = StatsElementListAdapter->Data.Count() > 0;
    UIThreadDispatcher::EnqueueOnMainThread(
        [list = StatsElementListAdapter, panel, held, latest = panel->LatestStatLog] {
            // The list may be gone by the time the queued action runs.
            if (!list) return;
            if (!held) return list->SetItem(panel->StatsLogs);
            list->AddOneItemAtStart(latest);
            list->Data.Remove(DebugViewModel::MostRows, list->Data.Count());
        });
}

// Both keys work whether the panel is slid in or not, as nothing here asks for its position.
void DebugView::OnUpdate() {
    if (Input::WentDown(KeyCode('D'))) {
        Open<NewDealPopupView>(
            [](NewDealPopupViewModel& popup) { popup.Init(ServiceManager::Instance()->DealService->NUXTheme()); });
    }
    if (Input::WentDown(KeyCode('L'))) {
        Open<LevelUpView>(
            [](LevelUpViewModel& popup) { popup.Init(ServiceManager::Instance()->LevelService->CurrentLevel()); });
    }
}

void DebugView::OnGameUpdate() {
    UIView::OnGameUpdate();
    auto& clock = *TimeManager::Instance;
    LastUpdateTime->SetText(clock.LastUpdateTime.ToText());
    GameTime->SetText(NumberText(clock.GameTime));
    CurrentTime->SetText(clock.CurrentTime().ToText());
}
