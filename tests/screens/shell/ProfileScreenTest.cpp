#include "core/SoundManager.h"
#include "engine/gpu/Texture.h"
#include "screens/contest/result/ContestResultView.h"
#include "screens/shell/AskForSubmitProfileIconView.h"
#include "screens/shell/HUDView.h"
#include "screens/shell/ProfileView.h"
#include "screens/shell/SettingView.h"
#include "services/InBoxService.h"
#include "services/LevelService.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "support/GameScene.h"
#include "ui/view/PopupView.h"

using namespace engine;

namespace {

struct ProfileScreenTest : GameScene {
    std::shared_ptr<UserDataService> service = ServiceManager::Instance()->UserDataService;
    UserData& player = *service->UserData;

    std::shared_ptr<ProfileViewModel> Open() {
        ::Open<ProfileView>([](ProfileViewModel& profile) { profile.Init(); });
        Frames(3);
        return View().ViewModel();
    }
    static ProfileView& View() { return *UIViewController::Instance()->GetView<ProfileView>(); }
    void AddLook(const char* name, const char* type, const char* rank, int day, int record = 1,
                 const char* image = "a") {
        auto look = std::make_shared<ContestEntityInfo>();
        look->contest_name = name, look->ContestType = type, look->rank = rank;
        look->record_id = record, look->image_path = image;
        look->CompleteDate = DateTime(2026, 5, day);
        player.ContestEntityInfoList.push_back(look);
    }
    void AddCareer(int id, CareerStatus status, int day, const char* image = "a") {
        auto career = std::make_shared<CareerInfo>();
        career->CareerId = id, career->Status = status, career->ImagePath = image;
        career->CompleteDate = DateTime(2026, 5, day);
        player.CareerInfoList.push_back(career);
    }
};

}  // namespace

TEST_F(ProfileScreenTest, TheFiltersShowWhatWasSentInTheNewestFirst) {
    AddLook("ball", "Fashion", "10", 9);
    AddLook("lips", "Makeup", "11", 8);
    AddLook("today", "Daily", "0", 7);
    AddLook("not sent", "Fashion", "1", 9, 0);
    AddLook("no photo", "Fashion", "1", 9, 1, "");
    AddCareer(1, CareerStatus::COMPLETED, 9);
    AddCareer(2, CareerStatus::STARTED, 9);
    AddCareer(3, CareerStatus::SUBMITED, 1);
    AddCareer(4, CareerStatus::COMPLETED, 1, "");
    AddCareer(5, CareerStatus::REDO, 2);  // begun anew, not sent in yet
    ProfileViewModel model;
    auto shown = [&](ProfileResultTag tag) {
        model.OnResultToggled(tag, true);
        std::string names;
        for (auto& row : model.ProfileResultVMList) {
            names +=
                (row->ContestInfo ? row->ContestInfo->contest_name : std::to_string(row->CareerInfo->CareerId)) + " ";
        }
        return names;
    };
    EXPECT_EQ(shown(ProfileResultTag::ALL), "1 ball lips today 5 3 ");
    EXPECT_EQ(shown(ProfileResultTag::Fashion), "1 ball today 5 3 ");
    EXPECT_EQ(shown(ProfileResultTag::Makeup), "lips ");
    EXPECT_EQ(shown(ProfileResultTag::Top10), "ball ");
}

TEST_F(ProfileScreenTest, ALookWhoseResultIsOutLeadsToIt) {
    AddCareer(1, CareerStatus::SUBMITED, 1);
    ServiceManager::Instance()->InBoxService->TellDueResults();
    auto profile = Open();
    profile->OnResultToggled(ProfileResultTag::ALL, true);
    profile->ProfileResultVMList.at(0)->OnBtnClicked();
    ASSERT_EQ(View().ChildViewList.size(), 1u);
    auto& result = dynamic_cast<ContestResultView&>(*View().ChildViewList[0]);
    Frames(3);
    EXPECT_EQ(result.CollectText->GetText(), "Collect");
    result.CollectBtn->Click();
    EXPECT_EQ(result.CollectText->GetText(), "Collected");
    EXPECT_TRUE(player.CareerInfoList[0]->IsRewarded);
}

TEST_F(ProfileScreenTest, ANewNameEndsTheTutorialAndOpensTheLooksNextTime) {
    service->LogFirstStat(StatisticsService::FirstStat::FinishedProfileSnapshotTutorial);
    auto model = Open();
    EXPECT_TRUE(View().ProfileContainer->Active() && !View().ProfileResultContainer->Active());
    EXPECT_TRUE(model->HighlightProfileEditName);
    auto type = [](const std::string& text, bool cancel) {
        auto& field = *View().EditNameInputField;
        field.Select();
        field.SetText(text);
        field.EndEdit(cancel);
    };
    type("  ", false);
    type("Nobody", true);
    EXPECT_TRUE(model->HighlightProfileEditName);
    type("Red Rose", false);
    EXPECT_EQ(player.DisplayName, "RedRose");
    EXPECT_FALSE(model->HighlightProfileEditName);
    View().EditNameBtn->Click();  // it stays as it is
    View().EditNameInputField->EndEdit(false);
    EXPECT_EQ(View().EditNameInputField->GetText(), "RedRose");
    type(std::string(75'000, 'a'), false);
    EXPECT_EQ(player.DisplayName, std::string(24, 'a'));

    UIViewController::Instance()->CloseView(model, false);
    Frames(20);
    Open();
    EXPECT_TRUE(View().ProfileResultContainer->Active() && !View().ProfileContainer->Active());
    EXPECT_TRUE(View().NoEntriesText->Owner().Active());
}

// Results open over her page, and on the way to a new picture she shops.
TEST_F(ProfileScreenTest, WhatSheReachesMeanwhileIsOnHerPage) {
    ::Open<HUDView>();
    Frames(3);
    int coins = player.Coin;
    Open();
    EXPECT_EQ(player.Coin, coins);  // her level isn't paid once more
    View().InBoxToggle->SetIsOn(true);
    player.TopScore = 79;
    player.JoinedFashionChallengeCount = 30, player.JoinedDailyChallengeCount = 4;
    auto& levels = *ServiceManager::Instance()->LevelService;
    auto level = levels.CurrentLevel();
    player.UserXP = level->TotalXp;
    levels.AddXP(level->RequireXp - 1);
    EXPECT_EQ(View().LevelBar->GetValue(), level->RequireXp - 1);
    levels.AddXP(1);
    EXPECT_EQ(View().LevelText->GetText(), std::to_string(level->LevelId + 1));
    View().ProfileToggle->SetIsOn(true);
    auto& rows = View().ViewModel()->ProfileInfoVMList;
    for (const char* figure : {"79%", "34"}) {
        EXPECT_EQ(std::ranges::count(rows, figure, [](auto& row) { return row->Value; }), 1) << figure;
    }
}

TEST_F(ProfileScreenTest, ALetterThatComesMeanwhileIsThere) {
    Open();
    View().InBoxToggle->SetIsOn(true);
    auto letter = std::make_shared<InBoxObject>();
    letter->Id = "m";
    service->UpdateInBoxObject(letter, true);
    Frames(2);
    EXPECT_EQ(View().InBoxList->ShownCount(), 1);
}

TEST_F(ProfileScreenTest, ASettingIsKeptFromWhereverInItsRowItIsSwitched) {
    ::Open<SettingView>([](SettingViewModel& settings) { settings.CreateNotificationPage(); });
    Frames(3);
    auto& view = *UIViewController::Instance()->GetView<SettingView>();
    view.ViewModel()->SettingElementVMList.at(2)->OnBtnClicked();
    EXPECT_TRUE(service->GetSetting(SettingViewModel::NOTIFICATION_RESULT_CHALLENGE));
    auto& row = dynamic_cast<SettingElementView&>(*view.SettingList->GetShown(1));
    for (bool on : {true, false}) {
        (on ? row.Btn : row.ToggleButton)->Click();
        EXPECT_EQ(service->GetSetting(SettingViewModel::NOTIFICATION_VOTE_CHALLENGE), on);
    }
    view.BackBtn->Click();
    EXPECT_EQ(view.ViewModel()->SettingElementVMList.size(), 3u);
    for (bool on : {false, true}) {
        view.ViewModel()->SettingElementVMList[0]->OnBtnClicked();
        EXPECT_EQ(SoundManager::Instance()->CanPlaySound, on);  // at once
        EXPECT_EQ(SoundManager::Instance()->BgMusicSource->IsPlaying(), on);
    }
    view.BackBtn->Click();
    Frames(20);
    EXPECT_FALSE(UIViewController::Instance()->GetView<SettingView>());
}

// Nobody answers: it is sent again by itself for a while, then the player decides.
TEST_F(ProfileScreenTest, APictureGetsMoreTriesOnASlowNetwork) {
    ::Open<AskForSubmitProfileIconView>(
        [](AskForSubmitProfileIconViewModel& popup) { popup.Init(nullptr, std::make_shared<Texture2D>(8, 10)); });
    Frames(2);
    auto popup = UIViewController::Instance()->GetView<AskForSubmitProfileIconView>()->ViewModel();
    popup->OnYesBtnClicked();
    int seconds = 0;
    for (; seconds < 200 && popup->IsLoading(); ++seconds) popup->OnViewUpdate();
    EXPECT_EQ(seconds, 6 * 13);
    Frames(2);
    UIViewController::Instance()->GetView<PopupView>()->YesBtn->Button->Click();
    EXPECT_TRUE(popup->IsLoading());
}
