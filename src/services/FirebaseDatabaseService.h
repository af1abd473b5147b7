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
    // was read well; without that a damaged one is UNKNOWN and no new player. Ends in one call on the main thread.
    void GetUserData(const std::string& userId, Callback callBack);
    // The same for who begins to play: if she has before, the Session is counted up.
    void OpenUserData(const std::string& userId, Callback callBack);
    // A higher Session in the cloud was played on another phone: it stays, and `own` is PlayedElsewhere. Saving finds
    // that out too. Ends in one call on the main thread.
    void FindNewer(std::shared_ptr<UserData> own, std::function<void(bool newer)> callBack);
    // All calls of a frame write the profile once, as it is at the frame's end; only what has changed travels.
    void SaveUserData(const std::string& userId, const UserData& data);
    // These members alone, as JSON, and at once.
    void SaveUserData(const UserData& data, ProfileDatabase::Children members);
    void DeleteUser(const std::string& userId);
    void DeleteDatabase();  // the document at Reference
    void CreateNewUser(const std::string& userId);
    // Writes what still waits, and waits for it. True only when everything is really stored: whoever takes something
    // out of a queue asks this first. False when there is no room or no line for it yet, and for an overtaken profile.
    bool Flush();

private:
    using Outcome = ProfileDatabase::Outcome;
    struct Waiting {
        std::string path;
        std::shared_ptr<const UserData> data;
    };
    struct Sent {
        std::shared_ptr<const UserData> data;
        engine::Task<Outcome> outcome;
    };
    void Read(const std::string& userId, bool opens, Callback callBack);
    void Know(const std::shared_ptr<const UserData>& data, const std::string& stored);
    void WriteWaiting();
    void WriteWhole(const std::string& path, const UserData& data);
    void Delete(const std::string& path);
    void Follow(const std::shared_ptr<const UserData>& data, const engine::Task<Outcome>& outcome);
    void TakeOutcomes();
    std::vector<Waiting> waiting_;
    std::vector<Sent> sent_;  // one of each profile, until that is settled
    // The one that is played, and what the cloud has of it once all is settled.
    std::shared_ptr<const UserData> played_;
    ProfileDatabase::Children known_;
    std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
    std::shared_ptr<ProfileDatabase> database_ = ProfileDatabase::Default();
};
