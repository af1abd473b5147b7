// Signs the player in. The id that comes back is the key to the profile.
#pragma once

#include "platform/Authentication.h"
#include "services/NetworkStatus.h"

class FirebaseAuthService {
public:
    using UserPtr = std::shared_ptr<CloudUser>;
    using Callback = std::function<void(NetworkStatus status, const UserPtr& user)>;

    UserPtr User;  // none before the first sign-in

    FirebaseAuthService();

    // Both end in one call on the main thread, in a later frame.
    void SignInAnonymouslyAsync(Callback callBack);
    void LinkWithCredentialAsync(const std::string& credential, std::function<void(NetworkStatus status)> callBack);
    // With the provider that the player has chosen. There is none to choose yet.
    void SignIn(const Callback& callBack);

private:
    void StateChanged();
    void WhenDone(const engine::Task<UserPtr>& task, const std::string& name, Callback callBack);
    std::shared_ptr<Authentication> authentication_ = Authentication::Default();
    std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
};
