/*
 * Turns player ids into the names of their pictures and such names back into ids, then finds or
 * writes the file below one folder. Names are judged by building them again and comparing. Store
 * takes its name as given and doesn't run it through Read.
 */
#include "local-server/Pictures.h"

#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/gpu/PictureFiles.h"

using namespace engine;

namespace localserver {

namespace {
std::string PlayerFolder(std::string_view id) {
    return "kvs/" + std::string(id.substr(0, 3)) + "/" + std::string(id);
}
}  // namespace

std::string Pictures::ProfileName(std::string_view playerId) {
    return PlayerFolder(playerId) + "/profile_picture/user_icon.jpg";
}
std::string Pictures::EntryName(std::string_view playerId, int contest) {
    return PlayerFolder(playerId) + "/contest/" + std::to_string(contest) + ".jpg";
}
std::string Pictures::PhotoName(std::string_view playerId, int theme) {
    return "Looks/" + std::to_string(theme) + "/" + std::string(playerId) + ".jpg";
}
bool Pictures::IsPlayerId(std::string_view id) {
    return id.size() >= 3 && id.size() <= 128 &&
           std::all_of(id.begin(), id.end(), [](char c) { return isalnum(uint8_t(c)) || c == '-' || c == '_'; });
}

std::optional<Pictures::Shown> Pictures::Read(std::string_view name) {
    auto parts = Split(name, "/");
    if (parts.size() != 5 || !IsPlayerId(parts[2])) return std::nullopt;
    // The number is read loosely because the next line builds the whole name again and compares.
    // "012.jpg" reads as 12, gives "12.jpg" and is refused; "contest/0.jpg" is held against the
    // profile's name and fails too.
    int contest = int(std::clamp<int64_t>(ReadInt(Split(parts[4], ".")[0]).value_or(0), 0, 1 << 30));
    if (name != (contest ? EntryName(parts[2], contest) : ProfileName(parts[2]))) return std::nullopt;
    return Shown{std::string(parts[2]), contest};
}

std::string Pictures::File(std::string_view name) const {
    return Files::Join(folder_, name);
}

bool Pictures::Store(const std::string& name, std::string_view text) const {
    auto once = FromBase64(text);
    auto bytes = once ? FromBase64(*once) : std::nullopt;
    if (!bytes || !bytes->starts_with("\xFF\xD8")) return false;
    // The first two bytes alone prove little, so the rest must be readable as a picture as well.
    if (!ReadPicture({(const uint8_t*)bytes->data(), bytes->size()})) return false;
    Files::Write(File(name), *bytes);
    return true;
}

}  // namespace localserver
