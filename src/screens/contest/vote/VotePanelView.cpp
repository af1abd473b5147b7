#include "screens/contest/vote/VotePanelView.h"

#include "core/util/ImageExtensions.h"
#include "screens/contest/vote/VoteSelectionView.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;
using FirstStat = StatisticsService::FirstStat;

void VotePanelViewModel::SetContest(Ref<BaseViewModel> parent, std::shared_ptr<DB::Contest> contest) {
    Contest = std::move(contest);
    ParentVM = parent;
    if (!Contest) return OnPropertyChanged(MEMBER(*this, Contest));
    ImagePath = Contest->MoodboardPath();
    OnPropertyChanged(MEMBER(*this, ImagePath));
    OnPropertyChanged(MEMBER(*this, Contest));
    VoteRewardVMList.clear();
    for (auto [currency, amount] : {std::pair(CurrencyType::CURRENCY_COIN, Contest->VoteRewardCash),
                                    std::pair(CurrencyType::CURRENCY_GEM, Contest->VoteRewardGem),
                                    std::pair(CurrencyType::CURRENCY_TICKET, Contest->VoteRewardTicket)}) {
        if (amount <= 0) continue;
        VoteRewardVMList.push_back(std::make_shared<VoteRewardElementViewModel>());
        VoteRewardVMList.back()->Init(currency, amount);
    }
    OnPropertyChanged(MEMBER(*this, VoteRewardVMList));
}

void OpenVoteSelection(Ref<BaseView> hub, std::shared_ptr<DB::Contest> contest) {
    UIViewController::Instance()->LoadView<VoteSelectionView, VoteSelectionViewModel>(
        [contest](VoteSelectionView&, VoteSelectionViewModel& voting) { voting.Init(contest); }, hub);
}

void VotePanelViewModel::OnBtnClicked() {
    UserDataService()->LogFirstStat(FirstStat::FinishedEnterVoting);
    OpenVoteSelection(ParentVM ? ParentVM->View : nullptr, Contest);
}

void VotePanelView::Describe(TypeBuilder<VotePanelView>& type) {
    type.Base<UIView<VotePanelViewModel>>();
    FIELDS(RawImage, Title, Description, RewardTitle, TypeIcon, FinalLabel, VoteBtn, VoteRewardListAdapter);
}

void VotePanelView::FinishInit() {
    UIView::FinishInit();
    auto model = ViewModel();
    OnTap(MEMBER(*this, VoteBtn), [this, model] {
        if (auto effects = UIEffectManager::Instance) effects->DisableHighlight(&VoteBtn->GetRect());
        model->OnBtnClicked();
    });
    Follow(MEMBER(*model, ImagePath), MEMBER(*this, RawImage), true);
    Follow(MEMBER(*model, Contest), &VotePanelView::UpdateUI, true);
    VoteRewardListAdapter->InitAdapter({this, &VotePanelView::OnUpdateLevelElementList});
    Follow(MEMBER(*model, VoteRewardVMList), &VotePanelView::OnUpdateLevelElementList);
}

void VotePanelView::UpdateUI() {
    auto model = ViewModel();
    auto& contest = model->Contest;
    Owner().SetActive(contest != nullptr);
    if (!contest) return;
    if (auto* label = VoteBtn->Owner().GetComponentInChildren<Text>()) label->SetText(GlobalNamingText().Vote());
    if (!ServiceManager::Instance()->UserDataService->ContainFirstStat(FirstStat::FinishedEnterVoting) &&
        UIEffectManager::Instance) {
        UIEffectManager::Instance->Highlight(RectTransform::From(*VoteBtn), false);
    }
    Title->SetText(contest->Title);
    Description->SetText(contest->RichShowDescription());
    CoreExtensions::ImageExtensions::SetSprite(*TypeIcon, *AtlasManager::Instance->MainUIAtlas,
                                               contest->ContestTypeIcon());
    FinalLabel->SetActive(contest->final_round_started);
}

// A contest without rewards keeps the rows of the last one.
void VotePanelView::OnUpdateLevelElementList() {
    auto model = ViewModel();
    if (!model || model->VoteRewardVMList.empty() || !VoteRewardListAdapter->IsInitialised()) return;
    VoteRewardListAdapter->SetItems(model->VoteRewardVMList);
}
