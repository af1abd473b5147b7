#include "screens/contest/ContestScreens.h"

#include "screens/contest/AskForResultNotificationPopupView.h"
#include "screens/contest/AskForSubmitPopupView.h"
#include "screens/contest/CareerDetailPanelView.h"
#include "screens/contest/CareerImagePpopupView.h"
#include "screens/contest/CareerInfoPanelView.h"
#include "screens/contest/CareerResultInfoListAdapter.h"
#include "screens/contest/CareerResultPanelView.h"
#include "screens/contest/CareerView.h"
#include "screens/contest/ConfirmedSubmitPopupView.h"
#include "screens/contest/ContestDetailPanelView.h"
#include "screens/contest/ContestGoalPopupView.h"
#include "screens/contest/ContestGoalView.h"
#include "screens/contest/ContestImagePpopupView.h"
#include "screens/contest/ContestInfoPanelView.h"
#include "screens/contest/ContestResultPpopupView.h"
#include "screens/contest/ContestResultView.h"
#include "screens/contest/ContestView.h"
#include "screens/contest/ContestWinnerProfileView.h"
#include "screens/contest/HomeContestResultElementView.h"
#include "screens/contest/HomeContestResultPopupView.h"
#include "screens/contest/ThanksForSubmitPopupView.h"
#include "screens/contest/VoteElementView.h"
#include "screens/contest/VotePanelView.h"
#include "screens/contest/VoteSelectionView.h"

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
