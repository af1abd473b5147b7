#include "screens/shell/ProfileViewModel.h"

#include "core/UserPreferenceService.h"
#include "core/util/ScalarExtensions.h"
#include "data/MainUIAtlas.h"
#include "engine/base/Text.h"
#include "screens/dressup/DressupView.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using Stat = StatisticsService::FirstStat;

void ProfileViewModel::Init() {
    ProfileInfoVMList.clear();
    InBoxVMList.clear();
    ProfileResultVMList.clear();
    CheckTutorial();
}

// First the picture, then the name.
void ProfileViewModel::CheckTutorial() {
    auto profile = UserDataService();
    if (!profile->ContainFirstStat(Stat::FinishedProfileSnapshotTutorial)) return SetHighlightProfileSnapshot(true);
    if (HighlightProfileSnapshot) SetHighlightProfileSnapshot(false);
    if (!profile->ContainFirstStat(Stat::FinishedProfileEditNameTutorial)) {
        SetHighlightProfileEditName(true);
    } else if (HighlightProfileEditName) {
        SetHighlightProfileEditName(false);
    }
}

static constexpr const char* PictureTried = "ProfilePictureTried";

bool ProfileViewModel::HasTriedPicture() const {
    return ServiceManager::Instance()->UserPreferenceService->GetBool(PictureTried);
}
void ProfileViewModel::OnPictureStepLeft() {
    ServiceManager::Instance()->UserPreferenceService->SetBool(PictureTried, true);
    CheckTutorial();
}

void ProfileViewModel::OnMainToggled(ProfileToggleTag tag, bool isOn) {
    if (!isOn) return;
    if (tag == ProfileToggleTag::ProfileToggle) FillInfoList();
    if (tag == ProfileToggleTag::InBoxToggle) UpdateInBoxList();
}

// --- Her figures

static std::shared_ptr<ProfileInfoElementViewModel> Row(const char* icon, std::string title, std::string value) {
    return std::make_shared<ProfileInfoElementViewModel>(icon, std::move(title), std::move(value));
}

void ProfileViewModel::FillInfoList() {
    auto& player = *UserDataService()->UserData;
    ProfileInfoVMList.clear();
    auto add = [this](bool known, Info (ProfileViewModel::*create)()) {
        if (known) ProfileInfoVMList.push_back((this->*create)());
    };
    add(true, &ProfileViewModel::CreateFirstInstallDateInfo);
    add(player.BestChallengeScore != 0, &ProfileViewModel::CreateBestChallengeRankInfo);
    add(player.AvergeChallengeScore != 0, &ProfileViewModel::CreateAvergeChallengeScoreInfo);
    add(player.BestFashionChallengeRanking != -1, &ProfileViewModel::CreateBestFashionChallengeRankingInfo);
    add(player.BestMakeupChallengeRanking != -1, &ProfileViewModel::CreateBestMakeupChallengeRankingInfo);
    add(true, &ProfileViewModel::CreateTopScoreInfo);
    add(true, &ProfileViewModel::CreateJoinedFashionChallengeCountInfo);
    add(true, &ProfileViewModel::CreateJoinedMakeupChallengeCountInfo);
    OnPropertyChanged(MEMBER(*this, ReloadProfileInfoList));
}

ProfileViewModel::Info ProfileViewModel::CreateFirstInstallDateInfo() {
    return Row("", GlobalNamingText().VelmoraSince(), UserDataService()->UserData->FirstLogInDate.Format("dd/MM/yyyy"));
}
ProfileViewModel::Info ProfileViewModel::CreateBestChallengeRankInfo() {
    return Row(MainUIAtlas::Vote, GlobalNamingText().BestRanking(),
               std::to_string(UserDataService()->UserData->BestChallengeScore));
}
ProfileViewModel::Info ProfileViewModel::CreateAvergeChallengeScoreInfo() {
    return Row(MainUIAtlas::Challenges, GlobalNamingText().AverageChallengeScore(),
               Format("{0}%", UserDataService()->UserData->AvergeChallengeScore));
}
ProfileViewModel::Info ProfileViewModel::CreateBestFashionChallengeRankingInfo() {
    return Row(MainUIAtlas::Vote, GlobalNamingText().BestFashionChallengeRanking(),
               std::to_string(UserDataService()->UserData->BestFashionChallengeRanking));
}
ProfileViewModel::Info ProfileViewModel::CreateBestMakeupChallengeRankingInfo() {
    return Row(MainUIAtlas::Vote, GlobalNamingText().BestMakeupChallengeRanking(),
               std::to_string(UserDataService()->UserData->BestMakeupChallengeRanking));
}
ProfileViewModel::Info ProfileViewModel::CreateTopScoreInfo() {
    return Row(MainUIAtlas::Challenges, GlobalNamingText().TopScore(),
               Format("{0}%", UserDataService()->UserData->TopScore));
}
ProfileViewModel::Info ProfileViewModel::CreateJoinedFashionChallengeCountInfo() {
    return Row(MainUIAtlas::CategoryDresses, GlobalNamingText().NumberOfFashionChallenges(),
               std::to_string(UserDataService()->UserData->FashionLookCount()));
}
ProfileViewModel::Info ProfileViewModel::CreateJoinedMakeupChallengeCountInfo() {
    return Row(MainUIAtlas::Challenges, GlobalNamingText().NumberOfMakeupChallenges(),
               std::to_string(UserDataService()->UserData->JoinedMakeupChallengeCount));
}

// --- Her letters and looks

void ProfileViewModel::UpdateInBoxList() {
    InBoxVMList.clear();
    for (auto& letter : UserDataService()->UserData->InBoxObjectList) {
        auto row = std::make_shared<InBoxElementViewModel>();
        row->ParentViewModel = this;
        row->InBoxObject = letter;
        InBoxVMList.push_back(row);
    }
    std::ranges::reverse(InBoxVMList);
    OnPropertyChanged(MEMBER(*this, ReloadInBoxList));
}

static bool Belongs(const CareerInfo& info, ProfileResultTag tag) {
    bool isAsked = tag == ProfileResultTag::ALL || tag == ProfileResultTag::Fashion;
    return info.WasSentIn() && isAsked && !info.ImagePath.value_or("").empty();
}
static bool Belongs(const ContestEntityInfo& entry, ProfileResultTag tag) {
    if (entry.image_path.empty() || entry.record_id < 1) return false;
    if (tag == ProfileResultTag::Fashion) return entry.IsFashionContest() || entry.IsDailyContest();
    if (tag == ProfileResultTag::Makeup) return entry.IsMakeupContest();
    if (tag == ProfileResultTag::ALL) return true;
    return !entry.rank.empty() && entry.rank != "0" && CoreExtensions::StringExtensions::IntParseFast(entry.rank) <= 10;
}

void ProfileViewModel::OnResultToggled(ProfileResultTag tag, bool isOn) {
    if (!isOn) return;
    auto& player = *UserDataService()->UserData;
    ProfileResultVMList.clear();
    auto add = [this](const DateTime& date) -> ProfileResultElementViewModel& {
        ProfileResultVMList.push_back(std::make_shared<ProfileResultElementViewModel>());
        ProfileResultVMList.back()->ParentViewModel = this;
        ProfileResultVMList.back()->CompleteDateTime = date;
        return *ProfileResultVMList.back();
    };
    for (auto& info : player.CareerInfoList) {
        if (Belongs(*info, tag)) add(info->CompleteDate).CareerInfo = info;
    }
    for (auto& entry : player.ContestEntityInfoList) {
        if (Belongs(*entry, tag)) add(entry->CompleteDate).ContestInfo = entry;
    }
    std::ranges::stable_sort(ProfileResultVMList,
                             [](auto& a, auto& b) { return a->CompleteDateTime > b->CompleteDateTime; });
    OnPropertyChanged(MEMBER(*this, ReloadProfileResultVMList));
}

void ProfileViewModel::StyleMyLook() {
    UIEffectManager::Instance->Transition(true, false,
                                          [] { Open<DressupView>([](DressupViewModel& dressup) { dressup.Init(); }); });
}
