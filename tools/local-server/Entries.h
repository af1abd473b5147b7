// Who takes part in a contest, in what, and how the votes stand. The players that come with the server enter by
// themselves, more of them every hour; what real players sent in is kept, and so is every vote.
#pragma once

#include <map>

#include "local-server/Contests.h"
#include "local-server/ServerState.h"
#include "local-server/Wardrobe.h"

namespace localserver {

struct Player {
    DESCRIBED(Player)
    std::string Id, Name;
    int Skin = 0, Eyes = 0;  // products of the catalogue
};

struct Votes {
    DESCRIBED(Votes)
    int Won = 0, Lost = 0;
};

struct Entry {
    DESCRIBED(Entry)
    int ContestId = 0, RecordId = 0;
    std::string PlayerId, PlayerName;
    std::vector<int> Worn;
    int Submitted = 1;  // how often, each time in place of the entry before

    double Score = 0;  // from 0 to 100: the share of votes that it wins
    int Rank = 0;      // 1 is the best
    int VoteCount = 0;
};

class Entries {
public:
    // `folder` keeps what players sent in.
    Entries(const std::string& content, const Wardrobe& wardrobe, const std::string& folder);

    // The best first.
    std::vector<Entry> Of(const Contest& contest, const engine::DateTime& now) const;
    // The players who come with the server; null for real ones.
    const Player* Seeded(std::string_view playerId) const;
    const std::vector<Player>& AllSeeded() const { return players_; }
    // The same in every round of a theme: in this look she was photographed.
    std::vector<int> WornBy(const Player& seeded, const Theme& theme) const;

    // Takes the place of the player's earlier entry, whose record she knows: otherwise the answer to it was lost, and
    // this is the same one again. None when the contest is full.
    std::optional<Entry> Submit(const Contest& contest, const std::string& playerId, const std::string& name,
                                std::vector<int> worn, int earlierRecord);
    // Two entries to choose from: no two meet again before all have met, and who was seen longest ago comes first.
    // Empty when there is no pair. Who asks doesn't say who she is, and nobody votes on her own look: those of real
    // players are left to the crowd.
    std::vector<Entry> Pair(const Contest& contest, const engine::DateTime& now);
    void Vote(int winner, int loser);

private:
    int RecordOf(const Player& seeded, const Contest& contest) const;
    void Save() const;

    std::vector<Player> players_;
    const Wardrobe& wardrobe_;
    std::string file_;
    std::vector<Entry> submitted_;
    engine::OrderedMap<int, Votes> votes_;  // by record
    int deals_ = 0;                         // pairs shown since the start
    std::map<int, int> lastShown_;          // by record: in which deal
    std::map<std::pair<int, int>, int> timesShown_;
};

}  // namespace localserver
