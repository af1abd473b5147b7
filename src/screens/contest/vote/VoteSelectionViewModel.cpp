#include "screens/contest/vote/VoteSelectionViewModel.h"

#include "core/SoundManager.h"
#include "core/util/Random.h"
#include "core/util/ScalarExtensions.h"
#include "data/FirstWords.h"
#include "data/GeneralConfig.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Json.h"
#include "game/GameManager.h"
#include "io/ResourcesManager.h"
#include "screens/contest/ContestView.h"
#include "screens/steps/OtherScreens.h"
#include "screens/steps/RemoteMultiplier.h"
#include "services/AppDataService.h"
#include "services/ContestService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "ui/view/PopupView.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using CoreExtensions::StringExtensions;

static constexpr int AnswerTicks = 12;
static constexpr int BadPairsInARow = 5;  // then the player decides whether to go on
static constexpr float ResultSeconds = 3;
static constexpr int ContestWithOldPictures = 8;  // its entries name PNGs, but JPEGs were kept

// She may look at something else in between, and go on in another contest.
static int VotesBefore() {
    int votes = Kovrel::KVS::Ask::Player()->UserData->VotesOfUnfinishedRun;
    return std::clamp(votes, 0, VoteSelectionViewModel::VotesOfRun - 1);
}

void VoteSelectionViewModel::Init(std::shared_ptr<DB::Contest> contest) {
    VoteCount = VotesBefore();
    auto rounds = ServiceManager::Instance()->AppDataService->GetGeneralConfig(GeneralConfigTag::VoteRoundForReward);
    MaxVote = rounds ? StringExtensions::IntParseFast(rounds->Value) : VotesOfRun;
    Contest = std::move(contest);
    SetLoadingTimeOut(AnswerTicks, {this, &VoteSelectionViewModel::OnNoAnswer});
    DoVote(nullptr);
    if (GameManager::Instance) {
        GameManager::Instance->AddOnGameTick({this, &VoteSelectionViewModel::CheckLoadImageTimeout});
    }
}

void VoteSelectionViewModel::Close() {
    closed_ = true;
    if (GameManager::Instance) {
        GameManager::Instance->RemoveOnGameTick({this, &VoteSelectionViewModel::CheckLoadImageTimeout});
    }
    BaseViewModel::Close();
}

void VoteSelectionViewModel::CloseScreen() {
    UIViewController::Instance()->CloseView(Shared(), true);
}

// --- Pairs

void VoteSelectionViewModel::FetchPair(bool readRound) {
    auto whenOpen = [this](auto then) {
        return WhileAlive(this, [this, then](auto&&... args) {
            if (!IsClosed()) then(std::forward<decltype(args)>(args)...);
        });
    };
    ServiceManager::Instance()->ContestService->GetVoteOptions(
        *Contest, whenOpen([this](Record a, Record b) { UpdateVoteData(std::move(a), std::move(b)); }),
        whenOpen([this, readRound](bool final) {
            if (readRound) IsFinalRound = final;
        }),
        whenOpen([this] { Vot1RawData_ ? CloseLoadingIcon() : AskToTryAgain(); }));
}

void VoteSelectionViewModel::UpdateVoteData(Record vr1, Record vr2) {
    Log::Line("Updated VoteData ");
    // While she reads the last result that can wait: another pair is asked for afterwards.
    if (!vr1 || !vr2) return IsVoteSelected_ ? void() : EndVoting();
    if (!IsEmptyPath(vr1->image_path) && !IsEmptyPath(vr2->image_path)) {
        Vot1RawData_ = std::move(vr1);
        Vot2RawData_ = std::move(vr2);
        if (Contest->ContestId == ContestWithOldPictures) {
            for (auto& record : {Vot1RawData_, Vot2RawData_}) {
                record->image_path = Replace(record->image_path, ".png", ".jpg");
            }
        }
        ImageToload = 2;
        badPairs_ = 0;
        if (IsVoteSelected_) FetchPictures();
        return TryLoadVoteImages();
    }
    CloseLoadingIcon();
    if (++badPairs_ > BadPairsInARow) {
        badPairs_ = 0;
        return AskToTryAgain();
    }
    Log::Line("reload");
    OnReloadBtnClicked();
}

// The hub looks for another contest.
void VoteSelectionViewModel::EndVoting() {
    CloseLoadingIcon();
    CloseScreen();
    OpenPopup(Contest->Title, FirstWords("The voting is over.\n The judges count no more votes."),
              {FirstWords("Okay"), nullptr});
    ContestLists::VoteContestList.clear();
    if (auto hub = UIViewController::Instance()->GetView<ContestView>()) hub->ViewModel()->InitVoteTab();
}

// While the player reads the last result, so that the next pair is there at once.
void VoteSelectionViewModel::FetchPictures() const {
    for (auto& record : {Vot1RawData_, Vot2RawData_}) {
        ResourcesManager::Instance->Load(record->image_path, [](bool) {});
    }
}

void VoteSelectionViewModel::TryLoadVoteImages() {
    if (IsVoteSelected_) return;
    IsLoadingImage = true;
    ShowResult = false;
    LoadImageTime = 0;
    OnPropertyChanged(MEMBER(*this, ShowResult));
    OnPropertyChanged(MEMBER(*this, LoadImage));
}

void VoteSelectionViewModel::OnPictureShown() {
    if (--ImageToload > 0) return;
    IsLoadingImage = false;
    CloseLoadingIcon();
}

void VoteSelectionViewModel::OnReloadBtnClicked() {
    if (IsVoteSelected_) return;
    ShowLoadingIcon();
    FetchPair(false);
}

void VoteSelectionViewModel::CheckLoadImageTimeout() {
    if (!IsLoadingImage || ++LoadImageTime <= LoadImageTimeout) return;
    IsLoadingImage = false;
    AskToTryAgain();
}

void VoteSelectionViewModel::AskToTryAgain() {
    CloseLoadingIcon();  // it would ask once more
    auto again = WhileAlive(this, [this](PopupViewModel&) { OnReloadBtnClicked(); });
    auto cancel = WhileAlive(this, [this](PopupViewModel&) { CloseScreen(); });
    OpenPopup(FirstWords("Network"), FirstWords(NoConnection), {FirstWords("Retry"), again},
              PopupButtonInfo{FirstWords("Cancel"), cancel});
}

// The server says nothing when the connection breaks. Pictures have a time of their own.
void VoteSelectionViewModel::OnNoAnswer() {
    if (IsLoadingImage) return;
    CloseLoadingIcon();
    if (!waitsForVote_) return AskToTryAgain();
    if (GameManager::Instance) GameManager::Instance->ShowUnstableNetworkIcon();
    OnVoteLost();
}

// --- Votes

void VoteSelectionViewModel::DoVote(Record vr) {
    if (!vr) {
        if (!Vot1RawData_) ShowLoadingIcon();
        return FetchPair(true);
    }
    if (IsVoteSelected_ || IsLoadingImage) return;  // not for looks that she hasn't seen yet
    Log::Line("Do vote: " + NumberText(int64_t(vr->recordId)));
    votedA_ = Vot1RawData_;
    votedB_ = Vot2RawData_;
    int loser = vr->recordId == votedA_->recordId ? votedB_->recordId : votedA_->recordId;
    ShowLoadingIcon();
    IsVoteSelected_ = waitsForVote_ = true;
    // Held until the answer is there: the fifth vote is paid, whatever has become of the screen.
    ServiceManager::Instance()->ContestService->ActionVote(
        Contest->ContestId, vr->recordId, loser,
        [self = Shared(), vote = ++votes_, vr](const std::string& body) { self->OnVoted(vote, vr, body); },
        GameManager::Instance && GameManager::Instance->DebugMode);
}

static int NumberIn(const ValueMap& record, const char* name) {
    const Value* value = record.Find(name);
    auto number = value && value->Text() ? ReadInt(*value->Text()) : std::nullopt;
    return number && *number == int(*number) ? int(*number) : 0;
}
static std::optional<VoteSelectionViewModel::Standing> StandingIn(const std::optional<Value>& reply, const char* name) {
    const Value* found = reply && reply->Map() ? reply->Map()->Find(name) : nullptr;
    if (!found || !found->Map()) return {};
    auto& record = *found->Map();
    return VoteSelectionViewModel::Standing{NumberIn(record, "record_id"), NumberIn(record, "ratio"),
                                            NumberIn(record, "rank")};
}

void VoteSelectionViewModel::OnVoted(int vote, const Record& picked, const std::string& body) {
    if (vote != votes_ || !std::exchange(waitsForVote_, false)) return;  // given up before, or answered twice
    if (!IsClosed()) CloseLoadingIcon();
    auto reply = TryParseJson(body);
    auto winner = StandingIn(reply, "winner"), loser = StandingIn(reply, "loser");
    if (!winner || !loser) {
        OnVoteLost();
        if (IsClosed()) return;
        if (reply && reply->Map() && !winner && !loser) return EndVoting();
        return OpenPopup(Contest->Title, FirstWords("Your vote was not counted.\n The voting may be over."),
                         {FirstWords("Okay"), nullptr});
    }
    VoteCount = VotesBefore() + 1;
    if (VoteCount == VotesOfRun) PayRewards();  // the game may end while she reads the result
    auto& profile = *UserDataService()->UserData;
    profile.VotesOfUnfinishedRun = VoteCount % VotesOfRun;
    profile.Save();
    OnPropertyChanged(MEMBER(*this, VoteCount));
    if (!IsClosed()) {
        ShowStandings(picked, votedA_, *winner, *loser);
        DoVote(nullptr);
    }
    GameManager::Instance->Delay(ResultSeconds, [self = Shared()] { self->Next(); });
}

// It doesn't count; the same pair waits for another tap.
void VoteSelectionViewModel::OnVoteLost() {
    waitsForVote_ = IsVoteSelected_ = false;
    Vot1RawData_ = votedA_;
    Vot2RawData_ = votedB_;
}

void VoteSelectionViewModel::ShowStandings(const Record& picked, const Record& sideA, const Standing& winner,
                                           const Standing& loser) {
    bool asPicked = winner.record == picked->recordId;
    std::string winnerText, loserText;
    bool right;
    if (IsFinalRound) {
        winnerText = Format(FirstWords("Rank # {0}"), winner.rank);
        loserText = Format(FirstWords("Rank # {0}"), loser.rank);
        right = !(asPicked && loser.rank < winner.rank);
    } else {
        int base = StringExtensions::IntParseFast(Replace(Contest->ParticipantPrizeScore, "%", ""));
        auto [winnerScore, loserScore] = Scores(base, winner, loser);
        winnerText = Format(FirstWords("Score {0}%"), winnerScore);
        loserText = Format(FirstWords("Score {0}%"), loserScore);
        right = winnerScore >= loserScore && asPicked;
    }
    bool winnerIsA = winner.record == sideA->recordId;
    vote1Result_ = winnerIsA ? winnerText : loserText;
    vote2Result_ = winnerIsA ? loserText : winnerText;
    SoundManager::Instance()->Play(right ? SoundTag::VoteCorrect : SoundTag::VoteInCorrect);
    VoteASelected = picked->recordId == sideA->recordId;
    ShowResult = true;
    OnPropertyChanged(MEMBER(*this, ShowResult));
    OnPropertyChanged(MEMBER(*this, VoteASelected));
}

std::pair<int, int> VoteSelectionViewModel::Scores(int baseScore, const Standing& winner, const Standing& loser) {
    auto score = [baseScore](const Standing& one) {
        return int(baseScore + (100 - int64_t(one.ratio)) * (100 - baseScore) / 100);
    };
    int winnerScore = score(winner), loserScore = score(loser);
    if (winnerScore != 100) return {winnerScore, loserScore};
    while (winnerScore == loserScore) {
        winnerScore = CoreExtensions::Random::Range(85, 100);
        loserScore = CoreExtensions::Random::Range(85, 100);
    }
    return {winnerScore, loserScore};
}

void VoteSelectionViewModel::Next() {
    if (VoteCount == VotesOfRun) return FinishRun();
    if (IsClosed()) return;
    IsVoteSelected_ = false;
    if (Vot1RawData_ == votedA_) return OnReloadBtnClicked();  // the next pair didn't come: no pair counts twice
    ShowLoadingIcon();
    TryLoadVoteImages();
}

void VoteSelectionViewModel::FinishRun() {
    auto player = UserDataService();
    if (!IsClosed()) CloseLoadingIcon();
    player->LogFirstStat(PopupTag::PopupVoted);
    auto entry = Contest->ContestEntityInfo();
    ++entry->SelfVoteCount;
    player->UpdateContestEntityInfo(entry);
    if (!IsClosed()) CloseScreen();
    player->AddVoteCount();
    for (auto [currency, amount] : paid_) ShowEarned(currency, amount);
}

void VoteSelectionViewModel::PayRewards() {
    using Tag = FirebaseRemoteConfigService::Tag;
    struct Reward {
        CurrencyType currency;
        int amount;
        Tag multiplier;
    };
    for (auto& reward :
         {Reward{CurrencyType::CURRENCY_COIN, Contest->VoteRewardCash, Tag::CONTEST_VOTE_REWARD_COINS_MULTUIPLE},
          Reward{CurrencyType::CURRENCY_GEM, Contest->VoteRewardGem, Tag::CONTEST_VOTE_REWARD_GEMS_MULTUIPLE},
          Reward{CurrencyType::CURRENCY_TICKET, Contest->VoteRewardTicket,
                 Tag::CONTEST_VOTE_REWARD_TICKETS_MULTUIPLE}}) {
        if (reward.amount <= 0) continue;
        int amount = Multiplied(RemoteMultiplier(reward.multiplier), reward.amount);
        UserDataService()->EarnCurrency(reward.currency, amount, TransactionPlace::Vote, "");
        paid_.emplace_back(reward.currency, amount);
    }
}
