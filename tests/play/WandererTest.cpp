// Somebody taps whatever her finger reaches, what she knows least first, and mostly without waiting. Now and then the
// network breaks, or the phone lies there for hours. Some things are true wherever she gets to.
//
// One way is walked each time. SEED=7 walks another one, STEPS=5000 a longer one, and a failure tells the last steps.

#include <random>

#include "character/CharacterManager.h"
#include "engine/base/Errors.h"
#include "io/ResourcesManager.h"
#include "play/KnownPlayer.h"
#include "screens/contest/ContestView.h"
#include "screens/dressup/DressupView.h"
#include "screens/shell/HUDView.h"
#include "screens/shell/HomeView.h"
#include "screens/shell/InboxView.h"
#include "screens/shell/ProfileView.h"
#include "screens/store/ProductPreviewView.h"
#include "screens/store/ProductStoreView.h"

using namespace engine;

namespace {

// A broken rule throws from Holds, so a walk ends at its first one. The counts in taps steer the
// next choice, and way is kept only for the message.
struct Wanderer : KnownPlayer {
    // A variable that is set but empty still goes to std::stoi, which throws when the text doesn't
    // start with a number.
    static int Number(const char* variable, int otherwise) {
        const char* set = getenv(variable);
        return set ? std::stoi(set) : otherwise;
    }
    // Each call uses up one random number, so adding, removing or moving a call changes the whole
    // walk that a seed gives.
    bool OneIn(unsigned chances) { return random() % chances == 0; }
    template <class... TViews>
    static bool IsOpen() {
        return (UIViewController::Instance()->GetView<TViews>() || ...);
    }
    // The view's name goes in front so that equally named buttons of two views are counted apart.
    // The object that carries the view itself keeps its bare name.
    static std::string NameOf(const SceneObject& object) {
        auto* view = object.GetComponentInParent<BaseView>();
        return view && &view->Owner() != &object ? view->Owner().name + "/" + object.name : object.name;
    }
    void Holds(bool rule, const std::string& otherwise) const {
        if (rule) return;
        std::string open;
        for (SceneObject* top : Scene::Roots()) {
            for (BaseView* view : top->GetComponentsInChildren<BaseView>()) {
                // A view counts as open only while it has a view model; its mere presence in the
                // scene isn't enough.
                if (view->ViewModel()) open += " " + view->Owner().name;
            }
        }
        throw Error(otherwise + "\nopen:" + open + "\nher way:" + way);
    }

    void Wander(int steps) {
        for (int step = 0; step < steps; ++step) {
            if (OneIn(60)) SetNetwork(!online);
            if (OneIn(150)) LieThere(double(1 + random() % 40));
            TapSomething();
            CheckWealth();
            // Wealth has to be right straight after a tap, but screens and clothes get three
            // seconds to settle first. About seven steps in eight end here.
            if (!OneIn(8)) continue;
            Play("wait 3");
            way += " ...";
            CheckScreens();
            CheckLook();
        }
    }
    void SetNetwork(bool on) {
        online = on;
        on ? Recover() : Fail("/");
        way += on ? " (online)" : " (offline)";
    }
    void LieThere(double hours) {
        PutAway(hours);
        Loop::Pause(false);
        way += Format(" ({0} hours)", hours);
    }
    void TapSomething() {
        auto all = ScriptPlayer::Tappable();
        // She waits a second at a time, 89 times at most; the 90th empty look in a row breaks the
        // rule.
        for (int seconds = 0; all.empty(); all = ScriptPlayer::Tappable()) {
            Holds(++seconds < 90, "There is nothing to tap");
            Play("wait 1");
        }
        // min_element returns the first of equal minima, so without the shuffle the order of
        // Tappable would decide among equals.
        std::ranges::shuffle(all, random);  // of equals any
        // A name that was never tapped gets a count of 0 here and so comes first. With counts 2, 0
        // and 0 it is one of the last two. Objects that share a name share a count.
        auto [object, place] = *std::ranges::min_element(all, {}, [&](auto& one) { return taps[NameOf(*one.first)]; });
        std::string name = NameOf(*object);
        ++taps[name];
        way += " " + name;
        // At 1510 characters the search starts at 510 and everything before the next space goes,
        // which leaves 1000 at most and no torn word at the front.
        if (way.size() > 1500) way.erase(0, way.find(' ', way.size() - 1000));
        ScriptPlayer::Tap(place);
    }

    void CheckWealth() const {
        auto hud = UIViewController::Instance()->GetView<HUDView>();
        if (!hud) return;
        auto& profile = *Player().UserData;
        // The two are compared as whole strings, so this wording has to stay the same as that of
        // Purse().
        std::string shown =
            Format("{0} coins {1} gems {2} tickets", hud->Coin->GetText(), hud->Gem->GetText(), hud->Ticket->GetText());
        Holds(shown == Purse(), "She has " + Purse() + " and sees " + shown);
        Holds(std::min({profile.Coin, profile.Gem, profile.Ticket}) >= 0, "She owes something: " + Purse());
        // Sorting works on a copy, so her own order stays. Equal products must lie side by side
        // for adjacent_find: 7, 3, 7 becomes 3, 7, 7.
        auto owned = profile.OwenedProducts;
        std::ranges::sort(owned);
        Holds(std::ranges::adjacent_find(owned) == owned.end(), "She owns something twice");
    }
    void CheckScreens() const {
        for (SceneObject* top : Scene::Roots()) {
            for (Text* text : top->GetComponentsInChildren<Text>()) {
                // A text that still contains "{0" was shown without its value filled in. This
                // holds even before there is a HUD.
                Holds(text->GetText().find("{0") == std::string::npos,
                      NameOf(text->Owner()) + " says " + text->GetText());
            }
        }
        auto screens = UIViewController::Instance();
        auto hud = screens->GetView<HUDView>();
        if (!hud) return;
        const bool dresses = IsOpen<DressupView>();
        for (const char* panel : {"ContestDetailPanelView", "CareerDetailPanelView", "UserEquipmentView", "FilterView"})
            Holds(dresses || !Sees(panel), std::string(panel) + " has outlived its screen");
        auto prices = ScriptPlayer::FindAll("ProductPreviewView");
        for (SceneObject* price : prices) {
            // Outside the dress-up a price may stand only if its view model has ShowAvatar set.
            Holds(dresses || price->GetComponent<ProductPreviewView>()->ViewModel()->ShowAvatar,
                  "A price has outlived its screen");
        }
        Holds(hud->BottomGroup->Owner().ActiveSelf() == (!dresses && prices.empty()),
              "The bar belongs to the main screens");
        const std::pair<Toggle*, bool> tabs[] = {{hud->ChallengeResultToggle.Get(), IsOpen<HomeView>()},
                                                 {hud->EnterChallengeToggle.Get(), IsOpen<ContestView>()},
                                                 {hud->ProfileToggle.Get(), IsOpen<ProfileView>()},
                                                 {hud->ShopToggle.Get(), IsOpen<ProductStoreView>()},
                                                 {hud->InboxToggle.Get(), IsOpen<InboxView>()}};
        const bool begun = IsOpen<ISingletonView>();  // the first career comes before all of them
        // The rule works both ways: a tab is on exactly when its screen is open.
        for (auto [tab, open] : tabs) Holds(!begun || tab->IsOn() == open, tab->Owner().name + " without its screen");
    }
    void CheckLook() const {
        auto dressup = UIViewController::Instance()->GetView<DressupView>();
        if (!dressup || !dressup->ViewModel()->WearsEntryLook) return;  // it is on its way
        auto& her = *CharacterManager::Instance;
        const size_t unpaid = her.GetEquippedAndNotOwnedItem(CharacterManager::ProductPart::All).size();
        const int shown = dressup->UnownedProductIndicator->Count;
        Holds(shown == int(unpaid), Format("The badge shows {0} in place of {1}", shown, unpaid));
        for (auto& worn : her.GetEquippedItems()) {
            std::string file = CharacterManager::FileOf(worn);
            // A piece without a file name has nothing to look for and passes.
            Holds(file.empty() || ResourcesManager::Instance->Exists(file),
                  "She wears what isn't there: " + worn->Name);
        }
    }

    // Each test builds its own generator, so both start from the same seed. The numbers are the
    // same everywhere, but std::shuffle may use them differently in another standard library.
    std::mt19937 random{unsigned(Number("SEED", 1))};
    std::map<std::string, int> taps;
    std::string way;
    bool online = true;
};

}  // namespace

TEST_F(Wanderer, ABeginner) {
    Begin();
    Play("until HUDView");
    Wander(Number("STEPS", 120));
}

TEST_F(Wanderer, AnOldHand) {
    Know(12);
    Wander(Number("STEPS", 120));
}
