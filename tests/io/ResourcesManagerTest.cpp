#include "core/BuildInfo.h"
#include "core/ProjectPath.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/gpu/PictureFiles.h"
#include "engine/run/Loop.h"
#include "engine/scene/SceneObject.h"
#include "io/ResourcesManager.h"
#include "support/ScriptedServer.h"
#include "support/SmallDisk.h"
#include "support/Testing.h"

using namespace engine;

namespace {

struct Loader : testing::Test {
    TestFolder folder;
    std::mutex lock;
    std::vector<std::string> requests;  // "path" or "path since DATE"
    ScriptedServer server{[this](const ScriptedServer::Connection& to, const std::string& path,
                                 const std::string& request) { return Answer(to, path, request); }};
    ResourcesManager& resources = SceneObject::Create("Resources").AddComponent<ResourcesManager>();
    std::vector<std::string> calls;

    Loader() {
        resources.SourcePath = server.Url("/assets/");
        resources.SavePath = folder.File("save/");
    }
    ~Loader() override { Loop::Reset(); }

    bool Answer(const ScriptedServer::Connection& to, const std::string& path, const std::string& request) {
        std::string asked = path;
        if (size_t at = request.find("If-Modified-Since: "); at != request.npos) {
            asked += " since " + request.substr(at + 19, request.find('\r', at) - at - 19);
        }
        {
            std::lock_guard hold(lock);
            requests.push_back(asked);
        }
        std::string date = "Last-Modified: Tue, 01 Dec 2026 08:00:00 GMT\r\n";
        if (path.find("missing") != path.npos) return to.Answer("404 Not Found", "", "sorry"), true;
        if (path.find("same") != path.npos && asked != path) return to.Answer("304 Not Modified", "", ""), true;
        if (path.find("page") != path.npos) return to.Answer("200 OK", "Content-Type: text/html\r\n", "log in"), true;
        if (path.find("photo") != path.npos) {
            auto jpeg = WriteJpeg(8, 4, std::vector<uint8_t>(8 * 4 * 4, 200), 90);
            return to.Answer("200 OK", "", std::string(jpeg.begin(), jpeg.end())), true;
        }
        if (path.find("empty") != path.npos) return to.Answer("200 OK", "", ""), true;
        if (path.find("cut") != path.npos) {
            to.Say("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf of it");
            return false;
        }
        if (path.find("slow") != path.npos) std::this_thread::sleep_for(std::chrono::milliseconds(30));
        to.Answer("200 OK", date, "new " + path);
        return true;
    }
    void Keep(const std::string& name, const std::string& content = "kept") {
        Files::Write(resources.SavePath + name, content);
        Files::SetWriteTime(resources.SavePath + name, DateTime(2026, 11, 5, 7, 8, 9, DateTime::Kind::Utc));
    }
    void Frames(int count) {
        for (; count > 0; --count) {
            Loop::Step(0.016);
            WaitForPool();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    // Frames until it is as expected, and some more in which nothing else may happen.
    template <class F>
    void Until(F&& asExpected) {
        for (int i = 0; i < 5000 && !Locked(asExpected); ++i) Frames(1);
        Frames(8);
    }
    template <class F>
    bool Locked(F&& question) {
        std::lock_guard hold(lock);
        return question();
    }
    void UntilCalls(size_t count) {
        Until([&] { return calls.size() == count; });
    }
    ResourcesManager::Loaded Note() {
        return [this](bool success, const std::string& name, const ResourcesManager::StreamPtr& stream) {
            auto bytes = stream ? stream->ReadToEnd() : std::vector<uint8_t>();
            calls.push_back((success ? "ok " : "failed ") + name + (stream ? ": " : "") +
                            std::string(bytes.begin(), bytes.end()));
        };
    }
};

TEST_F(Loader, AnswersOnceForEachOutcome) {
    struct Case {
        std::string name;
        bool kept, update;
        std::vector<std::string> calls;  // "%" is the name
        std::string left;                // in the save folder afterwards
        bool listed;                     // still in the list of downloads
    };
    std::string since = " since Thu, 05 Nov 2026 07:08:09 GMT";
    int number = 0;
    for (const Case& c : std::vector<Case>{
             {"fresh", false, false, {"ok %: new /assets/%"}, "new /assets/%", false},
             {"slow", false, false, {"ok %: new /assets/%"}, "new /assets/%", false},
             {"query?v=2", false, false, {"ok %: new /assets/%"}, "new /assets/%", false},
             {"empty", false, false, {"ok %"}, "", false},
             {"missing", false, false, {"failed %"}, "", true},
             {"cut", false, false, {}, "", true},
             {"same", true, true, {"ok %: kept"}, "kept", false},
             {"changed", true, false, {"ok %: kept"}, "new /assets/%", false},
             {"changed", true, true, {"ok %: kept", "ok %: new /assets/%"}, "new /assets/%", false},
             {"missing", true, false, {"ok %: kept"}, "kept", false},
             {"missing", true, true, {"ok %: kept", "failed %"}, "kept", false},
             {"cut", true, true, {"ok %: kept"}, "kept", false},
         }) {
        std::string name = "Images/" + std::to_string(++number) + "/" + c.name;
        if (c.kept) Keep(name);
        calls.clear();
        requests.clear();
        auto request = resources.Load(name, Note(), nullptr, c.update);
        EXPECT_EQ(request == nullptr, c.kept) << name;
        EXPECT_TRUE(calls.empty()) << "inside the call: " << name;
        auto named = [&](std::string text) { return Replace(text, "%", name); };
        std::vector<std::string> expected, asked{"/assets/" + name + (c.kept ? since : "")};
        for (auto& call : c.calls) expected.push_back(named(call));
        std::string left = resources.SavePath + Replace(name, "?", "");
        auto content = [&] { return Files::Exists(left) ? Files::ReadText(left) : ""; };
        Until([&] {
            return calls == expected && requests == asked && content() == named(c.left) &&
                   resources.DownloadList().empty() != c.listed;
        });
        EXPECT_EQ(calls, expected) << name;
        EXPECT_EQ(requests, asked);
        EXPECT_EQ(content(), named(c.left)) << name;
        EXPECT_EQ(!resources.DownloadList().empty(), c.listed) << name;
        const_cast<std::vector<std::string>&>(resources.DownloadList()).clear();
    }
}

TEST_F(Loader, AHostThatRefusesTheConnectionIsLeftToTheCallersPatience) {
    auto request = resources.Load("http://127.0.0.1:1/pic.png", Note());
    Until([&] { return request->IsDone(); });
    EXPECT_TRUE(calls.empty());
    EXPECT_EQ(resources.DownloadList(), std::vector<std::string>{"http://127.0.0.1:1/pic.png"});
}

TEST_F(Loader, WhoCannotDoWithoutHearsOfABrokenConnection) {
    for (auto [name, answer] : {std::pair("fresh", "there "), std::pair("missing", "lost "), std::pair("cut", "lost "),
                                std::pair("slow", "")}) {
        std::string answers;
        auto request = resources.LoadOrFail(name, [&](bool there) { answers += there ? "there " : "lost "; });
        if (answer == std::string()) request->Abort();  // nobody wants it any more
        Until([&] { return request->IsDone() && answers == answer; });
        EXPECT_EQ(answers, answer) << name;
    }
}

TEST_F(Loader, NamesWithAQueryAreFoundAgain) {
    resources.Load("a/pic.jpg?size=2", Note());
    UntilCalls(1);
    EXPECT_TRUE(resources.Exists("a/pic.jpg?size=2"));
    EXPECT_EQ(resources.Load("a/pic.jpg?size=2", Note()), nullptr);
    Until([&] { return calls.size() == 2 && requests.size() == 2; });
    EXPECT_EQ(calls.size(), 2u);
    // From the host's date, whatever this device's clock says.
    EXPECT_EQ(requests.back(), "/assets/a/pic.jpg?size=2 since Tue, 01 Dec 2026 08:00:00 GMT");
}

TEST_F(Loader, ArchivesKeepToTheWardrobeThatTheyWereAskedFrom) {
    resources.SetWardrobe("wardrobe/2/");
    resources.Load("Avatar/slow.efa", Note());
    resources.SetWardrobe("wardrobe/3/");
    resources.Load("Images/slow.png", Note());
    UntilCalls(2);
    std::sort(requests.begin(), requests.end());
    EXPECT_EQ(requests, (std::vector<std::string>{"/assets/Images/slow.png", "/assets/wardrobe/2/Avatar/slow.efa"}));
    EXPECT_FALSE(resources.Exists("Avatar/slow.efa"));
    resources.SetWardrobe("wardrobe/2/");
    EXPECT_TRUE(resources.Exists("Avatar/slow.efa") && resources.GetStream("Avatar/slow.efa"));
}

TEST_F(Loader, AddressesAreKeptUnderTheirHost) {
    std::string address = server.Url("/u/1/icon.jpg"), place = "Web/" + Replace(address, "http://", "");
    std::vector<std::string> progress;
    resources.Load(
        address, [&](bool success) { calls.push_back(success ? "in place" : "not there"); },
        [&](const std::string& url, int64_t done, int64_t total) {
            if (progress.empty()) progress.push_back(url + Format(" {0}/{1}", done, total));
        });
    EXPECT_EQ(progress, std::vector{address + " 0/1"});
    UntilCalls(1);
    EXPECT_EQ(calls, std::vector<std::string>{"in place"});
    EXPECT_EQ(resources.GetLocalPath(address), resources.SavePath + place);
    EXPECT_EQ(Files::ReadText(resources.SavePath + place), "new /u/1/icon.jpg");
    EXPECT_TRUE(resources.GetStream(place));
    EXPECT_FALSE(resources.GetStream(address));
    resources.Delete(address);
    EXPECT_FALSE(resources.Exists(address));
}

TEST_F(Loader, HostileNamesTouchNothing) {
    Files::Write(folder.File("outside.txt"), std::string_view("mine"));
    Keep("appdb/1/app.db", "catalogue");
    for (std::string name : {"../outside.txt", "Images/../../outside.txt", "http://../outside.txt", "..\\outside.txt",
                             "/etc/passwd", "", "http:///etc/passwd", "https://../appdb/1/app.db"}) {
        calls.clear();
        EXPECT_EQ(resources.Load(name, Note()), nullptr) << name;
        EXPECT_FALSE(resources.Exists(name)) << name;
        resources.Delete(name);
        UntilCalls(1);
        EXPECT_EQ(calls, std::vector{"failed " + name});
    }
    EXPECT_FALSE(resources.GetStream("../outside.txt"));
    auto bytes = std::make_shared<const std::vector<uint8_t>>(3);
    EXPECT_TRUE(resources.CreateMemoryStream(folder.File("outside.txt"), bytes).Wait().Failed());
    EXPECT_TRUE(resources.CreateMemoryStream(resources.SavePath + "../outside.txt", bytes).Wait().Failed());
    EXPECT_TRUE(requests.empty());
    EXPECT_EQ(Files::ReadText(folder.File("outside.txt")), "mine");
    EXPECT_FALSE(resources.Exists("http://appdb/1/app.db"));  // a host that calls itself so
    EXPECT_EQ(Files::ReadText(resources.SavePath + "appdb/1/app.db"), "catalogue");
}

TEST_F(Loader, AFullDiskStillShowsThePictureButKeepsNoFile) {
    Files::Write(resources.SavePath + "Images", std::string_view("a file where a folder should be"));
    resources.Load("Images/a.png", Note());
    resources.Load("Images/b.db", [&](bool success) { calls.push_back(success ? "in place" : "not there"); });
    UntilCalls(2);
    std::sort(calls.begin(), calls.end());
    EXPECT_EQ(calls, (std::vector<std::string>{"not there", "ok Images/a.png: new /assets/Images/a.png"}));
    std::shared_ptr<Texture2D> picture;
    resources.LoadByWebRequest("Images/photo.jpg", [&](auto made) { picture = made; });
    Until([&] { return picture != nullptr; });
}

// The oldest pictures go before the phone is full, but none that she made, and nothing else.
struct FullLoader : Loader {
    void SetUp() override { SmallDisk::RunInOwnProcess(); }
};
TEST_F(FullLoader, LeavesRoomForThePlayer) {
    SmallDisk disk(folder.File("save"));
    for (const char* name : {"users/me/career/1.jpg", "appdb/1/app.db", "Images/old.png", "Images/new.png"})
        Keep(name, std::string(2 << 20, 'x'));
    auto load = [&](int megabytes, const char* name) {
        disk.Leave(megabytes << 10);
        calls.clear();
        resources.Load(name, Note());
        UntilCalls(1);
        EXPECT_EQ(calls.size(), 1u);
    };
    load(15, "Images/a.png");
    EXPECT_FALSE(resources.Exists("Images/old.png"));
    EXPECT_TRUE(resources.Exists("Images/new.png") && resources.Exists("Images/a.png"));
    load(1, "Images/b.png");
    EXPECT_FALSE(resources.Exists("Images/new.png") || resources.Exists("Images/b.png"));
    load(1, "Avatar/shoe.efa");
    EXPECT_TRUE(resources.Exists("Avatar/shoe.efa"));
    EXPECT_TRUE(resources.Exists("users/me/career/1.jpg") && resources.Exists("appdb/1/app.db"));
}

TEST_F(Loader, AWebPageIsNoFileOfTheGame) {
    Keep("page.png", "good");
    resources.Load("page.png", Note(), nullptr, true);
    resources.Load("page.db", Note());
    UntilCalls(3);
    std::sort(calls.begin(), calls.end());
    EXPECT_EQ(calls, (std::vector<std::string>{"failed page.db", "failed page.png", "ok page.png: good"}));
    EXPECT_EQ(Files::ReadText(resources.SavePath + "page.png"), "good");
    EXPECT_FALSE(resources.Exists("page.db"));
}

TEST_F(Loader, JpegsBecomeTexturesAndRubbishDoesNot) {
    std::vector<uint8_t> pixels(8 * 4 * 4, 200);
    auto jpeg = WriteJpeg(8, 4, pixels, 90);
    Files::Write(resources.SavePath + "Web/host/face.jpg", jpeg);
    std::shared_ptr<Texture2D> texture;
    auto take = [&](std::shared_ptr<Texture2D> made) {
        texture = made;
        calls.push_back(made->name);
    };
    resources.LoadByWebRequest("http://host/face.jpg", take);
    resources.LoadByWebRequest("Images/fresh.jpg", take);  // the host answers with a text
    resources.LoadByWebRequest("Images/empty.jpg", take);
    Until([&] { return calls.size() == 1 && requests.size() == 2 && !BackgroundWork::Any(); });
    EXPECT_EQ(calls, std::vector<std::string>{"face.jpg"});
    EXPECT_FALSE(resources.Exists("Images/fresh.jpg"));
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->Width(), 8);
    EXPECT_EQ(requests.size(), 2u);
}

TEST(ResourcesManager, TakesItsPlacesFromTheBuild) {
    TestFolder folder;
    ProjectPath::SetFolders(folder.Path(), ProjectFile("content"));
    SceneObject::Create("Build").AddComponent<BuildManager>();
    auto& first = SceneObject::Create("Resources").AddComponent<ResourcesManager>();
    auto& second = SceneObject::Create("Twice");
    second.AddComponent<ResourcesManager>();
    EXPECT_EQ(ResourcesManager::Instance.Get(), &first);
    EXPECT_EQ(first.SourcePath, "http://127.0.0.1:3737/Projects/kvs/kvs/StreamingAssets/");
    EXPECT_EQ(first.SavePath, folder.Path().string() + "/Files/");
    Ref<SceneObject> twice = &second;
    Loop::Step(0.016);
    EXPECT_FALSE(twice);
    Loop::Reset();
    ProjectPath::SetFolders("");
}

}  // namespace
