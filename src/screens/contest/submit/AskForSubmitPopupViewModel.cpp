#include "screens/contest/submit/AskForSubmitPopupViewModel.h"

#include "core/ProjectPath.h"
#include "core/SoundManager.h"
#include "core/UserPreferenceService.h"
#include "core/util/ScalarExtensions.h"
#include "data/FirstWords.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"
#include "engine/run/Threads.h"
#include "screens/contest/ContestGoalPopupView.h"
#include "screens/contest/submit/ClosedContest.h"
#include "screens/contest/submit/ThanksForSubmitPopupView.h"
#include "screens/steps/OtherScreens.h"
#include "screens/steps/RequestRetry.h"
#include "services/CareerService.h"
#include "services/ContestService.h"
#include "services/FirebaseDatabaseService.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/PackedPicture.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "services/WornLook.h"
#include "ui/view/PopupView.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using FirstStat = StatisticsService::FirstStat;

void AskForSubmitPopupViewModel::Init(std::shared_ptr<DB::Contest> contest, Snapshot tex) {
    Contest = std::move(contest);
    Tex = std::move(tex);
}
void AskForSubmitPopupViewModel::Init(std::shared_ptr<DB::Career> career, Snapshot tex) {
    Career = std::move(career);
    Tex = std::move(tex);
}

void AskForSubmitPopupViewModel::OnViewShowing() {
    BaseViewModel::OnViewShowing();
    auto again = [this] { OnYesBtnClicked(); };
    RetryRequests(*this, retry, again, {again, nullptr});
}

void AskForSubmitPopupViewModel::OnYesBtnClicked() {
    if (IsLoading() || submitted_) return;
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    if (Contest) SubmitContest();
    if (Career) SubmitCareer();
}

void AskForSubmitPopupViewModel::OnNoBtnClicked() {
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    CancelSumit();
    UIViewController::Instance()->CloseView(*this);
}

// --- Contests

void AskForSubmitPopupViewModel::SubmitContest() {
    if (TellIfClosed(*Contest)) return;
    auto player = UserDataService();
    auto services = ServiceManager::Instance();
    // What the judges take while another phone has her profile would be forgotten. The game starts over now.
    player->Save();
    if (!services->FirebaseDatabaseService->Flush() && player->UserData->PlayedElsewhere) return;
    auto earlier = player->GetContestEntityInfo(Contest->ContestId);
    ContestEntityEquipmentMeta meta{WornLook::Ids(true)};
    ShowLoadingIcon();
    player->LogFirstStat(FirstStat::CHALLENGE_SUBMIT_SNAPSHOT, services->ContestService->GetCurrentContestParams());
    // What the server has accepted is kept, whatever has become of the screen.
    auto self = std::static_pointer_cast<AskForSubmitPopupViewModel>(shared_from_this());
    services->ContestService->ActionSubmitContest(
        player->UserData->DisplayName.value_or(""), Contest, earlier ? earlier->record_id : 0, *Tex, ToJson(meta),
        [self](const std::shared_ptr<ContestEntityInfo>& entry) { self->ContestSubmitted(entry); },
        WhileAlive(this, [this] { OnRefused(); }), retry > 0);
}

// The judges have answered: sending the same again changes nothing.
void AskForSubmitPopupViewModel::OnRefused() {
    if (submitted_ || !View) return;
    CloseLoadingIcon();
    if (TellIfClosed(*Contest)) return;
    OpenPopup(FirstWords("Your look was not taken"),
              FirstWords("The judges could not take this look.\n Please try again."), {FirstWords("Okay"), nullptr});
}

void AskForSubmitPopupViewModel::ContestSubmitted(const std::shared_ptr<ContestEntityInfo>& entry) {
    if (std::exchange(submitted_, true)) return;
    auto services = ServiceManager::Instance();
    CloseLoadingIcon();
    services->UserPreferenceService->SetList(Format("contest_{0}_temp_wearing", Contest->ContestId),
                                             WornLook::AllIds());
    bool first = services->ContestService->CountEntry(*Contest->ContestEntityInfo());
    UserDataService()->UpdateContestEntityInfo(entry);
    if (entry) {
        bool again = Contest->ContestEntityInfo()->submitted_count >= 2;
        services->StatisticsService->LogEvent(
            again ? "resubmitChallenge" : "submitChallenge",
            services->ContestService->GetCurrentContestParams(
                {{"coinsSpentOnChallenge", entry->CoinSpent}, {"gemsSpentOnChallenge", entry->GemSpent}}));
    }
    Finish(first);
}

// --- Careers

void AskForSubmitPopupViewModel::SubmitCareer() {
    submitted_ = true;
    auto services = ServiceManager::Instance();
    auto player = UserDataService();
    auto info = Career->CareerInfo();
    DateTime now = TimeManager::Instance->CurrentTime();
    // Another look doesn't put off a result that is out.
    bool isOut = info->Status == CareerStatus::SUBMITED && info->ResultDate <= now;
    if (!isOut) info->ResultDate = now.AddHours(Career->ResultTime);
    info->Status = CareerStatus::SUBMITED;
    bool first = info->CompleteDate == DateTime();
    if (first) {
        ++player->UserData->SubmittedCareerCount;
        ++player->UserData->JoinedFashionChallengeCount;
        ++player->UserData->WaitingResultChallengeCount;
    }
    info->CompleteDate = now;
    RemoveEarlierResult();
    services->CareerService->UpdateCareerInfo(*Career, false, true);
    services->UserPreferenceService->SetList(Format("career_{0}_temp_wearing", Career->CareerId), WornLook::AllIds());
    player->LogFirstStat(FirstStat::TUTORIAL_DONE);
    if (Career->CareerId == 2) {
        player->LogFirstStat(FirstStat::FIRST_LOCAL_CHALLENGE_DONE);
        player->LogFirstStat(FirstStat::TUTORIAL_TWO_PRACTICE);
    }
    services->StatisticsService->LogEvent(FirstStat::LOCAL_CHALLENGE_COMPLETE, {{"id", Career->CareerId}});
    Guarded([this] { SaveCareerPicture(); });  // without room for the picture the look still counts
    Finish(first);
}

// A result that she hasn't had yet spoke of the look before. This one gets its own, at its time.
void AskForSubmitPopupViewModel::RemoveEarlierResult() {
    auto player = UserDataService();
    auto letters = player->UserData->InBoxObjectList;
    for (auto& letter : letters) {
        if (letter->CareerId == Career->CareerId && !letter->IsRewarded) player->RemoveInBoxObject(letter, true);
    }
}

void AskForSubmitPopupViewModel::SaveCareerPicture() {
    std::string user = ServiceManager::Instance()->UserPreferenceService->GetString(UserPreferenceTag::UserId);
    std::string name = Format("{0}/{1}/{2}/{3}/{4}.jpg", "users", user.substr(0, 3), user, "career", Career->CareerId);
    auto place = Files::Below(ProjectPath::SAVE_PATH(), name);
    if (!place) throw ArgumentError("No place for the picture " + name);
    // One that is lost on its way is photographed anew, as on a new phone.
    Files::Delete(*place);
    Career->CareerInfo()->ImagePath = name;
    UserDataService()->UpdateCareerInfo(Career->CareerInfo());
    PackedPicture::Pack(*Tex).ThenOnMain([place = *place](const Task<PackedPicture>& packed) {
        RunOnPool([place, jpeg = packed.Result().Jpeg] { Files::Write(place, jpeg); });
    });
}

// --- Both

void AskForSubmitPopupViewModel::Finish(bool first) {
    thanksTells_ = true;
    // Another look for the same challenge joins no other one.
    auto goal = first ? AdvanceContestGoal() : ContestGoalStep();
    auto self = std::static_pointer_cast<AskForSubmitPopupViewModel>(shared_from_this());
    Open<ThanksForSubmitPopupView>([self, goal](ThanksForSubmitPopupViewModel& thanks) {
        thanks.Goal = goal;
        self->Contest ? thanks.Init(self->Contest, self->Tex) : thanks.Init(self->Career, self->Tex);
        thanks.OnClosed += [self] { self->OnClosed(); };
    });
    if (first) GetParticipantReward();
    DoneSubmit();
    UIViewController::Instance()->CloseView(self, true);
}

void AskForSubmitPopupViewModel::GetParticipantReward() {
    using Tag = FirebaseRemoteConfigService::Tag;
    auto setting = [config = ServiceManager::Instance()->FirebaseRemoteConfigService](Tag tag) {
        return CoreExtensions::StringExtensions::IntParseFast(config->GetConfigValueByTag(tag));
    };
    if (setting(Tag::ENABLE_CONTEST_PARTICIPATE_REWARDS) == 0) return;
    for (auto [tag, currency] : {std::pair(Tag::CONTEST_PARTICIPATE_REWARD_COINS, CurrencyType::CURRENCY_COIN),
                                 std::pair(Tag::CONTEST_PARTICIPATE_REWARD_GEMS, CurrencyType::CURRENCY_GEM),
                                 std::pair(Tag::CONTEST_PARTICIPATE_REWARD_TICKETS, CurrencyType::CURRENCY_TICKET)}) {
        int amount = setting(tag);
        if (amount <= 0) continue;
        GiveCurrency(currency, amount, TransactionPlace::NONE);
    }
}

void AskForSubmitPopupViewModel::TakePartLater() {
    auto goal = AdvanceContestGoal();
    GetParticipantReward();
    if (goal.IsNew) Open<ContestGoalPopupView>([goal = goal.Goal](auto& popup) { popup.Init(goal); });
}

// Whoever waits for the end is told when the thanks are over.
void AskForSubmitPopupViewModel::Close() {
    if (!thanksTells_) return BaseViewModel::Close();
    NotifyPropertyBase::Close();
    if (View) View->Close(nullptr, false);
}
