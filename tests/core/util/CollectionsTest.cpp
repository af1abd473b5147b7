#include "core/util/ArrayExtensions.h"
#include "core/util/CollectionExtensions.h"
#include "core/util/ScalarExtensions.h"
#include "support/Testing.h"

using namespace CoreExtensions;
using Ints = std::vector<int>;

namespace {

TEST(Scalars, ReadTextsOfServersAndConfigurations) {
    for (auto [text, number] : {std::pair{"12.75", 12}, std::pair{"", 0}, std::pair{"-5", -25},
                                std::pair{"4294967297", 1}, std::pair{"007", 7}}) {
        EXPECT_EQ(StringExtensions::IntParseFast(text), number) << text;
    }
    for (const char* yes : {"true", "True", "T", "1"}) EXPECT_TRUE(StringExtensions::ToBool(yes)) << yes;
    for (const char* no : {"yes", "", "0", "11"}) EXPECT_FALSE(StringExtensions::ToBool(no)) << no;
    EXPECT_EQ(ConversionExtensions::ToInt("-12", 7), -12);
    EXPECT_EQ(ConversionExtensions::ToInt("99999999999", 7), 7);
    EXPECT_TRUE(ComparableExtensions::IsBetweenExclusive(5, 5, 10));
    EXPECT_FALSE(ComparableExtensions::IsBetweenExclusive(10, 5, 10));
    EXPECT_TRUE(ComparableExtensions::IsBetweenInclusive(10, 5, 10));
}

TEST(Maybe, TakesStepsOnlyWhenThereIsSomething) {
    auto none = std::shared_ptr<int>(), five = std::make_shared<int>(5);
    auto value = [](const std::shared_ptr<int>& p) { return *p; };
    EXPECT_EQ(MaybeMonad::Return(five, value, -1), 5);
    EXPECT_EQ(MaybeMonad::Return(none, value, -1), -1);
    EXPECT_EQ(MaybeMonad::Return(none, value, [](auto& o) { return o ? 1 : 2; }), 2);
    EXPECT_EQ(MaybeMonad::With(none, value), 0);
    EXPECT_EQ(MaybeMonad::If(five, [](auto& p) { return *p > 5; }), nullptr);
    EXPECT_EQ(MaybeMonad::Unless(five, [](auto& p) { return *p > 5; }), five);
}

TEST(Random, StaysInItsBounds) {
    std::set<int> seen;
    for (int i = 0; i < 2000; ++i) {
        seen.insert(Random::Range(-2, 3));
        float value = Random::Range(1.f, 2.f);
        EXPECT_TRUE(value >= 1 && value <= 2);
        EXPECT_EQ(Random::Range(0, 1), 0);
        // Here a single-precision sum alone would reach the upper bound.
        EXPECT_LT(Random::Range(16777216, 16777219), 16777219);
    }
    EXPECT_EQ(seen, (std::set<int>{-2, -1, 0, 1, 2}));
}

TEST(Collections, IndexesGoRound) {
    std::vector<std::string> list{"a", "b", "c"};
    EXPECT_EQ(CollectionExtensions::Get(list, 3), "a");
    EXPECT_EQ(CollectionExtensions::Get(list, -1), "c");
    EXPECT_EQ(CollectionExtensions::Get(list, 7), "b");
    EXPECT_EQ(CollectionExtensions::Pop(list, -2), "b");
    EXPECT_EQ(list, (std::vector<std::string>{"a", "c"}));
    list.clear();
    EXPECT_THROW(CollectionExtensions::Get(list, 0), engine::OutOfRangeError);
    EXPECT_THROW(CollectionExtensions::GetRandom(list), std::exception);
}

TEST(Collections, SamplesAndShufflesKeepTheElements) {
    Ints list{1, 2, 3, 4, 5, 6, 7, 8, 9};
    std::vector<int> first(10);
    for (int i = 0; i < 9000; ++i) {
        Ints copy = list;
        CollectionExtensions::Shuffle(copy);
        ++first[size_t(copy[0])];
        if (i > 20) continue;
        EXPECT_TRUE(std::is_permutation(copy.begin(), copy.end(), list.begin()));
        Ints strewn = ArrayExtensions::Sow(list, 0, 3);
        EXPECT_EQ(std::count(strewn.begin(), strewn.end(), 0), 3);
        EXPECT_EQ(ArrayExtensions::RemoveAll(strewn, 0), list);
        Ints part = ArrayExtensions::Shuffle(list, 3, 5);
        EXPECT_EQ(ArrayExtensions::SubArray(part, 0, 2), (Ints{1, 2, 3}));
        EXPECT_TRUE(std::is_permutation(part.begin(), part.end(), list.begin()));
    }
    for (int one : list) EXPECT_NEAR(first[size_t(one)], 1000, 200);
    EXPECT_EQ(CollectionExtensions::SampleRandom(Ints{1, 2, 3}, 5), (Ints{1, 2, 3}));
    EXPECT_EQ(CollectionExtensions::SampleRandom(list, 4).size(), 4u);
    EXPECT_EQ(ArrayExtensions::Sow(Ints{}, 7, 2), (Ints{7, 7}));
}

TEST(Collections, AmongEqualsTheLaterOneWins) {
    using Scored = std::pair<std::string, int>;
    std::vector<Scored> looks{{"a", 1}, {"b", 3}, {"c", 3}, {"d", 1}};
    auto score = [](const Scored& look) { return look.second; };
    EXPECT_EQ(CollectionExtensions::MaxBy(looks, score).first, "c");
    EXPECT_EQ(CollectionExtensions::MinBy(looks, score).first, "d");
    EXPECT_THROW(CollectionExtensions::MaxBy(std::vector<Scored>{}, score), engine::InvalidOperationError);
    EXPECT_EQ(CollectionExtensions::ListToString(Ints{1, 2, 3}), "[1, 2, 3]");
    EXPECT_EQ(CollectionExtensions::ListToString(Ints{}), "[]");
    EXPECT_EQ(CollectionExtensions::ListToString(std::vector<std::string>{"", "a"}), "[, a]");
}

TEST(Arrays, MoveBlocksAndLeaveTheInputAlone) {
    Ints list{1, 2, 3, 4, 5};
    struct Case {
        int from, count, by;
        Ints result;
    };
    for (const Case& c :
         {Case{2, 1, -1, {1, 3, 2, 4, 5}}, Case{0, 1, -1, list}, Case{4, 1, 1, list}, Case{1, 2, 1, {1, 4, 2, 3, 5}},
          Case{1, 2, 9, {1, 4, 5, 2, 3}}, Case{3, 9, -9, {4, 5, 1, 2, 3}}, Case{-3, 2, 2, {3, 4, 1, 2, 5}},
          Case{9, 1, -1, {1, 2, 3, 5, 4}}, Case{1, -1, 2, list}}) {
        EXPECT_EQ(ArrayExtensions::Shift(list, c.from, c.count, c.by), c.result) << c.from << " " << c.by;
    }
    EXPECT_EQ(ArrayExtensions::RemoveAt(list, 1), (Ints{1, 3, 4, 5}));
    EXPECT_EQ(ArrayExtensions::RemoveRange(list, 1, 3), (Ints{1, 5}));
    EXPECT_EQ(ArrayExtensions::PopLast(list, 4), (Ints{1}));
    EXPECT_EQ(ArrayExtensions::Push(list, 0).front(), 0);
    EXPECT_EQ(ArrayExtensions::PushLast(list, 6).back(), 6);
    EXPECT_EQ(ArrayExtensions::Update(
                  list, [](int v, int i) { return v * i; }, 3, 4),
              (Ints{1, 2, 3, 12, 20}));
    EXPECT_EQ(ArrayExtensions::Create(3, [](int i) { return i * i; }), (Ints{0, 1, 4}));
    EXPECT_THROW(ArrayExtensions::RemoveAt(list, 4, 2), engine::OutOfRangeError);
    EXPECT_THROW(ArrayExtensions::InsertAt(list, 0, 6), engine::OutOfRangeError);
    EXPECT_EQ(list.size(), 5u);
}

TEST(Sequences, RunWhileTheyAreReadAndAgainWithEachReading) {
    using Linq = LINQEnumerableExtensions;
    int next = 0, seen = 0;
    auto endless = Linq::Generate([&]() -> std::optional<int> { return ++next; });
    auto counted = Linq::Do(Linq::TakeUntil(endless, [](int n) { return n % 5 == 0; }), [&](int) { ++seen; });
    EXPECT_EQ(next, 0);
    EXPECT_EQ(counted.ToList(), (Ints{1, 2, 3, 4}));
    EXPECT_EQ(counted.ToList(), (Ints{6, 7, 8, 9}));
    EXPECT_EQ(seen, 8);

    Ints list{1, 2, 3};
    EXPECT_EQ(CollectionExtensions::ButFirst(list).ToList(), (Ints{2, 3}));
    EXPECT_EQ(CollectionExtensions::ButLast(list).ToList(), (Ints{1, 2}));
    EXPECT_EQ(CollectionExtensions::RotateLeft(list).ToList(), (Ints{2, 3, 1}));
    EXPECT_EQ(CollectionExtensions::RotateRight(list).ToList(), (Ints{3, 1, 2}));
    EXPECT_EQ(Linq::Combine(list, Linq::Single(10, 2), std::plus<int>()).ToList(), (Ints{11, 12}));
    EXPECT_EQ(Linq::Distinct(Ints{1, 11, 2, 21}, [](int n) { return n % 10; }).ToList(), (Ints{1, 2}));
    EXPECT_EQ(CollectionExtensions::RotateLeft(Ints{}).ToList(), Ints{});
    auto empty = CollectionExtensions::RotateRight(Ints{});  // fails when it is read, not here
    EXPECT_THROW(empty.ToList(), engine::InvalidOperationError);
    auto broken = Linq::Do(list, std::function<void(int)>());
    EXPECT_THROW(broken.ToList(), engine::ArgumentNullError);

    struct File {
        int closed = 0;
        void Close() { ++closed; }
    };
    auto file = std::make_shared<File>();
    for (auto& open : Linq::UseLINQDisposible(file)) {
        EXPECT_EQ(open->closed, 0);
        break;
    }
    EXPECT_EQ(file->closed, 1);
}

TEST(Dictionaries, RefuseAKeyTwice) {
    engine::OrderedMap<std::string, int> map;
    EXPECT_TRUE(DictionaryExtensions::AddIfNotExists<std::string>(map, "a", 1));
    EXPECT_FALSE(DictionaryExtensions::AddIfNotExists<std::string>(map, "a", 2));
    std::vector<std::pair<std::string, int>> pairs{{"b", 2}, {"a", 3}, {"c", 4}};
    EXPECT_THROW(DictionaryExtensions::AddRange(map, pairs), engine::ArgumentError);
    EXPECT_EQ(CollectionExtensions::Pop<std::string>(map, "b"), 2);
    EXPECT_EQ(map.size(), 1u);
    EXPECT_THROW(CollectionExtensions::Pop<std::string>(map, "b"), std::exception);
}

}  // namespace
