/*
 * Ties a view to its view-model. Waking makes the model, links it back to the view and joins the
 * game clock before Init; FinishInit, run at the start, announces the opening and then tells the
 * model that it is shown. Ticks are passed on for as long as the view holds a model.
 */
#include "ui/view/UIView.h"

#include "data/LocalizationService.h"
#include "game/GameManager.h"
#include "services/ServiceManager.h"
#include "ui/FontManager.h"

using namespace engine;

void ViewBase::OnCreated() {
    BaseView::OnCreated();
    SetViewModel(MakeViewModel());
    auto viewModel = ViewModel();
    viewModel->View = this;
    viewModel->OnViewShowing();
    FontManager::SetFont(*this);
    if (GameManager::Instance) {
        // Registered as a BaseView with the same method that FinalCloseView names when it removes
        // the tick. The call is virtual, so overrides still run.
        GameManager::Instance->AddOnGameTick({static_cast<BaseView*>(this), &BaseView::OnGameUpdate});
    } else {
        Log::Warning("GameManager not found. Ignoring view.OnViewUpdate");
    }
    Init();
}

void ViewBase::FinishInit() {
    BaseView::FinishInit();
    OnFinishInit();
    // A listener told just above may have closed the view, which leaves it without a model.
    if (auto viewModel = ViewModel()) {
        viewModel->OnViewShowed();
    } else {
        Log::Warning("No ViewModel: " + Owner().name);
    }
}

void ViewBase::OnGameUpdate() {
    if (auto viewModel = ViewModel()) viewModel->OnViewUpdate();
}

LaterService<Kovrel::KVS::Localization::LocalizationService> ViewBase::LocalizationService() {
    return ServiceManager::Instance()->LocalizationService;
}
const GlobalNamingText& ViewBase::GlobalNamingText() {
    return LocalizationService()->GlobalNamingText;
}
void ViewBase::ThrowOtherViewModel() const {
    throw InvalidOperationError(TypeName() + " has a view-model of another kind");
}
