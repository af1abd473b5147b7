/*
 * Prepares the game before its first scene: opens the settings, loads the style, registers the
 * component types and fills in the callbacks of GameScreens. Through these callbacks code can open
 * and close screens without knowing the view classes. They are only stored here and do their work
 * when called.
 */
#include "screens/Game.h"

#include "core/BuildInfo.h"
#include "core/GameManager.h"
#include "core/GameScreens.h"
#include "core/PerformanceText.h"
#include "core/Settings.h"
#include "core/SoundManager.h"
#include "core/UIThreadDispatcherRunner.h"
#include "data/FontManager.h"
#include "engine/Engine.h"
#include "engine/file/Content.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Style.h"
#include "io/CameraShutter.h"
#include "io/ResourcesManager.h"
#include "io/ScreenCapturer.h"
#include "screens/shell/StartLoaderBindAction.h"
#include "screens/shell/StartView.h"
#include "services/NetworkManager.h"
#include "services/TimeManager.h"
#include "ui/ViewTypes.h"
#include "ui/binding/BindingManager.h"
#include "ui/view/LoadingView.h"
#include "ui/view/PopupView.h"
#include "ui/view/UIViewController.h"

using namespace engine;

static void RegisterGameTypes() {
    RegisterEngineTypes();
    RegisterTypes<UIThreadDispatcherRunner, BuildManager, NetworkManager, TimeManager, ResourcesManager, SoundManager,
                  FontManager, GameManager>();
    RegisterTypes<Kovrel::ScreenCapturer, CameraShutter>();
    RegisterViewTypes();
    RegisterTypes<StartView, PerformanceText>();
}

static void ConnectScreens(GameScreens& screens) {
    // Asks for the controller at each call instead of keeping it, so it need not exist yet while
    // the callbacks are being stored.
    auto views = [] { return UIViewController::Instance(); };
    screens.InitBindings = [] {
        BindingManager::Instance().Init();
        BindingManager::Instance().Add<StartLoader>(std::make_shared<StartLoaderBindAction>());
    };
    screens.RegisterUILayer = [views](const char* viewType, UILayer layer) {
        views()->RegisterUILayer(viewType, layer);
    };
    screens.ClearViews = [views] { views()->Clear(); };
    screens.LoadFirstScene = [] { Scene::LoadFile("scene.xml"); };

    screens.OpenLoadingScreen = [views] { views()->LoadView<StartView, StartViewModel>(); };
    screens.CloseLoadingScreen = [views] { views()->CloseAllView<StartView>(); };
    screens.OpenUnstableNetwork = [views](Ref<BaseView> parent, std::function<void()> onLoaded) {
        // onLoaded is copied into the callback and called without a check, so it must not be
        // empty. The parent may be null; then no transform is passed either.
        views()->LoadView<NetworkUnstableView, NetworkUnstableViewModel>(
            [onLoaded](auto&, auto&) { onLoaded(); }, parent, parent ? &parent->GetTransform() : nullptr);
    };
    screens.CloseUnstableNetwork = [views] { views()->CloseAllView<NetworkUnstableView>(); };
    screens.OpenPopup = [views](const std::string& title, const std::string& text, const GameScreens::Button& button) {
        // Copies title, text and button, since the references may no longer be valid when the view
        // has loaded.
        views()->LoadView<PopupView, PopupViewModel>([=](PopupView&, PopupViewModel& popup) {
            popup.Init(title, text, PopupButtonInfo{button.Label, [button](PopupViewModel&) { button.OnClick(); }});
        });
    };
}

void SetUpGame() {
    Settings::Open(Content::File("settings.json"));
    Style::Load(Content::File("style/style.xml"));
    // Comes before any scene is loaded, as LoadFirstScene runs only when somebody calls it.
    RegisterGameTypes();
    ConnectScreens(GameScreens::Get());
}
