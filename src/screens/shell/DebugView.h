// The developers' panel. It slides in over the game from the left.
#pragma once

#include "engine/ui/Canvas.h"
#include "engine/ui/ListView.h"
#include "screens/shell/DebugElementListAdapter.h"
#include "screens/shell/DebugViewModel.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"

// One action of the panel.
class DebugButton : public engine::Component, public engine::ListItem {
    DESCRIBED(DebugButton)
public:
    engine::Ref<engine::Button> Button;
    // Number shows the place counted from one, so index 0 reads "1  )".
    engine::Ref<engine::Text> Label, Number;
};

class DebugView : public UIView<DebugViewModel>, public IDebugView {
    DESCRIBED(DebugView)
public:
    engine::Ref<engine::Button> ShowBtn, CloseBtn;
    engine::Ref<engine::CanvasGroup> ShowBtnCanvasGroup;
    // Offsets of zero put it on screen; minus its own width in x hides it on the left.
    engine::Ref<engine::RectTransform> Positioner;
    engine::Ref<engine::ListView> ButtonListView;
    // The first member has the name of its type, hence the leading colons. One instance shows log
    // lines, the other statistics events.
    engine::Ref<::DebugElementListAdapter> DebugElementListAdapter, StatsElementListAdapter;
    engine::Ref<engine::Text> LastUpdateTime, GameTime, CurrentTime;

    void Init() override;
    void FinishInit() override;
    void OnUpdate() override;
    void OnGameUpdate() override;
    void OnUpdateEntity();
    void OnUpdateStats();
    void OnUpdateButtonList();

private:
    // Fills one row of ButtonListView from the view model, or returns null when the index is out
    // of range.
    engine::ListItem* OnButtonUpdate(int index);
    void SlideTo(engine::Vec2 offset);
    void SlideOut();
    void ApplyDisplayFlag();
};
