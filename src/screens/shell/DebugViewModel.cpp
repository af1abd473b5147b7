/*
 * Feeds the developers' panel with buttons, log rows and statistics rows. OnViewShowing starts the
 * log listener, binds to the statistics service and adds the buttons; Close stops the listener.
 * Log messages can come from other threads and are passed to the main thread before they touch the
 * lists. Each new row goes into its list, the list is capped, and then property notifications tell
 * the view. Buttons carry their actions as functions, and switches also carry their state in the
 * label text.
 */
#include "screens/shell/DebugViewModel.h"

#include "character/CharacterManager.h"
#include "character/OrthographicCameraSetup.h"
#include "core/UIThreadDispatcher.h"
#include "core/UserPreferenceService.h"
#include "data/Level.h"
#include "data/Product.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/file/Json.h"
#include "engine/scene/Template.h"
#include "game/GameManager.h"
#include "screens/shell/DailyProducts.h"
#include "screens/shell/HUDView.h"
#include "screens/shell/TutorialPopupView.h"
#include "services/AdMobService.h"
#include "services/AppDataService.h"
#include "services/InBoxService.h"
#include "services/LevelService.h"
#include "services/MobileNotificationService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using Kovrel::Threading::UIThreadDispatcher;

// Channels run from 0 to 1; ColorRichText turns them into hex digits.
static const Color LogRed{1, 0, 0, 1}, LogYellow{1, 0.92f, 0.016f, 1};

void DebugViewModel::OnViewShowing() {
    BaseViewModel::OnViewShowing();
    Logs.clear();
    BindStats();
    TrackLog(true);
    AddPlayerButtons();
    AddGameButtons();
    AddSystemButtons();
    // Sent once after the three groups, so the view counts the buttons when they are all in.
    OnPropertyChanged(MEMBER(*this, DebugButtonInfoList));
}
void DebugViewModel::Close() {
    // The listener points at this object, so it has to be taken out before the object can go.
    TrackLog(false);
    BaseViewModel::Close();
}

// --- The buttons

void DebugViewModel::AddButton(std::string text, std::function<void(Button&)> action) {
    DebugButtonInfoList.push_back({std::move(text), std::move(action)});
}

// A button does not know its entry, so the entry is found by the text now on the label. The entry
// must change too, because the view fills its rows from the list. The label is set last, as its
// old text is the search key. Entries with equal texts would all change, so labels have to differ.
void DebugViewModel::Relabel(Button& button, const std::string& text) {
    auto* label = button.Owner().GetComponentInChildren<engine::Text>();
    for (auto& info : DebugButtonInfoList) {
        if (info.Text == label->GetText()) info.Text = text;
    }
    label->SetText(text);
}

// A switch: its state stands in the label.
void DebugViewModel::AddFlag(std::string label, std::function<bool()> get, std::function<void(bool)> set) {
    // Asks for the state anew on each call, so "Toggle Cheat: False" becomes "Toggle Cheat: True"
    // once set has run.
    auto text = [label, get] { return label + (get() ? "True" : "False"); };
    AddButton(text(), [this, get, set, text](Button& button) {
        set(!get());
        Relabel(button, text());
    });
}

void DebugViewModel::AddPlayerButtons() {
    AddButton("Show reward", [this](Button&) {
        // The draw comes before the read, so that the printed ids are those stored after it.
        UpdateNewTagsProducts(day);
        auto ids = ServiceManager::Instance()->UserPreferenceService->GetList<std::string>("DailyNew");
        Log::Line(Format("day: {0},count: {2}\n {1}", day, Join(ids, ","), int(ids.size())));
    });
    AddButton("remove Depth", [](Button&) { CharacterManager::Instance->OrthographicCameraSetup->Camera->depth -= 1; });
    AddButton("Add XP", [this](Button&) {
        ServiceManager::Instance()->LevelService->AddXP(100);
        // Minimize keeps its value; the notification alone makes the view slide out.
        OnPropertyChanged(MEMBER(*this, Minimize));
    });
    AddButton("Send Welcome Msg", [this](Button&) {
        auto msg = ServiceManager::Instance()->AppDataService->GetInboxMsg(InboxMsgTag::InboxMsgWelcome);
        // Without a stored welcome message nothing is sent.
        if (!msg) return;
        auto letter = ServiceManager::Instance()->InBoxService->CreateNewsletterObject(
            msg->Title(), msg->Text(), msg->HasImage ? msg->ImagePath() : "", msg->Text(), msg->ButtonText(), msg->Coin,
            msg->Gem, msg->Ticket);
        UserDataService()->UpdateInBoxObject(letter, true);
    });
}

void DebugViewModel::AddGameButtons() {
    // Capturing this reference binds the lambdas to the manager itself, not to a local, so they
    // may run after this method has returned.
    auto& game = *GameManager::Instance;
    AddFlag(
        "Show Debug UI: ", [this] { return ShowDebugUI; },
        [this, &game](bool on) {
            // Both copies must be set before the notification, because the view reads the view
            // model's flag as soon as it hears of the change.
            ShowDebugUI = game.ShowDebugUI = on;
            OnPropertyChanged(MEMBER(*this, ShowDebugUI));
            OnPropertyChanged(MEMBER(*this, Minimize));
        });
    AddButton("Log Exception", [](Button&) { throw std::runtime_error("Exception Test"); });
    AddFlag(
        "Play result animation everytime: ", [&game] { return game.PlayResultAnimationEveryTime; },
        [&game](bool on) {
            game.PlayResultAnimationEveryTime = on;
            // Raised on the game manager, not on this view model, because its followers listen
            // there.
            game.OnPropertyChanged(MEMBER(game, PlayResultAnimationEveryTime));
        });
    AddButton("Show owned product count",
              [this](Button&) { Log::Line(std::to_string(UserDataService()->UserData->OwenedProducts.size())); });
    AddButton("Show video", [this](Button&) {
        OnPropertyChanged(MEMBER(*this, Minimize));
        Open<TutorialPopupView>();
    });
    // Only starts the routine; the unlocking itself goes on over several frames.
    AddButton("Unlock all products", [](Button&) { UIThreadDispatcher::EnqueueOnMainThread(UnlockAllProducts()); });
    AddFlag(
        "Unlock all careers: ", [&game] { return game.UnlockAllCareer; },
        [&game](bool on) {
            game.UnlockAllCareer = on;
            game.OnPropertyChanged(MEMBER(game, UnlockAllCareer));
        });
    // A plain button instead of a flag: the tap restarts the game, so its label is worked out once
    // and never changed in place.
    AddButton(std::string("Toggle All feature Lock: ") + (GetCanFeatureLock() ? "True" : "False"), [&game](Button&) {
        ServiceManager::Instance()->UserPreferenceService->SetBool(UserPreferenceTag::CanFeatureLock,
                                                                   !GetCanFeatureLock());
        game.Restart();
    });
    AddFlag(
        "Toggle Cheat: ", [&game] { return game.CheatMode; }, [&game](bool on) { game.CheatMode = on; });
}

void DebugViewModel::AddSystemButtons() {
    AddButton("Clear Log", [this](Button&) { Logs.clear(); });
    AddButton("Stop Log", [this](Button& button) {
        // The switch comes first, since the new label is chosen from the flag that TrackLog sets.
        TrackLog(!isTrackingLog_);
        Relabel(button, isTrackingLog_ ? "Stop Log" : "Start Log");
    });
    AddButton("System Language", [](Button&) { Log::Line(EnumText(Device::Language())); });
    AddButton("Play InterstitialAd", [](Button&) { ServiceManager::Instance()->AdMobService->ShowInterstitialAd(); });
    AddButton("Play ReawrdAd",
              [](Button&) { ServiceManager::Instance()->AdMobService->ShowRewardAd(nullptr, nullptr, nullptr); });
    AddButton("Send msg", [](Button&) {});
    // Makes the tap action for a test letter. Type and data are captured by value because the
    // action outlives this call.
    auto fakeLetter = [this](InBoxObjectType type, InBoxService::Data data) {
        return [this, type, data](Button&) {
            UserDataService()->UpdateInBoxObject(
                ServiceManager::Instance()->InBoxService->CreateInBoxObject(type, data), true);
        };
    };
    AddButton("Fake newsletter", fakeLetter(InBoxObjectType::NEWSLETTER, {{"TITLE", "Newsletter!"},
                                                                          {"SHORT_DESCRIPTION", "Fashion Velmora!"},
                                                                          {"FULLDESCRIPTION", "Fashion Velmora!"}}));
    AddButton("Fake give away", fakeLetter(InBoxObjectType::GIVE_AWAY, {{"TITLE", "Welcome to Velmora!"},
                                                                        {"SHORT_DESCRIPTION", "Fashion Velmora!"},
                                                                        {"COIN", "90000"},
                                                                        {"GEM", "90000"},
                                                                        {"TICKET", "30"}}));
    AddButton("Print bind", [](Button&) {
        // The HUD may not be loaded, in which case the tap does nothing.
        if (auto hud = UIViewController::Instance()->GetView<HUDView>()) hud->PrintBind();
    });
    AddButton("print current view", [](Button&) {
        std::vector<std::string> names;
        for (auto& view : UIViewController::Instance()->GetViewList<BaseView>()) {
            names.push_back(Format("{0} ({1})", view->Owner().name, view->TypeName()));
        }
        Log::Line(Join(names, ", "));
    });
    // Everything else goes by itself when nobody holds it any more.
    AddButton("Unload", [](Button&) { Template::ForgetAll(); });
    AddButton("ScheduleNotification", [](Button&) {
        ServiceManager::Instance()->MobileNotificationService->ScheduleNotification("Test", "This is a test",
                                                                                    DateTime::Now().AddSeconds(10));
    });
}

void DebugViewModel::UpdateNewTagsProducts(int day) {
    DrawDailyProducts(day);
}
// A missing key counts as true. On a profile without the key the first toggle therefore stores
// false, and the next one true.
bool DebugViewModel::GetCanFeatureLock() {
    auto preferences = ServiceManager::Instance()->UserPreferenceService;
    return !preferences->HasKey(UserPreferenceTag::CanFeatureLock) ||
           preferences->GetBool(UserPreferenceTag::CanFeatureLock);
}

// In batches, so that the game goes on meanwhile. The profile belongs to the main thread.
Routine DebugViewModel::UnlockAllProducts() {
    std::vector<int> ids;
    // The ids are copied before the first wait, so the routine does not hold on to product objects
    // between frames.
    for (auto& product : ServiceManager::Instance()->AppDataService->GetProductsE().ToList())
        ids.push_back(product->ProductId);
    for (size_t i = 0; i < ids.size(); i += 100) {
        auto first = ids.begin() + std::ptrdiff_t(i);
        // The last batch may be short, and the minimum keeps it inside the vector: 250 ids give
        // batches of 100, 100 and 50.
        std::vector<int> batch(first, first + std::ptrdiff_t(std::min<size_t>(100, ids.size() - i)));
        ServiceManager::Instance()->UserDataService->AddToOwnedItem(batch);
        co_await NextFrame();
    }
}

// --- The lists

std::string DebugViewModel::ColorRichText(const Color& color, std::string_view text) {
    // Clamps first, then adds a half to round instead of cutting off. A channel of 0.92 gives 235,
    // so LogYellow becomes FFEB04FF.
    auto byte = [](float channel) { return int(std::clamp(channel, 0.f, 1.f) * 255 + 0.5f); };
    // Eight hex digits and the closing zero. The clamp above keeps each channel to two digits.
    char code[9];
    snprintf(code, sizeof code, "%02X%02X%02X%02X", byte(color.r), byte(color.g), byte(color.b), byte(color.a));
    return Format("<color=#{0}>{1}</color>", std::string(code), std::string(text));
}

void DebugViewModel::TrackLog(bool on) {
    // Asking for the present state does nothing, so the listener is not added twice.
    if (on == isTrackingLog_) return;
    isTrackingLog_ = on;
    // Adding and removing build the listener in the same way, so that the removal can find the one
    // added earlier.
    Log::Listener listener{this, &DebugViewModel::HandleLog};
    on ? Log::AddThreadedListener(listener) : Log::RemoveThreadedListener(listener);
}

// Rows and notifications belong to the main thread, so a message from another thread is copied and
// queued. The view model must be owned by a shared pointer, or shared_from_this throws.
void DebugViewModel::HandleLog(const std::string& condition, const std::string& stackTrace, LogType type) {
    if (UIThreadDispatcher::IsMainThread()) return AddLog(condition, stackTrace, type);
    UIThreadDispatcher::EnqueueOnMainThread(
        [self = std::weak_ptr(shared_from_this()), this, condition, stackTrace, type] {
            // The view model may be gone by now; the lock also keeps it alive while the row is
            // added.
            if (auto alive = self.lock()) AddLog(condition, stackTrace, type);
        });
}

// Takes away one row at most, which is enough because callers add one row at a time: 1001 rows
// become 1000. The flag tells at which end the oldest row stands.
static void Cap(DebugViewModel::Rows& rows, bool oldestFirst) {
    if (rows.size() > DebugViewModel::MostRows) oldestFirst ? void(rows.erase(rows.begin())) : rows.pop_back();
}

// Main thread only. Nothing in here should write to the log, as that would come back through
// HandleLog while tracking is on.
void DebugViewModel::AddLog(const std::string& condition, const std::string& stackTrace, LogType type) {
    Color color = type == LogType::Error || type == LogType::Exception ? LogRed
                  : type == LogType::Warning                           ? LogYellow
                                                                       : Color::White;
    // A fresh object each time, because earlier rows stay in the lists by pointer.
    LatestLog = std::make_shared<LogElementViewModel>();
    LatestLog->SetText(ColorRichText(color, condition));
    LatestLog->SetDetail(ColorRichText(color, stackTrace));
    Logs.push_back(LatestLog);
    Cap(Logs, true);
    OnPropertyChanged(MEMBER(*this, LatestLog));
    // The view follows Logs but appends LatestLog, so both must be up to date before this.
    OnPropertyChanged(MEMBER(*this, Logs));
}

void DebugViewModel::BindStats() {
    StatsLogs.clear();
    auto statistics = ServiceManager::Instance()->StatisticsService;
    // The binding waits until the service is ready, and WhileAlive ties the callback to this
    // object, which may close before that.
    statistics->OnServiceReady(WhileAlive(this, [this, statistics] {
        RegisterBind(statistics->Bind(this, MEMBER(*statistics, EventName), &DebugViewModel::AddStat), true);
    }));
}

// Runs on a change of EventName and reads EventParameter at that moment, so the parameters have to
// be in place before the name is announced.
void DebugViewModel::AddStat() {
    auto statistics = ServiceManager::Instance()->StatisticsService;
    LatestStatLog = std::make_shared<LogElementViewModel>();
    LatestStatLog->SetText(ColorRichText(Color::White, statistics->EventName));
    LatestStatLog->SetDetail(ToJson(statistics->EventParameter, JsonStyle::Indented));
    StatsLogs.insert(StatsLogs.begin(), LatestStatLog);
    // The newest row is in front here, so the surplus one is taken from the back.
    Cap(StatsLogs, false);
    OnPropertyChanged(MEMBER(*this, LatestStatLog));
    OnPropertyChanged(MEMBER(*this, StatsLogs));
}
