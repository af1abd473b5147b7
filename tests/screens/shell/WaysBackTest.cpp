// Nobody is ever shut in: each screen lets the player go, and who taps twice in a hurry leaves one of them, not two.

#include "data/Contest.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/gpu/Graphics.h"
#include "engine/play/ScriptPlayer.h"
#include "engine/ui/Selectable.h"
#include "screens/contest/ContestView.h"
#include "screens/contest/vote/VoteSelectionView.h"
#include "screens/dressup/DressupView.h"
#include "screens/shell/HUDView.h"
#include "screens/shell/HomeView.h"
#include "screens/store/IAPView.h"
#include "services/AppDataService.h"
#include "services/UserDataService.h"
#include "support/GameScene.h"
#include "view-shot/Samples.h"

using namespace engine;

namespace {

struct WaysBack : GameScene {
    WaysBack() {
        Graphics::Resize(108, 192);  // nobody looks at it
        Log::AddMainListener(listener);
    }
    static void Wait(double seconds) {
        for (; seconds > 0; seconds -= 0.05) Frames(1);
    }
    static void Tap(Vec2 place) {
        Pointers::Down(1, place);
        Loop::Step(0.03);
        Pointers::Up(1, place);
        Loop::Step(0.03);
    }
    ~WaysBack() override { Log::RemoveMainListener(listener); }

    static std::string OpenViews() {
        std::vector<std::string> names;
        for (auto& view : UIViewController::Instance()->GetViewList<BaseView>()) names.push_back(view->TypeName());
        return Join(names, " ");
    }
    // Any place where a finger reaches the control: what lies behind a popup is seen beside it only.
    static std::optional<Vec2> Reach(const std::string& path) {
        for (SceneObject* object : ScriptPlayer::FindAll(path)) {
            auto* control = object->GetComponent<Selectable>();
            Rect area = control ? control->GetRect().ScreenRect() : Rect();
            area = area.Intersect({0, 0, Canvas::ScreenSize().x, Canvas::ScreenSize().y});
            for (float x : {0.5f, 0.1f, 0.9f}) {
                for (float y = 0.5f; y < 1; y += 0.05f) {
                    Vec2 place = area.Position() + area.Size() * Vec2(x, y);
                    Component* hit = nullptr;
                    Pointers::HandlerAt(Canvas::HitAll(place), PointerHandler::Click, &hit);
                    if (control && hit == control) return place;
                }
            }
        }
        return std::nullopt;
    }

    std::string complaints;
    Log::Listener listener = [this](const std::string& text, const std::string&, LogType type) {
        if (type == LogType::Error || type == LogType::Exception) complaints += text + "\n";
    };
};

}  // namespace

TEST_F(WaysBack, TwoHurriedTapsCloseOneScreen) {
    struct {
        const char *view, *button;
        const char* steps = "";  // until the button is there
        const char* next = "";   // what was waiting behind the view
    } const ways[] = {
        {"AskForSubmitProfileIconView", "NoBtn"},
        {"BasicRewardPopupView", "Scrim"},
        {"ExampleView", "CloseBtn"},
        {"LevelInfoPopupView", "Scrim"},
        {"LevelUpProductView", "ContinueBtn"},
        {"LevelUpView", "LevelUpView/Btn", "", "LevelUpProductView"},
        {"NewsletterPopupView", "Scrim"},
        {"PollPopupView", "Scrim"},
        {"PopupView", "NoBtn"},
        {"RewardPopupView", "CollectBtn"},
        {"SettingView", "BackBtn"},
        {"SettingView", "Beside"},
        {"SettingView", "HUDView/ChallengeResultToggle"},  // which is on
        {"SettingView.languages", "BackBtn", "", "SettingView"},
        {"TutorialPopupView", "NextBtn", "tap NextBtn\nwait 1\ntap NextBtn\nwait 1\nuntil NextBtn"},

        {"AskForResultNotificationPopupView", "NoBtn"},
        {"AskForSubmitPopupView", "NoBtn"},
        {"CareerImagePpopupView", "Scrim"},
        {"CareerInfoPanelView", "Cross"},
        {"ConfirmedSubmitPopupView", "Scrim"},
        {"ContestDetailPanelView", "IncompleteBtn"},
        {"CareerResultPanelView", "DoneBtn", "until DoneBtn\nwait 3", "BasicRewardPopupView"},
        {"ContestGoalPopupView", "Scrim"},
        {"ContestImagePpopupView", "Scrim"},
        {"ContestInfoPanelView", "Cross"},
        {"ContestResultPpopupView", "Cross"},
        {"ContestResultView", "HUDView/BackBtn"},
        {"ContestWinnerProfileView", "Scrim"},
        {"DressupView", "HUDView/BackBtn"},
        {"HomeContestResultPopupView", "Scrim"},

        {"DealDetailPopupView", "Cross", "", "DealInfoPopupView"},
        {"DealInfoPopupView", "CloseBtn"},
        {"IAPView", "BackBtn"},
        {"NewDealPopupView", "Close"},
        {"NotEnoughCurrencyPopupView", "Cross"},
        {"ProductPreviewView", "HUDView/BackBtn"},
    };
    auto player = ServiceManager::Instance()->UserDataService;
    player->UserData->JoinedFashionChallengeCount = 6;
    player->LogFirstStat(InboxMsgTag::InboxMsgWelcome);  // or the letter opens by itself
    Open<HUDView>();
    auto leaveAll = [](std::string_view but) {
        for (auto& open : UIViewController::Instance()->GetViewList<BaseView>()) {
            if (open && but.find(open->TypeName()) == std::string::npos)
                UIViewController::Instance()->CloseView(open->ViewModel(), true);
        }
    };
    for (auto& [view, button, steps, next] : ways) {
        SCOPED_TRACE(std::string(view) + ", " + button);
        if (!UIViewController::Instance()->GetView<HomeView>()) ViewSamples().at("HomeView")();
        Wait(0.5);
        std::string before = OpenViews();
        ViewSamples().at(view)();
        Wait(1);
        ASSERT_NE(OpenViews(), before);
        if (*steps) ScriptPlayer(steps, view).Run();
        auto place = Reach(button);
        if (!place) {
            ADD_FAILURE() << "out of reach among " << OpenViews();
            leaveAll("HUDView");
            continue;
        }
        complaints.clear();
        for (int taps = 0; taps < 2; ++taps) Tap(*place);
        Wait(2);
        EXPECT_EQ(OpenViews(), *next ? before + " " + next : before);
        EXPECT_EQ(complaints, "");
        for (int waiting = 0; waiting < 5 && OpenViews() != before; ++waiting) {
            leaveAll(before);
            Wait(0.5);
        }
    }
}

// The panels beside the avatar leave her screen open.
TEST_F(WaysBack, TwoHurriedTapsCloseOnePanel) {
    struct {
        const char *sample, *panel, *button;
        const char* steps = "";  // until the panel is there
    } const panels[] = {
        {"FilterView", "FilterView/ApplyBtn", "FilterView/SidePanel/Back"},
        {"DressupView.products", "CareerDetailPanelView/StyleLookBtn", "CareerDetailPanelView/StyleLookBtn",
         "tap ReviewBtn\nwait 1"},
        {"UserEquipmentView", "UserEquipmentView/SidePanel/Back", "UserEquipmentView/SidePanel/Back"},
        {"DressupView.photo", "SnapShotContainer/Shutter", "HUDView/BackBtn"},
    };
    for (auto& [sample, panel, button, steps] : panels) {
        SCOPED_TRACE(std::string(sample) + ", " + button);
        ViewSamples().at(sample)();
        Wait(2);
        if (*steps) ScriptPlayer(steps, sample).Run();
        auto place = Reach(button);
        ASSERT_TRUE(place && Reach(panel)) << OpenViews();
        complaints.clear();
        for (int taps = 0; taps < 2; ++taps) Tap(*place);
        Wait(2);
        EXPECT_FALSE(Reach(panel));
        EXPECT_TRUE(UIViewController::Instance()->GetView<DressupView>());
        EXPECT_EQ(complaints, "");
        for (auto& open : UIViewController::Instance()->GetViewList<BaseView>()) {
            if (open) UIViewController::Instance()->CloseView(open->ViewModel(), true);
        }
        Wait(1);
    }
}

// Tabs pressed together, or one right after the other, lead to one screen; voting ends with the hub that it belongs to.
TEST_F(WaysBack, OneTabOpensOneScreen) {
    auto player = ServiceManager::Instance()->UserDataService;
    player->UserData->JoinedFashionChallengeCount = 6;
    player->LogFirstStat(InboxMsgTag::InboxMsgWelcome);
    Open<HUDView>();
    Wait(1);
    Vec2 profile = *Reach("ProfileToggle"), shop = *Reach("ShopToggle"), inbox = *Reach("InboxToggle");
    auto vote = [] {
        UIViewController::Instance()->LoadView<VoteSelectionView, VoteSelectionViewModel>(
            [](auto&, auto& voting) { voting.Contest = std::make_shared<DB::Contest>(); },
            UIViewController::Instance()->GetView<ContestView>());
        Wait(0.5);
    };
    vote();
    Tap(*Reach("HUDView/BackBtn"));
    Wait(1);
    EXPECT_TRUE(ScriptPlayer::FindAll("VoteSelectionView").empty());
    vote();
    EXPECT_EQ(ScriptPlayer::FindAll("VoteSelectionView").size(), 1u);
    Pointers::Down(1, profile);
    Pointers::Down(2, shop);
    Loop::Step(0.03);
    Pointers::Up(2, shop);
    Pointers::Up(1, profile);
    Wait(1);
    EXPECT_EQ(OpenViews(), "HUDView ProductStoreView");
    EXPECT_TRUE(ScriptPlayer::FindAll("VoteSelectionView").empty());
    for (Vec2 tab : {inbox, shop, inbox}) Tap(tab);
    Wait(1);
    EXPECT_EQ(OpenViews(), "HUDView InboxView");
}

// The store has no arrow of its own while there is one above. What it lies on may close by itself, as a vote does.
TEST_F(WaysBack, TheStoreKeepsItsWayOut) {
    ServiceManager::Instance()->UserDataService->LogFirstStat(InboxMsgTag::InboxMsgWelcome);
    Open<HUDView>();
    auto screens = UIViewController::Instance();
    screens->LoadView<VoteSelectionView, VoteSelectionViewModel>(
        [](auto&, auto& voting) { voting.Contest = std::make_shared<DB::Contest>(); });
    Wait(1);
    Open<IAPView>();
    Wait(1);
    screens->CloseAllView<VoteSelectionView>();
    Wait(1);
    auto& arrow = *screens->GetView<HUDView>()->BackBtn;
    ASSERT_TRUE(arrow.Owner().Active());
    arrow.Click();
    Wait(2);
    EXPECT_FALSE(screens->GetView<IAPView>());
    EXPECT_FALSE(arrow.Owner().Active());
}
