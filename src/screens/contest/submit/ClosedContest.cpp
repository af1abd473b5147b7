/*
 * Asks a contest whether it still takes entries and, if not, opens a one-button message and
 * returns true so that the caller stops.
 */
#include "screens/contest/submit/ClosedContest.h"

#include "data/FirstWords.h"
#include "ui/view/PopupView.h"

bool TellIfClosed(const DB::Contest& contest) {
    if (contest.TakesEntries()) return false;
    OpenPopup(contest.Title, FirstWords("This Challenge is closed.\n The judges take no more looks."),
              {FirstWords("Okay"), nullptr});
    return true;
}
