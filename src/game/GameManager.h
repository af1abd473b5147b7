// The application itself: one component in the first scene. It opens the loading screen, keeps an eye on failures and
// on every answer of the contest server, and offers what all screens use: delays, the game tick, actions for when the
// player leaves and comes back, spending, changing the language and starting over.
//
//   GameManager::Instance->Delay(0.5f, [] { ... });
#pragma once

#include <chrono>
#include <optional>

#include "core/AppMode.h"
#include "core/binding/NotifyPropertyBehaviour.h"
#include "data/CurrencyType.h"
#include "engine/base/Log.h"
#include "engine/net/HttpRequest.h"
#include "engine/scene/SceneObject.h"
#include "services/LaterService.h"

class AppDataService;
class BaseView;
class UserDataService;
struct DownloadState;
namespace Kovrel {
class ScreenCapturer;
}
namespace Kovrel::KVS::Localization {
struct LanguageInfo;
}

class BaseManager : public NotifyPropertyBehaviour {};

class GameManager : public BaseManager {
    DESCRIBED(GameManager)
public:
    inline static engine::Ref<GameManager> Instance;

    // Set in the scene.
    engine::Ref<engine::SceneObject> PerformanceOverlay;
    bool DebugMode = false;  // developer logs, overlay and panel; the development catalogue
    bool CheatMode = false;  // the pre-release catalogue when DebugMode is off
    bool Activiate = false;  // opens the loading screen
    engine::Ref<Kovrel::ScreenCapturer> AvatarScreenCapturer;

    // Switched in the debug panel.
    bool ShowDebugUI = true;  // with DebugMode: developer texts on the screens
    bool UnlockAllCareer = false;
    bool PlayResultAnimationEveryTime = false;

    std::string TimeString;  // the game clock as the player sees it
    bool HasTriggeredStartGame = false;
    bool IsShowingUnstableNetworkIcon = false;

    // On the frame pass that has waited `frame` times; 0 and 1 are the next one.
    void DelayFrame(int frame, engine::Action<> callBack);
    void Delay(float sec, engine::Action<> callBack);  // 0: inside the call
    void AddOnGameTick(engine::Action<> callBack);
    void RemoveOnGameTick(engine::Action<> callBack);
    // One action for each id; a later one takes the place of the earlier.
    void AddOnAppcationPauseAction(const std::string& id, engine::Action<> action);
    void AddOnAppcationReturnAction(const std::string& id, engine::Action<> action);

    void ShowUnstableNetworkIcon(engine::Ref<BaseView> parent = nullptr);
    void HideUnstableNetworkIcon();

    // Written in developer mode only.
    void Log(std::string_view text);
    void LogWarning(std::string_view text);
    void LogError(std::string_view text);
    void StartWatch();
    void StopWatch(std::string_view tag);
    std::string BuildLabel() const;  // "kvs_1.0.0_1_d_bc1", for whoever tells us of a fault
    std::string UDID();              // a player's id for runs without a sign-in; a new one in every run

    LaterService<::UserDataService> UserDataService() const;
    LaterService<::AppDataService> AppDataService() const;

    // Always ends in one call of `callBack` with whether the player can pay. With `checkOnly` nothing is taken.
    void SpendCurrency(CurrencyType type, int amount, std::function<void(bool)> callBack = nullptr,
                       TransactionPlace transactionPlace = TransactionPlace::NONE, bool checkOnly = false,
                       bool canShowNotEnough = true, const std::string& meta = {});
    using LanguageInfo = Kovrel::KVS::Localization::LanguageInfo;
    // Makes the texts of the language present and current. When they can't be had `onFailed` hears of it; without one
    // the maintenance popup opens. `downloadState` may run on another thread. Returns the request of texts that the
    // asset host has to send. Each call takes the place of the one before.
    std::shared_ptr<engine::HttpRequest> SetLanguageDB(const LanguageInfo& languageInfo,
                                                       std::function<void(const DownloadState&)> downloadState,
                                                       std::function<void()> onCompleted,
                                                       std::function<void()> onFailed = nullptr);
    void ForgetLanguageDB() { ++languageWish_; }  // texts that still arrive change nothing any more
    void SetupLanguageDB(const LanguageInfo& languageInfo, const std::string& dbPath);
    // Tells the player so, or that the phone is full when that is the reason; the answer opens the loading screen
    // again, but not over a game that has begun. One such popup at a time.
    void ShowServerDown();
    void AskToStartOver(const std::string& title, const std::string& text);  // the same for another reason
    void Restart();

    void OnCreated() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnPause(bool paused) override;
    void OnQuit() override;
    void OnDestroyed() override;

private:
    struct SkipFrameValues {
        int frame;
        engine::Action<> callBack;
    };
    void HandleLog(const std::string& condition, const std::string& stackTrace, engine::LogType type);
    void ReportLog(const std::string& condition, const std::string& stackTrace, engine::LogType type);
    bool NetworkHandler(const std::string& tag, engine::HttpRequest* request, engine::HttpResponse* response);
    static void DebugError(std::string_view text);
    void OnOutOfRoom();
    void StartGame();
    engine::Routine SkipFrames();

    std::vector<std::shared_ptr<SkipFrameValues>> skipFrameAction_;
    engine::RoutineHandle skipFrameCorutine_;
    engine::OrderedMap<std::string, engine::Action<>> onPause_, onReturn_;
    std::optional<std::chrono::steady_clock::time_point> watchStart_;
    std::string udid_;
    int languageWish_ = 0;
    bool reporting_ = false;
    bool showingServerDown_ = false;
    bool restarting_ = false;
};
