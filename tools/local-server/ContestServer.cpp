/*
 * Answers the game's contest calls: the action's name is looked up in a table, and the method
 * found there runs under one lock. The methods find contests by number or phase, let contests_
 * describe them, and take players, votes and ranks from entries_. Phases aren't stored but worked
 * out from state_.Now(), so the same call can answer differently as time passes. Submitting stores
 * a picture first and then the entry; voting is recorded first and then read back as new ranks.
 */
#include "local-server/ContestServer.h"

#include "data/Contest.h"
#include "engine/base/Text.h"
#include "engine/file/Json.h"

using namespace engine;

namespace localserver {

namespace {

// In bytes, as size() counts them, so a name in a script with several bytes per character may hold
// fewer characters.
constexpr size_t LongestName = 200;

// "[3,8]"
std::vector<int64_t> ReadIds(const std::string& text) {
    std::vector<int64_t> ids;
    auto list = TryParseJson(text);
    // Text that isn't a JSON list counts as an empty list, so the caller gets no contests rather
    // than an error.
    if (!list || !list->List()) return ids;
    for (const Value& id : *list->List()) ids.push_back(id.ToInt());
    return ids;
}
ValueMap DescribeWorn(const std::vector<int>& worn) {
    return {{"EquippedProducts", Convert<std::vector<int>>::To(worn)}};
}
// The counterpart of DescribeWorn, under the same key. Text that isn't JSON, isn't a map or lacks
// the key gives an empty outfit, which is still accepted as an entry.
std::vector<int> ReadWorn(const std::string& meta) {
    std::vector<int> worn;
    auto value = TryParseJson(meta);
    const Value* products = value && value->Map() ? value->Map()->Find("EquippedProducts") : nullptr;
    if (products) Convert<std::vector<int>>::From(worn, *products);
    return worn;
}

}  // namespace

// entries_ is built from wardrobe_, and members are built in the order of their declaration, so
// wardrobe_ must stay declared before it. state is kept by reference and must outlive the server.
ContestServer::ContestServer(const std::string& content, const std::string& catalogue, const ServerState& state)
    : state_(state),
      contests_(content, state.Begun()),
      wardrobe_(catalogue),
      entries_(content, wardrobe_, state.Folder()),
      pictures_(state.Folder() + "/pictures") {}

// A new action needs a method and a row here. The table is built on the first call; the language
// makes that safe for several threads, so Answer may use it before it takes the lock.
const std::map<std::string, ContestServer::Action, std::less<>>& ContestServer::Actions() {
    static const std::map<std::string, Action, std::less<>> actions{
        {"actionGetActiveContest", &ContestServer::Active},
        {"actionGetUpcomingContest", &ContestServer::Upcoming},
        {"actionGetSubmittedContests", &ContestServer::Submitted},
        {"actionGetContestListByStatus", &ContestServer::ByStatus},
        {"actionGetContest", &ContestServer::One},
        {"actionGetRecord", &ContestServer::Record},
        {"actionGetFinishedContestList", &ContestServer::Finished},
        {"actionGetContestRequirements", &ContestServer::Requirements},
        {"actionSubmitContest", &ContestServer::Submit},
        {"actionGetVotingList", &ContestServer::VotingList},
        {"actionGetVoteOptions", &ContestServer::VoteOptions},
        {"actionVote", &ContestServer::Vote},
        {"actionGetTopTen", &ContestServer::TopTen},
        {"actionSubmitProfilePicture", &ContestServer::SubmitProfilePicture},
    };
    return actions;
}

Value ContestServer::Answer(const Call& call) {
    auto found = Actions().find(call.Action);
    // The other actions of the game are for testers, who only look at whether something answers.
    if (found == Actions().end()) return ValueMap();
    // Held for the whole action, since VoteOptions, Vote and Submit change entries_. The mutex
    // isn't recursive: a method called from here must not call Answer again.
    std::lock_guard hold(lock_);
    return (this->*found->second)(call);
}

// A missing or unreadable number becomes 0, which is round 0 and so below the first round: Find
// then gives none, as for an unknown contest.
std::optional<Contest> ContestServer::Asked(const Call& call) const {
    return contests_.Find(ReadInt(call.Argument("contest_id")).value_or(0), state_.Now());
}

// The answer has one item per contest in the same order, which One and Finished rely on when they
// pick items by their index.
Value ContestServer::List(const Call& call, const std::vector<Contest>& contests) const {
    ValueList list;
    for (const Contest& contest : contests) {
        ValueMap described = contests_.Describe(contest, state_.Now(), call.Argument("locale"));
        int votes = 0;
        auto entries = entries_.Of(contest, state_.Now());
        for (const Entry& entry : entries) votes += entry.VoteCount;
        // Whole numbers only: 4,110 votes on 20 entries give 205. A contest that nobody has
        // entered yet gets 0 instead of a division by zero.
        described.Set("average_voted_count", entries.empty() ? 0 : votes / int(entries.size()));
        list.push_back(std::move(described));
    }
    return list;
}

Value ContestServer::Active(const Call& call) {
    return ValueMap{{"active_list", List(call, contests_.In(Phase::Submit, state_.Now()))}};
}
Value ContestServer::Upcoming(const Call& call) {
    return ValueMap{{"upcoming_list", List(call, contests_.In(Phase::Upcoming, state_.Now()))}};
}
Value ContestServer::VotingList(const Call& call) {
    // Final rounds come before first rounds; within each group the contest that ends soonest is
    // first.
    auto voting = contests_.In(Phase::FinalRound, state_.Now());
    auto first = contests_.In(Phase::FirstRound, state_.Now());
    voting.insert(voting.end(), first.begin(), first.end());
    return ValueMap{{"voting_list", List(call, voting)}};
}

Value ContestServer::Submitted(const Call& call) {
    std::vector<Contest> contests;
    // Keeps the caller's order. Numbers without an announced contest are dropped, and a number
    // given twice is listed twice.
    for (int64_t id : ReadIds(call.Argument("contest_id"))) {
        if (auto contest = contests_.Find(id, state_.Now())) contests.push_back(*contest);
    }
    return ValueMap{{"submitted_list", List(call, contests)}};
}
Value ContestServer::ByStatus(const Call& call) {
    std::vector<Contest> contests;
    for (int64_t id : ReadIds(call.Argument("contest_id"))) {
        auto contest = contests_.Find(id, state_.Now());
        // The phase is compared as text, so "2" finds first rounds, while "02" or a missing status
        // finds nothing.
        if (contest && std::to_string(int(contest->At(state_.Now()))) == call.Argument("status_code")) {
            contests.push_back(*contest);
        }
    }
    // A bare list, unlike the named lists of the methods above.
    return List(call, contests);
}
Value ContestServer::One(const Call& call) {
    auto contest = Asked(call);
    // Goes through List so that a single contest has the same fields as a listed one, the average
    // of votes included.
    return contest ? List(call, {*contest}).List()->at(0) : Value();
}
Value ContestServer::Finished(const Call& call) {
    auto finished = contests_.In(Phase::Finished, state_.Now());
    auto number = [&](const char* name) {
        // Negative numbers become 0 and large ones the size of the list, so that neither the sum
        // nor the iterators below can run out of range. With 12 finished contests, index 10 and
        // count 5 give from 10 and to 12, the last two.
        return size_t(std::clamp<int64_t>(ReadInt(call.Argument(name)).value_or(0), 0, int64_t(finished.size())));
    };
    size_t from = number("index"), to = std::min(finished.size(), from + number("count"));
    finished = {finished.begin() + int64_t(from), finished.begin() + int64_t(to)};
    Value described = List(call, finished);
    for (size_t i = 0; i < finished.size(); ++i) {
        // Replaces the plain title that List has set; item i belongs to finished[i].
        described.List()->at(i).Map()->Set("Title", contests_.TitleWithDay(finished[i], call.Argument("locale")));
    }
    return ValueMap{{"finished_list", std::move(described)}};
}
Value ContestServer::Requirements(const Call& call) {
    auto contest = Asked(call);
    return contest ? contests_.DescribeRequirements(*contest, call.Argument("locale")) : ValueList();
}

ValueMap ContestServer::Describe(const Call& call, const Contest& contest, const Entry& entry, size_t total) const {
    // Made only for the translated title and the zoom level, which are taken from it below.
    ValueMap described = contests_.Describe(contest, state_.Now(), call.Argument("locale"));
    // A row with nothing but its number set, to get the path that FashionPath makes of it.
    DB::Contest backdrop;
    backdrop.ContestId = contest.Id;
    // Nobody has a rank before there are votes.
    bool ranked = contest.At(state_.Now()) >= Phase::FirstRound;
    return {{"contestId", contest.Id},
            {"contest_name", described.At("Title")},
            {"ContestType", contest.Theme->Type},
            {"recordId", entry.RecordId},
            {"userDeviceId", entry.PlayerId},
            {"userName", entry.PlayerName},
            {"submittedImagePath", Pictures::EntryName(entry.PlayerId, contest.Id)},
            {"meta", DescribeWorn(entry.Worn)},
            {"zoom_level", described.At("OptionalZoomLevel")},
            {"backgroundPath", backdrop.FashionPath()},
            {"rank", ranked ? std::to_string(entry.Rank) : ""},
            {"score", ranked ? FormatNumber(entry.Score, "0.#") : ""},
            {"rewarded", false},
            {"deleted", false},
            {"submitted_count", entry.Submitted},
            {"totalUser", total}};
}

Value ContestServer::Record(const Call& call) {
    auto contest = Asked(call);
    if (!contest) return {};
    auto all = entries_.Of(*contest, state_.Now());
    for (const Entry& entry : all) {
        // The list holds the players that come with the server too, so their records can be asked
        // for by their ids as well. The total counts all entries.
        if (entry.PlayerId == call.Argument("device_unique_id")) return Describe(call, *contest, entry, all.size());
    }
    return {};
}
Value ContestServer::TopTen(const Call& call) {
    ValueList top;
    auto contest = Asked(call);
    if (contest && contest->At(state_.Now()) >= Phase::FirstRound) {
        auto all = entries_.Of(*contest, state_.Now());
        // Of returns the entries sorted by rank, so the top ten are in order without sorting.
        // Before the voting the list stays empty, but its key is still sent.
        for (const Entry& entry : all) {
            if (entry.Rank <= 10) top.push_back(Describe(call, *contest, entry, all.size()));
        }
    }
    return ValueMap{{"top_ten", std::move(top)}};
}

Value ContestServer::Submit(const Call& call) {
    ValueMap refused{{"success", "0"}};
    auto contest = Asked(call);
    std::string player = call.Argument("device_id"), name = call.Argument("user_name");
    if (!contest || contest->At(state_.Now()) != Phase::Submit) return refused;
    // An id of a player that comes with the server is refused because Seeded goes by the id alone:
    // Pair would take such an entry for one of the server's own and offer it for votes.
    if (!Pictures::IsPlayerId(player) || entries_.Seeded(player) || name.size() > LongestName) return refused;
    std::string picture = Pictures::EntryName(player, contest->Id);
    // Stored before the entry, so that no entry is recorded whose picture was refused. The name
    // depends only on player and contest, so entering again uses the same one.
    if (!pictures_.Store(picture, call.Argument("image_data"))) return refused;
    // A missing record_id becomes 0, which equals no record number, so the count of submissions
    // isn't raised for it.
    auto entry = entries_.Submit(*contest, player, name, ReadWorn(call.Argument("meta")),
                                 int(ReadInt(call.Argument("record_id")).value_or(0)));
    if (!entry) return refused;
    ValueMap data{{"contest_id", contest->Id}, {"server_record_id", entry->RecordId},
                  {"submitted_path", picture}, {"submitted_count", entry->Submitted},
                  {"rewarded", false},         {"meta", DescribeWorn(entry->Worn)}};
    return ValueMap{{"success", "1"}, {"data", std::move(data)}};
}

Value ContestServer::VoteOptions(const Call& call) {
    auto contest = Asked(call);
    // An unknown contest is treated like one that hasn't begun, so that a single test below turns
    // both away.
    Phase phase = contest ? contest->At(state_.Now()) : Phase::Upcoming;
    if (phase != Phase::FirstRound && phase != Phase::FinalRound) return ValueMap();
    ValueMap options;
    for (const Entry& entry : entries_.Pair(*contest, state_.Now())) {
        // The first entry finds the map empty and becomes "vote1", the next "vote2". Nothing may
        // be set before this loop, which is why "final_round_started" follows it. Without a pair
        // that is the only key.
        options.Set(options.empty() ? "vote1" : "vote2",
                    ValueMap{{"recordId", entry.RecordId},
                             {"submittedImagePath", Pictures::EntryName(entry.PlayerId, contest->Id)},
                             {"meta", DescribeWorn(entry.Worn)},
                             {"rank", std::to_string(entry.Rank)},
                             {"userName", entry.PlayerName},
                             {"userDeviceId", entry.PlayerId}});
    }
    options.Set("final_round_started", phase == Phase::FinalRound ? "True" : "False");
    return options;
}

Value ContestServer::Vote(const Call& call) {
    auto contest = Asked(call);
    Phase phase = contest ? contest->At(state_.Now()) : Phase::Upcoming;
    if (phase != Phase::FirstRound && phase != Phase::FinalRound) return ValueMap();
    int64_t winner = ReadInt(call.Argument("winner")).value_or(0), loser = ReadInt(call.Argument("loser")).value_or(0);
    // Works the ranks out anew at each call, so the same lambda serves as a check before the vote
    // and as the result after it. A record outside this contest gives an empty Value. Rank 3 of 40
    // gives a ratio of 2 * 100 / 40 = 5.
    auto describe = [&](int64_t record) {
        auto all = entries_.Of(*contest, state_.Now());
        auto entry = std::find_if(all.begin(), all.end(), [&](const Entry& one) { return one.RecordId == record; });
        if (entry == all.end()) return Value();
        // The share of the entries that are better.
        return Value(ValueMap{{"record_id", std::to_string(entry->RecordId)},
                              {"ratio", std::to_string((entry->Rank - 1) * 100 / int(all.size()))},
                              {"rank", std::to_string(entry->Rank)}});
    };
    // entries_.Vote counts for whatever numbers it gets, so it is here that both must prove to be
    // different entries of this contest.
    if (winner == loser || !describe(winner) || !describe(loser)) return ValueMap();
    entries_.Vote(int(winner), int(loser));
    return ValueMap{{"winner", describe(winner)}, {"loser", describe(loser)}};
}

Value ContestServer::SubmitProfilePicture(const Call& call) {
    std::string player = call.Argument("device_id");
    // The order matters: the picture is stored only once the id has passed both tests.
    if (!Pictures::IsPlayerId(player) || entries_.Seeded(player) ||
        !pictures_.Store(Pictures::ProfileName(player), call.Argument("image_data"))) {
        return ValueMap{{"success", "0"}};
    }
    // The address uses the host as the caller named it, so that it can be reached from where the
    // call came.
    return ValueMap{{"success", "1"}, {"data", "http://" + call.Host + "/" + Pictures::ProfileName(player)}};
}

}  // namespace localserver
