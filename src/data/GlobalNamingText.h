// The fixed texts of the screens in the player's language, one member for each, so that a screen that asks for a text
// that nobody wrote doesn't compile. Each text is found under its own name.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Kovrel::KVS::Localization {
// Declared only, because this header needs no more than a reference to the service. Whatever calls
// it stands in LocalizationService.cpp, where the full class is known.
class LocalizationService;
}

// clang-format off
#define GLOBAL_NAMING_TAGS(X) \
    X(Brand) X(Category) X(Color) X(Feature) X(Tag) X(Type) X(Challenge) X(Reset) X(Apply) X(Enter) X(Name) X(Id) \
    X(Level) X(Daily) X(Vote) X(Fashion) X(Makeup) X(IncompleteLook) X(IncompleteLookDescription) X(StyleLook) \
    X(Submit) X(Review) X(WatchAdsDiscount) X(Buy) X(Watch) X(Ad) X(Rank) X(Profile) X(Result) X(VelmoraSince) \
    X(BestRanking) X(AverageChallengeScore) X(TopScore) X(NumberOfFashionChallenges) X(NumberOfMakeupChallenges) \
    X(NumberOfDailyChallenges) X(Language) X(Settings) X(By) X(New) X(Arrivals) X(ReadyToSubmit) X(NotYet) \
    X(Successful) X(TheVoteResultReleaseDate) X(Prize) X(Cost) X(OutOfCurrencyTitle) X(OutOfCurrencyMessage) \
    X(StyleBy) X(TheSubmitResultReleaseDate) X(Resubmit) X(BuyItemWhenSubmitTitle) X(BuyItemWhenSubmitMsg) \
    X(Submitted) X(Yes) X(No) X(Already) X(NotificationNewChallenge) X(NotificationVoting) X(NotificationResult) \
    X(Notification) X(On) X(Off) X(NotificationNewChallengeSetting) X(NotificationVotingSetting) \
    X(NotificationResultSetting)
// Holds every name of GLOBAL_NAMING_TAGS and the later ones. A name added to the first list
// becomes a method and a constant of GlobalNamingTag; one added here becomes a method only. Either
// way it has to be a valid C++ identifier and equal the tag of its row in `global_naming`.
#define GLOBAL_NAMING_TEXTS(X) \
    GLOBAL_NAMING_TAGS(X) X(LockAlertTitle) X(ChallengeCountLockAlertMsg) X(BuyMultiItemWhenSubmitMsg) \
    X(Coins) X(Gem) X(Career) X(Hint) X(Attend) X(Job) X(Locked) X(Current) X(Completed) X(CareerLockAlertTitle) \
    X(CareerLockAlertMessage) X(Okay) X(Requirement) X(CareerExtraScore) X(CareerDoubleReward) X(Or) X(Free) \
    X(CareerCountLockAlertMsg) X(FirstDressupPopupMsg) X(FirstLookPopupMsg) X(Collect) X(ContestResultMsg) \
    X(CareerResultMsg) X(Unlock) X(YourResultIsOut) X(YourScore) X(Inbox) X(Results) X(Tutorialv01) X(Tutorialv02) \
    X(Tutorialv03) X(DealPickOne) X(Deal) X(DealRelease) X(NewPack) X(SeeMore) X(Deals) X(Package) X(Item) X(Items) \
    X(DealSuccess) X(Purchase) X(Success) X(Fail) X(Succeed) X(Failed) X(Snapshot) X(CareerGoodMsg) \
    X(CareerWelldoneMsg) X(CareerExcellentMsg) X(CareerFabulousMsg) X(Tutorial) X(NotRated) X(View) X(RedoPractice) \
    X(Cancel) X(CollectItemTitle) X(OwnedFilterTitle) X(Owned) X(Shop) X(EndsIn) X(Best) X(Total) X(LimitedTimeDeal) \
    X(GreatValue) X(Popular) X(Extra) X(Outof) X(Ticket) X(EarnFrom) X(BuyWith) X(BuyFrom) X(PremiumStore) X(Join) \
    X(Retry) X(Gems) X(Tickets) X(Sound) X(Score) X(ContestGoodMsg) X(ContestWelldoneMsg) X(ContestExcellentMsg) \
    X(ContestFabulousMsg) X(ResultComingSoon) X(ViewItems) X(Requirements) X(Entry) X(WearingItems) X(BuyAll) \
    X(NotEnoughTitle) X(YouNeed) X(more) X(Challenges) X(Continue) X(ExpiringSoon) X(DayShort) X(HourShort) \
    X(MinuteShort) X(SecondShort) X(ResultNotificationPopupTitle) X(ResultNotificationPopupMsg) \
    X(JoinNewChallengeBubble) X(CheckRequirementBubble) X(CheckEquippedItemsBubble) X(TakeOffItemBubble) \
    X(UndoBubble) X(ContinueOtherRequirementBubble) X(ZoomBubble1) X(ZoomBubble2) X(ZoomBubble3) X(RotationBubble) \
    X(LevelUnlockTitle) X(LevelInfoPopupTitle) X(CurrentLevel) X(LevelExplaination) X(NextLevelUnlock) \
    X(ProfileSnapshotBubble) X(ProfileEditNameBubble) X(TapToCollect) X(TapToCheckWinner) X(DailyReward) \
    X(DailyRewardTime) X(DailyRewardDescription) X(CollectDailyReward) X(BestFashionChallengeRanking) \
    X(BestMakeupChallengeRanking) X(NoFashionChallengeEntries) X(NoMakeupChallengeEntries) X(NoChallengeEntries) \
    X(Accessories) X(Beauty) X(EntrySubmitted) X(RewardsOnEntry) X(Collected) X(ViewSpecificDeal) X(ViewDeal) \
    X(NoDealItem) X(StyleALook) X(WatchAdsEarnGem) X(AdRewardTime) X(NothingToVoteOn) X(NothingChosen) X(AllPieces) \
    X(CareerLockSendFirst) X(DealInLook) X(DealPartlyOwned) X(IncompleteContestLook) X(HairOrHat) \
    X(PiecesOfLook) X(AlreadyCollected) X(NextContestIn) X(NextContestSoon)
// clang-format on

class GlobalNamingText {
public:
    // Only stores the reference and asks for nothing yet, because the service passes itself in
    // while it is still being constructed. The service has to outlive this object.
    explicit GlobalNamingText(Kovrel::KVS::Localization::LocalizationService& service) : service_(service) {}
    // A copy would go on pointing to the service of the original, so there is none. This also
    // rules out moving.
    GlobalNamingText(const GlobalNamingText&) = delete;

// Turns a name into a method that asks for the text of the same spelling: X(Brand) becomes
// Brand(), which returns Get("Brand"). Nothing is stored here, so each call asks the service again
// and hands out its own string.
#define GLOBAL_NAMING_TEXT(Name) \
    std::string Name() const {   \
        return Get(#Name);       \
    }
    // A name that stands twice in the lists would define the same method twice and stop the build.
    GLOBAL_NAMING_TEXTS(GLOBAL_NAMING_TEXT)
#undef GLOBAL_NAMING_TEXT
    std::string And() const {
        // Written by hand, outside the lists, with the tag in lower case. Tags() therefore has to
        // add "and" by hand too; change both together.
        return Get("and");
    }  // "and" is taken by the language

    // Every tag that a method of this class asks for, so that a language can be checked for
    // completeness without calling each method.
    static const std::vector<std::string_view>& Tags();

private:
    // Gives an empty text, not an error, when the language has no row for the tag.
    std::string Get(std::string_view tag) const;

    // Not owned.
    Kovrel::KVS::Localization::LocalizationService& service_;
};

// The tags of the older texts, for tools that ask for a text by its tag. The last two were never written.
struct GlobalNamingTag {
// The constant holds its own name as text: Brand is "Brand".
#define GLOBAL_NAMING_TAG(Name) static constexpr const char* Name = #Name;
    // Only the shorter list is used here, so a later text such as Coins has a method but no
    // constant. The two added below are the other way round: they have neither a method nor a
    // place in Tags().
    GLOBAL_NAMING_TAGS(GLOBAL_NAMING_TAG)
    GLOBAL_NAMING_TAG(ChallengeCountLockAlartTitle)
    GLOBAL_NAMING_TAG(ChallengeCountLockAlartMsg)
#undef GLOBAL_NAMING_TAG
};

// Tags of the messages that the game itself puts into the inbox.
struct InboxMsgTag {
    // Written out because the value has an underscore that the constant's name lacks. It is
    // compared with tags in the data, so the spelling of the value counts.
    static constexpr const char* InboxMsgWelcome = "InboxMsg_Welcome";
};
