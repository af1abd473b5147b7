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
    Log::Line("GetValueAsync: " + userId);
    WriteWaiting();
    auto path = GetUserRef(userId);
    auto fail = [callBack] {
        Log::Error("GetUserData: fail: ");
        callBack(NetworkStatus::FAIL, nullptr);
    };
    if (!path) return PostToMain(fail);
    database_->Read(*path).ThenOnMain([=, database = database_](const Task<std::string>& done) {
        if (done.State() == TaskState::Cancelled) return Log::Line("GetUserData: IsCanceled");
        auto data = ProfileIn(userId, done);
        if (data && !done.Result().empty()) {
            database->KeepCopy(*path);
            return callBack(NetworkStatus::SUCCESS, data);
        }
        database->ReadCopy(*path).ThenOnMain([=](const Task<std::string>& copy) {
            auto last = ProfileIn(userId, copy);
            if (last && !copy.Result().empty()) {
                Log::Error("The profile is lost; the last one that was read takes its place.");
                return callBack(NetworkStatus::SUCCESS, last);
            }
            data ? callBack(NetworkStatus::SUCCESS, data) : fail();
        });
    });
}

void FirebaseDatabaseService::FindNewer(std::shared_ptr<UserData> own, std::function<void(bool)> callBack) {
    auto path = GetUserRef(own->UserId);
    if (!path || compared_) return PostToMain([callBack] { callBack(false); });
    compared_ = own;
    stored_ = database_->Read(*path);
    stored_.ThenOnMain([this, alive = std::weak_ptr(alive_), own, callBack](auto&) {
        if (alive.expired()) return;
        WriteNow();
        callBack(own->PlayedElsewhere);
    });
}
// A profile that can't be read says nothing of another phone.
bool FirebaseDatabaseService::WriteNow() {
    auto own = std::exchange(compared_, nullptr);
    if (own) {
        Guarded([&] {
            auto stored = TryParseJson(stored_.Wait().Result());
            const Value* session = stored && stored->Map() ? stored->Map()->Find("Session") : nullptr;
            own->PlayedElsewhere = session && session->ToInt() > own->Session;
            if (session) database_->KeepCopy(*GetUserRef(own->UserId));
        });
    }
    WriteWaiting();
    return !own || !own->PlayedElsewhere;
}

void FirebaseDatabaseService::SaveUserData(const std::string& userId, const UserData& data) {
    auto path = GetUserRef(userId);
    if (!path) return Log::Error("No profile can be written for \"" + userId + "\"");
    auto kept = std::static_pointer_cast<const UserData>(data.weak_from_this().lock());
    if (!kept) return database_->Write(*path, data.ToJson());  // lives for this call only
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
    if (compared_) return;
    for (auto& [path, data] : std::exchange(waiting_, {})) {
        if (!data->PlayedElsewhere) database_->Write(path, data->ToJson());
    }
}
bool FirebaseDatabaseService::Flush() {
    WriteNow();
    return database_->Flush();
}
void FirebaseDatabaseService::Delete(const std::string& path) {
    std::erase_if(waiting_, [&](auto& one) { return one.path == path; });
    database_->Remove(path);
}

void FirebaseDatabaseService::SaveUserData(const std::string& userId, const std::string& key, const Value& value) {
    auto path = GetUserRef(userId);
    if (WriteNow() && path) database_->Update(*path, key, value, false);
}
void FirebaseDatabaseService::SaveUserData(const std::string& userId, const std::string& key, const ValueMap& dic) {
    auto path = GetUserRef(userId);
    if (WriteNow() && path) database_->Update(*path, key, dic, true);
}
void FirebaseDatabaseService::DeleteUser(const std::string& userId) {
    if (auto path = GetUserRef(userId)) Delete(*path);
}
void FirebaseDatabaseService::DeleteDatabase() {
    if (!Reference.empty()) Delete(Reference);
}
void FirebaseDatabaseService::CreateNewUser(const std::string& userId) {
    WriteWaiting();
    if (auto path = GetUserRef(userId)) database_->Write(*path, UserData(userId).ToJson());
}
