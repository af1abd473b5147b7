/*
 * Tries the tag filter of the debug trace in each mode, and the events of a reference counter as
 * its count falls to zero.
 */
#include "core/KovrelDebugTrace.h"
#include "core/ReferenceCounter.h"
#include "support/Testing.h"

using namespace Kovrel;

namespace {

TEST(DebugTrace, ShowsTheTagsThatAreWanted) {
    using Trace = KovrelDebugTrace;
    using enum KovrelDebugTraceModes;
    Trace::IncludeTags = {"Efa", "Shop"};
    // Shop is in both lists, to show that excluding wins.
    Trace::ExcludeTags = {"Shop"};
    struct Case {
        KovrelDebugTraceModes mode;
        const char* tag;
        bool shown;
    };
    for (auto [mode, tag, shown] :
         {Case{Off, "Efa", false}, Case{Off, "KovrelDebug", false}, Case{OnlyIncluded, "Efa", true},
          Case{OnlyIncluded, "Shop", false}, Case{OnlyIncluded, "Other", false},
          Case{OnlyIncluded, "KovrelDebug", true}, Case{All, "Other", true}, Case{All, "Shop", false}}) {
        Trace::Mode = mode;
        // KovrelDebug is in neither list, yet OnlyIncluded shows it; Off silences it too.
        EXPECT_EQ(Trace::CanShowTag(tag), shown) << int(mode) << tag;
    }
    // The settings are static and would reach later tests.
    Trace::Mode = Off;
    Trace::IncludeTags = Trace::ExcludeTags = {};
}

TEST(ReferenceCounter, TellsOnceWhenTheLastOneLetsGo) {
    ReferenceCounter texture("dress");
    int freed = 0;
    texture.OnAllReleased.Add([&](ReferenceCounter& counter) { freed += counter.Identifier == "dress"; });
    texture.Retain();
    texture.Release();
    // One release too many neither tells again nor takes the count below zero.
    texture.Release();
    EXPECT_EQ(freed, 1);
    EXPECT_EQ(texture.Count(), 0);
    for (int i = 0; i < 3; ++i) texture.Retain();
    texture.ReleaseAll();
    texture.ReleaseAll();
    EXPECT_EQ(freed, 2);
}

}  // namespace
