// Counts who holds a shared thing, such as a texture of the clothes on the avatar, and tells its keeper when the last
// one lets go.
#pragma once

#include "engine/base/Action.h"

namespace Kovrel {

class ReferenceCounter {
public:
    explicit ReferenceCounter(std::string identifier) : Identifier(std::move(identifier)) {}

    std::string Identifier;
    engine::Event<ReferenceCounter&> OnAllReleased;

    int Count() const { return count_; }
    void Retain() { ++count_; }
    void Release() {
        if (count_ > 0 && --count_ == 0) OnAllReleased(*this);
    }
    void ReleaseAll() {
        if (std::exchange(count_, 0) > 0) OnAllReleased(*this);
    }

private:
    int count_ = 0;
};

}  // namespace Kovrel
