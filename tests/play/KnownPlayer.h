// A game in which the player is known already, for tests of what comes after the first careers. It can be started anew,
// hours later.
#pragma once

#include "data/ContestEntityInfo.h"
#include "data/Level.h"
#include "data/ProfileRecords.h"
#include "engine/gpu/Texture.h"
#include "engine/ui/Text.h"
#include "play/PlayedGame.h"
#include "screens/contest/submit/AskForSubmitPopupView.h"
#include "services/CareerService.h"
#include "services/FirebaseDatabaseService.h"
#include "services/LevelService.h"
#include "services/StatisticsService.h"
#include "services/TimeManager.h"

struct KnownPlayer : PlayedGame {
    using Stat = StatisticsService::FirstStat;

    static bool Sees(const char* name) { return !engine::ScriptPlayer::FindAll(name).empty(); }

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
    void ComeBack(int hoursAhead) {
        ServiceManager::Instance()->FirebaseDatabaseService->Flush();
        End();
        server.reset();
        StartServer();
        server->Control(R"({"HoursAhead": )" + std::to_string(hoursAhead) + "}");
        OnNewServer();
        Begin();
        Play("until HUDView");
        Listen();
    }
    virtual void OnNewServer() {}
    static engine::DateTime Now() { return TimeManager::Instance->CurrentTime(); }
    // The phone lies there for so long, and the world goes on.
    void PutAway(double hours) {
        engine::Loop::Pause(true);
        engine::Loop::Step(0.01);
        double ahead = (Now() - engine::DateTime::UtcNow()).TotalHours() + hours;
        server->Control(R"({"HoursAhead": )" + std::to_string(ahead) + "}");
        engine::Loop::Step(hours * 3600);
    }
    // Reads letters, offers and questions until there are no more.
    void Listen() {
        Play("wait 5");
        for (bool more = true; std::exchange(more, false);) {
            for (const char* button : {"NewsletterPopupView/Btn", "DealInfoPopupView/CloseBtn", "PopupView/YesBtn",
                                       "AskForResultNotificationPopupView/YesBtn", "ContestGoalPopupView/Btn"}) {
                if (!Sees(button)) continue;
                Play(engine::Format("tap {0}\nwait 12", button));
                more = true;
            }
        }
    }
    void SendIn() {
        Play("tap SnapShotContainer/Shutter\ntap AskForSubmitPopupView/YesBtn\nuntil ThanksForSubmitPopupView");
        Listen();
    }
    // Any photo, without a look.
    template <class T>
    void SendIn(const std::shared_ptr<T>& task) {
        auto photo = std::make_shared<engine::Texture2D>(64, 80, engine::TextureFormat::RGB24);
        Open<AskForSubmitPopupView>([=](auto& question) { question.Init(task, photo); });
        Play("tap AskForSubmitPopupView/YesBtn\nuntil ThanksForSubmitPopupView");
        Listen();
    }
    void OpenContest() {
        constexpr const char* Button = "ContestInfoPanelView/StyleLookBtn";
        Play(engine::Format("tap EnterChallengeToggle\ntap ContestElementView/Btn2\nuntil {0}", Button));
        // The button moves when the requirements arrive: a finger may miss it.
        for (int taps = 0; taps < 5 && !Sees("DressupView"); ++taps) {
            if (Sees(Button)) Play(engine::Format("tap {0}\nwait 3", Button));
        }
        Play("until DressupView");
        Listen();
    }
    // The row or cell that shows these words. Lists are drawn up to it.
    std::string Find(const std::string& list, const std::string& item, const std::string& words) {
        for (int drags = 0; drags < 10; ++drags) {
            auto labels = engine::ScriptPlayer::FindAll(item);
            for (size_t i = 0; i < labels.size(); ++i) {
                std::string part = item.substr(0, item.find('/'));
                std::string found = engine::Format("{0}[{1}]", part, i + 1);
                if (labels[i]->GetComponent<engine::Text>()->GetText() == words && engine::ScriptPlayer::CanTap(found))
                    return found;
            }
            Play("drag " + list + " 0 300\nwait 0.2");
        }
        ADD_FAILURE() << "There is no " << words;
        return item;
    }
    std::string Piece(const std::string& name) {
        return Find("DressupElementListAdapter", "DressupElementView/ProductName", name);
    }
    void Wear(const std::string& name) {
        std::string piece = Piece(name);
        Play(engine::Format("tap {0}/WearBtn\nuntil {0}/WornFrame\nwait 0.5", piece));
    }
};
