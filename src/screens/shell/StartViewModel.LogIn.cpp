// The loading screen's last task: who plays? Signs the player in, reads the profile or makes a new one, and brings it
// up to date for this start.

#include "screens/shell/StartViewModel.h"
#include "core/AppMode.h"
#include "core/SoundManager.h"
#include "core/UserPreferenceService.h"
#include "core/util/ScalarExtensions.h"
#include "data/Product.h"
#include "data/UserData.h"
#include "engine/base/Text.h"
#include "game/GameManager.h"
#include "screens/shell/DailyProducts.h"
#include "services/AppDataService.h"
#include "services/FirebaseAuthService.h"
#include "services/FirebaseCrashlyticsService.h"
#include "services/FirebaseDatabaseService.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/IAPService.h"
#include "services/LevelService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "services/WornLook.h"

using namespace engine;
using Tag = FirebaseRemoteConfigService::Tag;

// Appends up to four characters of the id, from the fourth on: "abcdefgh" gives "Velmoradefg" and
// "abcd" gives "Velmorad". An id of three characters or fewer gives the bare "Velmora".
static std::string NameOf(const std::string& userId) {
    return "Velmora" + (userId.size() > 3 ? userId.substr(3, 4) : "");
}

// Of whoever has played on this phone.
static std::string KnownId() {
    return ServiceManager::Instance()->UserPreferenceService->GetString(UserPreferenceTag::UserId);
}

// Who can't be looked up is no new player.
void StartViewModel::UserLogIn() {
    // Without the preferences the stored id can't be read, and LoadProfile would take a known
    // player for a new one.
    if (!ServiceManager::Instance()->UserPreferenceService->TryOpen()) return ShowServerDown();
    Try("UserLogIn", 3, [weak = std::weak_ptr(Shared())] {
        // In the editor nobody signs in; the UDID takes the place of the account's id.
        if (AppMode::IsEditor) return weak.lock()->LoadProfile(GameManager::Instance->UDID());
        ServiceManager::Instance()->FirebaseAuthService->SignInAnonymouslyAsync(
            [weak](NetworkStatus status, const std::shared_ptr<CloudUser>& user) {
                auto self = WhileWaiting(weak, "UserLogIn");
                // Without a model the answer is dropped: no profile is loaded and no failure
                // noted.
                if (!self) return;
                status == NetworkStatus::SUCCESS ? self->LoadProfile(user->UserId) : self->Fail("UserLogIn");
            });
    });
}

// A new phone knows nobody, but the account may have played on another one. Who has never played is new.
void StartViewModel::LoadProfile(const std::string& signedInId) {
    auto services = ServiceManager::Instance();
    std::string known = KnownId();
    // Speaks of the phone, not of the account: it is true where no id is stored, even if the
    // account has played elsewhere. LogIn tells that case by the session count.
    newUserFlow_ = known.empty();
    // A stored id goes before the signed-in one, which is asked for first only on a phone without
    // a stored id.
    services->FirebaseDatabaseService->OpenUserData(
        newUserFlow_ ? signedInId : known,
        [weak = std::weak_ptr(Shared()), signedInId](NetworkStatus status, const std::shared_ptr<UserData>& data) {
            auto self = WhileWaiting(weak, "UserLogIn");
            if (!self) return;
            // The id that was asked for is noted before Fail, and only for UNKNOWN; a plain FAIL
            // leaves lostId_ as it was.
            if (status == NetworkStatus::UNKNOWN) self->lostId_ = self->newUserFlow_ ? signedInId : KnownId();
            if (status != NetworkStatus::SUCCESS) return self->Fail("UserLogIn");
            // A session count above 0 marks a profile that has been played. A count of 0 is
            // accepted only where no id was stored; with a stored id it leads to the second lookup
            // below.
            if (data->Session > 0 || self->newUserFlow_) return self->LogIn(data);
            // She has played here, and her profile is gone.
            ServiceManager::Instance()->FirebaseDatabaseService->OpenUserData(
                signedInId, [weak](NetworkStatus status, const std::shared_ptr<UserData>& own) {
                    auto self = WhileWaiting(weak, "UserLogIn");
                    if (!self) return;
                    // An empty profile isn't accepted here either, so a phone with a stored id
                    // doesn't end up making a new player.
                    if (status == NetworkStatus::SUCCESS && own->Session > 0) return self->LogIn(own);
                    // An answer that succeeds but brings an empty profile counts here too, and
                    // what is noted is the stored id, not the signed-in one.
                    if (status != NetworkStatus::FAIL) self->lostId_ = KnownId();
                    self->Fail("UserLogIn");
                });
        });
    if (GameManager::Instance->DebugMode) services->FirebaseRemoteConfigService->GetInstanceIdToken();
}

void StartViewModel::LogIn(const std::shared_ptr<UserData>& userData) {
    auto services = ServiceManager::Instance();
    // Read before the branch below, as InitNewUserData sets the session to 1 and both kinds of
    // player would then look alike.
    bool played = userData->Session > 0;
    played ? InitOldUserData(userData) : InitNewUserData(userData);
    // Remembered only once the profile is written: nobody loses what a new player is given.
    if (newUserFlow_ && !services->FirebaseDatabaseService->Flush() && !userData->PlayedElsewhere) {
        // Only a profile made in this very run is deleted; one that came from another phone stays.
        if (!played) services->FirebaseDatabaseService->DeleteUser(userData->UserId);  // she begins anew
        return ShowServerDown();
    }
    // Also reached without a flush when the phone already had an id, and after a failed flush when
    // the profile was played elsewhere.
    services->UserPreferenceService->StoreChange(UserPreferenceTag::UserId, userData->UserId);
    Finish("UserLogIn", "USER_LOGIN");
}

// Wraps the profile in its service, fills in the starting values, saves, and only then calls
// OnUserDataReady, which fetches the player from the ServiceManager and so needs it stored there
// first.
void StartViewModel::InitNewUserData(const std::shared_ptr<UserData>& userData) {
    auto services = ServiceManager::Instance();
    auto player = std::make_shared<::UserDataService>(userData);
    player->LogFirstStat("NewUserLaunchGame");
    auto products = WornLook::DefaultIds(), presets = WornLook::PresetIds();
    products.insert(products.end(), presets.begin(), presets.end());
    userData->DisplayName = NameOf(userData->UserId);
    userData->Session = 1;
    // Default and preset products are owned and worn from the start, both lists being the same.
    userData->OwenedProducts = userData->EquippedProducts = products;
    userData->FirstLogInDate = userData->LastLogInDate = TimeManager::Instance->LastUpdateTime;
    // The starting amounts come from the remote config as text and are parsed into whole numbers.
    auto initial = [&](Tag tag) {
        return CoreExtensions::StringExtensions::IntParseFast(
            services->FirebaseRemoteConfigService->GetConfigValueByTag(tag));
    };
    userData->Coin = initial(Tag::INITIAL_COINS);
    userData->Gem = initial(Tag::INITIAL_GEMS);
    userData->Ticket = initial(Tag::INITIAL_TICKETS);
    userData->BestFashionChallengeRanking = userData->BestMakeupChallengeRanking = -1;
    // The keys must stay the same as the constants in SettingViewModel, whose switches read and
    // write these settings.
    player->SetSetting("NOTIFICATION_START_CHALLENGE", true);
    player->SetSetting("SOUND_EFFECT", true);
    services->UserDataService = player;
    player->Save();
    // A first start counts as a new day, which makes OnUserDataReady draw the daily products.
    isNewDay_ = true;
    player->LogFirstStat("LevelFunnel_1");
    OnUserDataReady();
}

void StartViewModel::InitOldUserData(const std::shared_ptr<UserData>& userData) {
    auto player = std::make_shared<::UserDataService>(userData);
    isNewDay_ = player->LogIn(TimeManager::Instance->LastUpdateTime);
    ServiceManager::Instance()->UserDataService = player;
    // Given at each log-in, so that products added to these lists since her last start reach an
    // old profile too.
    player->AddToOwnedItem(WornLook::DefaultIds());
    player->AddToOwnedItem(WornLook::PresetIds());
    // Spaces go first, then the name is tested: "Ann Lee" becomes "AnnLee", while a missing name
    // or one of spaces alone falls back to NameOf.
    std::string name = Replace(userData->DisplayName.value_or(""), " ", "");
    userData->DisplayName = name.empty() ? NameOf(userData->UserId) : name;
    player->Save();
    OnUserDataReady();
}

// For developers' logs: all but what proves a purchase.
static std::string Printable(const UserData& profile) {
    // Works on a document parsed from the profile's JSON, so what is removed here stays in the
    // profile itself.
    Value document = ParseJson(profile.ToJson());
    if (auto* purchases = (*document.Map())["IAPObjectList"].List()) {
        for (Value& purchase : *purchases) {
            purchase.Map()->Remove("Receipt");
            purchase.Map()->Remove("EarlierReceipts");
        }
    }
    return WriteJson(document);
}

// The common end of both ways in: it hands the player to the services that need one. The
// UserDataService has to be in place already, since the player is read from there.
void StartViewModel::OnUserDataReady() {
    auto services = ServiceManager::Instance();
    std::shared_ptr<::UserDataService> player = services->UserDataService;
    services->LevelService->UserDataService = player;
    services->LevelService->KeepLevel();
    services->IAPService->Init(player);
    services->FirebaseCrashlyticsService->Init(player->UserData->UserId);
    // Carries the stored switch over to the sound manager; for a new player it was set to true
    // just before.
    SoundManager::Instance()->CanPlaySound = player->GetSetting("SOUND_EFFECT");
    services->StatisticsService->SetUserParameters(player);
    if (GameManager::Instance->DebugMode) GameManager::Instance->LogWarning(Printable(*player->UserData));
    // Another phone has none yet.
    if (isNewDay_ || services->AppDataService->DailyNewProductIds().empty()) DrawDailyProducts();
}
