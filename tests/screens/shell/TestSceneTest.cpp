// The developers' scene says what it is there for: who tells of which failure.

#include <mutex>

#include "Game.h"
#include "engine/base/Log.h"
#include "engine/gpu/Texture.h"
#include "engine/play/ScriptPlayer.h"
#include "engine/run/Loop.h"
#include "engine/run/Threads.h"
#include "engine/scene/Scene.h"
#include "screens/shell/TestManager.h"
#include "support/ScriptedServer.h"
#include "support/Testing.h"

using namespace engine;

TEST(TestScene, ShowsAPictureAndTellsOfEachFailure) {
    auto picture = Texture2D::FromPixels(8, 4, std::vector<uint8_t>(8 * 4 * 4, 255))->EncodeToPng();
    ScriptedServer server([&](auto& connection, const std::string& path, auto&) {
        bool found = path == "/test/test.png";
        connection.Answer(found ? "200 OK" : "404 Not Found", "",
                          found ? std::string_view((const char*)picture.data(), picture.size()) : "nothing here");
        return true;
    });
    std::mutex mutex;
    std::string told;
    Log::Listener listener = [&](const std::string& text, const std::string&, LogType) {
        std::lock_guard hold(mutex);
        told += text + "\n";
    };
    auto heard = [&](const std::string& text) {
        std::lock_guard hold(mutex);
        return told.find(text) != told.npos;
    };
    Log::AddThreadedListener(listener);
    SetUpGame();
    Scene::LoadFile("test-scene.xml");
    Loop::Step(0.1);
    auto& test = *Scene::FindComponent<TestManager>();
    test.Host = server.Url("/");
    auto waitFor = [](auto done) {
        while (!done()) {
            Loop::Step(0.1);
            WaitForBackground(0.1);
        }
    };
    auto tap = [&](const char* button, const char* answer) {
        ScriptPlayer(std::string("tap ") + button, "steps").Run();
        waitFor([&] { return heard(answer); });
    };
    tap("TestPNG", "Response succesfully completed");
    waitFor([&] { return test.StatusMessage->GetText() == "TextureSet"; });
    EXPECT_EQ(test.TextureDisplay->GetTexture()->Width(), 8);
    test.TestImage = "missing.png";
    tap("TestPNG", "Status Code: 404");
    tap("TestThread", "Unhandled exception");
    tap("TestPool", "Work item exception: ");
    tap("TestException", "A tester asked for this exception");
    tap("TestParallel", "A parallel task failed on request");
    tap("TestLoop", "A parallel loop failed on request");
    tap("TestTask", "Task Unobserved exception:A task failed on request: 20");
    Log::RemoveThreadedListener(listener);
    Loop::Reset();
}
