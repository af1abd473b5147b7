#include "services/FirebaseDatabaseService.h"

#include "core/AppMode.h"
#include "data/UserData.h"
#include "engine/base/Errors.h"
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

void FirebaseDatabaseService::GetUserData(const std::string& userId, Callback callBack) {
    Log::Line("GetValueAsync: " + userId);
    auto path = GetUserRef(userId);
    if (!path) {
        Log::Error("GetUserData: fail: ");
        return PostToMain([callBack] { callBack(NetworkStatus::FAIL, nullptr); });
    }
    auto read = database_->Read(*path);
    read.ThenOnMain([userId, callBack](const Task<std::string>& done) {
        if (done.State() == TaskState::Cancelled) return Log::Line("GetUserData: IsCanceled");
        auto data = std::make_shared<UserData>(userId);
        try {
            const std::string& text = done.Result();
            bool tellAll = AppMode::Current().DebugMode;  // it holds store receipts
            Log::Line("GetUserData: comp: " + (tellAll ? text : NumberText(int64_t(text.size())) + " bytes"));
            if (!text.empty() && !FromJson(text, *data)) throw FormatError("The stored profile is no profile");
            if (!text.empty()) data->KeepOthers(ParseJson(text));
        } catch (const std::exception& e) {
            Log::Error("GetUserData: fail: ");
            Log::Exception(e);
            data = nullptr;
        }
        callBack(data ? NetworkStatus::SUCCESS : NetworkStatus::FAIL, data);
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
void FirebaseDatabaseService::WriteNow() {
    if (auto own = std::exchange(compared_, nullptr)) {
        Guarded([&] {
            auto stored = TryParseJson(stored_.Wait().Result());
            const Value* session = stored && stored->Map() ? stored->Map()->Find("Session") : nullptr;
            own->PlayedElsewhere = session && session->ToInt() > own->Session;
        });
    }
    WriteWaiting();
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
void FirebaseDatabaseService::Flush() {
    WriteNow();
    database_->Flush();
}

void FirebaseDatabaseService::SaveUserData(const std::string& userId, const std::string& key, const Value& value) {
    WriteNow();
    if (auto path = GetUserRef(userId)) database_->Update(*path, key, value, false);
}
void FirebaseDatabaseService::SaveUserData(const std::string& userId, const std::string& key, const ValueMap& dic) {
    WriteNow();
    if (auto path = GetUserRef(userId)) database_->Update(*path, key, dic, true);
}
void FirebaseDatabaseService::DeleteUser(const std::string& userId) {
    if (auto path = GetUserRef(userId)) database_->Remove(*path);
}
void FirebaseDatabaseService::DeleteDatabase() {
    if (!Reference.empty()) database_->Remove(Reference);
}
void FirebaseDatabaseService::CreateNewUser(const std::string& userId) {
    if (auto path = GetUserRef(userId)) database_->Write(*path, UserData(userId).ToJson());
}
