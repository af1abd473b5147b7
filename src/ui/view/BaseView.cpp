/*
 * Takes a view from waking to its end. OnCreated starts the opening effect and FinishInit
 * announces the view. Close plays the leaving effect, if there is one, and ends in FinalCloseView,
 * which pools or destroys the object and then tells the listeners. A view destroyed from elsewhere
 * gets there through OnDestroyed, so both ways share one teardown.
 */
#include "ui/view/BaseView.h"

#include "core/util/UIRectExtensions.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "game/GameManager.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/SpawnPool.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using CoreExtensions::UIRectExtensions;

void BaseView::Describe(TypeBuilder<BaseView>& type) {
    type.Base<NotifyPropertyBehaviour>();
    FIELDS(PanelTweenEffect);
    type.Field<&BaseView::TweenTarget>("TweenTarget", {.neededWith = "PanelTweenEffect"});
}

void BaseView::OnCreated() {
    if (PanelTweenEffect != ::PanelTweenEffect::None && UIEffectManager::Instance) {
        UIEffectManager::Instance->OpenPanelTweenEffect(PanelTweenEffect, *this);
    }
}

void BaseView::FinishInit() {
    OnViewOpenned(this);
    UIViewController::Instance()->DoRegisteredOpenAction(*this);
}

void BaseView::StayBelowTopBar() {
    UIRectExtensions::Top(RectOf(*this), -UIViewController::Instance()->TopOffset());
}
void BaseView::StayBetweenBars() {
    StayBelowTopBar();
    UIRectExtensions::Bottom(RectOf(*this), UIViewController::Instance()->BottomOffset());
}

void BaseView::Close(engine::Action<> onClosed, bool cache) {
    if (closing_) return;
    // A view that goes to the pool isn't marked, or Close would return early the next time it is
    // used.
    if (!cache) closing_ = true;
    if (PanelTweenEffect == ::PanelTweenEffect::None || !UIEffectManager::Instance) {
        return FinalCloseView(onClosed, cache, true);
    }
    // A button that was pressed once must not be pressed again while the view leaves.
    if (!cache) {
        CanvasGroup* group = GetComponent<CanvasGroup>();
        if (!group) group = &Owner().AddComponent<CanvasGroup>();
        group->SetEnabled(true);
        group->interactable = false;
    }
    // The view can be destroyed while the effect plays; the callback then finds an empty reference
    // and does nothing.
    UIEffectManager::Instance->ClosePanelTweenEffect(PanelTweenEffect, *this, [self = Ref(this), onClosed, cache] {
        if (self) self->FinalCloseView(onClosed, cache, true);
    });
}

// The destroy hook passes deSpawn as false because the object is already going. With true,
// DestroyNow runs that hook, which enters this method a second time and completes its own pass
// before the outer one continues.
void BaseView::FinalCloseView(const engine::Action<>& onClosed, bool cache, bool deSpawn) {
    if (cache) {
        // The pooled object lives on, so its tick registration and view-model stay.
        SpawnPool::Instance->DeSpawn(Owner(), true);
    } else {
        closing_ = true;
        if (GameManager::Instance) GameManager::Instance->RemoveOnGameTick({this, &BaseView::OnGameUpdate});
        NotifyPropertyBehaviour::Close();
        // Its destroy hook runs inside: the closed notification is heard before the opener's callback.
        if (deSpawn && Alive() && Owner().Alive()) DestroyNow(&Owner());
        onClosed();
        viewModel_ = nullptr;
    }
    if (Scene::Ending()) return;  // whoever would be told goes as well
    OnViewClosed(this);
    // After a nested pass from the destroy hook the outer pass raises the event again; clearing it
    // here keeps listeners from hearing it twice.
    OnViewClosed.Clear();
    UIViewController::Instance()->DoRegisteredCloseAction(*this);
}

void BaseView::OnDestroyed() {
    FinalCloseView(nullptr, false, false);
}
