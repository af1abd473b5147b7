/*
 * Puts together who has entered a contest and how the entries rank. Entries of the server's own
 * players are made anew from dice at each call to Of, while submissions and votes are kept in
 * submitted_ and votes_ and written to file_ at every change. Record numbers tie them together:
 * votes are stored under them, and they tell both kinds of players apart. Pair also remembers what
 * it has shown, but Save doesn't write that, so a restart forgets it.
 */
#include "local-server/Entries.h"

#include "engine/file/Files.h"
#include "engine/file/Json.h"

using namespace engine;

namespace localserver {

namespace {

// The records of a contest begin at 1000 times its number: first the players that come with the server.
constexpr int Records = 1000, FirstRealPlayer = 500;
constexpr size_t Finalists = 10;
constexpr int Favoured = 112;  // percent

struct Stored {
    DESCRIBED(Stored)
    std::vector<Entry> Entries;
    // Keyed by record number. The type needs its namespace here because the member has the same
    // name.
    OrderedMap<int, localserver::Votes> Votes;
};
void Stored::Describe(TypeBuilder<Stored>& type) {
    FIELDS(Entries, Votes);
}

}  // namespace

void Player::Describe(TypeBuilder<Player>& type) {
    FIELDS(Id, Name, Skin, Eyes);
}
void Votes::Describe(TypeBuilder<Votes>& type) {
    FIELDS(Won, Lost);
}
// VoteCount, Score and Rank are left out, as Of calculates them each time.
void Entry::Describe(TypeBuilder<Entry>& type) {
    FIELDS(ContestId, RecordId, PlayerId, PlayerName, Worn, Submitted);
}

Entries::Entries(const std::string& content, const Wardrobe& wardrobe, const std::string& folder)
    : wardrobe_(wardrobe), file_(Files::Join(folder, "entries.json")) {
    Value players = ReadJsonFile(Files::Join(content, "server/players.json"));
    Convert<std::vector<Player>>::From(players_, players);
    Stored stored;
    // Without a file, as at the first start, both collections stay empty.
    if (Files::Exists(file_)) FromJson(Files::ReadText(file_), stored);
    submitted_ = std::move(stored.Entries);
    votes_ = std::move(stored.Votes);
}
void Entries::Save() const {
    Files::Write(file_, ToJson(Stored{submitted_, votes_}, JsonStyle::Indented));
}

const Player* Entries::Seeded(std::string_view playerId) const {
    auto found =
        std::find_if(players_.begin(), players_.end(), [&](const Player& player) { return player.Id == playerId; });
    return found == players_.end() ? nullptr : &*found;
}
int Entries::RecordOf(const Player& seeded, const Contest& contest) const {
    // seeded must be an element of players_ itself, not a copy, as its place is found from its
    // address. The third player in contest 305 has record 305003. Reordering the players would
    // hand their stored votes to others.
    return contest.Id * Records + int(&seeded - players_.data()) + 1;
}
std::vector<int> Entries::WornBy(const Player& seeded, const Theme& theme) const {
    // The dice know theme and player but not the round, so a player meets a theme with the same
    // dice each time.
    return wardrobe_.Dress(theme, {seeded.Skin, seeded.Eyes}, Dice({theme.Id, Dice::NumberOf(seeded.Id)}));
}

std::vector<Entry> Entries::Of(const Contest& contest, const DateTime& now) const {
    std::vector<const Player*> cast;
    for (const Player& player : players_) cast.push_back(&player);
    Dice dice({contest.Id});
    dice.Shuffle(cast);
    // Between three fifths and just over nine tenths of the players: of 50, 30 plus 0 to 16. All
    // draws on these dice come in a fixed order; another draw in between would change the contests
    // already running.
    size_t coming = players_.size() * 3 / 5 + size_t(dice.Roll(players_.size() / 3 + 1));
    double sofar = (now - contest.SubmitStart).TotalHours() / contest.Theme->SubmitHours;
    // The cast grows with the time for submitting: halfway, 30 expected players have become 15.
    // Since the shuffle is the same each time, those who have entered stay in.
    cast.resize(size_t(std::clamp(sofar, 0.0, 1.0) * double(std::min(coming, cast.size()))));

    std::vector<Entry> all;
    for (const Player* player : cast) {
        all.push_back(
            {contest.Id, RecordOf(*player, contest), player->Id, player->Name, WornBy(*player, *contest.Theme)});
    }
    std::copy_if(submitted_.begin(), submitted_.end(), std::back_inserter(all),
                 [&](const Entry& entry) { return entry.ContestId == contest.Id; });
    // Votes that every entry has from the start: so many that hers hardly change the ranks which she is told meanwhile.
    int crowd = 200 + dice.Roll(150);
    for (Entry& entry : all) {
        const Votes* votes = votes_.Find(entry.RecordId);
        int won = votes ? votes->Won : 0, lost = votes ? votes->Lost : 0;
        // Luck stays with the entry: only a better look does better the next time.
        int liked = wardrobe_.Judge(*contest.Theme, entry.Worn) + Dice({entry.RecordId}).Roll(16);
        // Each round of a theme has other favourites.
        int place = entry.RecordId % Records;
        // With place 5 in round 3 the sum is 8, so this entry is favoured and a liking of 75
        // becomes 84.
        if (place < FirstRealPlayer && (place + contest.Id / 100) % 4 == 0) liked = liked * Favoured / 100;
        entry.VoteCount = crowd + won + lost;
        // A mean of the crowd's liking and the real votes, with 100 for a win and 0 for a loss. A
        // crowd of 200 with liking 70, 3 wins and 1 loss give 14,300 / 204, about 70.1.
        entry.Score = double(liked * crowd + 100 * won) / entry.VoteCount;
    }
    std::stable_sort(all.begin(), all.end(), [](const Entry& a, const Entry& b) { return a.Score > b.Score; });
    for (size_t i = 0; i < all.size(); ++i) all[i].Rank = int(i) + 1;
    return all;
}

std::optional<Entry> Entries::Submit(const Contest& contest, const std::string& playerId, const std::string& name,
                                     std::vector<int> worn, int earlierRecord) {
    int record = contest.Id * Records + FirstRealPlayer;
    for (Entry& entry : submitted_) {
        if (entry.ContestId != contest.Id) continue;
        if (entry.PlayerId == playerId) {
            entry.PlayerName = name;
            entry.Worn = std::move(worn);
            // Only a caller who names the record is counted as entering again; name and outfit are
            // replaced either way.
            if (earlierRecord == entry.RecordId) ++entry.Submitted;
            Save();
            return entry;
        }
        record = std::max(record, entry.RecordId + 1);
    }
    // Numbers for contest 305 run from 305500 to 305999. The next would belong to contest 306, so
    // the entry is refused.
    if (record / Records != contest.Id) return std::nullopt;
    submitted_.push_back({contest.Id, record, playerId, name, std::move(worn)});
    Save();
    return submitted_.back();
}

std::vector<Entry> Entries::Pair(const Contest& contest, const DateTime& now) {
    std::vector<Entry> all = Of(contest, now);
    // Cut before real players are taken out, so one among the first ten leaves fewer to choose
    // from.
    if (contest.At(now) == Phase::FinalRound && all.size() > Finalists) all.resize(Finalists);
    std::erase_if(all, [&](const Entry& entry) { return !Seeded(entry.PlayerId); });
    if (all.size() < 2) return {};
    ++deals_;
    Dice({contest.Id, deals_}).Shuffle(all);
    auto pairOf = [](const Entry& a, const Entry& b) { return std::minmax({a.RecordId, b.RecordId}); };
    auto shown = [&](const Entry& a, const Entry& b) {
        // Compared from left to right: pairs shown least often, then those whose entries were both
        // last seen longest ago, then those with the fewest votes. Ties go to the pair met first,
        // which the shuffle varies from deal to deal.
        return std::tuple(timesShown_[pairOf(a, b)], std::max(lastShown_[a.RecordId], lastShown_[b.RecordId]),
                          a.VoteCount + b.VoteCount);
    };
    std::pair best(&all[0], &all[1]);
    for (size_t i = 0; i < all.size(); ++i) {
        for (size_t j = 0; j < i; ++j) {
            if (shown(all[i], all[j]) < shown(*best.first, *best.second)) best = {&all[i], &all[j]};
        }
    }
    ++timesShown_[pairOf(*best.first, *best.second)];
    lastShown_[best.first->RecordId] = lastShown_[best.second->RecordId] = deals_;
    return {*best.first, *best.second};
}

void Entries::Vote(int winner, int loser) {
    // A record without votes gets its place in the map here. The caller must have checked both
    // numbers.
    ++votes_[winner].Won;
    ++votes_[loser].Lost;
    Save();
}

}  // namespace localserver
