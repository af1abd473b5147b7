// A service that the registry gets during the start. Whoever asks too early gets an exception, which ends that call and
// leaves the game running.
#pragma once

#include <memory>

#include "engine/base/Errors.h"

template <class T>
struct LaterService : std::shared_ptr<T> {
    using std::shared_ptr<T>::shared_ptr;
    LaterService(std::shared_ptr<T> service) : std::shared_ptr<T>(std::move(service)) {}

    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!*this) throw engine::InvalidOperationError("A service was asked before the start had made it.");
        return *this->get();
    }
};
