#include "services/FirebaseAuthService.h"

#include "core/UserPreferenceService.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "services/ServiceManager.h"

using namespace engine;

FirebaseAuthService::FirebaseAuthService() {
    authentication_->StateChanged.Add([this, alive = std::weak_ptr(alive_)] {
        if (!alive.expired()) StateChanged();
    });
    StateChanged();
}

void FirebaseAuthService::StateChanged() {
    auto now = authentication_->CurrentUser();
    if (now == User) return;
    if (!now) Log::Line("Signed out " + User->UserId);
    User = now;
    if (User) Log::Line("Signed in " + User->UserId);
}

void FirebaseAuthService::WhenDone(const Task<UserPtr>& task, const std::string& name, Callback callBack) {
    task.ThenOnMain([this, alive = std::weak_ptr(alive_), name, callBack](const Task<UserPtr>& done) {
        if (alive.expired()) return;
        if (done.State() == TaskState::Cancelled) {
            Log::Error(name + " was canceled.");
            return callBack(NetworkStatus::FAIL, nullptr);
        }
        try {
            User = done.Result();
        } catch (const std::exception& e) {
            Log::Error(name + " encountered an error: " + e.what());
            return callBack(NetworkStatus::FAIL, nullptr);
        }
        Log::Line(Format("User signed in successfully: {0} ({1})", User->DisplayName, User->UserId));
        callBack(NetworkStatus::SUCCESS, User);
    });
}

void FirebaseAuthService::SignInAnonymouslyAsync(Callback callBack) {
    WhenDone(authentication_->SignInAnonymously(), "SignInAnonymouslyAsync", std::move(callBack));
}
void FirebaseAuthService::LinkWithCredentialAsync(const std::string& credential,
                                                  std::function<void(NetworkStatus)> callBack) {
    WhenDone(authentication_->Link(credential), "LinkWithCredentialAsync",
             [callBack](NetworkStatus status, const UserPtr&) { callBack(status); });
}
void FirebaseAuthService::SignIn(const Callback&) {
    std::string provider =
        ServiceManager::Instance()->UserPreferenceService->GetString(UserPreferenceTag::PrimaryLogInProvider);
    if (provider.empty()) throw NotImplementedError("SignIn");
}
