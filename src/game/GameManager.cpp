/*
 * Holds the application object together from creation to quit: it wires the log, network answers
 * and storage notices to itself, starts the game, and passes on pause, return and quit. Errors
 * from the log reach the crash service through HandleLog and ReportLog, moved to the main thread
 * first where needed. Callbacks that may run later look up Instance again or hold a Ref, because
 * the object can be gone by then. The services live in ServiceManager, not here; they are cleared
 * with this object only after Restart has set its flag. Language texts come from a database file
 * that is opened from disk or downloaded first, then put in place of the current ones.
 */
#include "game/GameManager.h"

#include "core/AndroidBridge.h"
#include "core/ProjectPath.h"
#include "core/SoundManager.h"
#include "core/SystemInfo.h"
#include "core/UIThreadDispatcher.h"
#include "core/UserPreferenceService.h"
#include "core/binding/BindingManager.h"
#include "data/FirstWords.h"
#include "data/LocalizationService.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/StoredSettings.h"
#include "engine/file/Files.h"
#include "engine/run/Loop.h"
#include "engine/run/Task.h"
#include "engine/run/Tween.h"
#include "io/ScreenCapturer.h"
#include "platform/ProfileDatabase.h"
#include "services/AppDataService.h"
#include "services/DatabaseDownload.h"
#include "services/FirebaseCrashlyticsService.h"
#include "services/FirebaseDatabaseService.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/GameScreens.h"
#include "services/LevelService.h"
#include "services/NetworkManager.h"
#include "services/PhoneRoom.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"

using namespace engine;
using Kovrel::KVS::Localization::LanguageInfo;
using Kovrel::KVS::Localization::LocalizationService;

void GameManager::Describe(TypeBuilder<GameManager>& type) {
    type.Base<BaseManager>();
    FIELDS(PerformanceOverlay, DebugMode, CheatMode, Activiate, AvatarScreenCapturer, ShowDebugUI, UnlockAllCareer,
           PlayResultAnimationEveryTime);
}

namespace {

// Failures that nobody caught end in the log, and so in the crash reports.
void HearUncaughtFailures() {
    // A static is initialised once, so a second GameManager doesn't install the handler again.
    // Otherwise `before` would be this handler itself, and the call at its end would never get
    // out.
    static const std::terminate_handler before = std::set_terminate([] {
        if (auto error = std::current_exception()) {
            try {
                std::rethrow_exception(error);
            } catch (const std::exception& e) {
                engine::Log::Error(e.what());
            } catch (...) {
            }
        }
        // A terminate handler must not return, so the earlier one gets the last word once the text
        // is logged.
        before();
    });
    Tasks::SetUnobservedFailure([](std::exception_ptr error) {
        try {
            std::rethrow_exception(error);
        } catch (const std::exception& e) {
            engine::Log::Error(e.what());
        } catch (...) {
            engine::Log::Error("A background task failed.");
        }
        return true;
    });
}

// Keeps a failing callback from breaking off its caller: in SkipFrames the entry is still erased
// and the loop goes on with the next one. Only what derives from std::exception is held back.
void CallLogged(const Action<>& callBack) {
    try {
        callBack();
    } catch (const std::exception& e) {
        engine::Log::Error(e.what());
    }
}

}  // namespace

void GameManager::OnCreated() {
    if (!Instance) {
        Instance = this;
    } else if (Instance.Get() != this) {
        Destroy(&Owner());
    }
    engine::Log::AddMainListener({this, &GameManager::HandleLog});
    engine::Log::AddThreadedListener({this, &GameManager::HandleLog});
    ProfileDatabase::Default()->OutOfRoom.Add({this, &GameManager::OnOutOfRoom});
    BindingManager::Instance().Init();
    GameScreens::Call(GameScreens::Get().PlaceLayers);
    // The flags are read at each call, so a later change of DebugMode or CheatMode counts at once.
    // Without an Instance the default modes apply.
    AppMode::Current = [] { return Instance ? AppModes{Instance->DebugMode, Instance->CheatMode} : AppModes(); };
    if (NetworkManager::Instance) {
        // Whichever application object lives when the answer comes.
        NetworkManager::Instance->SetNetworkHandler(
            [](const std::string& tag, HttpRequest* request, HttpResponse* response) {
                // With no Instance the answer passes as good, the same true that NetworkHandler
                // gives for one it has nothing against.
                return !Instance || Instance->NetworkHandler(tag, request, response);
            });
    }
    Kovrel::SystemInfo();
    HearUncaughtFailures();
}

void GameManager::OnDestroyed() {
    ProfileDatabase::Default()->OutOfRoom.Remove({this, &GameManager::OnOutOfRoom});
    // Only a restart takes the services along. When the object is destroyed for another reason,
    // such as being a second one beside Instance, they stay for whoever still uses them.
    if (restarting_) ServiceManager::Clear();
    engine::Log::RemoveMainListener({this, &GameManager::HandleLog});
    engine::Log::RemoveThreadedListener({this, &GameManager::HandleLog});
}

// Takes errors and exceptions only. From another thread the texts are copied into the queued call,
// since the references may not outlast this one, and Instance is asked again when the call runs.
void GameManager::HandleLog(const std::string& condition, const std::string& stackTrace, LogType type) {
    if (type != LogType::Exception && type != LogType::Error) return;
    if (UIThreadDispatcher::IsMainThread()) return ReportLog(condition, stackTrace, type);
    UIThreadDispatcher::EnqueueOnMainThread([=] {
        if (Instance) Instance->ReportLog(condition, stackTrace, type);
    });
}

// Only once there are services: a failure while they are made must not ask for them again.
void GameManager::ReportLog(const std::string& condition, const std::string& stackTrace, LogType type) {
    // The flag stops a loop: an error that is logged while reporting comes back here through
    // HandleLog and would be reported again without end.
    if (reporting_ || !ServiceManager::Exists()) return;
    reporting_ = true;
    // The flag is reset by a plain assignment after this block, so the reset relies on Guarded to
    // hold a failure back.
    Guarded([&] {
        auto crashes = ServiceManager::Instance()->FirebaseCrashlyticsService;
        if (type == LogType::Exception) {
            crashes->LogException(Error(stackTrace.empty() ? condition : stackTrace));
        } else {
            crashes->Log(Format("{0}\n{1}", condition, stackTrace));
        }
    });
    reporting_ = false;
}

void GameManager::OnStart() {
    if (!AppMode::IsEditor) AndroidBridge::Current().RemoveCustomLoadingView();
    if (PerformanceOverlay) PerformanceOverlay->SetActive(DebugMode);
    if (DebugMode) GameScreens::Call(GameScreens::Get().OpenDebugPanel);
    if (Activiate) StartGame();
}

void GameManager::OnUpdate() {
    // Covers Activiate being switched on after OnStart. StartGame sets HasTriggeredStartGame
    // before anything else, which keeps later frames from starting the game again.
    if (!HasTriggeredStartGame && Activiate) StartGame();
    if (TimeManager::Instance) TimeString = TimeManager::Instance->TimeString;
}

void GameManager::StartGame() {
    HasTriggeredStartGame = true;
    // Callbacks that were handed to DelayFrame earlier have waited until now, because nothing
    // counts them down before this routine runs.
    skipFrameCorutine_ = StartRoutine(SkipFrames());
    engine::Log::Line("Start Game");
    GameScreens::Call(GameScreens::Get().OpenLoadingScreen);
}

void GameManager::DelayFrame(int frame, Action<> callBack) {
    // Counts passes of SkipFrames, not time. The entry is shared so that the copy of the list made
    // there counts down the same number.
    skipFrameAction_.push_back(std::make_shared<SkipFrameValues>(SkipFrameValues{frame, std::move(callBack)}));
}

Routine GameManager::SkipFrames() {
    while (true) {
        // Goes through a copy, because a callback may call DelayFrame and change the list. What it
        // adds is first counted in the next pass.
        for (auto& entry : std::vector(skipFrameAction_)) {
            // With frame 3 the passes leave 2, 1 and 0, and the callback runs in the third. Both 0
            // and 1 run in the first pass that sees them.
            if (--entry->frame >= 1) continue;
            CallLogged(entry->callBack);
            std::erase(skipFrameAction_, entry);
        }
        co_await NextFrame();
    }
}

void GameManager::Delay(float sec, Action<> callBack) {
    // Zero runs the callback before Delay returns, and its exceptions go to the caller. With a
    // wait they end in the log instead.
    if (sec == 0) return callBack();
    Sequence().AppendInterval(sec).AppendCallback([callBack] { CallLogged(callBack); });
}

void GameManager::AddOnGameTick(Action<> callBack) {
    // Needs a living TimeManager, unlike the removal below, which does nothing once it is gone.
    TimeManager::Instance->OnGameTimeTick.Add(std::move(callBack));
}
void GameManager::RemoveOnGameTick(Action<> callBack) {
    if (TimeManager::Instance) TimeManager::Instance->OnGameTimeTick.Remove(callBack);
}

void GameManager::AddOnAppcationPauseAction(const std::string& id, Action<> action) {
    // Has to be asked before Set, after which the id would be found in any case. One id holds one
    // action: the later one wins, with a warning.
    bool replaced = onPause_.Contains(id);
    onPause_.Set(id, std::move(action));
    if (replaced) engine::Log::Warning(Format("AddOnAppcationPauseAction replaced {0}", id));
}
void GameManager::AddOnAppcationReturnAction(const std::string& id, Action<> action) {
    bool replaced = onReturn_.Contains(id);
    onReturn_.Set(id, std::move(action));
    if (replaced) engine::Log::Warning(Format("AddOnAppcationReturnAction replaced {0}", id));
}
void GameManager::OnPause(bool paused) {
    Log(paused ? "True" : "False");
    auto actions = paused ? onPause_ : onReturn_;  // an action may add others
    // Guarded one by one, so that a failing action doesn't keep the others from hearing of the
    // pause or return.
    for (auto& [id, action] : actions) Guarded([&] { action(); });
}

// True means that the caller may use the response. Reports are queued for the main thread and work
// on copies of address, status and message, so they don't depend on the request still being there.
bool GameManager::NetworkHandler(const std::string& tag, HttpRequest* request, HttpResponse* response) {
    auto later = [](std::function<void()> report) { UIThreadDispatcher::EnqueueOnMainThread(std::move(report)); };
    if (!request || !response) {
        later([tag] { DebugError("NetworkHandler null response: " + tag); });
        return false;
    }
    std::string uri = request->Uri(), message = request->ErrorMessage();
    int status = response->StatusCode;
    auto event = [uri, status](const char* type) {
        return ValueMap{{"Uri", uri}, {"StatusCode", status}, {"Type", type}};
    };
    switch (request->State()) {
        case HttpState::Finished:
            // A request can finish and still have failed: 404 is reported and gives false. 200
            // gives true and takes the unstable network icon away; 304 gives true too but leaves
            // the icon as it is.
            if (status >= 400) {
                later([=] {
                    DebugError(Format("network error: {0}\n{1}", status, uri));
                    ServiceManager::Instance()->StatisticsService->LogEvent("networkFail",
                                                                            event("HTTPRequestStates.Finished"));
                });
                return false;
            }
            if (status >= 200 && status <= 299 && IsShowingUnstableNetworkIcon) HideUnstableNetworkIcon();
            return true;
        case HttpState::Error:
            later([=] {
                DebugError("network error: " + message);
                auto services = ServiceManager::Instance();
                // Sent directly, because DebugError stays silent unless DebugMode is on.
                services->FirebaseCrashlyticsService->Log(message);
                ValueMap parameters = event("HTTPRequestStates.Error");
                parameters.Set("Message", message);
                services->StatisticsService->LogEvent("networkFail", parameters);
            });
            return false;
        // Counts as failed but is not reported.
        case HttpState::Aborted:
            return false;
        case HttpState::ConnectionTimedOut:
            later([] { DebugError("network ConnectionTimedOut"); });
            return false;
        case HttpState::TimedOut:
            later([] { DebugError("network TimedOut"); });
            return false;
        default:
            return true;
    }
}

void GameManager::ShowUnstableNetworkIcon(Ref<BaseView> parent) {
    if (IsShowingUnstableNetworkIcon) return;
    // The flag is set by the callback handed to the opener, not here. The Ref covers the manager
    // being destroyed before that callback runs.
    GameScreens::Call(GameScreens::Get().OpenUnstableNetwork, parent, [self = Ref(this)] {
        if (self) self->IsShowingUnstableNetworkIcon = true;
    });
}
void GameManager::HideUnstableNetworkIcon() {
    GameScreens::Call(GameScreens::Get().CloseUnstableNetwork);
    IsShowingUnstableNetworkIcon = false;
}

void GameManager::Log(std::string_view text) {
    if (DebugMode) engine::Log::Line(text);
}
void GameManager::LogWarning(std::string_view text) {
    if (DebugMode) engine::Log::Warning(text);
}
void GameManager::LogError(std::string_view text) {
    // This goes through the engine's log, where HandleLog listens, so in DebugMode such a text can
    // also reach the crash reports.
    if (DebugMode) engine::Log::Error(text);
}
void GameManager::DebugError(std::string_view text) {
    if (Instance) Instance->LogError(text);
}

void GameManager::StartWatch() {
    // Starting again while it runs only warns; the measurement then begins anew from now.
    if (watchStart_) LogWarning("Stopwatch is already running");
    watchStart_ = std::chrono::steady_clock::now();
}
void GameManager::StopWatch(std::string_view tag) {
    if (!watchStart_) return;
    // The exchange empties the start time as it reads it, so a second StopWatch without a start
    // logs nothing. Milliseconds are cut off, not rounded: 1.9 ms is logged as 1.
    auto passed = std::chrono::steady_clock::now() - *std::exchange(watchStart_, std::nullopt);
    Log(Format("{0}: {1}", tag, std::chrono::duration_cast<std::chrono::milliseconds>(passed).count()));
}

std::string GameManager::BuildLabel() const {
    const ::BuildInfo& build = *BuildManager::Instance->BuildInfo;
    // One test location of the two is enough for the "d". With code ab, version 1.2, build 3,
    // bundle 45 and cheats on, the label is ab_1.2_3_dc_bc45; without test location and cheats it
    // is ab_1.2_3_r_bc45.
    bool test =
        ProjectPath::IsTestLocation(build.LoadLocation) || ProjectPath::IsTestLocation(build.ContestServerLocation);
    return Format("{0}_{1}_{2}_{3}{4}_bc{5}", build.AppCode, build.ApplicationVersion, build.BuildVersion,
                  test ? "d" : "r", CheatMode ? "c" : "", build.BundleVersionCode);
}

std::string GameManager::UDID() {
    // Built on the first call and kept in the member; later calls return the same text and leave
    // the settings alone.
    if (!udid_.empty()) return udid_;
    StoredSettings::Delete("UDID");
    std::string device = Device::UniqueIdentifier();
    DateTime now = DateTime::UtcNow();
    engine::Log::Warning("device: " + device);
    engine::Log::Warning("Now: " + now.ToText());
    udid_ = "QX_" + device + now.Format("yyyyMMddHHmmss");
    engine::Log::Warning("id: " + udid_);
    StoredSettings::SetText("UDID", udid_);
    return udid_;
}

LaterService<::UserDataService> GameManager::UserDataService() const {
    return ServiceManager::Instance()->UserDataService;
}
LaterService<::AppDataService> GameManager::AppDataService() const {
    return ServiceManager::Instance()->AppDataService;
}

// Asks first, then pays, and calls back last, so the callback finds the purchase already made. It
// gets whether the amount can be paid, also with `checkOnly`, where nothing is spent and no sound
// is played. The screen for too little currency depends on `canShowNotEnough` alone and so can
// open for a mere check.
void GameManager::SpendCurrency(CurrencyType type, int amount, std::function<void(bool)> callBack,
                                TransactionPlace transactionPlace, bool checkOnly, bool canShowNotEnough,
                                const std::string& meta) {
    auto services = ServiceManager::Instance();
    bool canPay = services->UserDataService->CanSpendCurrency(type, amount);
    if (canPay && !checkOnly) {
        bool earnsExperience = transactionPlace == TransactionPlace::ProductPreview ||
                               transactionPlace == TransactionPlace::ChallangeDressup;
        if (earnsExperience) services->LevelService->AddXP(type, amount);
        services->UserDataService->SpendCurrency(type, amount, transactionPlace, meta);
        if (type == CurrencyType::CURRENCY_COIN) SoundManager::Instance()->Play(SoundTag::BuyWithCash);
        if (type == CurrencyType::CURRENCY_GEM) SoundManager::Instance()->Play(SoundTag::BuyWithGem);
    }
    if (!canPay && canShowNotEnough) GameScreens::Call(GameScreens::Get().OpenNotEnoughCurrency, type, amount);
    if (callBack) callBack(canPay);
}

// Returns the running request, or null when the file on disk could be used or the path was
// refused. In those cases onCompleted or onFailed has already been called before this returns.
std::shared_ptr<HttpRequest> GameManager::SetLanguageDB(const LanguageInfo& languageInfo,
                                                        std::function<void(const DownloadState&)> downloadState,
                                                        std::function<void()> onCompleted,
                                                        std::function<void()> onFailed) {
    ForgetLanguageDB();
    if (!onFailed) onFailed = WhileAlive(this, [this] { ShowServerDown(); });
    std::string name =
        "appdb/" + DatabaseDownload::RequiredVersion() + "/" + languageInfo.Tag + "/" + ProjectPath::LANGUAGE_DB;
    auto place = Files::Below(ProjectPath::SAVE_PATH(), name);
    if (!place) return onFailed(), nullptr;
    // True only if the manager still lives and the file could be opened and put to use. The same
    // step serves a file found on disk and one just downloaded.
    auto use = [self = Ref(this), languageInfo, place, onCompleted] {
        if (!self || !Guarded([&] { self->SetupLanguageDB(languageInfo, *place); })) return false;
        if (onCompleted) onCompleted();
        return true;
    };
    if (Files::Exists(*place)) {
        if (use()) return nullptr;
        Files::Delete(*place);  // damaged: fetch it again
    }
    // Remembers the wish that this download belongs to. If languageWish_ has changed when the
    // answer comes, the answer is dropped without either callback, so a slow download can't
    // replace a newer choice.
    auto isWanted = [self = Ref(this), wish = languageWish_] { return self && self->languageWish_ == wish; };
    auto request = DatabaseDownload::Start(
        name,
        [downloadState](const DownloadState& state) {
            if (downloadState) downloadState(state);
        },
        [isWanted, use, onFailed](bool success) {
            // A download that succeeded but whose file can't be used counts as failed as well. The
            // order matters: `use` is not tried for an answer that is no longer wanted.
            if (isWanted() && !(success && use())) onFailed();
        });
    if (request) engine::Log::Line("qrv/aws download lang.db");
    return request;
}

// The file is opened first: a damaged one changes nothing. The choice may be lost on a full disk; the texts are here.
void GameManager::SetupLanguageDB(const LanguageInfo& languageInfo, const std::string& dbPath) {
    auto texts = std::make_shared<LocalizationService>(dbPath);
    auto services = ServiceManager::Instance();
    services->LocalizationService = texts;
    std::string key =
        services->FirebaseRemoteConfigService->GetMapperValueByTag(FirebaseRemoteConfigService::Tag::SELECTED_LANGUAGE);
    Guarded([&] { services->UserPreferenceService->StoreChange(key, languageInfo.Tag); });
}

void GameManager::ShowServerDown() {
    AskToStartOver(FirstWords("Server Down"), FirstWords("The game is under Maintenance.\n Please try again later."));
}
// A game that runs already goes on as it was.
void GameManager::AskToStartOver(const std::string& title, const std::string& text) {
    // One question at a time: further calls return until the player has answered, which clears the
    // flag in `again`.
    if (std::exchange(showingServerDown_, true)) return;
    auto again = WhileAlive(this, [this] {
        showingServerDown_ = false;
        if (IsShowingUnstableNetworkIcon) HideUnstableNetworkIcon();
        if (ServiceManager::Instance()->ContestService) return;  // the game has begun, and goes on
        // The loading screen is closed before it is opened again, so that loading begins from its
        // start.
        GameScreens::Call(GameScreens::Get().CloseLoadingScreen);
        GameScreens::Call(GameScreens::Get().OpenLoadingScreen);
    });
    // With a full phone the title and text given here are not shown; PhoneRoom tells its own
    // message and gets the same way to go on.
    if (PhoneRoom::IsFull()) return PhoneRoom::Tell(again);
    GameScreens::Call(GameScreens::Get().OpenPopup, title, text, GameScreens::Button{FirstWords("Okay"), again});
}
void GameManager::OnOutOfRoom() {
    // While the question above is open, a notice about storage doesn't put a second message over
    // it.
    if (!showingServerDown_) PhoneRoom::Tell();
}

// The old scene lives until the next frame and may ask its services until then: they go together.
void GameManager::Restart() {
    // Only the first call does anything. The flag then stays set, as OnDestroyed reads it to
    // decide whether the services go too.
    if (std::exchange(restarting_, true)) return;
    GameScreens& screens = GameScreens::Get();
    GameScreens::Call(screens.CloseScreens);
    GameScreens::Call(screens.ClearContestLists);
    GameScreens::Call(screens.LoadFirstScene);
}

void GameManager::OnQuit() {
    // Asking for the instance could make services anew just to close them, so quitting before
    // there are any ends here.
    if (!ServiceManager::Exists()) return;
    auto services = ServiceManager::Instance();
    auto close = [](const auto& service) {
        // Accepts a service that was never made, and a failure while closing one doesn't keep the
        // next from being closed.
        if (service) Guarded([&] { service->Close(); });
    };
    // Flushed before the closing starts, while the local stores are still open.
    services->FirebaseDatabaseService->Flush();
    close(services->UserPreferenceService);
    close(services->AppDataService);
    close(services->LocalizationService);
}
