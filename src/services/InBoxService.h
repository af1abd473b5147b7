// Fills the player's inbox: letters and gifts that the makers push, results of contests and careers, the game's own
// letters and polls. What happens to a message afterwards, the inbox screens and the profile know.
#pragma once

#include "data/DataServices.h"
#include "data/ProfileRecords.h"
#include "platform/CloudMessaging.h"

struct PolljoyPoll;

class InBoxService : public std::enable_shared_from_this<InBoxService> {
public:
    using Entry = std::shared_ptr<InBoxObject>;
    using Data = CloudMessaging::Data;

    void Init();  // listens to pushed messages
    void OnTokenReceived(const std::string& token);
    void OnMessageReceived(const Data& data);
    // Looks for new results, letters and polls; they follow a little later.
    void GetInBoxList();
    // Called while the game runs: a result is told when it is out, not when the player happens to ask.
    void TellDueResults();

    // New messages, not read and not stored yet.
    Entry CreateNewsletterObject(const std::string& title, const std::string& shortDescription,
                                 const std::string& descriptionImage, const std::string& fullDescription,
                                 const std::string& buttonText, int coin, int gem, int ticket) const;
    Entry CreateGiveAwayObject(const std::string& title, const std::string& msg, int coin, int gem, int ticket,
                               int productId) const;
    Entry CreateCareerResultObject(const DB::Career& career) const;
    Entry CreateChallengeResultObject(const std::shared_ptr<ContestEntityInfo>& info,
                                      const std::shared_ptr<DB::Contest>& contest) const;
    Entry CreateDailyRewardObject(int coin, int gem, int ticket, int productId) const;
    Entry CreateInBoxObject(InBoxObjectType type, const Data& data) const;  // none for kinds that aren't pushed
    std::shared_ptr<InBoxPoll> CreatePoll(const PolljoyPoll& poll) const;
    static std::string GetId();
    static std::string GetInBoxIcon(InBoxObjectType type);  // in the main atlas

private:
    using List = std::vector<Entry>;
    void GetCareerInBoxList();
    void FindTakenLooks();
    void FindTakenLook(int contestId);
    void GetContestInBoxList();
    void GetLocalInBoxList();
    void GetPolljoyInBoxList();
    Entry Create(InBoxObjectType type) const;
    Entry CreateGift(InBoxObjectType type, const std::string& title, const std::string& message, int coin, int gem,
                     int ticket, int productId) const;

    engine::DateTime lastLook_;  // for results that are due
};
