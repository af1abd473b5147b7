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
    // All calls of a frame write the profile once, as it is at the frame's end.
    void SaveUserData(const std::string& userId, const UserData& data);
    // These children alone, and at once.
    void SaveUserData(const UserData& data, engine::ValueMap children);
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
    void WriteWaiting();
    void Delete(const std::string& path);
    void Follow(const std::shared_ptr<const UserData>& data, const engine::Task<Outcome>& outcome);
    void TakeOutcomes();
    std::vector<Waiting> waiting_;
    std::vector<Sent> sent_;                // one of each profile, until that is settled
    std::shared_ptr<const UserData> last_;  // that was saved
    std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
    std::shared_ptr<ProfileDatabase> database_ = ProfileDatabase::Default();
};
