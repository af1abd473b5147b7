// The contests as the contest server told them last. The contest hub fetches and shows them, notifications read them; a
// sent entry and a new start of the game forget them.
#pragma once

#include "data/Contest.h"
#include "data/DataServices.h"

struct ContestLists {
    using List = DB::List<DB::Contest>;

    // An empty one is asked for again.
    inline static List VoteContestList;       // open for votes
    inline static List ActiveContestList;     // open for entries, the next to end first
    inline static List UpcomingContestList;   // announced
    inline static List SubmittedContestList;  // entered by the player, whose result is awaited
    inline static engine::DateTime LastFetchTime;

    static void Clear() {
        LastFetchTime = {};
        for (List* list : {&VoteContestList, &ActiveContestList, &UpcomingContestList, &SubmittedContestList}) {
            list->clear();
        }
    }
};
