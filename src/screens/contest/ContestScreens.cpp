#include "screens/contest/ContestScreens.h"

#include "screens/contest/AskForResultNotificationPopupView.h"
#include "screens/contest/AskForSubmitPopupView.h"
#include "screens/contest/ConfirmedSubmitPopupView.h"
#include "screens/contest/ContestGoalPopupView.h"
#include "screens/contest/ContestGoalView.h"
#include "screens/contest/ContestResultPpopupView.h"
#include "screens/contest/ContestResultView.h"
#include "screens/contest/ContestWinnerProfileView.h"
#include "screens/contest/HomeContestResultElementView.h"
#include "screens/contest/HomeContestResultPopupView.h"
#include "screens/contest/ThanksForSubmitPopupView.h"
#include "screens/contest/VoteElementView.h"
#include "screens/contest/VotePanelView.h"
#include "screens/contest/VoteSelectionView.h"

void RegisterContestScreens() {
    using engine::RegisterTypes;
    RegisterTypes<AskForSubmitPopupView, ThanksForSubmitPopupView, AskForResultNotificationPopupView,
                  ConfirmedSubmitPopupView>();
    RegisterTypes<ContestGoalView, ContestGoalPopupView>();
    RegisterTypes<VotePanelView, VoteRewardElementView, VoteRewardListAdapter, VoteElementView, VoteSelectionView>();
    RegisterTypes<ContestResultElementView, ContestResultElementListAdapter, ContestResultView,
                  ContestResultPpopupView>();
    RegisterTypes<HomeContestResultElementView, HomeContestResultPopupView, ContestWinnerProfileView>();
}
