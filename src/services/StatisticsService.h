// The single door to the statistics: screens and services say what happens, and each event takes along who the player
// is and how far. May be called from any thread; events go out on the main one.
//
//   statistics->LogEvent("submitChallenge", contests->GetCurrentContestParams());
#pragma once

#include "core/binding/NotifyPropertyBase.h"
#include "engine/base/Value.h"

// Forward declarations are enough here: the header uses these types only through references and
// shared pointers, and a shared_ptr may be declared for an incomplete type. A source file that
// looks inside one of them has to include its header itself.
class AppsFlyerService;
class IAPObject;
class UserDataService;

// The public Log methods differ in the facts they ask for, while the private helpers below deal
// with what events have in common: Send works with the player's own parameters, and SendIap takes
// the fields of a purchase. The on/off switches and the last event are public, so a panel can read
// and change them without further methods.
class StatisticsService : public NotifyPropertyBase {
public:
    using Parameters = engine::ValueMap;
    using ServicePtr = std::shared_ptr<::UserDataService>;

    // The names of events, apart from those that their senders form.
    struct LoadFunnel {
        // The text is what counts as the event's name, not the identifier: StartGame stands for
        // "START_GAME". Each further name in the declaration needs its own asterisk, since without
        // it the constant would be a single char and would not compile.
        static constexpr const char *StartGame = "START_GAME", *GET_TIME = "GET_TIME",
                                    *GET_CONFIG_FILE = "GET_CONFIG_FILE", *DOWNLOAD_APP_DB = "DOWNLOAD_APP_DB",
                                    *DOWNLOAD_LANGUAGE_DB = "DOWNLOAD_LANGUAGE_DB", *PRELOAD_EFA = "PRELOAD_EFA",
                                    *USER_LOGIN = "USER_LOGIN", *GET_TOKEN = "GET_TOKEN", *GAME_LOADED = "GAME_LOADED";
    };
    // Here the identifier and the text are spelled differently throughout, so search for both when
    // following an event: DealBuyClick in the code is "DEAL_BUY_CLICK" in the statistics.
    struct DealFunnel {
        static constexpr const char *DealBannerShow = "DEAL_BANNER_SHOW", *DealButtonShow = "DEAL_BUTTON_SHOW",
                                    *DealButtonClick = "DEAL_BUTTON_CLICK", *DealPopupShow = "DEAL_POPUP_SHOW",
                                    *DealBuyClick = "DEAL_BUY_CLICK", *DealBuySuccess = "DEAL_BUY_SUCCESS";
    };
    // Sent once for each player, through UserDataService::LogFirstStat.
    struct FirstStat {
// clang-format off
#define STAT(Name) static constexpr const char* Name = #Name;
        // STAT turns the identifier itself into the text, so STAT(TUTORIAL_READ) declares
        // TUTORIAL_READ with the value "TUTORIAL_READ". The spelling is therefore data:
        // LogFirstStat stores it as the key that marks the event as sent. Under a new spelling the
        // event would go out once more for players who already have the old key.
        STAT(TUTORIAL_READ) STAT(CHALLENGE_OFFER) STAT(CHALLENGE_SPEC_POPUP) STAT(CHALLENGE_SPEC_DRESSUP)
        STAT(CHALLENGE_PREVIEW_ITEM) STAT(CHALLENGE_PURCHASE_ITEM) STAT(CHALLENGE_VIEW_REQUIREMENT)
        STAT(CHALLENGE_COMPLETE_REQUIREMENT) STAT(CHALLENGE_COMPLETE_ALL_REQUIREMENT) STAT(CHALLENGE_TAKE_SNAPSHOT)
        STAT(CHALLENGE_SUBMIT_SNAPSHOT) STAT(CHALLENGE_COMPLETE) STAT(CHALLENGE_VIEW_RESULT) STAT(MENU_RESULT_EVENT)
        STAT(MENU_CHALLENGE_EVENT) STAT(MENU_PROFILE_EVENT) STAT(MENU_INBOX_EVENT) STAT(MENU_SHOP_EVENT)
        STAT(FIRST_DEAL_SHOWN) STAT(TUTORIAL_SHOW_VIDEO_1) STAT(TUTORIAL_SHOW_VIDEO_2) STAT(TUTORIAL_SHOW_VIDEO_3)
        STAT(TUTORIAL_SHOW_DIALOG) STAT(TUTORIAL_COMPLETE_ALL_REQIREMENT) STAT(TUTORIAL_SUBMIT) STAT(TUTORIAL_DONE)
        STAT(TUTORIAL_TWO_PRACTICE) STAT(TUTORIAL_COLLECT_REWARD) STAT(TUTORIAL_POSE_CLICKED)
        STAT(TUTORIAL_MAKEUP_CLICKED) STAT(FIRST_LOCAL_CHALLENGE_SPEC_POPUP)
        STAT(FIRST_LOCAL_CHALLENGE_COMPLETE_ALL_REQIREMENT) STAT(FIRST_LOCAL_CHALLENGE_DONE)
        STAT(FIRST_LOCAL_CHALLENGE_COLLECT_REWARD) STAT(LOCAL_CHALLENGE_COMPLETE) STAT(FIRST_CAREER_RESULT_REWARD)
        STAT(ASK_FOR_RESULT_NOTIFICATION) STAT(First_Time_Check_Requirement_Bubble)
        STAT(Second_Time_Check_Requirement_Bubble) STAT(Second_Challenge_1st_Requirement_Clicked)
        STAT(Second_Challenge_1st_Requirement_Met) STAT(Second_Challenge_2nd_Requirement_Clicked)
        STAT(Second_Challenge_2nd_Requirement_Met) STAT(Second_Challenge_Completed) STAT(Check_Equipped_Item_Clicked)
        STAT(Take_Off_Item_Clicked) STAT(Undo_Clicked) STAT(Finish_Equip_And_Undo) STAT(Rotation_Checked)
        STAT(Zoom_1_Checked) STAT(Zoom_2_Checked) STAT(Zoom_ALL_Checked) STAT(Continue_Other_Requirement)
#undef STAT
            // clang-format on
            static constexpr const char* FinishedInboxTutorial = "Finished_Inbox_Tutorial",
                                         *FinishedProfileSnapshotTutorial = "Finished_Profile_Snapshot_Tutorial",
                                         *FinishedProfileEditNameTutorial = "Finished_Profile_Edit_name_Tutorial",
                                         *FinishedWinnerGalleryTutorial = "Finished_Winner_Gallery_Tutorial",
                                         *FinishedEnterVoting = "Finished_Enter_Voting",
                                         *CollectedDailyReward = "Collected_Daily_Reward";
    };
    // Tells the item and currency events which of two kinds of money is meant; Premium follows
    // Soft as 1.
    enum class AcquisitionType { Soft = 0, Premium };

    bool EnableFireBaseAnalytics = true, EnableAppsFlyer = true;
    bool IncludeEditor = true, InculdeDebug = true;
    // The last event that was sent, for the developers' panel.
    std::string EventName;
    Parameters EventParameter;

    void Init();
    // May be called at any moment of the start-up. What the action captures must stay valid until
    // Init, as it can be kept until then.
    void OnServiceReady(std::function<void()> serviceReadyAction);  // now, or after Init
    bool CanSendStats() const;
    void SetUserParameters(ServicePtr userDataService);  // once the profile is there
    // Unlike CanSendStats it is not const, so a call may change the service; use CanSendStats for
    // a mere question.
    bool PrepareLogEvent();
    // The method has the same name as its type and hides it inside the class, which is why the
    // return type is written with a leading `::`.
    std::shared_ptr<::AppsFlyerService> AppsFlyerService() const;

    // Without parameters the event carries no facts of its own. Names may also be put together by
    // the sender: UserDataService makes "coinsIn" or "gemsOut" from a currency and a direction.
    void LogEvent(const std::string& eventName, const Parameters& parameters = {});
    // Amount and balance are floats, which hold whole numbers exactly only up to 16,777,216. The
    // last two texts, level and transactionId, stand side by side and both have defaults, so
    // passing them in the wrong order compiles without a word.
    void LogItemAcquired(const std::string& productName, AcquisitionType currencyType,
                         const std::string& transactionContext, float amount, const std::string& itemId, float balance,
                         const std::string& itemType, const std::string& level = {},
                         const std::string& transactionId = {}, const Parameters& parameters = {});
    // Takes nearly the same facts as LogItemAcquired, but the currency comes first and there is no
    // product name.
    void LogCurrencySpent(AcquisitionType currencyType, const std::string& transactionContext, float amount,
                          const std::string& itemId, float balance, const std::string& itemType,
                          const std::string& level = {}, const std::string& transactionId = {},
                          const Parameters& eventData = {});
    void LogIapClickedEvent(const IAPObject& iap);
    // Success and failure share one argument list without defaults, so callers must pass even an
    // empty map. SendIap has the same list with the event's name in front.
    void LogIapSuccessEvent(float price, const std::string& itemId, const std::string& itemType,
                            const std::string& level, const std::string& transactionId, const Parameters& eventData);
    void LogIapFailEvent(float price, const std::string& itemId, const std::string& itemType, const std::string& level,
                         const std::string& transactionId, const Parameters& eventData);
    // The four ad events take the same arguments, so one placement can be followed through all of
    // them. A bool converts to int silently and an int to bool, so swapping the first two
    // arguments is not reliably caught by the compiler.
    void LogAdOffer(bool rewarded, int network, const std::string& placementId, const Parameters& parameters = {});
    void LogAdsStart(bool rewarded, int network, const std::string& placementId, const Parameters& parameters = {});
    void LogAdComplete(bool rewarded, int network, const std::string& placementId, const Parameters& parameters = {});
    void LogAdSkip(bool rewarded, int network, const std::string& placementId, const Parameters& parameters = {});
    // `screenName` is the screen that opened, `currentScreenName` the one before it.
    void LogScreenVisit(const std::string& screenName, const std::string& currentScreenName);

private:
    // The first map is taken by value, so it can be added to and returned while the caller's own
    // map stays as it was.
    static Parameters Joined(Parameters first, const Parameters& second);
    void Refresh();
    // `parameters` gets the player's own ones and gives all.
    void Send(const std::string& name, bool attributed, std::function<Parameters(const Parameters& user)> parameters);
    void SendIap(const char* name, float price, const std::string& itemId, const std::string& itemType,
                 const std::string& level, const std::string& transactionId, const Parameters& eventData);

    bool isInited_ = false;
    // A list rather than a single action, since several callers may ask before the service is
    // ready.
    std::vector<std::function<void()>> serviceReadyAction_;
    Parameters userParameter_;
    // A shared pointer: while it is set, the player's data can't be destroyed under the
    // statistics.
    ServicePtr userDataService_;
};
