#include "screens/contest/vote/VoteElementView.h"

#include "core/util/ImageExtensions.h"
#include "engine/base/Text.h"
#include "services/ContestService.h"
#include "services/ServiceManager.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

static constexpr Vec2 MoodboardSize{650, 190};

void VoteElementView::Describe(TypeBuilder<VoteElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(ImageIcon, FinalRoundContainer, TimerContainer, Title, Description, Timer, Cost, GetText, TicketText,
           ContestTypeIcon, VoteBtn);
}

void VoteElementView::SetItemData(std::shared_ptr<VoteElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    if (!itemData) return;
    auto& contest = *itemData->Contest;
    picture_.OnRawImageLoaded = [](RawImage& image) { image.GetRect().SetSize(MoodboardSize); };
    picture_.OnValueChanged(*ImageIcon, contest.MoodboardPath());
    FinalRoundContainer->SetActive(contest.final_round_started);
    Title->SetText(contest.Title);
    Description->SetText(contest.RichVoteDescription());
    std::string left = ServiceManager::Instance()->ContestService->GetVoteFinishTimeLeft(contest);
    Timer->SetText(left);
    TimerContainer->SetActive(!left.empty());
    CoreExtensions::ImageExtensions::SetSprite(*ContestTypeIcon, *AtlasManager::Instance->MainUIAtlas,
                                               contest.ContestTypeIcon());
    Cost->SetText(NumberText(int64_t(contest.ReqCoin > 0 ? contest.ReqCoin : contest.ReqGem)));
    OnTap(MEMBER(*this, VoteBtn), [itemData] { itemData->OnVoteClicked(*itemData); });
}
