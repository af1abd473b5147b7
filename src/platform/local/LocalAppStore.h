// The desktop's shop. A phone's would ask the player to pay; here somebody may say how that is asked. Without a
// question every purchase is paid at once. It knows no prices of its own either.
#pragma once

#include <optional>

#include "platform/AppStore.h"

struct LocalAppStore {
    using Answer = std::function<void(std::optional<PurchaseFailureReason> failure)>;
    inline static std::function<void(const StoreProduct& product, Answer answer)> AskPlayer;
    inline static std::function<std::string(const std::string& productId)> Price;
};
