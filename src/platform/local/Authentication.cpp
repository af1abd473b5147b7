// Signs in with an id that is made once and kept in the player's cloud folder.
#include "platform/Authentication.h"

#include <random>

#include "engine/base/Errors.h"
#include "engine/file/Files.h"
#include "platform/local/LocalCloud.h"

using namespace engine;

namespace {

class LocalAuthentication : public Authentication {
public:
    std::shared_ptr<CloudUser> CurrentUser() const override { return user_; }

    Task<std::shared_ptr<CloudUser>> SignInAnonymously() override {
        auto signedIn = Run([file = LocalCloud("user-id.txt")] {
            if (!Files::Exists(file)) Files::Write(file, NewId());
            return std::make_shared<CloudUser>(CloudUser{Files::ReadText(file), ""});
        });
        signedIn.ThenOnMain([this](const Task<std::shared_ptr<CloudUser>>& done) {
            if (!done.Succeeded()) return;
            user_ = done.Result();
            StateChanged();
        });
        return signedIn;
    }
    Task<std::shared_ptr<CloudUser>> Link(const std::string& credential) override {
        auto user = user_;
        return Run([user, credential] {
            if (!user || credential.empty()) throw InvalidOperationError("Nobody is signed in");
            return user;
        });
    }

private:
    static std::string NewId() {
        constexpr std::string_view letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
        std::random_device random;
        std::string id;
        for (int i = 0; i < 28; ++i) id += letters[random() % letters.size()];
        return id;
    }
    std::shared_ptr<CloudUser> user_;
};

}  // namespace

std::shared_ptr<Authentication> Authentication::Default() {
    static auto authentication = std::make_shared<LocalAuthentication>();
    return authentication;
}
