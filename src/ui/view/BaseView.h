// Everything that opens and closes: screens, panels, popups and list items. Holds the view-model and the views that
// were opened inside this one, plays the opening and closing effect and takes everything down in a fixed order.
// Concrete views derive from UIView.
#pragma once

#include "core/binding/NotifyPropertyBehaviour.h"
#include "engine/scene/Template.h"
#include "engine/ui/RectTransform.h"
#include "ui/effect/PanelTweenEffect.h"
#include "ui/view/BaseViewModel.h"

class BaseView : public NotifyPropertyBehaviour, public engine::NeedsRectangle {
    DESCRIBED(BaseView)
public:
    ::PanelTweenEffect PanelTweenEffect = ::PanelTweenEffect::None;
    engine::Ref<engine::RectTransform> TweenTarget;  // what the effect moves
    std::vector<engine::Ref<BaseView>> ChildViewList;

    engine::Event<> OnFinishInit;            // once, before the view-model's OnViewShowed
    engine::Event<BaseView*> OnViewOpenned;  // before the first picture
    engine::Event<BaseView*> OnViewClosed;   // once; the view has no view-model any more

    // None after the view has closed.
    std::shared_ptr<BaseViewModel> ViewModel() const { return viewModel_; }
    void SetViewModel(std::shared_ptr<BaseViewModel> viewModel) { viewModel_ = std::move(viewModel); }
    // From the first call of Close on: it takes no more input and doesn't count as open.
    bool IsClosing() const { return closing_; }

    // At the end of waking; the opener's onLoaded comes after it.
    virtual void Init() {}
    // Once, before the first picture. Call the base first.
    virtual void FinishInit();
    // `cache` keeps the scene object for the next view of the kind.
    virtual void Close(engine::Action<> onClosed, bool cache);
    using NotifyPropertyBehaviour::Close;
    virtual void OnGameUpdate() {}

    void OnCreated() override;
    void OnDestroyed() override;

protected:
    // For screens that leave room for the frame's bars: the wallet above, the navigation below.
    void StayBelowTopBar();
    void StayBetweenBars();

private:
    void FinalCloseView(const engine::Action<>& onClosed, bool cache, bool deSpawn);

    std::shared_ptr<BaseViewModel> viewModel_;
    bool closing_ = false;
};
