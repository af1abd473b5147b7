// A look from the card of its contest or career to its prize, over several days. The game and its servers are started
// anew on the way.

#include "data/ContestEntityInfo.h"
#include "data/Level.h"
#include "data/ProfileRecords.h"
#include "play/PlayedGame.h"
#include "services/CareerService.h"
#include "services/FirebaseDatabaseService.h"
#include "services/LevelService.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"

using namespace engine;
using Stat = StatisticsService::FirstStat;

namespace {

struct Looks : PlayedGame {
    static UserDataService& Player() { return *ServiceManager::Instance()->UserDataService; }
    static std::string Purse() {
        auto& profile = *Player().UserData;
        return Format("{0} coins {1} gems {2} tickets", profile.Coin, profile.Gem, profile.Ticket);
    }
    static bool Sees(const char* name) { return !ScriptPlayer::FindAll(name).empty(); }

    // Somebody who has finished that many careers and has been in as many contests.
    void Know(int careers) {
        Begin();
        Play("until HUDView");
        auto& profile = *Player().UserData;
        profile.Session = 5;
        profile.Coin = 5000;
        profile.UserLevel = 20;  // far from the next gift
        profile.UserXP = ServiceManager::Instance()->LevelService->GetLevel(20)->TotalXp;
        profile.CompletedCareer = profile.SubmittedCareerCount = profile.JoinedFashionChallengeCount = careers;
        for (auto& career : ServiceManager::Instance()->CareerService->GetCareerList()) {
            if (career->CareerId > careers + 1) continue;
            auto info = career->CareerInfo();
            info->IsRewarded = career->CareerId <= careers;
            info->Status = info->IsRewarded ? CareerStatus::COMPLETED : CareerStatus::STARTED;
        }
        for (const char* known : {Stat::TUTORIAL_DONE, Stat::TUTORIAL_TWO_PRACTICE, "Popup_Tutorial",
                                  "Popup_YourFirstChallenge", "Popup_Voting"}) {
            Player().LogFirstStat(known);
        }
        Player().Save();
        ComeBack(0);
    }
    // Each action in `lost` is done once without an answer: its server dies with the word on its lips.
    void ComeBack(int hoursAhead, const std::vector<std::string>& lost = {}) {
        ServiceManager::Instance()->FirebaseDatabaseService->Flush();
        End();
        server.reset();
        StartServer();
        std::string faults;
        for (auto& action : lost) {
            faults += (faults.empty() ? "" : ", ") + (R"({"Path": "/)" + action + R"(", "SentBytes": 0, "Times": 1})");
        }
        server->Control(R"({"HoursAhead": )" + std::to_string(hoursAhead) + R"(, "Faults": [)" + faults + "]}");
        Begin();
        Play("until HUDView");
        Listen();
    }
    // Reads letters, offers and questions until there are no more.
    void Listen() {
        Play("wait 5");
        for (bool more = true; std::exchange(more, false);) {
            for (const char* button : {"NewsletterPopupView/Btn", "DealInfoPopupView/CloseBtn", "PopupView/YesBtn",
                                       "AskForResultNotificationPopupView/YesBtn", "ContestGoalPopupView/Btn"}) {
                if (!Sees(button)) continue;
                Play(Format("tap {0}\nwait 12", button));
                more = true;
            }
        }
    }
    // Taps what the look lacks, and puts on one of the pieces that are shown for it.
    void PutOn(int requirement, int piece) {
        Play(
            Format("tap ReviewBtn\nwait 1\ntap SelectRequirementBtn[{0}]\nwait 2\ntap DressupElementView[{1}]/WearBtn\n"
                   "until DressupElementView[{1}]/WornFrame\nwait 1",
                   requirement, piece));
    }
    void SendIn() {
        Play("tap SnapShotContainer/Shutter\ntap AskForSubmitPopupView/YesBtn\nuntil ThanksForSubmitPopupView");
        Listen();
    }
    void OpenContest() {
        Play(
            "tap EnterChallengeToggle\ntap ContestElementView/Btn2\ntap ContestInfoPanelView/StyleLookBtn\n"
            "until DressupView");
        Listen();
    }
    // Everything that she does for the contest of the day. Gives what was in her purse after each step.
    std::vector<std::string> TakePart(bool answersGetLost) {
        auto lost = [&](std::vector<std::string> actions) {
            return answersGetLost ? actions : std::vector<std::string>();
        };
        std::vector<std::string> purses;
        auto count = [&] { purses.push_back(Purse()); };
        OpenContest();
        count();
        ComeBack(1, lost({"actionGetActiveContest", "actionGetUpcomingContest", "actionGetContestRequirements",
                          "actionSubmitContest"}));
        OpenContest();
        count();
        Play("tap ReviewBtn\nwait 1");
        EXPECT_TRUE(Sees("IncompleteBtn") && !Sees("BuyItemContainer") && !Sees("SubmitBtn"));
        Play("tap IncompleteBtn\nwait 1");
        PutOn(1, 1);
        Play("tap ReviewBtn\nwait 1\ntap BuyItemContainer/BuyBtn\nwait 2");
        count();
        SendIn();
        count();

        ComeBack(20, lost({"actionGetVotingList", "actionGetVoteOptions", "actionVote"}));
        Play("tap EnterChallengeToggle\ntap VoteToggle\ntap VoteBtn\nuntil VoteSelectionView");
        for (int tap = 0; tap < 9 && Sees("VoteSelectionView"); ++tap) {
            Listen();
            if (Sees("VoteSelectionView")) Play("tap VoteSelectionView/Btn1\nwait 5");
        }
        Listen();
        count();

        ComeBack(36, lost({"actionGetRecord", "actionGetContestListByStatus"}));
        if (answersGetLost) ComeBack(37);  // the result comes with the next start
        for (int opened = 0; opened < 2; ++opened) {
            Play(
                "tap InboxToggle\nwait 1\ntap InBoxElementView[4]/Btn\nuntil ContestResultView\nwait 20\ntap "
                "HUDView/BackBtn\nwait 2");
            Listen();
            count();
        }
        return purses;
    }
};

std::vector<std::string> Purses(const std::string& withPrize) {
    return {
        "5300 coins 60 gems 12 tickets",  // less the fee,
        "5300 coins 60 gems 12 tickets",  // which is paid once
        "4720 coins 60 gems 12 tickets",  // less the clothes
        "4770 coins 61 gems 12 tickets",  // for taking part
        "4790 coins 61 gems 12 tickets",  // for five votes
        withPrize,
        withPrize,  // however often the letter is opened
    };
}

}  // namespace

TEST_F(Looks, AContestFromItsCardToItsPrize) {
    Know(5);
    EXPECT_EQ(TakePart(false), Purses("4940 coins 65 gems 12 tickets"));
    Play(
        "tap ChallengeResultToggle\nwait 2\ntap HomeContestResultElementView/Btn\nwait 1\ntap ViewProfileBtn\n"
        "until ContestWinnerProfileView");
}

// The entry is sent a second time then, and the voters see it as another one.
TEST_F(Looks, WhatTheServerCouldNotAnswerIsPaidOnceAllTheSame) {
    Know(5);
    EXPECT_EQ(TakePart(true), Purses("4940 coins 63 gems 12 tickets"));
    EXPECT_EQ(Player().SubmittedChallengeCount(), 6);
}

TEST_F(Looks, ACareerFromItsCardToItsPrize) {
    Know(2);
    Play(
        "tap EnterChallengeToggle\ntap CareerToggle\nwait 2\ntap CareerElementView/Btn\n"
        "tap CareerInfoPanelView/StyleLookBtn\nuntil DressupView");
    Listen();
    PutOn(1, 2);
    EXPECT_EQ(Purse(), "5000 coins 50 gems 10 tickets");
    PutOn(2, 1);
    Play("tap ReviewBtn\nwait 1\ntap BuyItemContainer/BuyBtn\nwait 2");
    EXPECT_EQ(Purse(), "3960 coins 50 gems 10 tickets");
    SendIn();
    EXPECT_EQ(Purse(), "4310 coins 61 gems 13 tickets");  // for taking part, and a letter with a gift
    ComeBack(1);
    for (int opened = 0; opened < 2; ++opened) {
        Play(
            "tap InboxToggle\nwait 1\ntap InBoxElementView[4]/Btn\nuntil ContestResultView\nwait 20\ntap "
            "HUDView/BackBtn");
        Listen();
        EXPECT_EQ(Purse(), "4710 coins 86 gems 13 tickets");
    }
    EXPECT_EQ(Player().CompletedCareer(), 3);
}
