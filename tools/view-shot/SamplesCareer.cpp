// The contest hub, the careers and the panels with their requirements.

#include "core/util/ToggleExtensions.h"
#include "data/ContestEntityInfo.h"
#include "data/Product.h"
#include "game/GameManager.h"
#include "screens/contest/ContestInfoPanelView.h"
#include "screens/contest/ContestView.h"
#include "screens/contest/career/CareerDetailPanelView.h"
#include "screens/contest/career/CareerImagePpopupView.h"
#include "screens/contest/career/CareerInfoPanelView.h"
#include "screens/contest/career/CareerResultPanelView.h"
#include "screens/contest/career/CareerView.h"
#include "screens/contest/result/ContestImagePpopupView.h"
#include "screens/contest/submit/ContestDetailPanelView.h"
#include "services/AppDataService.h"
#include "services/CareerService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "ui/view/PopupView.h"
#include "ui/view/UIViewController.h"
#include "view-shot/Samples.h"

using namespace engine;

namespace hub {

using DB::Contest;
using DB::ContestRequirement;

std::shared_ptr<Contest> MakeContest(int theme, const char* title, const char* description, double hoursLeft) {
    auto contest = std::make_shared<Contest>();
    contest->ContestId = contest->RefId = theme;
    contest->Title = title;
    contest->ShowDescription = description;
    contest->ContestType = theme == 4 ? "Makeup" : "Fashion";
    contest->SubmitEndTime = TimeManager::Instance->CurrentTime().AddHours(hoursLeft);
    contest->ReqTicket = 2;
    contest->ParticipantPrize = 300, contest->GoodPrize = 25, contest->GoodCurrency = "gems";
    contest->ParticipantPrizeScore = "50%", contest->GoodPrizeScore = "70%", contest->RewardItemScore = "80%";
    contest->TargetDealThemeId = 1;
    auto products = ServiceManager::Instance()->AppDataService->GetProducts(theme, 1, {});
    if (!products.empty()) contest->RewardProductID = products[0]->ProductId;
    return contest;
}

std::shared_ptr<Contest> Opera() {
    return MakeContest(1, "One Night at the Opera", "The box is booked, the lights go down. What do you /wear\\?", 62);
}

DB::List<ContestRequirement> Requirements() {
    DB::List<ContestRequirement> list;
    auto add = [&](const char* description, int quantity) -> ContestRequirement& {
        list.push_back(std::make_shared<ContestRequirement>());
        list.back()->RequireIndex = int(list.size());
        list.back()->Description = description;
        list.back()->Quantity = quantity;
        return *list.back();
    };
    add("Wear two elegant pieces", 2).FeatureId = 2;
    add("Something red", 1).ColorId = 1;
    add("Wear earrings", 1).CatSubId = 21;
    return list;
}

// As players get it whom taking part pays.
void ShowWithRewards(CareerInfoPanelViewModel& panel, int careerId) {
    panel.Init(ServiceManager::Instance()->CareerService->GetCareer(careerId));
    panel.RewardEntryCoins = "50 Coins", panel.RewardEntryGems = "1 Gems";
    panel.ShowRewardEntry = panel.ShowRewardEntryCoins = panel.ShowRewardEntryGems = true;
}

// A player with two careers behind her, and three contests to choose from.
void PrepareHub() {
    TimeManager::Instance->LastUpdateTime = DateTime::UtcNow();
    UIViewController::Instance()->SetTopBottomOffSet(144, 168);
    auto services = ServiceManager::Instance();
    auto player = services->UserDataService;
    player->LogFirstStat(StatisticsService::FirstStat::TUTORIAL_TWO_PRACTICE);
    player->UserData->CompletedCareer = 3;
    for (auto& career : services->CareerService->GetCareerList()) {
        auto info = career->CareerInfo();
        info->Status = career->CareerId <= 2 || career->CareerId == 5 ? CareerStatus::COMPLETED
                       : career->CareerId == 3                        ? CareerStatus::STARTED
                                                                      : CareerStatus::LOCK;
    }
    ContestLists::LastFetchTime = TimeManager::Instance->CurrentTime();
    ContestLists::ActiveContestList = {
        Opera(),
        MakeContest(5, "Breakfast in the Garden", "Lay the table, then dress as if you were the centrepiece.", 9.4),
        MakeContest(4, "Lips First", "One colour, and everything else steps back.", 30)};
    ContestLists::UpcomingContestList = {MakeContest(7, "Last Day of the Holiday", "One picture is missing.", 90)};
    ContestLists::SubmittedContestList = {MakeContest(2, "Rain on the Terrace", "Umbrellas welcome.", -20)};
    ContestLists::VoteContestList = {MakeContest(3, "Night Train", "Sleep is for later.", -3)};
}

void ShowHub(Ref<Toggle> ContestView::*tab) {
    PrepareHub();
    Open<ContestView>();
    auto view = UIViewController::Instance()->GetView<ContestView>();
    GameManager::Instance->DelayFrame(3, [view, tab] {
        if (view && tab) CoreExtensions::ToggleExtensions::Set(*((*view).*tab), true, true);
    });
}

void ShowInfo(bool submitted) {
    Open<ContestInfoPanelView>([submitted](ContestInfoPanelViewModel& panel) {
        panel.Init(Opera(), submitted);
        panel.OnRequirements(Requirements());
    });
}

// Something that costs coins, and something that costs gems.
DB::List<DB::Product> Priced() {
    auto all = ServiceManager::Instance()->AppDataService->GetProducts(0, 60, {});
    DB::List<DB::Product> priced;
    for (auto type : {CurrencyType::CURRENCY_COIN, CurrencyType::CURRENCY_GEM}) {
        auto found = std::find_if(all.begin(), all.end(),
                                  [&](auto& one) { return one->Amount > 0 && one->CurrencyType() == type; });
        if (found != all.end()) priced.push_back(*found);
    }
    return priced;
}

void ShowReview(bool complete, bool buy) {
    Open<ContestDetailPanelView>([=](ContestDetailPanelViewModel& panel) {
        panel.Init(Opera(), DetailState::PreSubmit, nullptr);
        panel.NotOwnedItem.clear();
        if (buy) panel.NotOwnedItem = Priced();
        panel.OnRequirements(Requirements());
        for (auto& row : panel.ContestRequirementList) row->IsMetRequirement |= complete;
    });
}

std::shared_ptr<DB::Career> Florist() {
    return ServiceManager::Instance()->CareerService->GetCareer(3);
}

void ShowCareerReview(bool complete) {
    ServiceManager::Instance()->UserDataService->UserData->JoinedFashionChallengeCount = 4;
    Open<CareerDetailPanelView>([=](CareerDetailPanelViewModel& panel) {
        panel.Init(Florist(), DetailState::PreSubmit, nullptr);
        for (auto& row : panel.CareerRequirementList) row->IsMetRequirement |= complete;
        if (complete) panel.NotOwnedItem = Priced();
    });
}

void ShowEntry() {
    auto entry = std::make_shared<ContestEntityInfo>();
    entry->contest_name = "One Night at the Opera";
    entry->image_path = "Images/2x/Contest/fashion/7.etc2.pvr";
    entry->rank = "12";
    Open<ContestImagePpopupView>([entry](ContestImagePpopupViewModel& popup) { popup.Init(entry); });
}

void ShowCareerEntry() {
    auto info = std::make_shared<CareerInfo>();
    info->CareerId = 3;
    info->Status = CareerStatus::COMPLETED;
    info->Score = 75.9f;
    info->ImagePath = "Images/2x/Career/fashion/3.etc2.pvr";
    info->WearIdList = {-1};  // sold no more
    Open<CareerImagePpopupView>([info](CareerImagePpopupViewModel& popup) { popup.Init(info); });
}

void ShowCareerResult() {
    UIViewController::Instance()->SetTopBottomOffSet(144, 168);
    auto player = ServiceManager::Instance()->UserDataService;
    player->LogFirstStat(PopupTag::PopupCalculatingScore);
    auto career = Florist();
    career->CareerInfo()->SetWearIdList(player->UserData->EquippedProducts);
    Open<CareerResultPanelView>([career](CareerResultPanelViewModel& panel) {
        const uint8_t sand[] = {239, 230, 217, 255};
        panel.Init(career, Texture2D::FromPixels(1, 1, sand));
    });
}

}  // namespace hub

void AddCareerSamples(ViewSampleMap& samples) {
    samples.merge(ViewSampleMap{
        {"ContestView", [] { hub::ShowHub(&ContestView::ChallengeToggle); }},
        {"ContestView.careers", [] { hub::ShowHub(&ContestView::CareerToggle); }},
        {"ContestView.vote", [] { hub::ShowHub(&ContestView::VoteToggle); }},
        {"ContestInfoPanelView", [] { hub::ShowInfo(false); }},
        {"ContestInfoPanelView.submitted", [] { hub::ShowInfo(true); }},
        {"ContestDetailPanelView", [] { hub::ShowReview(false, false); }},
        {"ContestDetailPanelView.buy", [] { hub::ShowReview(true, true); }},
        {"ContestDetailPanelView.submit", [] { hub::ShowReview(true, false); }},
        {"CareerInfoPanelView",
         [] { Open<CareerInfoPanelView>([](CareerInfoPanelViewModel& panel) { hub::ShowWithRewards(panel, 3); }); }},
        {"CareerInfoPanelView.first",
         [] { Open<CareerInfoPanelView>([](CareerInfoPanelViewModel& panel) { hub::ShowWithRewards(panel, 1); }); }},
        {"CareerDetailPanelView", [] { hub::ShowCareerReview(false); }},
        {"CareerDetailPanelView.buy", [] { hub::ShowCareerReview(true); }},
        {"ContestImagePpopupView", hub::ShowEntry},
        {"CareerImagePpopupView", hub::ShowCareerEntry},
        {"CareerResultPanelView", hub::ShowCareerResult},
        {"CareerView", [] { Open<CareerView>(); }},
    });
}
