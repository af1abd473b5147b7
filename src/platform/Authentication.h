// The cloud's sign-in. A player needs no name and no password: the first sign-in makes an id that stays.
#pragma once

#include <memory>
#include <string>

#include "engine/base/Action.h"
#include "engine/run/Task.h"

struct CloudUser {
    std::string UserId, DisplayName;
};

class Authentication {
public:
    static std::shared_ptr<Authentication> Default();

    virtual ~Authentication() = default;
    engine::Event<> StateChanged;  // on the main thread
    virtual std::shared_ptr<CloudUser> CurrentUser() const = 0;
    virtual engine::Task<std::shared_ptr<CloudUser>> SignInAnonymously() = 0;
    // Makes the player known under an account of another service as well.
    virtual engine::Task<std::shared_ptr<CloudUser>> Link(const std::string& credential) = 0;
};
