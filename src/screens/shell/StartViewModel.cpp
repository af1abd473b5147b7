/*
 * Brings the player from the loading page into the game through named tasks that depend on one
 * another. OnViewShowing registers them with AddTask, and the loader that runs a task is kept so
 * that Finish can report to it. A task waiting for an outside answer has an entry in waiting_: Try
 * makes it, News renews its clock, Fail plans another attempt or ends in ShowServerDown, and
 * Finish erases it. Answers come back through weak pointers, since the page may have closed
 * meanwhile. Once gaveUp_ is set, Finish no longer reports to the loader and a popup has the last
 * word.
 */
#include "screens/shell/StartViewModel.h"

#include "character/AssetEfaManager.h"
#include "character/CharacterManager.h"
#include "character/import/EfaLoader.h"
#include "core/AndroidBridge.h"
#include "core/AppMode.h"
#include "core/BuildInfo.h"
#include "core/ProjectPath.h"
#include "core/UIThreadDispatcher.h"
#include "core/UserPreferenceService.h"
#include "core/util/ScalarExtensions.h"
#include "data/FirstWords.h"
#include "data/GeneralConfig.h"
#include "data/LocalizationService.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/file/Files.h"
#include "engine/run/Loop.h"
#include "game/GameManager.h"
#include "io/FileCopyJob.h"
#include "io/ResourcesManager.h"
#include "platform/AppEvents.h"
#include "platform/StreamingAssets.h"
#include "screens/shell/GameEntrance.h"
#include "services/AppDataService.h"
#include "services/CareerService.h"
#include "services/ContestService.h"
#include "services/DatabaseDownload.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/NetworkManager.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "ui/FontManager.h"
#include "ui/view/PopupView.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using Kovrel::KVS::Localization::LocalizationService;
using Tag = FirebaseRemoteConfigService::Tag;
using FetchStatus = FirebaseRemoteConfigService::FetchStatus;

// Fail adds this pause to lastNews too, so the wait for an answer is counted from the new attempt.
// With AnswerWithin at 12, a silent second attempt fails a little more than 14 seconds after the
// first failure.
static constexpr double AskAgainAfter = 2;  // seconds

void StartViewModel::OnViewShowing() {
    BaseViewModel::OnViewShowing();
    ServiceManager::Instance();  // which language was chosen is among what they remember
    FontManager::SetLanguage(LocalizationService::SelectedLanguage().SystemLanguage);
    LoadingImagePath = "Images/2x/Others/LoadingScreenImage.etc2.pvr";
    if (!ResourcesManager::Instance->Exists(LoadingImagePath)) CopyPicture();
    ReadAhead();
    NetworkManager::Instance->OnAnswerDropped.Add({this, &StartViewModel::OnAnswerDropped});
    // The names in braces must match the ids of other tasks. This one reads needDownloadAppDB_,
    // which GetConfigFile sets, and so has to come after it. The values of the nine tasks add up
    // to 0.5, the first half of the bar.
    AddTask("CopyInitialBundle", 0.1f, {"GetConfigFile"}, &StartViewModel::CopyInitialBundle);
    AddTask("GetTime", 0.05f, {}, &StartViewModel::GetTimeAction);
    AddTask("GetConfigFile", 0.05f, {}, &StartViewModel::GetConfigFile);
    AddTask("DownloadAppDB", 0.1f, {"GetConfigFile"}, &StartViewModel::DownloadAppDB);
    AddTask("DownloadLanguageDB", 0.05f, {"GetConfigFile"}, &StartViewModel::DownloadLanguageDB);
    AddTask("PreLoadEfa", 0.05f, {"DownloadAppDB"}, &StartViewModel::PreLoadEfa);
    AddTask("UserLogIn", 0.05f, {"GetToken", "GetTime", "DownloadAppDB"}, &StartViewModel::UserLogIn);
    AddTask("GetToken", 0.05f, {}, &StartViewModel::GetToken);
    // It needs the player's equipped products, and the catalogue too, which is there because
    // UserLogIn itself depends on DownloadAppDB. Its value is 0, so it holds up the start without
    // moving the bar.
    AddTask("PreLoadOutfit", 0, {"UserLogIn", "CopyInitialBundle"}, &StartViewModel::PreLoadOutfit);
    AppEvents::Init();
    static const std::string Storage = "android.permission.WRITE_EXTERNAL_STORAGE";
    auto& android = AndroidBridge::Current();
    if (!AppMode::IsEditor && !android.HasPermission(Storage)) android.AskForPermission(Storage);
}

// The stored task holds the model weakly: LoadTaskDic belongs to the model, and a strong pointer
// in it would keep the model alive for good.
void StartViewModel::AddTask(const std::string& id, float value, std::vector<std::string> dependOnKey,
                             void (StartViewModel::*work)()) {
    auto run = [weak = std::weak_ptr(Shared()), work](StartLoader& loader) {
        auto self = weak.lock();
        if (!self) return;
        // Kept for later, because Finish often runs in a callback, long after this function has
        // returned.
        self->loader_ = loader.shared_from_this();
        // An exception from the task's own code is not tried again. It ends the start at once,
        // whatever number of tries the task had asked for.
        if (!Guarded([&] { (*self.*work)(); })) self->ShowServerDown();
    };
    LoadTaskDic.Set(id, std::make_shared<LoadObject>(run, value, std::move(dependOnKey)));
}

// An answer to an earlier try counts as well, but only the first one.
std::shared_ptr<StartViewModel> StartViewModel::WhileWaiting(const std::weak_ptr<StartViewModel>& model,
                                                             const std::string& id) {
    // Gives null when the model is gone, when the task has no entry because Finish or Close
    // removed it, or when the start was given up. Callers can then drop the answer without further
    // checks.
    auto self = model.lock();
    return self && self->waiting_.contains(id) && !self->gaveUp_ ? self : nullptr;
}

// The failed mark stays on an entry while it is tried again and goes when the entry is erased, so
// this is true from a task's first failure until its success.
bool StartViewModel::HasTrouble() const {
    return std::any_of(waiting_.begin(), waiting_.end(), [](auto& waiting) { return waiting.second.failed; });
}

void StartViewModel::Finish(const std::string& id, const char* event) {
    // Taken before the entry is erased, so that the icon goes with the last troubled task. If
    // GetTime and GetToken have both failed, the first to succeed leaves the icon up and the
    // second hides it.
    bool trouble = HasTrouble();
    waiting_.erase(id);
    // The entry is gone by now, but the loader isn't told: the game must not open behind the popup
    // that asks for a new start.
    if (gaveUp_) return;
    if (trouble && !HasTrouble()) GameManager::Instance->HideUnstableNetworkIcon();
    loader_->FinishTask(id);
    if (event) ServiceManager::Instance()->StatisticsService->LogEvent(event, {});
}

void StartViewModel::Try(const std::string& id, int tries, std::function<void()> attempt) {
    // The first attempt is counted here: tries of 3 leaves triesLeft at 2. The entry has to exist
    // before the attempt runs, since the attempt stores its request there and the answer is
    // dropped without an entry.
    waiting_[id] = {attempt, tries - 1, Time::RealtimeSinceStartup()};
    attempt();
}

// Plans the next attempt or gives up. With three tries, the first failure lowers triesLeft from 2
// to 1, the second from 1 to 0, and the third finds 0 and shows that the server is down. A task
// with one try gets there on its first failure.
void StartViewModel::Fail(const std::string& id) {
    auto waiting = waiting_.find(id);
    if (waiting == waiting_.end() || gaveUp_) return;
    if (UIViewController::Instance()->GetView<PopupView>()) return;  // one asks the player to start over already
    if (waiting->second.triesLeft == 0) return ShowServerDown();
    if (GameManager::Instance) GameManager::Instance->ShowUnstableNetworkIcon();
    auto attempt = waiting->second.attempt;
    waiting->second.failed = true;
    --waiting->second.triesLeft;
    // This lies in the future until the pause is over, so CheckWaiting sees a negative silence and
    // doesn't fail the task again before it has asked.
    waiting->second.lastNews = Time::RealtimeSinceStartup() + AskAgainAfter;
    GameManager::Instance->Delay(AskAgainAfter, [weak = std::weak_ptr(Shared()), id, attempt] {
        // Looked up again after the pause, because a late answer to the earlier attempt may have
        // finished the task, or the page may have closed.
        if (WhileWaiting(weak, id)) attempt();
    });
}

void StartViewModel::CheckWaiting() {
    double now = Time::RealtimeSinceStartup();
    // Goes through a copy, because Fail can lead to a popup and to changes in waiting_ while the
    // loop runs. Fail looks the id up in the real map, so an entry that has gone since is passed
    // over.
    for (auto& [id, waiting] : std::map(waiting_)) {
        if (now - waiting.lastNews > AnswerWithin) Fail(id);
    }
}

// The pointer is compared and not followed. GetConfigFile stores no request, so a dropped answer
// can't be matched to it, and its silence is noticed by CheckWaiting instead.
void StartViewModel::OnAnswerDropped(const HttpRequest* request) {
    for (auto& [id, waiting] : std::map(waiting_)) {
        if (waiting.request.get() == request) Fail(id);
    }
}

void StartViewModel::Close() {
    // The map is emptied before the first Abort. If aborting calls an answer back, WhileWaiting
    // finds no entry, and nothing is finished or tried again on a closing page.
    for (auto& [id, waiting] : std::exchange(waiting_, {})) {
        if (waiting.request) waiting.request->Abort();
    }
    BaseViewModel::Close();
}

void StartViewModel::OnViewUpdate() {
    BaseViewModel::OnViewUpdate();
    CheckWaiting();
}

void StartViewModel::GetTimeAction() {
    Try("GetTime", 3, [this, weak = std::weak_ptr(Shared())] {
        waiting_["GetTime"].request = TimeManager::Instance->Init([weak](TimeProvider provider, const DateTime&) {
            auto self = WhileWaiting(weak, "GetTime");
            if (!self) return;
            // Time from another provider than the network counts as a failure and is asked for
            // again, up to three attempts in all.
            provider == TimeProvider::NETWORK ? self->Finish("GetTime", "GET_TIME") : self->Fail("GetTime");
        });
    });
}

void StartViewModel::GetToken() {
    Try("GetToken", 3, [this, weak = std::weak_ptr(Shared())] {
        // The request is kept so that OnAnswerDropped can recognise it and Close can abort it. A
        // further attempt puts its own request in its place.
        waiting_["GetToken"].request = NetworkManager::Instance->GetToken([weak](NetworkStatus status, auto&) {
            auto self = WhileWaiting(weak, "GetToken");
            if (!self) return;
            status == NetworkStatus::SUCCESS ? self->Finish("GetToken", "GET_TOKEN") : self->Fail("GetToken");
        });
    });
}

// The catalogue's version is part of a path, and comes from outside.
static bool IsPathSegment(const std::string& version) {
    // Lets through letters, digits, dots, hyphens and underscores, so "1.4.2" passes while "a/b"
    // and an empty text don't. A name of nothing but dots, such as "..", is refused because it
    // would lead to another folder. The characters are taken as unsigned because isalnum must not
    // get a negative value.
    return !version.empty() && version.find_first_not_of('.') != std::string::npos &&
           std::all_of(version.begin(), version.end(),
                       [](unsigned char c) { return std::isalnum(c) || c == '.' || c == '-' || c == '_'; });
}

// Each version has a folder of its own, so a new catalogue can arrive while the old one stays
// usable. DropOldAppDBs relies on the version being the first folder below "appdb".
static std::string AppDBName(const std::string& version) {
    return "appdb/" + version + "/" + ProjectPath::APP_DB;
}

// Asks for the settings, then refreshes what is known of the required catalogue, all under one
// entry. The clock isn't renewed between the two steps, so they share the same time limit. A
// failed fetch is tried again, but maintenance, an outdated app and an unusable version end the
// start at once, as asking again wouldn't help.
void StartViewModel::GetConfigFile() {
    Try("GetConfigFile", 3, [weak = std::weak_ptr(Shared())] {
        auto services = ServiceManager::Instance();
        services->FirebaseRemoteConfigService->Init([weak, services](FetchStatus status) {
            auto self = WhileWaiting(weak, "GetConfigFile");
            if (!self) return;
            auto& config = *services->FirebaseRemoteConfigService;
            if (status != FetchStatus::Success) {
                Log::Error("fail get config: " + EnumText(status));
                return self->Fail("GetConfigFile");
            }
            if (config.GetConfigValueByTag(Tag::IS_MAINTENANCE) == "1") return self->ShowServerDown();
            int oldest = CoreExtensions::StringExtensions::IntParseFast(
                config.GetConfigValueByTag(Tag::MINIMUM_APP_VERSION_CODE));
            // The minimum itself is still accepted: with a minimum of 120, an app with code 120
            // goes on and one with 119 is asked to update.
            if (BuildManager::Instance->BuildInfo->BundleVersionCode < oldest) return self->ShowUpdate();
            std::string version = DatabaseDownload::RequiredVersion();
            if (!IsPathSegment(version)) {
                Log::Error("The catalogue's version can't be used: " + version);
                return self->ShowServerDown();
            }
            DatabaseDownload::Refresh(version, [weak, services, version] {
                auto self = WhileWaiting(weak, "GetConfigFile");
                if (!self) return;
                std::string key =
                    services->FirebaseRemoteConfigService->GetMapperValueByTag(Tag::REQUIRED_APP_DB_VERSION);
                // Both checks are needed. A remembered version doesn't prove that its file is
                // still there, and a file may be there without being remembered, for instance
                // after a full disk.
                self->needDownloadAppDB_ = version != services->UserPreferenceService->GetString(key) ||
                                           !ResourcesManager::Instance->Exists(AppDBName(version));
                self->Finish("GetConfigFile", "GET_CONFIG_FILE");
            });
        });
    });
    GameManager::Instance->LogError("Start GetConfig");
}

void StartViewModel::SetupDB(const std::string& dbPath) {
    // Built before it replaces the service, so a catalogue that can't be opened throws here and
    // leaves the former one in place. UseAppDB catches that.
    auto catalogue = std::make_shared<AppDataService>(dbPath);
    ServiceManager::Instance()->AppDataService = catalogue;
    if (GameManager::Instance)
        GameManager::Instance->Log("Products: " + NumberText(int64_t(catalogue->GetProductCount())));
}

// The one before it stays as well, for whoever is sent back to it.
static void DropOldAppDBs(const std::string& version, const std::string& before) {
    const std::string all = Files::Join(ProjectPath::SAVE_PATH(), "appdb");
    for (const std::string& file : Files::List(all)) {
        // The listed paths begin with the version: "1.4.0/some.file" gives "1.4.0". A folder with
        // several files comes up several times, so it may already be gone when it is deleted
        // again.
        const std::string old = file.substr(0, file.find('/'));
        if (old != version && old != before) Files::DeleteFolder(Files::Join(all, old));
    }
}

// Remembered only once it opens: what can't be read is fetched again. On a full disk it isn't remembered, but used.
bool StartViewModel::UseAppDB(const std::string& version) {
    std::string name = AppDBName(version);
    if (!Guarded([&] { SetupDB(ProjectPath::PathCombine(ProjectPath::SAVE_PATH(), name)); })) {
        // With the broken file gone, the next start finds it missing in GetConfigFile and
        // downloads it, even if its version is the remembered one.
        ResourcesManager::Instance->Delete(name);
        return false;
    }
    auto services = ServiceManager::Instance();
    std::string key = services->FirebaseRemoteConfigService->GetMapperValueByTag(Tag::REQUIRED_APP_DB_VERSION);
    // Has to be read before StoreChange overwrites it, as it names the folder that is kept beside
    // the new one.
    const std::string before = services->UserPreferenceService->GetString(key);
    // Going from "1.4.1" to "1.4.2" keeps those two and drops "1.4.0". When the version is
    // unchanged nothing is dropped, because both names would then be the same and the older folder
    // would be lost.
    if (before != version) Guarded([&] { DropOldAppDBs(version, before); });
    Guarded([&] { services->UserPreferenceService->StoreChange(key, version); });
    Finish("DownloadAppDB", "DOWNLOAD_APP_DB");
    return true;
}

// A slow line is fine as long as something comes. From any thread.
std::function<void()> StartViewModel::News(const std::string& id) {
    return [weak = std::weak_ptr(Shared()), id] {
        // waiting_ has no lock, so the clock is set on the main thread. The check there also keeps
        // waiting_[id] from creating a new entry for a task that has already finished.
        UIThreadDispatcher::EnqueueOnMainThread([weak, id] {
            if (auto self = WhileWaiting(weak, id)) self->waiting_[id].lastNews = Time::RealtimeSinceStartup();
        });
    };
}

void StartViewModel::DownloadAppDB() {
    std::string version = DatabaseDownload::RequiredVersion(), name = AppDBName(version);
    // A catalogue on the phone that turns out not to open falls through to the download. When it
    // does open, UseAppDB has already finished the task, and no entry in waiting_ was needed.
    if (!needDownloadAppDB_ && UseAppDB(version)) return;
    Log::Line("Update appdb to: " + version);
    auto arrived = [weak = std::weak_ptr(Shared()), version](bool success) {
        auto self = weak.lock();
        // A download that failed and one that arrived but can't be opened end the same way, with
        // no second try.
        if (self && !(success && self->UseAppDB(version))) self->ShowServerDown();
    };
    // The empty attempt is never run, since one try leaves none to repeat. The entry is there for
    // its clock: a download may take minutes if news keeps coming within AnswerWithin, but a
    // longer silence ends the start.
    Try("DownloadAppDB", 1, [] {});
    waiting_["DownloadAppDB"].request = DatabaseDownload::Start(
        name, [news = News("DownloadAppDB")](auto&&...) { news(); }, arrived);
}

void StartViewModel::DownloadLanguageDB() {
    auto& language = LocalizationService::SelectedLanguage();
    auto news = News("DownloadLanguageDB");
    Try("DownloadLanguageDB", 1, [] {});
    auto request = GameManager::Instance->SetLanguageDB(
        language, [news](auto&&...) { news(); },
        WhileAlive(this, [this] { Finish("DownloadLanguageDB", "DOWNLOAD_LANGUAGE_DB"); }),
        WhileAlive(this, [this] { ShowServerDown(); }));
    // Without a request the entry is left alone. Writing through waiting_ would bring it back if
    // the task had finished already, and its zero clock would soon count as a failure.
    if (request) waiting_["DownloadLanguageDB"].request = request;
}

bool StartViewModel::IsNewUser() const {
    // The flag keeps the answer true for the rest of a first start, even once a user id has been
    // stored.
    return newUserFlow_ ||
           ServiceManager::Instance()->UserPreferenceService->GetString(UserPreferenceTag::UserId).empty();
}

static const std::string Bundle = "InitialBundle", Picture = "LoadingScreenImage";

static std::string SaveFolder() {
    std::string save = ProjectPath::SAVE_PATH();
    // Takes off the closing slash, which SAVE_PATH has because other code appends file names
    // directly to it. The path must not be empty here.
    save.pop_back();
    return save;
}

// The package holds the picture, so nobody looks at an empty page while it is downloaded.
void StartViewModel::CopyPicture() {
    GameManager::Instance->Log("Copy " + Picture);
    // A picture that can't be copied is no reason to stop: the tasks go on without it.
    // LoadingImagePath has to be set before this is called.
    Guarded([&] {
        FileCopyJob::Instance().CopyFile(Bundle + "/" + LoadingImagePath, ProjectPath::InitialBundlePath(),
                                         SaveFolder(), true);
    });
}

// The folder of the avatar's files in the package: "wardrobe/2718281/".
static std::string PackedWardrobe() {
    const auto files = StreamingAssets::GetFiles(Bundle + "/wardrobe");
    if (files.empty()) return "";
    // From "InitialBundle/wardrobe/2718281/body.efa" the first 14 characters go. The slashes are
    // then at 8 and 16, so the first 17 characters are kept. A file lying directly in "wardrobe"
    // has no second slash, and the result is empty.
    const std::string file = files[0].substr(Bundle.size() + 1);
    return file.substr(0, file.find('/', file.find('/') + 1) + 1);
}

// A new phone begins with that of the package. One that has played before there were such folders has a body without.
static std::string KeptWardrobe() {
    auto& preferences = *ServiceManager::Instance()->UserPreferenceService;
    const std::string body = AssetEfaManager::Folders.AvatarPath + AssetEfaManager::BodyEfaFileNameFormat;
    // Asks whether the key exists, not whether it has a value: an empty folder is a valid choice,
    // that of a body outside "wardrobe/".
    const bool known = preferences.HasKey(GeneralConfigTag::Wardrobe) || Files::Exists(ProjectPath::SAVE_PATH() + body);
    return known ? preferences.GetString(GeneralConfigTag::Wardrobe) : PackedWardrobe();
}

// The avatar and her first clothes come with the package and take a while to read. Until the bar's first half is full,
// nobody else needs the threads.
void StartViewModel::ReadAhead() {
    // Comes first, because the loop below compares the current wardrobe with that of the package.
    AssetEfaManager::Instance->ChangeWardrobe(KeptWardrobe());
    auto& resources = *ResourcesManager::Instance;
    const std::string wardrobe = PackedWardrobe(), folder = Bundle + "/" + wardrobe;
    for (const std::string& packed : StreamingAssets::GetFiles(folder)) {
        if (!packed.ends_with(".efa")) continue;
        const std::string file = packed.substr(folder.size());
        auto read = [file] {
            if (AssetEfaManager::Instance) AssetEfaManager::Instance->ReadAhead(file);
        };
        // What is already in the save folder is read at once, and what is missing is copied first.
        // If the player's body is from another wardrobe, missing pieces are left out, as those in
        // the package were made for a different body.
        if (resources.Exists(file)) {
            read();
        } else if (resources.Wardrobe() == wardrobe) {
            FileCopyJob::Instance().CopyFileAsync(packed, ProjectPath::InitialBundlePath(), SaveFolder(), read, true);
        }
    }
}

void StartViewModel::CopyInitialBundle() {
    auto& copy = FileCopyJob::Instance();
    bool copies = (needDownloadAppDB_ || IsNewUser()) && copy.DirectoryExists(Bundle);
    if (copies) CopyPicture();
    // Raised even when nothing was copied, so that the page looks for the picture again.
    OnPropertyChanged(MEMBER(*this, LoadingImagePath));
    if (!copies || StreamingAssets::GetFiles(Bundle).empty()) return Finish("CopyInitialBundle");
    // The picture is left out because CopyPicture has just brought it. The task has no entry in
    // waiting_, so a long copy isn't taken for silence.
    copy.CopyDirectory(ProjectPath::InitialBundlePath(), SaveFolder(), Bundle, {Picture}, nullptr,
                       WhileAlive(this, [this] { Finish("CopyInitialBundle"); }));
    GameManager::Instance->LogError("Start CopyDirectory");
}

// Whoever she is, this is what she needs first.
static std::vector<std::string> FirstFiles() {
    auto& characters = *CharacterManager::Instance;
    auto& efas = *AssetEfaManager::Instance;
    std::vector<std::string> files;
    auto add = [&](const std::shared_ptr<DB::Product>& product) {
        // Products that are missing or have no file are skipped, so the list holds no empty names.
        // It may hold the same file twice.
        const std::string file = product ? CharacterManager::FileOf(product) : "";
        if (!file.empty()) files.push_back(file);
    };
    add(characters.DefaultExpression());
    add(characters.DefaultPose());
    for (auto* items : {&characters.DefaultItems(), &characters.PresetItems()}) {
        for (auto& product : *items) {
            if (product->ProductType() == DB::ProductType::Efa) add(product);
        }
    }
    files.push_back(efas.BodyEfa()->FilePath);
    files.push_back(efas.HeadEfa()->FilePath);
    return files;
}

// A file that can't be had doesn't keep the player out.
void StartViewModel::PreLoadEfa() {
    // Must come before FirstFiles, which reads the paths of the body and the head from this
    // manager.
    AssetEfaManager::Instance->Init(AssetEfaManager::Folders);
    Kovrel::Efa::EfaLoader::PrewarmShaders();
    const auto files = FirstFiles();
    Log::Line("total download defaults: " + std::to_string(files.size()));
    CharacterManager::Instance->FetchAll(files, WhileAlive(this, [=, this] {
                                             // The task ends as soon as the fetching is over.
                                             // Reading the files into memory goes on afterwards,
                                             // and a failure there is logged without stopping the
                                             // start.
                                             Finish("PreLoadEfa", "PRELOAD_EFA");
                                             if (!AssetEfaManager::Instance) return;
                                             AssetEfaManager::Instance->PreloadEfa(
                                                 files, {},
                                                 [](bool done) { done ? void() : Log::Error("fail to pre-load efa"); },
                                                 [](const std::string& file) { Log::Error("Missing file: " + file); });
                                         }));
}

// No piece outlives the body that it was made for.
static void KeepWardrobe(const std::string& folder) {
    // Stored before anything is deleted: if the app ends halfway, the next start already uses the
    // new folder, whose files are complete.
    ServiceManager::Instance()->UserPreferenceService->StoreChange(GeneralConfigTag::Wardrobe, folder);
    const std::string save = ProjectPath::SAVE_PATH();
    for (const std::string& file : Files::List(save)) {
        // With "wardrobe/2718281/", efa files of other wardrobes and those outside such folders
        // go. With an empty folder it is the other way round, and everything efa below "wardrobe/"
        // goes.
        const bool hers = folder.empty() ? !file.starts_with("wardrobe/") : file.starts_with(folder);
        if (file.ends_with(".efa") && !hers) Files::Delete(save + file);
    }
}

// What she wore when the player left her, perhaps on another phone. When the catalogue has another body for her, she
// gets it together with all that she needs now, or goes on with the old one.
void StartViewModel::PreLoadOutfit() {
    auto services = ServiceManager::Instance();
    std::vector<std::string> files;
    for (auto& product : services->UserDataService->GetEquippedProductList()) {
        const std::string file = product ? CharacterManager::FileOf(product) : "";
        if (!file.empty()) files.push_back(file);
    }
    const std::function<void()> finish = WhileAlive(this, [this] { Finish("PreLoadOutfit"); });
    const auto config = services->AppDataService->GetGeneralConfig(GeneralConfigTag::Wardrobe);
    // A catalogue without this setting counts as an empty folder, the same value that stands for a
    // body outside "wardrobe/".
    const std::string newest = config ? config->Value : "", worn = ResourcesManager::Instance->Wardrobe();
    if (newest == worn) {
        // Stored even though nothing changes, so that KeptWardrobe finds the key at the next start
        // and doesn't take the phone for a new one.
        services->UserPreferenceService->StoreChange(GeneralConfigTag::Wardrobe, worn);
        return CharacterManager::Instance->FetchAll(files, finish);
    }
    const auto first = FirstFiles();
    files.insert(files.end(), first.begin(), first.end());
    AssetEfaManager::Instance->ChangeWardrobe(newest);
    CharacterManager::Instance->FetchAll(
        files, WhileAlive(this, [=] {
            // FetchAll calls back even if files are missing, so they are checked here. One missing
            // file is enough to refuse the new body, because KeepWardrobe deletes the old pieces
            // for good.
            if (std::ranges::all_of(files, [](auto& file) { return ResourcesManager::Instance->Exists(file); })) {
                KeepWardrobe(newest);
                return finish();
            }
            // Nothing was deleted or stored, so the old body is still whole. The next start
            // compares the folders again and makes another attempt.
            AssetEfaManager::Instance->ChangeWardrobe(worn);
            CharacterManager::Instance->FetchAll(files, finish);
        }));
}

void StartViewModel::OnGameLoaded() {
    auto services = ServiceManager::Instance();
    services->CareerService = std::make_shared<::CareerService>();
    services->CareerService->OpenNextCareers();
    services->ContestService = std::make_shared<::ContestService>();
    GameEntrance::Open();
    // The rest works with locals and shared managers, not with members, so it doesn't matter that
    // closing has already emptied this model.
    UIViewController::Instance()->CloseView(Shared(), true);
    auto avatar = CharacterManager::Instance;
    avatar->Rehearse();
    avatar->SetDefaultItems();
    services->StatisticsService->LogEvent("GAME_LOADED", {});
    services->UserDataService->LogFirstStat("NewUserGameLoaded");
}

void StartViewModel::ShowServerDown() {
    // The first call wins, however many tasks fail together. The flag is set even without a
    // GameManager, so late answers are ignored then as well.
    if (std::exchange(gaveUp_, true) || !GameManager::Instance) return;
    if (lostId_.empty()) return GameManager::Instance->ShowServerDown();
    GameManager::Instance->AskToStartOver(
        FirstWords("Profile Not Found"),
        Format(FirstWords("We can't find your profile.\n Please tell our support your id:\n {0}"), lostId_));
}

void StartViewModel::ShowUpdate() {
    // Shares its flag with ShowServerDown, so the player gets one of the two messages and not
    // both.
    if (std::exchange(gaveUp_, true)) return;
    auto update = [](PopupViewModel&) {
        if (AppMode::IsEditor) return;
        Device::OpenAddress("market://details?id=" + BuildManager::Instance->BuildInfo->PackageName);
        Loop::Quit();
    };
    OpenPopup(FirstWords("Warning"), FirstWords("The game has new update.\n Please update to latest version."),
              {FirstWords("Okay"), update});
}
