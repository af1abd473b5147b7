// The host of players' pictures: what they look like, and what they sent to contests.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace localserver {

class Pictures {
public:
    explicit Pictures(std::string folder) : folder_(std::move(folder)) {}

    // Below the host: "kvs/Ab3/Ab3dE.../profile_picture/user_icon.jpg".
    static std::string ProfileName(std::string_view playerId);
    static std::string EntryName(std::string_view playerId, int contest);
    // The players that come with the server are photographed when it is built. Their photos lie on the asset host, one
    // for each theme, and under 0 the one of the profile.
    static std::string PhotoName(std::string_view playerId, int theme);
    // Letters, digits, "-" and "_": nothing else becomes part of a name.
    static bool IsPlayerId(std::string_view id);

    struct Shown {
        std::string PlayerId;
        int Contest;  // 0 for the picture of the profile
    };
    // None when no picture has such a name.
    static std::optional<Shown> Read(std::string_view name);

    std::string File(std::string_view name) const;
    // Takes a JPEG as the game sends it, in Base64 twice over. False for anything else.
    bool Store(const std::string& name, std::string_view text) const;

private:
    std::string folder_;
};

}  // namespace localserver
