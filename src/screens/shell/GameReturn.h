// Most players never close the game: they put the phone away and pick it up again, hours or days later. Then everything
// is there as after a start: results, letters, deals, the feed and the pieces of the day. Who has played on another
// phone meanwhile goes on from there, and a new catalogue is fetched as soon as no look is being made.
#pragma once

struct GameReturn {
    static void Follow();  // once the game is open, until it starts over
};
