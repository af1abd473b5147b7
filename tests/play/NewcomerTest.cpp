// The first two careers lead a new player by the hand. She may let go of it at any step, and still finds her way.

#include "engine/base/Errors.h"
#include "play/KnownPlayer.h"
#include "screens/contest/career/CareerDetailPanelView.h"
#include "screens/dressup/DressupView.h"

using namespace engine;

namespace {

struct Newcomer : KnownPlayer {
    // The first of them that a finger reaches.
    bool Tap(const std::vector<std::string>& places) {
        for (auto& place : places) {
            if (!ScriptPlayer::CanTap(place)) continue;
            way += place + ", ";
            ScriptPlayer step("tap " + place + "\nwait 0.5", "tap");
            step.patience = 2;
            Guarded([&] { step.Run(); });  // it may be on its way out
            return true;
        }
        return false;
    }
    // One step of somebody who wants to be done: she answers what asks, does what is pointed out, and dresses for the
    // first requirement that isn't met.
    void GoOn() {
        if (Tap({"TutorialPopupView/NextBtn", "YesBtn", "LevelUpView/Btn", "ContinueBtn", "NewsletterPopupView/Btn",
                 "ContestGoalPopupView/Btn", "DealInfoPopupView/CloseBtn", "LevelInfoPopupView/Cross", "CollectBtn",
                 "IAPView/BackBtn", "SettingView/BackBtn", "Hole", "Shutter", "CareerDetailPanelView/SubmitBtn",
                 "CareerInfoPanelView/StyleLookBtn"})) {
            return;
        }
        auto screens = UIViewController::Instance();
        if (auto review = screens->GetView<CareerDetailPanelView>()) {
            auto& rows = review->ViewModel()->CareerRequirementList;
            auto unmet = std::ranges::find_if(rows, [](auto& row) { return !row->IsMetRequirement; });
            picked = Tap({Format("SelectRequirementBtn[{0}]", unmet - rows.begin() + 1)});
        } else if (auto dressup = screens->GetView<DressupView>()) {
            if (dressup->ViewModel()->ShowRotationTutorial) return Play("drag DragDetector 200 0\nwait 1");
            if (std::exchange(picked, false) && Tap({"DressupElementView[1]/WearBtn"})) return Play("wait 1");
            Tap({"ReviewBtn", "ProfileSnapshotReadyBtn", "UserEquipmentView/WearBtn", "UserEquipmentView/Back",
                 "Handle"});
        } else {
            Tap({"ContestElementView/Btn2", "InBoxElementView[4]/Btn", "EnterChallengeToggle"});
        }
    }
    void Restart() {
        ServiceManager::Instance()->FirebaseDatabaseService->Flush();
        End();
        Begin();
        Play("until HUDView\nwait 1");
    }
    bool picked = false;
    std::string way;
};

}  // namespace

TEST_F(Newcomer, WhoDoesSomethingElseAtEveryStepGetsThereToo) {
    const std::string others[] = {"LevelBtn",         "LookToggle",
                                  "Handle",           "BookmarkBtn",
                                  "ZoomBtn",          "ProductTabBackBtn",
                                  "AddBtn",           "Dark",
                                  "WearBtn",          "PoseToggle",
                                  "UserEquipmentBtn", "HUDView/BackBtn",
                                  "SettingBtn",       "Cross",
                                  "UsePreviousBtn",   "NoBtn",
                                  "ProfileToggle",    "ProductToggle",
                                  "StyleLookBtn",     "BrandExpandToggle"};
    constexpr int Enough = 200;
    Begin();
    Play("until HUDView\nwait 1");
    int steps = 0;
    for (; steps < Enough && !Player().ContainFirstStat(Stat::TUTORIAL_TWO_PRACTICE); ++steps) {
        if (steps == 15 || steps == 60) Restart();
        for (size_t i = 0; i < std::size(others) && !Tap({others[(size_t(steps) * 7 + i) % std::size(others)]}); ++i) {
        }
        GoOn();  // back from there
        GoOn();
        Play("wait 0.5");
    }
    EXPECT_LT(steps, Enough) << way;
}
