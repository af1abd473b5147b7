// The contest server's contests: their lists, entries, votes and results, and the rules that need no screen. Requests
// return at once; a callback comes later, at most once, on the main thread. Who waits for one needs a time limit.
#pragma once

#include "core/binding/NotifyPropertyBase.h"
#include "data/Contest.h"
#include "data/ContestEntityInfo.h"
#include "data/DataServices.h"
#include "engine/base/Value.h"
#include "services/NetworkStatus.h"

namespace engine {
class Texture2D;
}

enum class ContestStatus { NONE = 0, SUBMIT, FIRST_ROUND, FINAL_ROUND, FINISHED };

class ContestService : public NotifyPropertyBase {
public:
    using Contest = DB::Contest;
    using ContestRequirement = DB::ContestRequirement;
    using ContestRequirementContent = DB::ContestRequirementContent;
    using Entry = std::shared_ptr<ContestEntityInfo>;
    template <class T>
    using List = DB::List<T>;
    template <class T>
    using Got = std::function<void(T)>;
    using Text = Got<const std::string&>;  // the reply as it came; "" for a failure

    static constexpr engine::Vec2 FashionSnapshotSize{640, 800};

    ContestService();

    // --- The contest that she is being dressed for. What is spent meanwhile is counted in its entry.
    Entry CurrentContest;
    bool HasCurrentContest() const { return CurrentContest != nullptr; }
    void SetCurrenctContest(Entry entry) { CurrentContest = std::move(entry); }
    void ReleaseCurrentContest() { CurrentContest = nullptr; }
    // Its name, id and kind for the statistics, overridden and followed by `merge`; nothing without a contest.
    engine::ValueMap GetCurrentContestParams(const engine::ValueMap& merge = {}) const;

    // --- Lists, in the server's order. A failure gives an empty one, or says nothing where the hub waits for it: for
    // what is active, upcoming or submitted.
    void ActionGetContest(int contestId, Got<std::shared_ptr<Contest>> callBack);
    void ActionGetSubmittedContests(const std::vector<int>& contestList, Got<List<Contest>> callBack);
    void ActionGetContestListByStatus(ContestStatus contestStatus, const std::vector<int>& cList,
                                      Got<List<Contest>> callBack);
    // None when the player has no entry, and for a failure unless that has an `onFailed` of its own.
    void ActionGetRecord(int contestId, Got<Entry> callBack, std::function<void()> onFailed = nullptr);
    void GetActiveContest(Got<List<Contest>> callBack);
    void GetActionGetUpcomingContest(Got<List<Contest>> callBack);
    void ActionGetFinishedContestList(int index, int count, Got<List<Contest>> callback,
                                      const engine::DateTime& finishedContestLastUpdate = {},
                                      std::function<void()> onFailed = nullptr);
    // Asked for once in a run; known ones come inside the call. All callers share the same objects. Who gives
    // `onFailed` can tell a contest without requirements from a server without an answer.
    void GetContestRequirements(const Contest& contest, Got<const List<ContestRequirement>&> callBack,
                                std::function<void()> onFailed = nullptr);

    // --- Requirements
    bool EvaluateFashionDressStaffRequirement(ContestRequirement& requirement, bool includedDefault);
    bool IsAssetMeetRequirement(ContestRequirement& req, const List<DB::Product>& assetList);
    List<ContestRequirementContent> GetContestRequirementContent(const ContestRequirement& cr);

    // --- Count-downs; "" once the time is over
    std::string GetEndSubmitTimeLeft(const Contest& contest) const;
    std::string GetStartSubmitTimeLeft(const Contest& contest) const;
    std::string GetVoteFinishTimeLeft(const Contest& contest) const;
    std::string GetVoteFinishTimeLeft(const engine::DateTime& voteEndsDate) const;
    std::string ResultsIn(const engine::DateTime& date) const;  // the whole sentence; it may be out any moment
    std::string GetDisplayTime(engine::TimeSpan ts) const;
    static std::string GetDateString(const engine::DateTime& date) { return date.ToText(); }

    // --- Entering and voting
    // Sends the snapshot and what she wears. `record_id` is that of the player's earlier entry, or 0. The profile's
    // entry comes back with what the server says; whoever gets it saves it. Developers get none in place of a refusal.
    void ActionSubmitContest(const std::string& userName, std::shared_ptr<Contest> contest, int record_id,
                             const engine::Texture2D& image, const std::string& meta, Got<Entry> callback,
                             std::function<void()> onRefused = nullptr, bool weakLine = false);
    // The judges have a look of hers. Only the first one in a contest counts: true for that.
    bool CountEntry(ContestEntityInfo& entry);
    void GetContestListForVote(Got<List<Contest>> callBack);
    void GetVoteOptions(const Contest& c,
                        std::function<void(std::shared_ptr<VoteRecord>, std::shared_ptr<VoteRecord>)> successCB,
                        Got<bool> finialRoundCB, std::function<void()> onFail = nullptr);
    void ActionVote(int contest_id, int winner, int loser, Text callback, bool is_cheat);
    void ActionGetTopTen(int contest_id, int record_id, Got<List<ContestEntityInfo>> callback, bool is_cheat = false);

    // The contests whose result the player waits for.
    std::vector<int> GetContestWaitingResultList() const;
    void AddContestInContestWaitingResultList(int contestId);
    void RemoveContestInContestWaitingResultList(int contestId);

    // The score in percent of a place among so many: 100 for the first, 50 for the last.
    static int GetScore(int rank, int totalUser, int baseScore);
    static std::string EncodeTo64(const std::string& text);
    static bool IsAccepted(const engine::Value& reply);  // "success" is a text with a number above 0
    static std::shared_ptr<engine::Texture2D> ResizeTexture2D(const std::shared_ptr<engine::Texture2D>& tex,
                                                              int toWidth, int toHeight);

    // --- Actions that the game itself doesn't take, and those of testers
    void ActionSkipVote(int contest_id, int record_id, int winner, int loser, Text callback, bool is_cheat);
    void ActionGetVotingList(int contest_id, Text callback, bool is_cheat);
    void ActionCheckIsVotingTimeFinished(int contest_id, Text callback);
    void ActionUploadShareImage(int record_id, const std::string& image_data, Text callback);
    void ActionGetReward(int contest_id, int record_id, Text callback);
    void ActionUpdateContest(Text callback);
    void ActionCheatReloadAllLeaderboard(Text callback);
    void ActionCheatReloadLeaderboard(int contest_id, Text callback);
    void ActionCheatTryFinishContest(bool force_reload, Text callback);
    void ActionCheatResetVotingKey(int contest_id, Text callback);
    void ActionCheatCheckVotingFinish(int contest_id, Text callback);
    void ActionCheatDeductUserScore(int contest_id, int record_id, int value, Text callback);
    template <class... Ignored>
    void ActionAddContestInClient(const Ignored&...) {}

private:
    using Args = engine::OrderedMap<std::string, std::string>;
    using Reply = std::function<void(NetworkStatus, const std::string&)>;
    void Send(const std::string& action, const std::string& key, const Args& args, Reply reply,
              std::function<void()> onFailed = nullptr) const;
    void Ask(const std::string& action, const std::string& key, const Args& args, Text callback) const;
    static void TakeSubmission(const Contest& contest, const std::string& body, const Got<Entry>& callback,
                               const std::function<void()>& onRefused);
    void AskForList(const std::string& action, const char* name, Got<List<Contest>> callBack,
                    const std::string& ids = "");

    std::string userId_;
    engine::OrderedMap<int, List<ContestRequirement>> cachedContestRequirement_;
};
