/*
 * Closes a screen from the model's side and times its loading icon. Close takes down the icon and
 * the model's own base first, then asks the view to leave and raises OnClosed when that is done.
 * While the icon is shown, OnViewUpdate counts ticks towards the time-out.
 */
#include "ui/view/BaseViewModel.h"

#include "data/LocalizationService.h"
#include "services/ServiceManager.h"
#include "ui/view/LoadingView.h"
#include "ui/view/UIViewController.h"

using namespace engine;

void BaseViewModel::OnViewUpdate() {
    if (!isLoading_) return;
    // With a LoadingTimeOut of 3 the action first runs on the fourth tick.
    if (++loadingTimeTick_ > LoadingTimeOut) LoadingTimeOutAction();
}

void BaseViewModel::Close() {
    if (closing_) return;
    // Set before anything else, so a call that comes back during the closing can't raise OnClosed
    // twice.
    closing_ = true;
    auto self = std::static_pointer_cast<BaseViewModel>(shared_from_this());  // the view is about to let go of it
    if (isLoading_) CloseLoadingIcon();                                       // nobody else would
    NotifyPropertyBase::Close();
    if (!View) return OnClosed();  // it went with its scene or its parent
    View->Close([self] { self->OnClosed(); }, false);
}

// A count that is already running goes on and is measured against the new limit.
void BaseViewModel::SetLoadingTimeOut(int timeoutSecond, engine::Action<> timeOutAction) {
    LoadingTimeOut = timeoutSecond;
    LoadingTimeOutAction = std::move(timeOutAction);
}

void BaseViewModel::ShowLoadingIcon(Ref<BaseView> parent) {
    // Showing the icon again gives the full time once more.
    loadingTimeTick_ = 0;
    isLoading_ = true;
    parent ? OpenInside<LoadingView>(*parent) : Open<LoadingView>();
}

void BaseViewModel::CloseLoadingIcon() {
    // The request names only the type, not the icon that this model opened.
    UIViewController::Instance()->CloseAllView<LoadingView>();
    isLoading_ = false;
}

LaterService<::UserDataService> BaseViewModel::UserDataService() const {
    return ServiceManager::Instance()->UserDataService;
}
LaterService<Kovrel::KVS::Localization::LocalizationService> BaseViewModel::LocalizationService() const {
    return ServiceManager::Instance()->LocalizationService;
}
const GlobalNamingText& BaseViewModel::GlobalNamingText() const {
    return LocalizationService()->GlobalNamingText;
}
