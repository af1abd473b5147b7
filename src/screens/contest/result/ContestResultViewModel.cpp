/*
 * Prepares the result of a contest entry or a career look and credits its prizes. Init takes
 * whichever of the two the inbox object holds, reads the multipliers, works out the score, updates
 * the player's statistics and fills the prize rows and worn products. OnCollectBtnClicked later
 * pays from the same multipliers, score and rank, so these must stay as Init left them. The
 * rewarded flags of the entry, the career and the inbox object keep a repeated call from crediting
 * money again.
 */
#include "screens/contest/result/ContestResultViewModel.h"

#include "data/Product.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "game/GameManager.h"
#include "screens/contest/result/ContestPrizes.h"
#include "screens/dressup/DressupElementViewModel.h"
#include "screens/steps/CareerPicture.h"
#include "screens/steps/OtherScreens.h"
#include "screens/steps/RemoteMultiplier.h"
#include "screens/store/ProductPreviewView.h"
#include "services/AppDataService.h"
#include "services/CareerService.h"
#include "services/ContestService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using Tag = FirebaseRemoteConfigService::Tag;

// A low rank is a good one, so an entry without a rank is put far behind.
static constexpr int Unranked = 999;
// Amounts before the remote multiplier: four stars make 400 coins, while the gems do not depend on
// the stars.
static constexpr int CoinsPerStar = 100, CareerGems = 25, CareerPassed = 50;

static std::string Digits(int number) {
    return NumberText(int64_t(number));
}

// An entry goes before a career. With neither of them the result counts as rewarded, so there is
// nothing to collect.
bool ContestResultViewModel::IsRewarded() const {
    return ContestEntityInfo ? ContestEntityInfo->rewarded : !Career || Career->CareerInfo()->IsRewarded;
}
// An unpaid result is animated; a paid one only if the game manager asks for it every time.
bool ContestResultViewModel::CanPlayAnimation() const {
    return !IsRewarded() || (GameManager::Instance && GameManager::Instance->PlayResultAnimationEveryTime);
}

void ContestResultViewModel::Init(std::shared_ptr<InBoxObject> inBoxObject) {
    InBoxObject_ = std::move(inBoxObject);
    // The two branches do not exclude each other. An object with both fills CRVM from both, while
    // the title, rank and score come from the career, which runs last.
    if (InBoxObject_->ContestEntityInfo && InBoxObject_->Contest) InitContest();
    if (InBoxObject_->Career()) InitCareer();
}

static void LogOpened(const std::string& name, int id, const std::string& type, bool offline) {
    auto services = ServiceManager::Instance();
    services->StatisticsService->LogEvent("collectChallenge", services->ContestService->GetCurrentContestParams(
                                                                  {{"challengeName", name},
                                                                   {"challengeID", id},
                                                                   {"challengeType", type},
                                                                   {"offlineChallenge", offline ? "true" : "false"}}));
}

// --- Contests

// Rank 0 means that the server is still counting.
int ContestResultViewModel::RankOfEntry() const {
    // The replacement keeps an uncounted entry from looking better than first, both in the prize
    // tiers and in the best rankings.
    int rank = ContestEntityInfo->GetRank();
    return rank == 0 ? Unranked : rank;
}

// The order matters: the multipliers and ScorePercent must be set before Prizes() is called,
// because it copies them, and the statistics need the score as well.
void ContestResultViewModel::InitContest() {
    ContestEntityInfo = InBoxObject_->ContestEntityInfo;
    Contest = InBoxObject_->Contest;
    LogOpened(ContestEntityInfo->contest_name, ContestEntityInfo->contest_id, ContestEntityInfo->ContestType, false);
    bool premium = Contest->Premium;
    ContestCoinMultiplier =
        RemoteMultiplier(premium ? Tag::PREMIUM_CONTEST_REWARD_COINS_MULTIPLE : Tag::CONTEST_REWARD_COINS_MULTIPLE);
    ContestGemMultiplier =
        RemoteMultiplier(premium ? Tag::PREMIUM_CONTEST_REWARD_GEMS_MULTIPLE : Tag::CONTEST_REWARD_GEMS_MULTIPLE);
    ContestTicketMultiplier =
        RemoteMultiplier(premium ? Tag::PREMIUM_CONTEST_REWARD_TICKETS_MULTIPLE : Tag::CONTEST_REWARD_TICKETS_MULTIPLE);
    Title = Contest->Title;
    // Shows the raw rank, so an uncounted entry reads 0 here while its prizes are worked out with
    // 999.
    Rank = Digits(ContestEntityInfo->GetRank());
    // The score is derived from the rank and the number of entrants, and the bands below are
    // compared with this percentage.
    ScorePercent = ContestService::GetScore(ContestPrizes::Band(ContestEntityInfo->rank),
                                            ContestEntityInfo->total_user_count, CareerPassed);
    KeepStatistics();
    for (auto& row : Prizes().Rows()) AddMoneyRow(row.prize.currency, row.prize.amount, row.score, row.isMet);
    // Ticked strictly above the band, as the money rows are told. HasProductScore, which decides
    // on giving the piece, also accepts the band itself: with a band of 90, a score of 90 has no
    // tick but earns the piece.
    AddProductRow(Contest->RewardProduct(), Contest->RewardItemScore,
                  ScorePercent > ContestPrizes::Band(Contest->RewardItemScore));
    ImagePath = ContestEntityInfo->image_path;
    ShowWorn(ContestEntityInfo->equipment_meta.EquippedProducts,
             ServiceManager::Instance()->AppDataService->GetProductsByProductId(
                 ContestEntityInfo->equipment_meta.EquippedProducts));
}

// Made afresh for each call. The result refers to the contest instead of copying it, so it must
// not outlive Contest, and the values have to follow the order of the struct's fields.
ContestPrizes ContestResultViewModel::Prizes() const {
    return {*Contest, ContestCoinMultiplier, ContestGemMultiplier, RankOfEntry(), ScorePercent};
}

void ContestResultViewModel::KeepStatistics() {
    auto& profile = *UserDataService()->UserData;
    int rank = RankOfEntry();
    // Keeps the lower rank, with none as the value that stands for no record yet. A best of 12
    // becomes 7 after a rank of 7 and stays 12 after a rank of 20.
    auto keepBest = [rank](int& best, int none) {
        if (best == none || best > rank) best = rank;
    };
    if (ContestEntityInfo->IsFashionContest()) keepBest(profile.BestFashionChallengeRanking, -1);
    if (ContestEntityInfo->IsMakeupContest()) keepBest(profile.BestMakeupChallengeRanking, -1);
    // This field holds a rank too, in spite of its name, and uses 0 for no record.
    keepBest(profile.BestChallengeScore, 0);
    profile.TopScore = std::max(profile.TopScore, ScorePercent);
    // The exchange marks the entry as counted in the same step, so that opening an unpaid result
    // several times lowers the waiting count and feeds the average once.
    if (!ContestEntityInfo->rewarded && !std::exchange(ContestEntityInfo->counted, true)) {
        // Must happen before CountAverage, which subtracts the waiting count to get the number of
        // results. The check keeps the count from going below zero.
        if (profile.WaitingResultChallengeCount > 0) --profile.WaitingResultChallengeCount;
        CountAverage();
    }
    if (ScorePercent > ContestPrizes::Band(Contest->RewardItemScore)) ++profile.RewardItemCount;
    if (ScorePercent > ContestPrizes::Band(Contest->GoodPrizeScore)) ++profile.GoodCount;
    ++profile.ParticipantCount;
    profile.Save();
}

// Takes the new score into the running average without keeping the earlier scores. The number of
// results already includes this one: an average of 60 over four results and a new 80 give (80 + 60
// * 4) / 5 = 64.
void ContestResultViewModel::CountAverage() {
    auto player = UserDataService();
    int results = player->SubmittedChallengeCount() - player->UserData->WaitingResultChallengeCount;
    // With no result to count the division below would be by zero, so the average stays as it was
    // and the mismatch is logged.
    if (results < 1) {
        return Log::Error(
            "UserDataService.SubmittedChallengeCount - UserDataService.UserData.WaitingResultChallengeCount <= 0 !!!!");
    }
    int& average = player->UserData->AvergeChallengeScore;
    // The stored average is a whole number, so each step builds on a rounded value. Working in
    // double keeps the fraction until the rounding.
    average = int(RoundHalfToEven((ScorePercent + double(average) * (results - 1)) / results));
}

// --- Careers

void ContestResultViewModel::InitCareer() {
    Career = InBoxObject_->Career();
    auto player = UserDataService();
    LogOpened(Career->Title(), Career->CareerId, "Fashion", true);
    // The first career result of a player starts the deals; the logged stat keeps later ones from
    // doing so again.
    if (!player->ContainFirstStat(StatisticsService::FirstStat::FIRST_CAREER_RESULT_REWARD)) {
        player->LogFirstStat(StatisticsService::FirstStat::FIRST_CAREER_RESULT_REWARD);
        StartDeals();
    }
    CareerCoinMultiplier = RemoteMultiplier(Tag::CAREER_REWARD_COINS_MULTIPLE);
    CareerGemMultiplier = RemoteMultiplier(Tag::CAREER_REWARD_GEMS_MULTIPLE);
    CareerTicketMultiplier = RemoteMultiplier(Tag::CAREER_REWARD_TICKETS_MULTIPLE);
    auto info = Career->CareerInfo();
    // The letter of an earlier look may be opened while a new one is with the judges.
    // Without an earlier one this letter is about the new look, also when her phone's clock has gone back since.
    bool due = info->Status == CareerStatus::SUBMITED &&
               (info->ResultDate <= TimeManager::Instance->CurrentTime() || info->Score == 0);
    // Runs ahead of the reads below, so that score and rank are taken from the info as completing
    // leaves it.
    if (due) ServiceManager::Instance()->CareerService->CompleteCareer(*Career);
    Title = Career->Title();
    // A score exactly between two whole numbers goes to the even one: 72.5 becomes 72 and 73.5
    // becomes 74.
    ScorePercent = int(RoundHalfToEven(info->Score));
    Rank = Digits(info->GetRank());
    // Uses the answer from before completing, so the average and the top score take in a result
    // that came due with this opening and not one that was completed earlier.
    if (due) {
        CountAverage();
        player->UserData->TopScore = std::max(player->UserData->TopScore, ScorePercent);
        player->Save();
    }
    for (auto [currency, amount] : CareerPayments()) AddMoneyRow(currency, amount, "", ScorePercent >= CareerPassed);
    AddProductRow(CareerProduct(), "", ScorePercent >= CareerPassed);
    // The path may arrive after Init has returned, so the change is announced for a view that
    // already follows ImagePath. WhileAlive drops the answer once the model is gone.
    CareerPicture::Find(info, WhileAlive(this, [this](const std::string& path) {
                            ImagePath = path;
                            OnPropertyChanged(MEMBER(*this, ImagePath));
                        }));
    ShowWorn(info->WearIdList, info->WearList());
}

// Stars already fixed in PaidStars go before the rounded rating. With PaidStars at 0 and a Star of
// 3.5 the player gets 4 stars, so 400 coins before the multiplier. Gems come last, and
// CollectCareer relies on that.
std::vector<std::pair<CurrencyType, int>> ContestResultViewModel::CareerPayments() const {
    auto info = Career->CareerInfo();
    int stars = info->PaidStars > 0 ? info->PaidStars : int(RoundHalfToEven(info->Star));
    return {{CurrencyType::CURRENCY_COIN, Multiplied(CareerCoinMultiplier, stars * CoinsPerStar)},
            {CurrencyType::CURRENCY_GEM, Multiplied(CareerGemMultiplier, CareerGems)}};
}
// Null when the catalogue does not know the product; AddProductRow then leaves the row out.
std::shared_ptr<DB::Product> ContestResultViewModel::CareerProduct() const {
    return ServiceManager::Instance()->AppDataService->GetProdcutByProdcutId(Career->RewardProductId);
}

// --- Rows

void ContestResultViewModel::AddMoneyRow(CurrencyType currency, int amount, const std::string& score, bool isMet) {
    // The title stays empty because the result view writes Score and Message into its places and
    // does not read the title.
    auto row = ContestResultElementViewModel::OfMoney("", currency, std::to_string(amount));
    row->Score = score;
    row->IsMetReq = isMet;
    CRVM.push_back(row);
}

void ContestResultViewModel::AddProductRow(const std::shared_ptr<DB::Product>& product, const std::string& score,
                                           bool isMet) {
    // Adding no row leaves the product's place hidden in the view, as that goes by the size of
    // CRVM.
    if (!product) return;
    auto row = ContestResultElementViewModel::OfProduct("", *product);
    row->Score = score;
    row->IsMetReq = isMet;
    CRVM.push_back(row);
}

void ContestResultViewModel::ShowWorn(const std::vector<int>& ids, const DB::List<DB::Product>& products) {
    auto catalogue = ServiceManager::Instance()->AppDataService;
    // A single worn id that the catalogue lacks is enough to set the flag. The products that are
    // known are still listed below.
    if (std::any_of(ids.begin(), ids.end(), [&](int id) { return !catalogue->GetProdcutByProdcutId(id); })) {
        DisableProductToggle = true;
        OnPropertyChanged(MEMBER(*this, DisableProductToggle));
    }
    // Cleared because Init can come here twice, for a contest and for a career; the later list
    // replaces the earlier.
    ProductVMList.clear();
    for (auto& product : products) {
        auto cell = std::make_shared<DressupElementViewModel>();
        cell->SetProduct(product);
        // The cells are for looking at, so a tap opens a piece through ShowPiece and does not put
        // it on.
        cell->CanWearProduct = cell->CanHighlightProduct = false;
        cell->OnWearBtnClicked = {this, &ContestResultViewModel::ShowPiece};
        ProductVMList.push_back(cell);
    }
    maxProductsCount_ = int(ProductVMList.size());
}

void ContestResultViewModel::ShowPiece(DressupElementViewModel& cell) {
    // A piece that is sold through a usage deal and not owned yet leads to its deal instead of the
    // preview.
    if (auto& product = cell.Product(); product->IsUsageDealProduct() && !product->IsOwned())
        return DressupElementViewModel::OpenDealOf(*product);
    // The product is captured by value, so opening the preview does not depend on the cell.
    Open<ProductPreviewView>([product = cell.Product()](auto& preview) { preview.Init(product, true); });
}

// --- Collecting. Everything is credited and marked before anything is shown.

void ContestResultViewModel::OnCollectBtnClicked() {
    auto self = shared_from_this();
    // Both answers are taken before anything is paid, and each half pays by its own flag. A second
    // call finds both false and credits no money.
    bool contest = ContestEntityInfo && !ContestEntityInfo->rewarded;
    bool career = Career && !Career->CareerInfo()->IsRewarded;
    if (contest) CollectContest();
    if (career) CollectCareer();
    if (!InBoxObject_->IsRewarded) {  // also when it had nothing to pay any more
        InBoxObject_->IsRewarded = true;
        UserDataService()->UpdateInBoxObject(InBoxObject_, true);
    }
    // Also for an entry that was rewarded before the catalogue knew its product.
    if (ContestEntityInfo && Prizes().HasProductScore()) GiveProduct(Contest->RewardProductID);
}

void ContestResultViewModel::CollectContest() {
    auto player = UserDataService();
    // Worked out once and kept, so that the sums credited are the sums shown below.
    auto payments = Prizes().Payments();
    // Set before the money is credited, so that a call arriving in between finds the entry paid.
    ContestEntityInfo->rewarded = true;
    for (auto [currency, amount] : payments) player->EarnCurrency(currency, amount, TransactionPlace::NONE, "");
    player->UpdateContestEntityInfo(ContestEntityInfo);
    // A paid contest no longer belongs among those that wait for a result.
    ServiceManager::Instance()->ContestService->RemoveContestInContestWaitingResultList(Contest->ContestId);
    // What joining pays is told first.
    std::stable_partition(payments.begin(), payments.end(),
                          [this](auto& one) { return one.currency == Contest->ParticipantCurrencyType(); });
    // The messages come after the payment and both updates, in the order that the partition made.
    for (auto [currency, amount] : payments) ShowEarned(currency, amount);
}

void ContestResultViewModel::CollectCareer() {
    auto player = UserDataService();
    auto info = Career->CareerInfo();
    // Marked first, as for contests, and stored by UpdateCareerInfo once the money is credited.
    info->IsRewarded = true;
    for (auto [currency, amount] : CareerPayments()) {
        player->EarnCurrency(currency, amount, TransactionPlace::NONE, "");
    }
    player->UpdateCareerInfo(info);
    // The payments are worked out a second time, so the stars and multipliers must not change
    // between the two loops if the messages are to match what was credited.
    for (auto [currency, amount] : CareerPayments()) {
        // Gems are the last entry of CareerPayments, so the inbox tutorial is checked after the
        // final message. Another order there would attach the check to an earlier one.
        bool last = currency == CurrencyType::CURRENCY_GEM;
        ShowEarned(currency, amount, last ? Action<>([] { CheckInboxTutorial(); }) : nullptr);
    }
    GiveProduct(Career->RewardProductId);
}

void ContestResultViewModel::OnCloseBtnClicked() {
    UIViewController::Instance()->CloseView(*this);
}
