// The contest hub's vote tab: the contest to judge next, what five votes earn, and the way to the voting screen.
#pragma once

#include "data/Contest.h"
#include "data/DataServices.h"
#include "screens/contest/vote/VoteRewardElementView.h"

class VotePanelViewModel : public BaseViewModel {
public:
    std::shared_ptr<DB::Contest> Contest;  // none until the hub has chosen one
    std::string ImagePath;
    std::vector<std::shared_ptr<VoteRewardElementViewModel>> VoteRewardVMList;
    engine::Ref<BaseViewModel> ParentVM;  // the hub's

    void Init() {}
    void SetContest(engine::Ref<BaseViewModel> parent, std::shared_ptr<DB::Contest> contest);
    void OnBtnClicked();
};

class VotePanelView : public UIView<VotePanelViewModel> {
    DESCRIBED(VotePanelView)
public:
    engine::Ref<engine::RawImage> RawImage;
    engine::Ref<engine::Text> Title, Description, RewardTitle;
    engine::Ref<engine::Image> TypeIcon;
    engine::Ref<engine::SceneObject> FinalLabel;
    engine::Ref<engine::Button> VoteBtn;
    engine::Ref<::VoteRewardListAdapter> VoteRewardListAdapter;

    void FinishInit() override;

private:
    void UpdateUI();
    void OnUpdateLevelElementList();
};

// The voting screen for a contest, as a part of the hub.
void OpenVoteSelection(engine::Ref<BaseView> hub, std::shared_ptr<DB::Contest> contest);
