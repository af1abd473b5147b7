/*
 * Checks the device layer: settings kept per player folder, language and folders taken from the
 * environment, queued input, and the window that feeds it. Much of this state is static and shared
 * by the whole process, so tests put it back at their end. Input and system events are pushed
 * first and take effect when Loop::Step runs a frame; a test therefore pushes, steps, and then
 * compares what its listeners wrote into one string.
 */
#include <SDL2/SDL.h>
#include <stdlib.h>

#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/device/StoredSettings.h"
#include "engine/device/Window.h"
#include "engine/file/Files.h"
#include "engine/run/Loop.h"
#include "support/Testing.h"

using namespace engine;
using Pointer = PointerEvent::Phase;

TEST(StoredSettings, OutliveTheGame) {
    TestFolder first, second;
    Device::SetPlayerFolder(first.Path());
    StoredSettings::SetInt("chest", 3);
    StoredSettings::SetFloat("volume", 0.1f);
    StoredSettings::SetText("UDID", "a\"b");
    StoredSettings::SetText("gone", "x");
    StoredSettings::Delete("gone");
    // The frame writes the settings to disk, as the next line checks. "late" is set after it, so
    // the change of folder has to save that one.
    Loop::Step(0);
    EXPECT_NE(Files::ReadText(first.File("settings.json")).find("chest"), std::string::npos);
    StoredSettings::SetInt("late", 1);

    Device::SetPlayerFolder(second.Path());  // another installation
    EXPECT_FALSE(StoredSettings::Has("chest"));
    std::string id = Device::UniqueIdentifier();
    // The identifier belongs to the folder: the first folder gets another, and coming back to the
    // second gives this one again.
    EXPECT_EQ(id.size(), 32u);

    Device::SetPlayerFolder(first.Path());
    // 3 + 1 + the default 9 = 13.
    EXPECT_EQ(StoredSettings::GetInt("chest") + StoredSettings::GetInt("late") + StoredSettings::GetInt("none", 9), 13);
    EXPECT_EQ(StoredSettings::GetFloat("volume"), 0.1f);
    EXPECT_EQ(StoredSettings::GetText("UDID") + StoredSettings::GetText("gone", "?"), "a\"b?");
    EXPECT_NE(Device::UniqueIdentifier(), id);
    Device::SetPlayerFolder(second.Path());
    EXPECT_EQ(Device::UniqueIdentifier(), id);

    // The file changes behind the settings already in use. Going to the first folder, reading
    // there once and coming back makes them load it anew. Text that breaks off counts as no
    // settings, so "a" gives its default.
    Files::Write(second.File("settings.json"), "{\"a\":");
    Device::SetPlayerFolder(first.Path());
    StoredSettings::Has("");
    Device::SetPlayerFolder(second.Path());
    EXPECT_EQ(StoredSettings::GetInt("a", 5), 5);
    // Back to the default folder, which the next test expects to follow the environment.
    Device::SetPlayerFolder("");
}

TEST(Device, KnowsLanguageRegionAndFolder) {
    struct {
        const char *locale, *region;
        SystemLanguage language;
    } cases[] = {{"zh_TW.UTF-8", "Taiwan", SystemLanguage::ChineseTraditional},
                 {"en_US.UTF-8", "United States", SystemLanguage::English},
                 {"pt_BR.UTF-8", "Brazil", SystemLanguage::Portuguese},
                 {"ca_AD.UTF-8", "Andorra", SystemLanguage::Other},
                 {"en_ZW.UTF-8", "Zimbabwe", SystemLanguage::English},
                 {"zh_CN.UTF-8", "China", SystemLanguage::Other},
                 {"en_QQ.UTF-8", "QQ", SystemLanguage::English},
                 {"C", "", SystemLanguage::Other}};
    // Cleared so that the machine's own setting can't influence the cases.
    unsetenv("LANGUAGE");
    for (auto& one : cases) {
        setenv("LANG", one.locale, 1);
        EXPECT_EQ(Device::RegionName(), one.region);
        EXPECT_EQ(Device::Language(), one.language) << one.locale;
    }
    setenv("XDG_DATA_HOME", "/data", 1);
    EXPECT_EQ(Device::PlayerFolder(), "/data/kovrel");
    // A relative XDG_DATA_HOME is ignored, and the folder under HOME is used instead.
    setenv("XDG_DATA_HOME", "relative", 1);
    setenv("HOME", "/home/zoe", 1);
    EXPECT_EQ(Device::PlayerFolder(), "/home/zoe/.local/share/kovrel");
    // Only the refusal is tested: a file address must not be opened.
    EXPECT_FALSE(Device::OpenAddress("file:///etc/passwd"));
}

TEST(Input, ArrivesInOrderOnceAFrame) {
    Input::Reset();
    std::string heard;
    Input::OnPointer.Add([&](const PointerEvent& event) {
        heard +=
            "DMUC"[int(event.phase)] + std::to_string(event.id) + "@" + std::to_string(int(event.position.x)) + " ";
        if (event.phase == Pointer::Up) Input::Push(PointerEvent{Pointer::Down, 9, {}});  // heard in the next frame
    });
    Input::OnKey.Add([&](const KeyEvent& event) { heard += char(event.key); });
    Input::OnText.Add([&](const std::string& text) { heard += text; });
    Input::Push(PointerEvent{Pointer::Down, 1, {10, 0}});
    // Four moves within one frame are heard as one, at the last position, 14.
    for (float x = 11; x < 15; ++x) Input::Push(PointerEvent{Pointer::Move, 1, {x, 0}});
    Input::Push(PointerEvent{Pointer::Move, 2, {0, 0}});  // never went down
    Input::Push(KeyEvent{true, KeyCode('D')});
    Input::PushText("dé ");
    // Pushing only queues; nobody hears anything before the frame.
    EXPECT_EQ(heard, "");
    Loop::Step(0);
    EXPECT_EQ(heard, "D1@10 M1@14 Ddé ");
    EXPECT_TRUE(Input::WentDown(KeyCode('D')) && Input::IsDown(KeyCode('D')));
    ASSERT_EQ(Input::Pointers().size(), 1u);
    EXPECT_EQ(Input::Pointers()[0].position.x, 14);

    heard.clear();
    Input::Push(PointerEvent{Pointer::Up, 1, {15, 0}});
    Input::Push(KeyEvent{false, KeyCode('D')});
    Loop::Step(0);
    // The key listener writes the key for going down and up alike, hence the "D" here.
    EXPECT_EQ(heard, "U1@15 D");
    EXPECT_TRUE(Input::WentUp(KeyCode('D')) && !Input::WentDown(KeyCode('D')) && !Input::IsDown(KeyCode('D')));
    Loop::Step(0);
    // WentDown and WentUp hold for a single frame, IsDown for as long as the key is held.
    EXPECT_FALSE(Input::WentUp(KeyCode('D')));
    EXPECT_EQ(heard, "U1@15 DD9@0 ");
    Input::Reset();
}

// The video driver without a display takes the same events as a real one.
TEST(Window, TurnsSystemEventsIntoInput) {
    // SDL picks its driver when video starts, so this must come before Window::Open.
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    Input::Reset();
    Window::Open("Test", 400, 300, 0);
    ASSERT_TRUE(Window::IsOpen() && Window::NativeHandle());
    // Read back instead of assuming 400 by 300, as the expected positions are built from the real
    // size.
    int height = Window::Height(), width = Window::Width();
    std::string heard;
    Input::OnPointer.Add([&](const PointerEvent& event) {
        heard += "DMUC"[int(event.phase)] + std::to_string(event.id) + "@" + std::to_string(int(event.position.x)) +
                 "," + std::to_string(int(event.position.y)) + " ";
    });
    auto push = [](uint32_t type, auto&& fill) {
        SDL_Event event{};
        event.type = type;
        fill(event);
        // SDL copies the event into its queue, so the local one may go.
        SDL_PushEvent(&event);
    };
    auto button = [](int x, int y) {
        // Captured by value because the lambda outlives the parameters of the function that
        // returns it.
        return [=](SDL_Event& event) { event.button.button = SDL_BUTTON_LEFT, event.button.x = x, event.button.y = y; };
    };
    auto finger = [](SDL_FingerID id, float x, float y) {
        // SDL gives finger positions as fractions of the window, from 0 to 1.
        return [=](SDL_Event& event) { event.tfinger.fingerId = id, event.tfinger.x = x, event.tfinger.y = y; };
    };
    push(SDL_MOUSEBUTTONDOWN, button(10, 20));
    push(SDL_MOUSEBUTTONUP, button(10, height));
    push(SDL_FINGERDOWN, finger(70, 0.5f, 1));
    push(SDL_FINGERDOWN, finger(80, 0, 1));
    push(SDL_FINGERUP, finger(70, 0.5f, 1));
    push(SDL_FINGERDOWN, finger(90, 0, 1));
    Loop::Step(0);
    std::string half = std::to_string(width / 2);
    // SDL counts y from the top, Input from the bottom, so 20 becomes height - 20. The mouse is
    // pointer 0 and fingers take the lowest free number from 1: finger 70 gets 1 and gives it
    // back, so finger 90 gets 1 while 80 keeps 2.
    EXPECT_EQ(heard,
              "D0@10," + std::to_string(height - 20) + " U0@10,0 D1@" + half + ",0 D2@0,0 U1@" + half + ",0 D1@0,0 ");

    heard.clear();
    push(SDL_APP_WILLENTERBACKGROUND, [](SDL_Event&) {});
    Loop::Step(0);
    EXPECT_TRUE(Loop::Paused());
    push(SDL_APP_DIDENTERFOREGROUND, [](SDL_Event&) {});
    Loop::Step(0);
    EXPECT_FALSE(Loop::Paused());
    // Going to the background cancels the two fingers still down. The mouse button was already up
    // and gets no cancel.
    EXPECT_EQ(heard, "C2@0,0 C1@0,0 ");
    int lost = 0;
    Window::OnDeviceLost.Add([&] { ++lost; });
    push(SDL_RENDER_DEVICE_RESET, [](SDL_Event&) {});
    Loop::Step(0);
    EXPECT_EQ(lost, 1);
    // The listener refers to a local variable, so it must go before the test returns.
    Window::OnDeviceLost.Clear();
    push(SDL_QUIT, [](SDL_Event&) {});
    Loop::Step(0);
    EXPECT_TRUE(Loop::Quitting());
    Window::Close();
    // Clears the quit request, which would otherwise reach later tests.
    Loop::Reset();
    Input::Reset();
}
