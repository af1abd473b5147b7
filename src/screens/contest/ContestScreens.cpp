#include "screens/contest/ContestScreens.h"

#include "screens/contest/ContestGoalPopupView.h"
#include "screens/contest/ContestGoalView.h"
#include "screens/contest/ContestInfoPanelView.h"
#include "screens/contest/ContestView.h"
#include "screens/contest/career/CareerDetailPanelView.h"
#include "screens/contest/career/CareerImagePpopupView.h"
#include "screens/contest/career/CareerInfoPanelView.h"
#include "screens/contest/career/CareerResultInfoListAdapter.h"
#include "screens/contest/career/CareerResultPanelView.h"
#include "screens/contest/career/CareerView.h"
#include "screens/contest/result/ContestImagePpopupView.h"
#include "screens/contest/result/ContestResultPpopupView.h"
#include "screens/contest/result/ContestResultView.h"
#include "screens/contest/result/ContestWinnerProfileView.h"
#include "screens/contest/result/HomeContestResultElementView.h"
#include "screens/contest/result/HomeContestResultPopupView.h"
#include "screens/contest/submit/AskForResultNotificationPopupView.h"
#include "screens/contest/submit/AskForSubmitPopupView.h"
#include "screens/contest/submit/ConfirmedSubmitPopupView.h"
#include "screens/contest/submit/ContestDetailPanelView.h"
#include "screens/contest/submit/ThanksForSubmitPopupView.h"
#include "screens/contest/vote/VoteElementView.h"
#include "screens/contest/vote/VotePanelView.h"
#include "screens/contest/vote/VoteSelectionView.h"

void RegisterContestScreens() {
    using engine::RegisterTypes;
    // The hub and the way to an entry
    RegisterTypes<ContestView, ContestElementView, ContestHeaderElementView>();
    RegisterTypes<ContestInfoPanelView, ContestDetailPanelView, ContestRequirementElementView>();
    RegisterTypes<AskForSubmitPopupView, ThanksForSubmitPopupView, AskForResultNotificationPopupView,
                  ConfirmedSubmitPopupView>();
    RegisterTypes<ContestGoalView, ContestGoalPopupView>();
    // Votes and results
    RegisterTypes<VotePanelView, VoteRewardElementView, VoteRewardListAdapter, VoteElementView, VoteSelectionView>();
    RegisterTypes<ContestResultElementView, ContestResultElementListAdapter, ContestResultView,
                  ContestResultPpopupView>();
    RegisterTypes<HomeContestResultElementView, HomeContestResultPopupView, ContestWinnerProfileView>();
    RegisterTypes<ContestImagePpopupView, CareerImagePpopupView>();
    // Careers
    RegisterTypes<CareerElementView, CareerElementListAdapter, CareerIndicatorElementView,
                  CareerIndicatorElementListAdapter>();
    RegisterTypes<CareerInfoPanelView, CareerDetailPanelView, CareerRequirementElementView, CareerHintElementView>();
    RegisterTypes<CareerResultPanelView, CareerResultInfoListAdapter, CareerView>();
}
