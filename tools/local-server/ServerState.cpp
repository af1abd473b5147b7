/*
 * Keeps the server's token, first start and clock offset in server.json, and derives the server's
 * time from the real one plus that offset. The constructor loads the file or makes a new one;
 * after that only SetHoursAhead changes anything, and it saves at once.
 */
#include "local-server/ServerState.h"

#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"

using namespace engine;

namespace localserver {

namespace {
struct Stored {
    DESCRIBED(Stored)
    DateTime Begun;
    std::string Token;
    double HoursAhead = 0;
};
void Stored::Describe(TypeBuilder<Stored>& type) {
    FIELDS(Begun, Token, HoursAhead);
}
}  // namespace

ServerState::ServerState(std::string folder) : folder_(std::move(folder)) {
    std::string file = Files::Join(folder_, "server.json");
    Stored stored;
    if (Files::Exists(file)) FromJson(Files::ReadText(file), stored);
    // An empty token marks a first start, since Stored keeps its defaults when there is no file.
    bool fresh = stored.Token.empty();
    token_ = fresh ? NewGuid() : stored.Token;
    begun_ = fresh ? DateTime::UtcNow() : stored.Begun.As(DateTime::Kind::Utc);
    hoursAhead_ = stored.HoursAhead;
    if (fresh) Save();
}

DateTime ServerState::Now() const {
    return DateTime::UtcNow().AddHours(HoursAhead());
}
double ServerState::HoursAhead() const {
    std::lock_guard hold(lock_);
    return hoursAhead_;
}
void ServerState::SetHoursAhead(double hours) {
    std::lock_guard hold(lock_);
    constexpr double TenYears = 24 * 365 * 10;
    hoursAhead_ = std::clamp(hours, -TenYears, TenYears);
    Save();
}
// Doesn't take the lock itself: SetHoursAhead already holds it, and a std::mutex can't be locked
// twice by one thread.
void ServerState::Save() {
    Stored stored{begun_, token_, hoursAhead_};
    Files::Write(Files::Join(folder_, "server.json"), ToJson(stored, JsonStyle::Indented));
}

}  // namespace localserver
