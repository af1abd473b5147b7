/*
 * Follows a change from the object that raises it to whoever is bound to it. Bind joins a
 * listener, a source member and a destination, which may be a control, another member, a method or
 * a callback; RegisterBind puts it in force and, when its last argument is true, announces the
 * current value at once. A Set method then tells the bound listeners in order, until Close,
 * RemoveBind or the listener's destruction ends it. Screens write what they hear into a string, so
 * the checks cover order and repetition as well as values.
 */
#include "core/binding/BindingManager.h"
#include "core/binding/NotifyPropertyBase.h"
#include "core/binding/NotifyPropertyBehaviour.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/run/Loop.h"
#include "engine/ui/Ui.h"
#include "support/Testing.h"
#include "ui/ViewTypes.h"
#include "ui/binding/ControlBindings.h"

using namespace engine;

namespace {

enum class Mood { Calm, Proud };

class Profile : public NotifyPropertyBase {
public:
    // Tests write the member directly to prepare a value without relying on an announcement, and
    // call its Set method when listeners should hear of it.
    PROPERTY(Coin, int)
    PROPERTY(DisplayName, std::string)
    PROPERTY(Vip, bool)
    PROPERTY(Share, float)
    PROPERTY(Feeling, Mood)
    PROPERTY(Motto, std::optional<std::string>)
    PROPERTY(Friends, std::vector<std::string>)
    int Rank() const { return 7; }
};

class Screen : public NotifyPropertyBehaviour {
public:
    Ref<Text> Title;
    Ref<Toggle> Switch;
    Ref<Button> YesBtn;

    std::string Heard;
    int Coin() const { return coin_; }
    void SetCoin(int coin) {
        coin_ = coin;
        Heard += Format("set {0};", coin);
    }
    void OnYes() { Heard += "yes;"; }
    void OnCoin(int coin) { Heard += Format("coin {0};", coin); }
    // The callback keeps a pointer to this screen, so it must not be called once the screen is
    // destroyed.
    auto Note(std::string as) {
        return [this, as](const Value& value) { Heard += as + value.ToText() + ";"; };
    }

private:
    int coin_ = 0;
};

struct Bindings : testing::Test {
    std::shared_ptr<Profile> profile = std::make_shared<Profile>();
    Profile& model = *profile;

    // Member initializers run before this body, so the fixture's screen and its components already
    // exist when the view types are registered and the manager is initialized.
    Bindings() {
        RegisterViewTypes();
        BindingManager::Instance().Init();
    }
    ~Bindings() override { Loop::Reset(); }

    Screen& MakeScreen() {
        auto& object = SceneObject::CreateWith<RectTransform>("Screen");
        auto& screen = object.AddComponent<Screen>();
        screen.Title = &object.AddComponent<Text>();
        screen.Switch = &object.AddComponent<Toggle>();
        screen.YesBtn = &object.AddComponent<Button>();
        return screen;
    }
    Screen& screen = MakeScreen();
};

TEST_F(Bindings, ValuesReachTextsSwitchesMembersAndCallbacks) {
    auto show = [&](const auto& source) {
        screen.RegisterBind(model.Bind(&screen, source, MEMBER(screen, Title)), true);
        std::string shown = screen.Title->GetText();
        screen.Close();
        return shown;
    };
    model.Coin = -12;
    model.DisplayName = "Zoë <b>";
    model.Vip = true;
    model.Share = 0.1f;
    EXPECT_EQ(show(MEMBER(model, Coin)), "-12");
    EXPECT_EQ(show(MEMBER(model, DisplayName)), "Zoë <b>");
    EXPECT_EQ(show(MEMBER(model, Vip)), "True");
    EXPECT_EQ(show(MEMBER(model, Share)), "0.1");
    EXPECT_EQ(show(MEMBER(model, Rank)), "7");
    EXPECT_EQ(show(MEMBER(model, Motto)), "") << "none";

    auto on = [&](const auto& source) {
        screen.RegisterBind(model.Bind(&screen, source, MEMBER(screen, Switch)), true);
        bool isOn = screen.Switch->IsOn();
        screen.Close();
        return isOn;
    };
    // A number counts as on when it is not zero, here -12, and an empty optional counts as off.
    EXPECT_TRUE(on(MEMBER(model, Coin)));
    EXPECT_FALSE(on(MEMBER(model, Motto)));
    model.DisplayName = "tRUE";
    EXPECT_TRUE(on(MEMBER(model, DisplayName)));
    model.DisplayName = "maybe";
    // The exception leaves the lambda before its own Close, so the binding has to be closed by
    // hand afterwards.
    EXPECT_THROW(on(MEMBER(model, DisplayName)), FormatError);
    screen.Close();

    std::string heard;
    screen.RegisterBind(model.Bind(&screen, MEMBER(model, Coin), MEMBER(screen, Coin)), true);
    screen.RegisterBind(model.Bind(&screen, MEMBER(model, Coin), &Screen::OnCoin), false);
    screen.RegisterBind(model.Bind(&screen, MEMBER(model, Feeling), [&](Mood mood) { heard += EnumText(mood); }),
                        false);
    screen.RegisterBind(model.Bind(&screen, MEMBER(model, Friends),
                                   [&](const std::vector<std::string>& all) { heard += "," + Join(all, "&"); }),
                        false);
    screen.RegisterBind(model.Bind(&screen, MEMBER(model, Vip), [&] { heard += ",vip"; }), false);
    model.SetCoin(5);
    model.SetFeeling(Mood::Proud);
    model.SetFriends({"Ada", "Mei"});
    model.SetVip(false);
    EXPECT_EQ(screen.Heard, "set -12;set 5;coin 5;");
    EXPECT_EQ(heard, "Proud,Ada&Mei,vip");
    EXPECT_EQ(model.Friends.size(), 2u);

    // The name decides who hears a change, not the object that the value is read from.
    Profile other;
    other.Coin = 99;
    // The model's own Coin is still 5, so 99 can only come from the member passed along.
    model.OnPropertyChanged("Coin", MEMBER(other, Coin));
    EXPECT_EQ(screen.Coin(), 99);
}

TEST_F(Bindings, EverybodyHearsAChangeInOrderUntilItIsOver) {
    auto bind = [&](const char* as, bool now = false) {
        return screen.RegisterBind(model.Bind(&screen, MEMBER(model, Coin), screen.Note(as)), now);
    };
    auto heard = [&] { return std::exchange(screen.Heard, ""); };
    bind("a");
    bind("b");
    bind("b");
    model.SetCoin(1);
    EXPECT_EQ(heard(), "a1;b1;b1;");
    auto last = bind("c", true);
    EXPECT_EQ(heard(), "a1;b1;b1;c1;") << "the first value is announced to all";

    auto& other = MakeScreen();
    other.RegisterBind(model.Bind(&other, MEMBER(model, Coin), other.Note("other")), false);
    // The handle names the binding of "c" alone, yet "a" and both "b" must fall silent with it.
    // The other screen is a separate listener and goes on hearing.
    model.RemoveBind(last);
    model.SetCoin(2);
    EXPECT_EQ(heard(), "") << "all of this listener end together";
    EXPECT_EQ(other.Heard, "other2;");

    bind("d");
    // Destroying the owner has to end its bindings without a Close, or the next change would call
    // into a screen that is gone.
    DestroyNow(&other.Owner());
    model.SetCoin(3);
    EXPECT_EQ(heard(), "d3;");
    screen.Close();
    screen.Close();
    model.SetCoin(4);
    EXPECT_EQ(heard(), "");

    auto gone = std::make_shared<Profile>();
    screen.RegisterBind(gone->Bind(&screen, MEMBER(*gone, Coin), MEMBER(screen, Title)), false);
    gone = nullptr;
    screen.Close();
}

// What a listener does while a change is being told must not keep the others from hearing it, nor go on for ever.
TEST_F(Bindings, ListenersMayBindAndCloseWhileAChangeIsTold) {
    auto& first = MakeScreen();
    auto& second = MakeScreen();
    auto& third = MakeScreen();
    auto listen = [&](Screen& who, std::function<void()> then) {
        who.RegisterBind(model.Bind(&who, MEMBER(model, Coin),
                                    [&who, then](int coin) {
                                        who.Heard += Format("{0};", coin);
                                        if (then) then();
                                    }),
                         false);
    };
    listen(first, nullptr);
    listen(second, [&] {
        first.Close();
        if (screen.Heard.empty()) listen(screen, nullptr);
    });
    // Each time third hears a change it replaces its own binding with a new one. If that new one
    // were told the same change, the call would not return.
    std::function<void()> anew = [&] {
        third.Close();
        listen(third, anew);
    };
    listen(third, anew);
    model.SetCoin(1);
    // In turn, first, second and third hear 1. The screen, bound by second in the middle of the
    // change, still hears it, while the renewed binding of third waits for the next one.
    EXPECT_EQ(first.Heard + second.Heard + third.Heard + screen.Heard, "1;1;1;1;");
    model.SetCoin(2);
    EXPECT_EQ(first.Heard + "/" + second.Heard + third.Heard + screen.Heard, "1;/1;2;1;2;1;2;");

    // The last owner and the screen go inside the call.
    listen(second, [&] {
        // The fixture gives up its ownership here, so model must not be used after this change;
        // the final check reads just the screen.
        profile = nullptr;
        DestroyNow(&second.Owner());
    });
    model.SetCoin(3);
    EXPECT_EQ(screen.Heard, "1;2;3;");
}

TEST_F(Bindings, AFailureReachesWhoeverRaisedTheChange) {
    screen.RegisterBind(model.Bind(&screen, MEMBER(model, Coin), screen.Note("before")), false);
    screen.RegisterBind(model.Bind(&screen, MEMBER(model, Coin),
                                   [](int coin) {
                                       if (coin == 1) throw InvalidOperationError("no");
                                   }),
                        false);
    screen.RegisterBind(model.Bind(&screen, MEMBER(model, Coin), screen.Note("after")), false);
    // The throw stops the round, so "after" misses this change. The next one reaches it again,
    // which shows that a failure does not leave the model stuck.
    EXPECT_THROW(model.SetCoin(1), InvalidOperationError);
    model.SetCoin(2);
    EXPECT_EQ(screen.Heard, "before1;before2;after2;");

    screen.Close();
    screen.RegisterBind(model.Bind(&screen, MEMBER(model, DisplayName), MEMBER(screen, Coin)), false);
    EXPECT_THROW(model.SetDisplayName("much"), FormatError);
    screen.Close();
    // Rank has a getter but no setter. Registering such a destination is accepted, and it fails
    // when a change has to be written.
    model.RegisterBind(model.Bind(&model, MEMBER(model, Coin), MEMBER(model, Rank)), false);
    EXPECT_THROW(model.SetCoin(3), InvalidOperationError);
}

TEST_F(Bindings, TapsEndWithTheViewButNotWithAModel) {
    screen.YesBtn->onClick.Add([&] { screen.Heard += "code;"; });
    EXPECT_TRUE(screen.RegisterBind(screen.Bind(&screen, MEMBER(screen, YesBtn), &Screen::OnYes), false));
    screen.YesBtn->Click();
    screen.Close();
    // This click adds nothing to the string: Close takes away the bound method and also the
    // listener that was added straight to onClick.
    screen.YesBtn->Click();
    EXPECT_EQ(screen.Heard, "code;yes;");

    int taps = 0;
    // With a model as listener, Bind returns nothing to register, yet the tap is already
    // connected. Close on the model does not end it; the end of the model does.
    EXPECT_FALSE(model.Bind(&model, MEMBER(screen, YesBtn), [&] { taps++; }));
    model.Close();
    screen.YesBtn->Click();
    EXPECT_EQ(taps, 1);
    profile = nullptr;
    screen.YesBtn->Click();
    EXPECT_EQ(taps, 1) << "nobody is there to answer";
}

// A cell of a list is bound to one product after the other, thousands of times.
TEST_F(Bindings, ARecycledCellLetsGoOfWhatItShowedBefore) {
    struct Counting : TextBindAction {
        int released = 0;
        void OnUnRegister(Text&) override { ++released; }
    };
    auto counting = std::make_shared<Counting>();
    BindingManager::Instance().Add<Text>(counting);
    std::weak_ptr<Profile> before;
    for (int i = 0; i < 100; ++i) {
        screen.Close();
        // Close releases the two bindings of the pass before, one to a product that has since gone
        // out of scope and one to the lasting model. The first pass has nothing to release.
        EXPECT_EQ(std::exchange(counting->released, 0), i == 0 ? 0 : 2);
        EXPECT_TRUE(before.expired());
        auto product = std::make_shared<Profile>();
        before = product;
        screen.RegisterBind(product->Bind(&screen, MEMBER(*product, Coin), MEMBER(screen, Title)), true);
        screen.RegisterBind(model.Bind(&screen, MEMBER(model, Coin), MEMBER(screen, Title)), true);
    }
}

TEST_F(Bindings, AViewAnnouncesAMemberBeforeItIsBoundOnceMore) {
    auto& list = MakeScreen();
    screen.RegisterBind(screen.Bind(&screen, MEMBER(screen, Coin), screen.Note("first")), false);
    // Both calls pass false, but binding the same member of a view again announces it to those
    // already bound. The list joins after that and so hears nothing.
    list.RegisterBind(screen.Bind(&list, MEMBER(screen, Coin), MEMBER(list, Coin)), false);
    EXPECT_EQ(screen.Heard + list.Heard, "first0;");

    std::string log;
    Log::Listener listener = [&](const std::string& text, const std::string&, LogType) { log += text + "\n"; };
    Log::AddMainListener(listener);
    list.PrintBind();
    Log::RemoveMainListener(listener);
    // The list is expected to stay silent even now, although the log shows its binding; a written
    // value would have left "set 0;" in its string.
    screen.OnPropertyChanged(MEMBER(screen, Coin));
    EXPECT_EQ(list.Heard, "");
    EXPECT_EQ(log, "Screen_Coin\n");
}

}  // namespace
