// The host of players' pictures: what they look like, and what they sent to contests. The pictures of the players that
// come with the server are drawn when somebody looks at them for the first time.
#pragma once

#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

namespace localserver {

class Pictures {
public:
    // Draws the picture of a player, who is in a contest or 0 for the one of the profile; empty when there is none.
    using Painter = std::function<std::vector<uint8_t>(const std::string& playerId, int contest)>;

    Pictures(std::string folder, Painter paint) : folder_(std::move(folder)), paint_(std::move(paint)) {}

    // Below the host: "kvs/Ab3/Ab3dE.../profile_picture/user_icon.jpg".
    static std::string ProfileName(std::string_view playerId);
    static std::string EntryName(std::string_view playerId, int contest);
    // Letters, digits, "-" and "_": nothing else becomes part of a name.
    static bool IsPlayerId(std::string_view id);

    // The file of a picture; none when there is no such picture.
    std::optional<std::string> Find(std::string_view name) const;
    // Takes a JPEG as the game sends it, in Base64 twice over. False for anything else.
    bool Store(const std::string& name, std::string_view text) const;

private:
    std::string folder_;
    Painter paint_;
    mutable std::mutex painting_;
};

}  // namespace localserver
