// Reads and writes players' profiles in the cloud. Ids come from contest replies too, so each is checked before a path
// is made of it.
#pragma once

#include "platform/ProfileDatabase.h"
#include "services/NetworkStatus.h"

class UserData;

class FirebaseDatabaseService {
public:
    using Callback = std::function<void(NetworkStatus status, std::shared_ptr<UserData> data)>;

    std::string Reference;  // the last path that was used

    // "users/abc/abcdef"; none for an id that can't be a path.
    std::optional<std::string> GetUserRef(const std::string& userId);
    // The stored profile, or a new one where there is none. In place of one that is damaged or gone comes the last that
    // was read well; without that a damaged one is a failure and no new player. Ends in one call on the main thread.
    void GetUserData(const std::string& userId, Callback callBack);
    // Each start of the game counts the profile's Session up, so a higher one in the cloud was played on another phone.
    // Nothing is written until that is known, and `own` never again if so. Ends in one call on the main thread.
    void FindNewer(std::shared_ptr<UserData> own, std::function<void(bool newer)> callBack);
    bool IsComparing() const { return compared_ != nullptr; }  // not known yet
    // All calls of a frame write the profile once, as it is at the frame's end.
    void SaveUserData(const std::string& userId, const UserData& data);
    void SaveUserData(const std::string& userId, const std::string& key, const engine::Value& value);
    void SaveUserData(const std::string& userId, const std::string& key, const engine::ValueMap& dic);
    void DeleteUser(const std::string& userId);
    void DeleteDatabase();  // the document at Reference
    void CreateNewUser(const std::string& userId);
    // Writes what still waits; the end of the game waits for it. False when something can't be written yet.
    bool Flush();

private:
    struct Waiting {
        std::string path;
        std::shared_ptr<const UserData> data;
    };
    void WriteWaiting();
    void Delete(const std::string& path);
    // Waits for the stored profile that was asked for. False when that turns out to be newer.
    bool WriteNow();
    std::vector<Waiting> waiting_;
    std::shared_ptr<UserData> compared_;  // with what comes of the next
    engine::Task<std::string> stored_;
    std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
    std::shared_ptr<ProfileDatabase> database_ = ProfileDatabase::Default();
};
