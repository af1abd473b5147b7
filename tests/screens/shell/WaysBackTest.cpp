// Nobody is ever shut in: each screen lets the player go, and who taps twice in a hurry leaves one of them, not two.

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/gpu/Graphics.h"
#include "engine/play/ScriptPlayer.h"
#include "engine/ui/Button.h"
#include "screens/shell/HUDView.h"
#include "screens/shell/HomeView.h"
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
    ~WaysBack() override { Log::RemoveMainListener(listener); }

    static std::string OpenViews() {
        std::vector<std::string> names;
        for (auto& view : UIViewController::Instance()->GetViewList<BaseView>()) names.push_back(view->TypeName());
        return Join(names, " ");
    }
    // Any place where a finger reaches the button: what lies behind a popup is seen beside it only.
    static std::optional<Vec2> Reach(const std::string& path) {
        for (SceneObject* object : ScriptPlayer::FindAll(path)) {
            auto* button = object->GetComponent<Button>();
            Rect area = button ? button->GetRect().ScreenRect() : Rect();
            for (float x : {0.5f, 0.1f, 0.9f}) {
                for (float y = 0.5f; y < 1; y += 0.05f) {
                    Vec2 place = area.Position() + area.Size() * Vec2(x, y);
                    Component* hit = nullptr;
                    Pointers::HandlerAt(Canvas::HitAll(place), PointerHandler::Click, &hit);
                    if (button && hit == button) return place;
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
    } const ways[] = {
        {"AskForSubmitProfileIconView", "NoBtn"},
        {"BasicRewardPopupView", "Scrim"},
        {"ExampleView", "CloseBtn"},
        {"LevelInfoPopupView", "Scrim"},
        {"LevelUpProductView", "ContinueBtn"},
        {"NewsletterPopupView", "Scrim"},
        {"PollPopupView", "Scrim"},
        {"PopupView", "NoBtn"},
        {"RewardPopupView", "CollectBtn"},
        {"SettingView", "BackBtn"},
        {"SettingView", "Beside"},

        {"AskForResultNotificationPopupView", "NoBtn"},
        {"AskForSubmitPopupView", "NoBtn"},
        {"CareerImagePpopupView", "Scrim"},
        {"CareerInfoPanelView", "Cross"},
        {"ContestGoalPopupView", "Scrim"},
        {"ContestImagePpopupView", "Scrim"},
        {"ContestInfoPanelView", "Cross"},
        {"ContestResultView", "HUDView/BackBtn"},
        {"ContestWinnerProfileView", "Scrim"},
        {"DressupView", "HUDView/BackBtn"},
        {"HomeContestResultPopupView", "Scrim"},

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
    for (auto& [view, button] : ways) {
        SCOPED_TRACE(std::string(view) + ", " + button);
        if (!UIViewController::Instance()->GetView<HomeView>()) ViewSamples().at("HomeView")();
        Wait(0.5);
        std::string before = OpenViews();
        ViewSamples().at(view)();
        Wait(1);
        ASSERT_NE(OpenViews(), before);
        auto place = Reach(button);
        if (!place) {
            ADD_FAILURE() << "out of reach among " << OpenViews();
            for (auto& open : UIViewController::Instance()->GetViewList<BaseView>()) {
                if (open && !dynamic_cast<HUDView*>(open.Get()))
                    UIViewController::Instance()->CloseView(open->ViewModel(), true);
            }
            continue;
        }
        complaints.clear();
        for (int taps = 0; taps < 2; ++taps) {
            Pointers::Down(1, *place);
            Loop::Step(0.03);
            Pointers::Up(1, *place);
            Loop::Step(0.03);
        }
        Wait(2);
        EXPECT_EQ(OpenViews(), before);
        EXPECT_EQ(complaints, "");
    }
}
