// Who vouches for the player, as the preference of the same name keeps it.
#pragma once

struct PrimaryLogInProvider {
    static constexpr const char* Google = "google";
    static constexpr const char* Facebook = "facebook";
    static constexpr const char* Anonymous = "Anonymous";
};
