/*
 * Checks the basic tools that other code builds on: number and date texts, message patterns,
 * events with their listeners, and access to members by name. The text and date tests run tables
 * of inputs against exact results, refused inputs included. The event tests change or destroy an
 * event while it is being raised, end a listener's object, and raise from a second thread. The
 * small described types in the middle serve the tests of actions and of member access.
 */
#include "engine/base/Action.h"
#include "engine/base/DateTime.h"
#include "engine/base/Log.h"
#include "engine/base/SharedEvent.h"
#include "engine/base/Text.h"
#include "engine/base/Types.h"
#include "support/Testing.h"

using namespace engine;

TEST(Text, NumbersAreWrittenAndReadInOneForm) {
    EXPECT_EQ(NumberText(0.1f), "0.1");
    // A float is written with seven significant digits, so the fraction is rounded away here.
    EXPECT_EQ(NumberText(1234567.8f), "1234568");
    EXPECT_EQ(NumberText(1e20), "1E+20");
    EXPECT_EQ(NumberText(0.00001234), "1.234E-05");
    EXPECT_EQ(NumberText(-2.5), "-2.5");
    EXPECT_EQ(ReadInt(" 1,234 "), 1234);
    EXPECT_EQ(ReadInt("1.5"), std::nullopt);
    EXPECT_EQ(ReadInt(""), std::nullopt);
    // Group commas and an exponent may come together: -1000.5 * 10 = -10005.
    EXPECT_EQ(ReadFloat("-1,000.5e1"), -10005);
    // Many number parsers take "nan"; this one must refuse it.
    EXPECT_EQ(ReadFloat("nan"), std::nullopt);
}

TEST(Text, PatternsFromDatabasesNeverFail) {
    // The arguments are 3 and 1.25 throughout. A placeholder that is malformed or has no argument
    // stays in the text as written, doubled braces become single ones, and 1.25 rounds up to 1.3.
    // The last pattern gives "3" followed by "3.00".
    struct {
        const char *pattern, *expected;
    } cases[] = {{"{0} of {1}", "3 of 1.25"},
                 {"{1:0.0}", "1.3"},
                 {"{1:0.#####}", "1.25"},
                 {"{0:000}", "003"},
                 {"{{0}} {2}", "{0} {2}"},
                 {"{0", "{0"},
                 {"}{", "}{"},
                 {"%s {x} {-1}", "%s {x} {-1}"},
                 {"{0:N0}{0:#,##0.00}", "33.00"}};
    for (auto& one : cases) EXPECT_EQ(Format(one.pattern, 3, 1.25), one.expected) << one.pattern;
    EXPECT_EQ(FormatNumber(1234567.891, "N1"), "1,234,567.9");
    // A negative number that rounds to zero loses its minus sign.
    EXPECT_EQ(FormatNumber(-0.04, "0.0"), "0.0");
    // The double nearest to 9.995 lies slightly below it, so rounding must go by the decimal
    // digits, and the carry adds a place.
    EXPECT_EQ(FormatNumber(9.995, "0.00"), "10.00");
}

TEST(Text, WordsAreJoinedAsTheirLanguageDoes) {
    EXPECT_EQ(JoinWords({"New", "arrivals"}), "New arrivals");
    EXPECT_EQ(JoinWords({"新品", "上市"}), "新品上市");
    // Chinese words join without a space, but a number among them gets one on each side.
    EXPECT_EQ(JoinWords({"你還需要", "73", "個", "寶石"}), "你還需要 73 個寶石");
}

TEST(DateTime, WritesAndReadsItsForms) {
    DateTime date(2026, 12, 22, 23, 46, 8, DateTime::Kind::Utc);
    EXPECT_EQ(date.ToIso(), "2026-12-22T23:46:08Z");
    EXPECT_EQ(date.ToHttp(), "Tue, 22 Dec 2026 23:46:08 GMT");
    EXPECT_EQ(DateTime().ToIso(), "0001-01-01T00:00:00");
    // Three of these forms name no zone, yet must compare equal to the UTC date.
    for (auto text : {"2026-12-22T23:46:08Z", "Tue, 22 Dec 2026 23:46:08 GMT", "2026-12-22 23:46:08",
                      "12/22/2026 11:46:08 PM", "2026-12-22T23:46:08.0000000"}) {
        EXPECT_EQ(DateTime::TryParse(text), date) << text;
    }
    // 01:46:08 on the 23rd, less two hours, is 23:46:08 on the 22nd.
    EXPECT_EQ(DateTime::TryParse("2026-12-23T01:46:08+02:00")->ToUtc(), date);
    for (auto text : {"", "2026-13-01", "2026-02-29", "22 Dec", "2026-12-22 25:00:00"}) {
        EXPECT_FALSE(DateTime::TryParse(text)) << text;
    }
    EXPECT_EQ(DateTime::TryParseExact("05/02/2026", "dd/MM/yyyy"), DateTime(2026, 2, 5));
    EXPECT_EQ(date.ToLocal().ToUtc(), date);
    // 2026 has 365 days and 9 of them follow December 22, so this is day 356.
    EXPECT_EQ(date.Split().dayOfYear, 356);
    // A default date is the first one there is, so nothing can come before it.
    EXPECT_THROW(DateTime().AddDays(-1), std::exception);
}

TEST(Event, ListenersMayChangeIt) {
    auto event = std::make_unique<Event<int>>();
    std::string heard;
    // Kept in a variable because Remove needs an equal action to find the listener.
    Action<int> second = [&](int n) { heard += "b" + std::to_string(n); };
    event->Add([&](int) {
        heard += "a";
        event->Remove(second);
        // A listener added during a raise must wait for the next one, so "late" is not heard.
        event->Add([&](int) { heard += "late"; });
    });
    event->Add(second);
    event->Add([](int) { throw std::runtime_error("expected by the test"); });
    event->Add([&](int) {
        heard += "c";
        // Destroys the event in the middle of its own raise, which must still return properly.
        // That "c" is heard at all shows that the exception before it did not stop the round.
        event.reset();
    });
    event->Raise(1);
    EXPECT_EQ(heard, "ac");
}

namespace {
struct Counter : Object {
    int count = 0;
    void Add() { ++count; }
};
enum class Mood { Calm, Bold };
struct Brand {
    DESCRIBED(Brand)
    std::string Name;
    int Order = 0;
    std::optional<std::string> Motto;
    std::vector<int> Years;
};
void Brand::Describe(TypeBuilder<Brand>& type) {
    FIELDS(Name, Order, Motto, Years);
}
struct Look : Brand {
    DESCRIBED(Look)
    Mood mood = Mood::Calm;
    Brand partner;
    Color color;
};
void Look::Describe(TypeBuilder<Look>& type) {
    type.Base<Brand>();
    FIELDS(mood, partner, color);
}
}  // namespace
// Stands outside the unnamed namespace because it specialises a template of engine. The table lets
// the text "Bold" be read as a Mood.
template <>
inline constexpr auto engine::EnumNames<Mood> = std::to_array<engine::EnumName>({{0, "Calm"}, {1, "Bold"}});

TEST(Action, OfAnObjectIsEqualAndEndsWithIt) {
    auto counter = std::make_unique<Counter>();
    Event<> event;
    event.Add({counter.get(), &Counter::Add});
    event.Add({counter.get(), &Counter::Add});
    // Actions of the same object and method are equal, and Remove takes away one of the two, so
    // the raise counts 1.
    event.Remove({counter.get(), &Counter::Add});
    event();
    EXPECT_EQ(counter->count, 1);
    Ref<Counter> ref = counter.get();
    counter.reset();
    event();
    EXPECT_FALSE(ref);
    EXPECT_THROW(ref->Add(), std::exception);
}

TEST(Types, MembersAreReachedByNameAlsoThoseOfABase) {
    Look look;
    const TypeInfo& type = TypeOf<Look>();
    EXPECT_TRUE(type.Set(&look, "Name", "Marelle"));
    EXPECT_TRUE(type.Set(&look, "Order", "12"));
    EXPECT_TRUE(type.Set(&look, "mood", "Bold"));
    EXPECT_TRUE(type.Set(&look, "color", "#FF8000"));
    // A refused text returns false and leaves the member alone: Bold and 12 are still there below.
    EXPECT_FALSE(type.Set(&look, "mood", "Loud"));
    EXPECT_FALSE(type.Set(&look, "Order", "many"));
    EXPECT_EQ(look.Name + std::to_string(look.Order), "Marelle12");
    EXPECT_EQ(look.mood, Mood::Bold);
    EXPECT_FLOAT_EQ(look.color.g, 128 / 255.f);
    // Names match whatever their case, in the nested record too, and the text "2" becomes a number
    // in the list.
    EXPECT_TRUE(
        RecordFromValue(type, &look, ValueMap{{"PARTNER", ValueMap{{"name", "Otto"}, {"years", ValueList{1, "2"}}}}}));
    EXPECT_EQ(look.partner.Name, "Otto");
    EXPECT_EQ(look.partner.Years, (std::vector<int>{1, 2}));
    EXPECT_EQ(type.name, "Look");
    EXPECT_TRUE(type.Is<Brand>());
}

TEST(SharedEvent, ThreadsRaiseItWhileListenersComeAndGo) {
    SharedEvent<int> event;
    std::atomic<int> heard = 0, passing = 0;
    event.Add([&](int by) { heard += by; });
    std::thread raising([&] {
        for (int i = 0; i < 1000; ++i) event(1);
    });
    for (int i = 0; i < 200; ++i) {
        Action<int> listener = [&](int) { ++passing; };
        event.Add(listener);
        event.Remove(listener);
    }
    raising.join();
    // How many raises met a passing listener depends on timing, so only the difference is checked:
    // once removed, none may be called again.
    int before = passing;
    event(1);
    EXPECT_EQ(heard, 1001);
    EXPECT_EQ(passing, before);
}
