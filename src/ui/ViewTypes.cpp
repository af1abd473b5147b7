/*
 * Prepares the view framework in one call: it gives the binding manager its actions for the
 * controls and registers the component types of the engine's UI, animations, touch, lists,
 * widgets, effects and views. A component that scene files name has to be in one of these lists.
 */
#include "ui/ViewTypes.h"

#include "core/binding/BindingManager.h"
#include "engine/ui/Ui.h"
#include "ui/animation/AnimationProfile.h"
#include "ui/binding/ControlBindings.h"
#include "ui/binding/ImageBindAction.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/effect/UILock.h"
#include "ui/list/ListTypes.h"
#include "ui/touch/GestureEvents.h"
#include "ui/view/LoadingView.h"
#include "ui/view/PopupView.h"
#include "ui/view/SpawnPool.h"
#include "ui/widget/WidgetTypes.h"

// Binds each control class to one action object, which serves the controls of that class.
static void AddControls(BindingManager& bindings) {
    bindings.Add<engine::Toggle>(std::make_shared<ToggleBindAction>());
    bindings.Add<engine::Text>(std::make_shared<TextBindAction>());
    bindings.Add<engine::Button>(std::make_shared<ButtonBindAction>());
    bindings.Add<engine::Image>(std::make_shared<ImageBindAction>());
    bindings.Add<engine::RawImage>(std::make_shared<RawImageBindAction>());
}

void RegisterViewTypes() {
    // Only the function is stored here; the actions are made when it is called with a manager.
    BindingManager::AddControls = AddControls;
    engine::RegisterUiTypes();
    Common::RegisterAnimationTypes();
    RegisterTouchTypes();
    RegisterListTypes();
    RegisterWidgetTypes();
    engine::RegisterTypes<SpawnPool, UIEffectManager, HighlightMask, UILock>();
    engine::RegisterTypes<PopupButton, PopupView, LoadingView, NetworkUnstableView>();
}
