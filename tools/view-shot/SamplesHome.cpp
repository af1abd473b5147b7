// The home screen, the inbox, rewards, levels and the other popups that hold the game together.

#include "data/Contest.h"
#include "data/Level.h"
#include "data/LocalizationService.h"
#include "game/GameManager.h"
#include "screens/contest/result/HomeContestResultElementView.h"
#include "screens/shell/AdRewardsView.h"
#include "screens/shell/BasicRewardPopupView.h"
#include "screens/shell/DailyBonusView.h"
#include "screens/shell/DailyRewardsView.h"
#include "screens/shell/DebugView.h"
#include "screens/shell/HomeView.h"
#include "screens/shell/InboxView.h"
#include "screens/shell/LevelInfoPopupView.h"
#include "screens/shell/LevelUpProductView.h"
#include "screens/shell/LevelUpView.h"
#include "screens/shell/NewsletterPopupView.h"
#include "screens/shell/PollPopupView.h"
#include "screens/shell/RewardPopupView.h"
#include "screens/shell/TutorialPopupView.h"
#include "screens/steps/OtherScreens.h"
#include "services/AppDataService.h"
#include "services/FirebaseRemoteConfigService.h"
#include "services/InBoxService.h"
#include "services/LevelService.h"
#include "services/ServiceManager.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"
#include "view-shot/Samples.h"

using enum CurrencyType;

// Registers samples of the home screen, the inbox, rewards, levels and a few panels, each filled
// with invented content. The Show helpers build the data, put it on the live services or in static
// lists where a view needs it there, and then open the view; AddHomeSamples binds them to names.
// Letter is the common base for the inbox and popup samples, and it uses the title as the id, so
// two letters with the same title share one. State written by one sample stays for the next, which
// is why some helpers clear or overwrite it first.
static std::shared_ptr<InBoxObject> Letter(InBoxObjectType type, const char* title, const char* text, bool read) {
    auto letter = std::make_shared<InBoxObject>();
    letter->Id = title;
    letter->InBoxObjectType = type;
    letter->TitleSprite = InBoxService::GetInBoxIcon(type);
    letter->Title = title;
    letter->ShortDescription = letter->FullDescription = text;
    letter->IsRead = read;
    return letter;
}

static void ShowInbox() {
    using enum InBoxObjectType;
    // The letters go into the live player's inbox before the view opens, so that Init finds them
    // there. Two are marked read and two unread, to show both styles in one list.
    auto player = ServiceManager::Instance()->UserDataService;
    for (auto& letter : {
             Letter(NEWSLETTER, "Welcome to Velmora", "We have left a little something in your purse.", true),
             Letter(NEWSLETTER, "Which coat for the first frost?", "A question for you, and 5 gems for the answer.",
                    true),
             Letter(GIVE_AWAY, "The new season is in", "Fresh colours, softer knits and a few things that sparkle.",
                    false),
             Letter(CHALLENGE_RESULT, "The results of \"Lips First\" are out",
                    "Rank 11 of 204. Your prizes are waiting.", false),
         }) {
        player->UpdateInBoxObject(letter, false);
    }
    Open<InboxView>([](InboxViewModel& inbox) { inbox.Init(); });
}

static void ShowLetter(bool gift) {
    auto letter = Letter(InBoxObjectType::GIVE_AWAY, gift ? "A gift for the new season" : "The jury says thank you",
                         "Fresh colours, softer knits and a few things that sparkle have come in overnight. Come and "
                         "look before the others do.",
                         true);
    // Without a gift the amounts and the picture keep their defaults, which gives the plain
    // variant of the popup.
    if (gift) {
        letter->RewardCoin = 250, letter->RewardGem = 5, letter->RewardTicket = 2;
        letter->DescriptionImage = "Images/2x/InboxMsg/1.etc2.pvr";
    }
    // The letter is captured by value, so the shared pointer keeps it alive until the setup
    // function has run.
    Open<NewsletterPopupView>([letter](NewsletterPopupViewModel& popup) { popup.Init(letter); });
}

// Callers fill one of the two lists and leave the other empty, for a poll of pictures or one of
// words. A single word gives the gift variant, where there is nothing to choose between.
static void ShowPoll(std::vector<std::string> pictures, std::vector<std::string> words) {
    auto letter = Letter(InBoxObjectType::NEWSLETTER, "", "", true);
    letter->Poll = std::make_shared<InBoxPoll>();
    letter->Poll->PollText = "Which coat for the first frost?";
    letter->Poll->SubmitButtonText = "Send my answer";
    // The lists were passed by value, so they can be moved into the poll without affecting the
    // caller.
    letter->Poll->ChoiceImageUrl = std::move(pictures);
    letter->Poll->Choices = std::move(words);
    letter->Poll->VirtualAmount = 5;
    letter->Poll->VirtualCurrency = "gem";
    Open<PollPopupView>([letter](PollPopupViewModel& popup) { popup.Init(letter); });
}

static void ShowReward(std::vector<std::pair<CurrencyType, int>> parts, bool withProduct) {
    // Everything is captured by copy, so the setup function does not depend on the arguments of
    // this call still being there. Init sets the texts first and the rewards are added to the
    // popup afterwards.
    Open<RewardPopupView>([=](RewardPopupViewModel& popup) {
        auto& texts = ServiceManager::Instance()->LocalizationService->GlobalNamingText;
        popup.Init(texts.DailyReward(), texts.DailyRewardDescription(), "Images/2x/Others/DailyReward.etc2.pvr",
                   texts.Collect());
        for (auto [type, amount] : parts) popup.AddReward(type, amount);
        // This overload takes a product instead of a currency and an amount. Product 20 has to be
        // in the catalogue.
        if (withProduct) popup.AddReward(ServiceManager::Instance()->AppDataService->GetProdcutByProdcutId(20));
    });
}

static void ShowHome() {
    auto contest = std::make_shared<DB::Contest>();
    contest->ContestId = 1;
    contest->Title = "One Night at the Opera";
    contest->ContestType = "Fashion";
    // HomeList is static and shared by the home samples, so without clearing it two more elements
    // would be added on each run.
    HomeViewModel::HomeList.clear();
    HomeElementViewModel::Pages pages;
    // Three result pages are made with ranks "1" to "3". They differ in nothing else, so the rank
    // tells which page is in view.
    for (int i = 1; i <= 3; ++i) {
        auto page = std::make_shared<HomeContestResultElementViewModel>();
        page->Entity = std::make_shared<ContestEntityInfo>();
        page->Entity->rank = std::to_string(i);
        page->Entity->user_name = "Margaux Delacroix";
        page->Entity->user_id = "roomMargaux";
        page->Entity->image_path = page->IconName = "Images/2x/Career/fashion/1.etc2.pvr";
        pages.push_back(page);
    }
    // Both elements point to the same contest object, so a change to it through one shows in the
    // other.
    for (int i = 0; i < 2; ++i) {
        auto element = std::make_shared<HomeElementViewModel>();
        element->Contest = contest;
        HomeViewModel::HomeList.push_back(element);
    }
    // The key 1 is the ContestId set above, and the two must stay equal for the pages to belong to
    // this contest. They are stored before the view opens.
    HomeElementViewModel::EntityList.Set(1, pages);
    Open<HomeView>([](HomeViewModel& home) { home.Init(); });
}

// Besides returning the level, this sets the live player's points to 40 above its TotalXp. The
// level is read before the points change, so it is the one that held until then.
static std::shared_ptr<DB::Level> CurrentLevel() {
    auto level = ServiceManager::Instance()->LevelService->CurrentLevel();
    ServiceManager::Instance()->UserDataService->UserData->UserXP = level->TotalXp + 40;
    return level;
}

// A panel of the store, which is as large as its place there.
template <class TView>
static void ShowPanel() {
    // The update time is set to now so that the panel starts from a fresh clock reading.
    TimeManager::Instance->LastUpdateTime = engine::DateTime::UtcNow();
    // The panel opens from the callback of Init, so it appears once the configuration has answered
    // and not when ShowPanel returns. The result is ignored, so the panel opens whatever it says.
    ServiceManager::Instance()->FirebaseRemoteConfigService->Init([](auto) {
        Open<TView>([](auto& panel) {
            panel.Init();
            auto& place = engine::RectOf(*panel.View);
            // Both anchors sit at the centre, so the panel no longer stretches with its parent and
            // the size below is its real size, 984 by 164.
            place.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
            place.SetSize({984, 164});
        });
    });
}

// Some entries are functions used directly and others are lambdas that fix the arguments; both run
// only when the sample is called.
void AddHomeSamples(ViewSampleMap& samples) {
    samples["HomeView"] = ShowHome;
    samples["HomeView.empty"] = [] {
        // Clearing the static list removes elements left by the full home sample, which would
        // otherwise still be shown here.
        HomeViewModel::HomeList.clear();
        Open<HomeView>();
    };
    samples["InboxView"] = ShowInbox;
    samples["InboxView.empty"] = [] { Open<InboxView>([](InboxViewModel& inbox) { inbox.Init(); }); };
    samples["NewsletterPopupView"] = [] { ShowLetter(true); };
    samples["NewsletterPopupView.plain"] = [] { ShowLetter(false); };
    samples["PollPopupView"] = [] {
        ShowPoll({"Images/2x/InboxMsg/1.etc2.pvr", "Images/2x/InboxMsg/2.etc2.pvr", "Images/2x/InboxMsg/3.etc2.pvr"},
                 {});
    };
    samples["PollPopupView.words"] = [] {
        ShowPoll({}, {"The red one with the large buttons", "The camel one", "No coat: I dance"});
    };
    samples["PollPopupView.gift"] = [] { ShowPoll({}, {"Thank you!"}); };
    samples["TutorialPopupView"] = [] { Open<TutorialPopupView>(); };
    samples["BasicRewardPopupView"] = [] { ShowEarned(CURRENCY_GEM, 250); };
    samples["RewardPopupView"] = [] {
        ShowReward({{CURRENCY_COIN, 150}, {CURRENCY_GEM, 2}, {CURRENCY_TICKET, 1}}, false);
    };
    samples["RewardPopupView.product"] = [] { ShowReward({{CURRENCY_COIN, 150}}, true); };
    // CurrentLevel is called inside the setup function, so the points are changed when the popup
    // is set up and not at registration.
    samples["LevelUpView"] = [] { Open<LevelUpView>([](LevelUpViewModel& popup) { popup.Init(CurrentLevel()); }); };
    samples["LevelUpProductView"] = [] {
        Open<LevelUpProductView>([](LevelUpProductViewModel& popup) { popup.Init(CurrentLevel()); });
    };
    samples["LevelInfoPopupView"] = [] {
        Open<LevelInfoPopupView>([](LevelInfoPopupViewModel& popup) { popup.Init(CurrentLevel()); });
    };
    samples["DailyRewardsView"] = ShowPanel<DailyRewardsView>;
    samples["DailyBonusView"] = [] {
        TimeManager::Instance->LastUpdateTime = engine::DateTime::UtcNow();
        Open<DailyBonusView>();
    };
    samples["AdRewardsView"] = ShowPanel<AdRewardsView>;
    samples["DebugView"] = [] {
        Open<DebugView>();
        // The button is clicked after 0.3 seconds, once the panel has had time to appear. It is
        // looked up again because it may have closed by then, and in that case nothing is clicked.
        GameManager::Instance->Delay(0.3f, [] {
            if (auto panel = UIViewController::Instance()->GetView<DebugView>()) panel->ShowBtn->Click();
        });
    };
}
