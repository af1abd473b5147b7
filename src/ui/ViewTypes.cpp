#include "ui/ViewTypes.h"

#include "engine/ui/Ui.h"
#include "ui/animation/AnimationProfile.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/effect/UILock.h"
#include "ui/list/ListTypes.h"
#include "ui/touch/GestureEvents.h"
#include "ui/view/LoadingView.h"
#include "ui/view/PopupView.h"
#include "ui/view/SpawnPool.h"
#include "ui/widget/WidgetTypes.h"

void RegisterViewTypes() {
    engine::RegisterUiTypes();
    Common::RegisterAnimationTypes();
    RegisterTouchTypes();
    RegisterListTypes();
    RegisterWidgetTypes();
    engine::RegisterTypes<SpawnPool, UIEffectManager, HighlightMask, UILock>();
    engine::RegisterTypes<PopupButton, PopupView, LoadingView, NetworkUnstableView>();
}
