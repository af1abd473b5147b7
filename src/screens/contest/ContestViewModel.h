// The contest hub: the careers, the contests that can be joined or wait for their result, and one contest to vote on.
// The HUD opens it. It keeps the server's lists for some minutes, so that it opens at once when the player comes back.
#pragma once

#include "data/ContestLists.h"
#include "data/DataServices.h"
#include "screens/contest/ContestElementView.h"
#include "ui/list/TreeListDataHandler.h"

class CareerElementViewModel;
class CareerIndicatorElementViewModel;
class VoteElementViewModel;

enum class ContestMainTab { None = 0, CareerTab, ChallengeTab, VoteTab };

class ContestViewModel : public BaseViewModel, public ContestLists {
public:
    using Contest = DB::Contest;
    using Career = DB::Career;

    ContestMainTab CurrentTab = ContestMainTab::None;
    std::shared_ptr<::TreeListDataHandler> TreeListDataHandler;
    bool ReloadTreeListHandler = false;  // announced when there is another tree to show
    bool KeepsPlace = false;             // it differs only by what is over
    PROPERTY(CareerVMList, std::vector<std::shared_ptr<CareerElementViewModel>>)
    PROPERTY(CareerIndicatorVMList, std::vector<std::shared_ptr<CareerIndicatorElementViewModel>>)
    PROPERTY(TargetCareerIndicatorId, int)  // the career to scroll to
    PROPERTY(VoteContest, std::shared_ptr<Contest>)
    PROPERTY(NothingToJoin, std::string)  // and when there will be; "" while there is something
    int LoadCount = 0;                    // lists that are still awaited
    std::vector<int> contestReadList;     // contests that the player has opened
    int UnreadContestCount = 0;
    int retry = 0;

    static constexpr int MaxCacheTime = 300;  // seconds
    static constexpr const char* ReadListKey = "enter_challenge_read_list";

    ContestViewModel();
    void OnViewShowing() override;
    void Close() override;

    void OnTabChanged(ContestMainTab tab);
    void InitCareer();
    // `quiet`: behind what she looks at, without the loading icon.
    void InitContestTab(bool quiet = false);
    void LoadLocalOnly();  // the careers that a new player begins with
    void OnAllContestFetched();
    void InitVoteTab(bool quiet = false);
    void OnContestSelected(ContestElementViewModel& element);
    void OnCareerIndicatorElementClicked(CareerIndicatorElementViewModel& marker);
    bool Tutorial2Finished() const;
    void OnVoteElementClicked(VoteElementViewModel& row);
    void UpdateUnreadContestCount();
    bool HasRead(int contestId) const {
        return std::find(contestReadList.begin(), contestReadList.end(), contestId) != contestReadList.end();
    }
    // For testers: this contest alone.
    void CheatApplyActiveContest(int contestId);

private:
    using Careers = DB::List<Career>;
    using Elements = std::vector<std::shared_ptr<TreeElementViewModel>>;
    using ContestStatus = ContestElementViewModel::ContestStatus;

    std::shared_ptr<ContestViewModel> Shared() {
        return std::static_pointer_cast<ContestViewModel>(shared_from_this());
    }
    void OnTick();
    void ForgetOldLists();
    void TakeAwayFinishedCareers();
    void TellNextContest();
    void LoadCurrentTab(bool quiet = false);
    Careers CareersWithRecords();
    Careers FirstCareers();
    static Careers StillToDo(Careers careers);
    std::vector<int> AwaitedEntries() const;
    void OnListArrived();
    std::shared_ptr<ContestElementViewModel> NewElement(ContestStatus status, std::string picture);
    std::shared_ptr<ContestElementViewModel> NewElement(const std::shared_ptr<Contest>& contest, ContestStatus status);
    std::shared_ptr<ContestElementViewModel> NewElement(const std::shared_ptr<Career>& career, ContestStatus status);
    void ShowTree(const Elements& open, const Elements& submitted);
    void OpenContest(const std::shared_ptr<ContestElementViewModel>& element);
    void OpenCareer(const std::shared_ptr<ContestElementViewModel>& element);
    void MarkRead(ContestElementViewModel& element);
    void OnVoteListArrived(const List& list);
    std::shared_ptr<Contest> DrawVoteContest() const;

    bool renewed_ = false;        // quietly asked for, and about to arrive
    std::vector<int> shown_;      // contests of the Challenge tab
    bool makingCareers_ = false;  // and telling everybody, this screen too
};
