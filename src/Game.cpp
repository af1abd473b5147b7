#include "Game.h"

#include "character/CharacterTypes.h"
#include "core/BuildInfo.h"
#include "core/KovrelDebugTrace.h"
#include "core/PerformanceText.h"
#include "core/Settings.h"
#include "core/SoundManager.h"
#include "core/UIThreadDispatcherRunner.h"
#include "data/ContestLists.h"
#include "engine/Engine.h"
#include "engine/file/Content.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Style.h"
#include "game/GameManager.h"
#include "io/ResourcesManager.h"
#include "io/ScreenCapturer.h"
#include "render/PipelineSwitcher.h"
#include "screens/contest/ContestScreens.h"
#include "screens/contest/submit/AskForSubmitPopupViewModel.h"
#include "screens/dressup/DressupScreens.h"
#include "screens/shell/DebugView.h"
#include "screens/shell/HomeView.h"
#include "screens/shell/NewsletterPopupView.h"
#include "screens/shell/ShellScreens.h"
#include "screens/shell/StartView.h"
#include "screens/store/StoreScreens.h"
#include "services/GameScreens.h"
#include "services/IAPManager.h"
#include "services/MobileNotificationManager.h"
#include "services/NetworkManager.h"
#include "services/TimeManager.h"
#include "ui/CameraShutter.h"
#include "ui/FontManager.h"
#include "ui/ViewTypes.h"
#include "ui/view/LoadingView.h"
#include "ui/view/PopupView.h"
#include "ui/view/UIViewController.h"

using namespace engine;

static void RegisterGameTypes() {
    RegisterEngineTypes();
    RegisterTypes<UIThreadDispatcherRunner, BuildManager, MobileNotificationManager, NetworkManager, TimeManager,
                  IAPManager, ResourcesManager, SoundManager, FontManager, GameManager, PerformanceText>();
    RegisterTypes<Kovrel::ScreenCapturer, CameraShutter, Kovrel::KovrelDebugTraceDebugger>();
    RegisterCharacterTypes();
    RegisterRenderTypes();
    RegisterViewTypes();
    RegisterShellScreens();
    RegisterStoreScreens();
    RegisterDressupScreens();
    RegisterContestScreens();
}

struct LayerOfView {
    const char* view;
    UILayer layer;
};
static constexpr LayerOfView Layers[] = {
    {"IHUDView", UILayer::Overlay},
    {"DressupBackgroundView", UILayer::Avatar},
    {"ProductPreviewView", UILayer::Overlay},
    {"DressupView", UILayer::Overlay},
    {"SettingView", UILayer::Overlay},
    {"LoadingView", UILayer::Top},
    {"NetworkUnstableView", UILayer::Top},
    {"AskForSubmitPopupView", UILayer::Overlay},
    {"AskForSubmitProfileIconView", UILayer::Overlay},
    {"CareerInfoPanelView", UILayer::Top},
    {"ContestInfoPanelView", UILayer::Top},
    {"HomeContestResultPopupView", UILayer::Top},
    {"ContestWinnerProfileView", UILayer::Top},
    {"BubbleAlertView", UILayer::Top},
    {"IPopupView", UILayer::Top},
    {"IAPView", UILayer::Top},
    {"PurchaseSheetView", UILayer::Top},
    {"ContestDetailPanelView", UILayer::Top},
    {"CareerDetailPanelView", UILayer::Top},
    {"IDebugView", UILayer::Top},
};

static void ConnectScreens(GameScreens& screens) {
    screens.ClearContestLists = [] {
        ContestLists::Clear();
        HomeViewModel::Clear();
    };
    screens.PlaceLayers = [] {
        for (auto [view, layer] : Layers) UIViewController::Instance()->RegisterUILayer(view, layer);
    };
    screens.CloseScreens = [] { UIViewController::Instance()->Clear(); };
    screens.LoadFirstScene = [] { Scene::LoadFile("scene.xml"); };
    screens.OpenLoadingScreen = [] { Open<StartView>(); };
    screens.CloseLoadingScreen = [] { UIViewController::Instance()->CloseAllView<StartView>(); };
    screens.OpenDebugPanel = [] { Open<DebugView>(); };
    screens.OpenUnstableNetwork = [](Ref<BaseView> parent, std::function<void()> onLoaded) {
        auto shown = [onLoaded](NetworkUnstableViewModel&) { onLoaded(); };
        parent ? OpenInside<NetworkUnstableView>(*parent, shown) : Open<NetworkUnstableView>(shown);
    };
    screens.CloseUnstableNetwork = [] { UIViewController::Instance()->CloseAllView<NetworkUnstableView>(); };
    screens.TellOfUnstableNetwork = [](bool unstable) {
        static int told = 0;
        auto game = GameManager::Instance;
        if (!game) return;
        ++told;
        if (!unstable) return game->HideUnstableNetworkIcon();
        game->ShowUnstableNetworkIcon();
        // Who dresses in what the phone has fetches nothing that would take it away.
        game->Delay(8, WhileAlive(game.Get(), [game, last = told] {
                        if (told == last) game->HideUnstableNetworkIcon();
                    }));
    };
    screens.OpenNewsletter = [](std::shared_ptr<InBoxObject> letter, std::function<void()> onClosed) {
        Open<NewsletterPopupView>([=](NewsletterPopupViewModel& popup) {
            popup.Init(letter);
            popup.OnClosed.Add(onClosed);
        });
    };
    screens.TakePartLater = &AskForSubmitPopupViewModel::TakePartLater;
    screens.OpenPopup = [](const std::string& title, const std::string& text, const GameScreens::Button& button) {
        ::OpenPopup(title, text, {button.Label, [button](PopupViewModel&) { button.OnClick(); }});
    };
}

void SetUpGame() {
    Settings::Open(Content::File("settings.json"));
    Style::Load(Content::File("style/style.xml"));
    RegisterGameTypes();
    ConnectScreens(GameScreens::Get());
}
