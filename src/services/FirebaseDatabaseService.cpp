#include "services/FirebaseDatabaseService.h"

#include "core/AppMode.h"
#include "data/UserData.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Json.h"
#include "engine/run/Threads.h"

using namespace engine;

std::optional<std::string> FirebaseDatabaseService::GetUserRef(const std::string& userId) {
    bool sound = userId.size() >= 3 && std::none_of(userId.begin(), userId.end(), [](unsigned char c) {
                     return c < 0x20 || c == 0x7f || std::string_view("/.#$[]\\").find(char(c)) != std::string::npos;
                 });
    if (!sound) return std::nullopt;
    return Reference = Format("{0}/{1}/{2}", "users", userId.substr(0, 3), userId);
}

// None for a document that can't be read, a new player for an empty one.
static std::shared_ptr<UserData> ProfileIn(const std::string& userId, const Task<std::string>& read) {
    auto data = std::make_shared<UserData>(userId);
    bool sound = Guarded([&] {
        const std::string& text = read.Result();
        bool tellAll = AppMode::Current().DebugMode;  // it holds store receipts
        Log::Line("GetUserData: comp: " + (tellAll ? text : NumberText(int64_t(text.size())) + " bytes"));
        if (!text.empty()) data->TakeJson(text);
    });
    return sound ? data : nullptr;
}

void FirebaseDatabaseService::GetUserData(const std::string& userId, Callback callBack) {
    Read(userId, false, std::move(callBack));
}
void FirebaseDatabaseService::OpenUserData(const std::string& userId, Callback callBack) {
    Read(userId, true, std::move(callBack));
}
void FirebaseDatabaseService::Read(const std::string& userId, bool opens, Callback callBack) {
    Log::Line("GetValueAsync: " + userId);
    WriteWaiting();
    auto path = GetUserRef(userId);
    auto fail = [callBack] {
        Log::Error("GetUserData: fail: ");
        callBack(NetworkStatus::FAIL, nullptr);
    };
    if (!path) return PostToMain(fail);
    auto read = opens ? database_->Open(*path) : database_->Read(*path);
    read.ThenOnMain([=, this, alive = std::weak_ptr(alive_), database = database_](const Task<std::string>& done) {
        if (done.State() == TaskState::Cancelled) return Log::Line("GetUserData: IsCanceled");
        if (done.Failed()) return fail();  // a bad line; what she played last may be there
        auto data = ProfileIn(userId, done);
        if (data && !done.Result().empty()) {
            if (opens && !alive.expired()) Know(data, done.Result());
            database->KeepCopy(*path);
            return callBack(NetworkStatus::SUCCESS, data);
        }
        database->ReadCopy(*path).ThenOnMain([=](const Task<std::string>& copy) {
            auto last = ProfileIn(userId, copy);
            if (last && !copy.Result().empty()) {
                Log::Error("The profile is lost; the last one that was read takes its place.");
                if (opens && last->Session > 0) ++last->Session;
                return callBack(NetworkStatus::SUCCESS, last);
            }
            callBack(data ? NetworkStatus::SUCCESS : NetworkStatus::UNKNOWN, data);
        });
    });
}

// A document that this program would write otherwise is written whole, once.
void FirebaseDatabaseService::Know(const std::shared_ptr<const UserData>& data, const std::string& stored) {
    played_ = data;
    known_ = data->ToParts();
    if (UserData::Join(known_) != stored) known_.clear();
}

void FirebaseDatabaseService::FindNewer(std::shared_ptr<UserData> own, std::function<void(bool)> callBack) {
    auto path = GetUserRef(own->UserId);
    if (!path) return PostToMain([callBack] { callBack(false); });
    database_->Read(*path).ThenOnMain([=, this, alive = std::weak_ptr(alive_)](const Task<std::string>& read) {
        if (alive.expired()) return;
        // One that can't be read says nothing of another phone.
        Guarded([&] {
            auto stored = TryParseJson(read.Result());
            const Value* session = stored && stored->Map() ? stored->Map()->Find("Session") : nullptr;
            if (session && session->ToInt() > own->Session) own->PlayedElsewhere = true;
            if (session) database_->KeepCopy(*path);
        });
        callBack(own->PlayedElsewhere);
    });
}

// None for a profile that lives for the call only.
static std::shared_ptr<const UserData> Kept(const UserData& data) {
    return std::static_pointer_cast<const UserData>(data.weak_from_this().lock());
}
void FirebaseDatabaseService::SaveUserData(const std::string& userId, const UserData& data) {
    auto path = GetUserRef(userId);
    if (!path) return Log::Error("No profile can be written for \"" + userId + "\"");
    auto kept = Kept(data);
    if (!kept) return WriteWhole(*path, data);
    auto same = [&](const Waiting& one) { return one.path == *path; };
    if (auto known = std::find_if(waiting_.begin(), waiting_.end(), same); known != waiting_.end()) {
        known->data = kept;
        return;
    }
    waiting_.push_back({*path, kept});
    if (waiting_.size() > 1) return;
    PostToMain([this, alive = std::weak_ptr(alive_)] {
        if (!alive.expired()) WriteWaiting();
    });
}
void FirebaseDatabaseService::WriteWaiting() {
    for (auto& [path, data] : std::exchange(waiting_, {})) {
        if (std::exchange(played_, data) != data) known_.clear();
        if (data->PlayedElsewhere) continue;
        auto parts = data->ToParts();
        if (known_.empty()) {
            Follow(data, database_->Write(path, UserData::Join(parts)));
        } else {
            auto changes = UserData::Changes(known_, parts);
            changes.Set("Session", std::to_string(data->Session));
            Follow(data, database_->Update(path, std::move(changes)));
        }
        known_ = std::move(parts);
    }
}
void FirebaseDatabaseService::Follow(const std::shared_ptr<const UserData>& data, const Task<Outcome>& outcome) {
    if (!data) return;
    std::erase_if(sent_, [&](auto& one) { return one.data == data; });
    sent_.push_back({data, outcome});
    outcome.ThenOnMain([this, alive = std::weak_ptr(alive_)](auto&) {
        if (!alive.expired()) TakeOutcomes();
    });
}
void FirebaseDatabaseService::TakeOutcomes() {
    std::erase_if(sent_, [this](Sent& one) {
        if (!one.outcome.IsDone()) return false;
        if (one.outcome.Result() == Outcome::Overtaken) one.data->PlayedElsewhere = true;
        if (one.outcome.Result() == Outcome::Missing) {
            known_.clear();
            SaveUserData(one.data->UserId, *one.data);
        }
        return true;
    });
}
bool FirebaseDatabaseService::Flush() {
    do {
        WriteWaiting();
        database_->Flush();
        TakeOutcomes();
    } while (!waiting_.empty());
    return sent_.empty() && !(played_ && played_->PlayedElsewhere);
}
void FirebaseDatabaseService::WriteWhole(const std::string& path, const UserData& data) {
    known_.clear();
    database_->Write(path, data.ToJson());
}
void FirebaseDatabaseService::Delete(const std::string& path) {
    known_.clear();
    std::erase_if(waiting_, [&](auto& one) { return one.path == path; });
    database_->Remove(path);
}

void FirebaseDatabaseService::SaveUserData(const UserData& data, ProfileDatabase::Children members) {
    WriteWaiting();
    known_.clear();
    members.Set("Session", std::to_string(data.Session));
    if (auto path = GetUserRef(data.UserId)) Follow(Kept(data), database_->Update(*path, std::move(members)));
}
void FirebaseDatabaseService::DeleteUser(const std::string& userId) {
    if (auto path = GetUserRef(userId)) Delete(*path);
}
void FirebaseDatabaseService::DeleteDatabase() {
    if (!Reference.empty()) Delete(Reference);
}
void FirebaseDatabaseService::CreateNewUser(const std::string& userId) {
    WriteWaiting();
    if (auto path = GetUserRef(userId)) WriteWhole(*path, UserData(userId));
}
