// The contest hub's screen: three tabs with the careers, the contests and one contest to vote on.
#pragma once

#include "engine/ui/InputField.h"
#include "screens/contest/ContestElementView.h"
#include "screens/contest/ContestHeaderElementView.h"
#include "screens/contest/ContestViewModel.h"
#include "screens/contest/career/CareerElementView.h"
#include "screens/contest/career/CareerIndicatorElementView.h"
#include "ui/animation/AnimationProfile.h"
#include "ui/effect/UILock.h"
#include "ui/list/TreeListViewHandler.h"
#include "ui/view/ViewMarkers.h"

class VotePanelView;

class ContestView : public UIView<ContestViewModel>, public ISingletonView {
    DESCRIBED(ContestView)
public:
    engine::Ref<engine::Toggle> CareerToggle, ChallengeToggle, VoteToggle;
    engine::Ref<engine::Text> CareerTabText, ChallengeTabText, VoteTabText, NothingToVoteOn, NothingToJoin;
    engine::Ref<UILock> VoteToggleLock, ChallengeToggleLock;
    engine::Ref<engine::ListView> ContestListView, VoteListView;
    engine::Ref<engine::RectTransform> ContestListLayout;  // the goal and the deal of the day stand here too
    engine::Ref<engine::SceneObject> SeparateLine;         // the goal's place below a deal
    engine::Ref<::CareerElementListAdapter> CareerElementListAdapter;
    engine::Ref<::CareerIndicatorElementListAdapter> CareerIndicatorElementListAdapter;
    engine::Ref<::VotePanelView> VotePanelView;
    engine::Ref<Common::AnimationProfile> ContestListAnimation;
    // What each tab shows.
    engine::Ref<engine::SceneObject> CareerPage, ChallengePage, VotePage;
    // For testers.
    engine::Ref<engine::SceneObject> CheatPanel, ActiveContestCheatPanel;
    engine::Ref<engine::Button> ActiveContestCheatBtn, ActiveContestCheatApplyBtn;
    engine::Ref<engine::InputField> ActiveContestCheatInput;

    ContestMainTab CurrentTab = ContestMainTab::None;

    void FinishInit() override;
    void CheckNewContestGoal();  // shows the goal that the player is working on

private:
    using TreeHandler = TreeListViewHandler<ContestHeaderElementView, ContestHeaderElementViewModel, ContestElementView,
                                            ContestElementViewModel>;
    void InitCheatPanel();
    void InitTabs();
    void InitCareers();
    void InitTree();
    engine::SceneObject& Page(ContestMainTab tab) const;
    void ShowVoteContest();
    void FollowPlayer();
    void OnChallengeToggleChanged(engine::Toggle& toggle, ContestMainTab tab, bool isOn);
    void OnUpdateCareerElementList();
    void OnUpdateCareerIndicatorElementList();
    void SmoothScrollToCareer(int index);
    void ScrollToCareerIndicator(int index);
    void OnCompletedCareerChanged();
    void OnSubmittedCareerChanged();
    void OnSubmittedChallengeChanged();
    void OnActiveContestCheatBtnClicked();
    void OnActiveContestCheatApplyBtnClicked();

    TreeHandler tree_;
    bool firstToggleInit_ = true;  // the screen opens without a sound
};
