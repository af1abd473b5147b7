#include "core/ProjectPath.h"
#include "core/util/Diagnostics.h"
#include "core/util/FileExtensions.h"
#include "core/util/ObjectPool.h"
#include "core/util/PriorityQueue.h"
#include "core/util/RingBuffer.h"
#include "engine/run/Loop.h"
#include "support/Testing.h"

using namespace CoreExtensions;

namespace {

TEST(PriorityQueue, GivesTheSmallestFirst) {
    Collections::PriorityQueue<int> queue;
    std::vector<int> numbers{5, 1, 3, 3, 9, 0, 7}, sorted = numbers, popped;
    for (int number : numbers) queue.Push(number);
    EXPECT_TRUE(queue.Contains(9));
    while (!queue.Empty()) popped.push_back(queue.Pop());
    std::sort(sorted.begin(), sorted.end());
    EXPECT_EQ(popped, sorted);
    EXPECT_THROW(queue.Pop(), engine::OutOfRangeError);
}

TEST(RingBuffer, GoesRoundAndRefusesWhatDoesNotFit) {
    Collections::RingBuffer<char> ring(4);
    for (char c : std::string("abc")) ring.Write(c);
    for (char c : std::string("abc")) EXPECT_EQ(ring.Read(), c);
    ring.Write(std::string("def"));
    auto refused = [&](auto&& call) -> std::string {
        try {
            call();
        } catch (const engine::OutOfRangeError& e) {
            return e.what();
        }
        return "accepted";
    };
    std::string five(5, ' '), three(3, ' ');
    EXPECT_EQ(refused([&] { ring.Write(std::string("xy")); }), "Queue Almost Full!");
    EXPECT_EQ(refused([&] { ring.Read(std::span(five)); }), "Queue Almost Empty!");
    ring.Write('g');
    EXPECT_EQ(refused([&] { ring.Write('h'); }), "Queue Full!");
    ring.Read(std::span(three));
    EXPECT_EQ(three, "def");
    EXPECT_EQ(ring.Read(), 'g');
    EXPECT_EQ(refused([&] { ring.Read(); }), "Queue Empty!");
}

TEST(Pools, HandOutWhatCameBackFirst) {
    ObjectPool<int> pool(2);
    auto a = pool.Take(), b = pool.Take(), c = pool.Take();
    EXPECT_EQ(pool.Count(), 0);
    pool.Recycle(b);
    pool.Recycle(a);
    EXPECT_EQ(pool.Take(), b);

    struct Petal : engine::Component {};
    ComponentPool<Petal> petals(1);
    engine::Ref<Petal> one = petals.Take({1, 2, 3}, engine::Quat(1, 0, 0, 0)), two = petals.Take();
    EXPECT_EQ(one->GetTransform().Position(), engine::Vec3(1, 2, 3));
    bool freed = false;
    petals.Recycle(one, 0.25f, [&] { freed = !one->Owner().ActiveSelf(); });
    petals.Recycle(two);
    EXPECT_FALSE(two->Owner().ActiveSelf());
    for (int i = 0; i < 4; ++i) engine::Loop::Step(0.1);
    EXPECT_TRUE(freed);
    EXPECT_FALSE(one->Owner().ActiveSelf());
    EXPECT_EQ(petals.Count(), 2);
    EXPECT_EQ(petals.Take().Get(), two.Get());
    engine::Loop::Reset();
}

TEST(FileExtensions, SaveAndLoadBelowTheGamesFolders) {
    TestFolder folder;
    ProjectPath::SetFolders(folder.File("player"), folder.File("content"));
    FileExtensions::SaveToPersistentDataPath(std::string("héllo"), "notes", "a.txt");
    FileExtensions::SaveToDataPath(std::vector<uint8_t>{1, 0, 2}, "", "b.bin");
    FileExtensions::SaveTo(std::string(), folder.File("never/c.txt"));
    EXPECT_EQ(FileExtensions::LoadFromPeristantDataPath_AsString("a.txt", "notes"), "héllo");
    EXPECT_EQ(FileExtensions::LoadFromDataPath_AsBytes("b.bin")->size(), 3u);
    EXPECT_EQ(FileExtensions::LoadFromDataPath_AsString(""), std::nullopt);
    EXPECT_FALSE(std::filesystem::exists(folder.Path() / "never"));
    ProjectPath::SetFolders("");
}

TEST(Diagnostics, TellWhatHappenedWhere) {
    engine::Value look(engine::ValueMap{
        {"Id", 7}, {"Name", "Ball"}, {"Items", engine::ValueList{1, 2}}, {"Owner", engine::ValueMap{{"Level", 3}}}});
    EXPECT_EQ(ObjectDumper::GetObjectValue(look),
              "Id=7    Name=Ball       Items=...       Owner={ }\r\n  Items: 1\r\n  Items: 2\r\n  Owner: Level=3\r\n");
    std::string report;
    try {
        try {
            throw engine::Error("the disk is full");
        } catch (...) {
            std::throw_with_nested(engine::Error("the look was not saved"));
        }
    } catch (const std::exception& e) {
        report = ExceptionExtensions::ToLogString(e);
    }
    for (const char* part : {"   Method Name: TestBody\r\n", "   Message: the look was not saved\r\n",
                             "Inner Exception Info:\r\n      Message: the disk is full\r\n", "   Device Memory: "}) {
        EXPECT_NE(report.find(part), report.npos) << part << " in " << report;
    }
    EXPECT_EQ(ExceptionExtensions::ToLogString(engine::Error("x")).find("Inner"), report.npos);
}

}  // namespace
