// The game program: reads the command line, opens the first scene and runs frames.

#include <signal.h>

#include "Game.h"
#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/device/Window.h"
#include "engine/file/Content.h"
#include "engine/file/Files.h"
#include "engine/file/HeldFile.h"
#include "engine/gpu/Graphics.h"
#include "engine/play/ScriptPlayer.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"

using namespace engine;

namespace {

constexpr const char* Help = R"(Usage: kovrel [options]

  --headless       no window; everything is drawn as usual
  --frames N       stop after N frames
  --shot FILE.png  write the last frame as a picture
  --size WxH       size of the picture in pixels, 540x960 unless told
  --data FOLDER    where the player's files live
  --script FILE    play the steps of a file, then stop. One step a line:
                     tap NAME, drag NAME DX DY, type TEXT, wait SECONDS, until NAME, shot FILE.png
                   NAME is an object of the scene, or a path to it: ShopToggle, ProductStoreElementView[2]/ProductBtn
  --scene FILE     begin with another scene: test-scene.xml is the developers' own
  --log            tell in the terminal what the game is doing
  --help           this text
)";

struct Options {
    bool headless = false, help = false, log = false;
    int frames = 0;
    std::string shot, data, script, scene = "scene.xml";
    IVec2 size{540, 960};
};

// Serves --frames and --size. The upper limit keeps the number within an int, so the cast loses
// nothing; 0, negative numbers and text that ReadInt can't read end in the same error.
int Count(const std::string& option, std::string_view text) {
    auto number = ReadInt(text);
    if (!number || *number < 1 || *number > 1000000000) {
        throw ArgumentError(option + " needs a number above 0, not \"" + std::string(text) + "\"");
    }
    return int(*number);
}

Options ReadOptions(int count, char** words) {
    Options options;
    for (int i = 1; i < count; ++i) {
        std::string option = words[i];
        // Moves i on to the word after the option, so that the loop doesn't take that word for an
        // option. With "--frames 10" as words 1 and 2, i becomes 2 here and 3 in the loop.
        auto value = [&]() -> std::string {
            if (++i >= count) throw ArgumentError(option + " needs a value");
            return words[i];
        };
        if (option == "--headless") {
            options.headless = true;
        } else if (option == "--log") {
            options.log = true;
        } else if (option == "--help" || option == "-h") {
            options.help = true;
        } else if (option == "--frames") {
            options.frames = Count(option, value());
        } else if (option == "--shot") {
            options.shot = value();
        } else if (option == "--data") {
            options.data = value();
        } else if (option == "--script") {
            options.script = value();
        } else if (option == "--scene") {
            options.scene = value();
        } else if (option == "--size") {
            auto sides = Split(value(), "x");
            if (sides.size() != 2) throw ArgumentError("--size needs two numbers, as 540x960");
            options.size = {Count(option, sides[0]), Count(option, sides[1])};
        } else {
            throw ArgumentError("Unknown option " + option + "; --help lists all");
        }
    }
    return options;
}

// Everything that the first frame needs, and its end in the right order.
struct Session {
    explicit Session(const Options& options) {
        // Players see on the screen what goes wrong; only the game's own faults are told here too.
        if (!options.log) Log::SetPrinted(false, false, false);
        if (!options.data.empty()) Device::SetPlayerFolder(options.data);
        // The file lies in the player's folder, so this must follow SetPlayerFolder; the member is
        // optional because its path is known only here. It comes before SetUpGame, so a second
        // game with the same folder stops before it sets anything up.
        playing.emplace(Files::Join(Device::PlayerFolder(), "playing"));
        if (playing->IsTaken()) throw Error("The game is open already.");
        if (options.headless) {
            setenv("SDL_AUDIODRIVER", "dummy", 0);     // nobody listens either
            setenv("SDL_NO_SIGNAL_HANDLERS", "1", 0);  // they wait for somebody who asks a window
        }
        SetUpGame();
        Window::SetSize(options.size.x, options.size.y);
        if (!options.headless) {
            try {
                Window::Open("Velmora", options.size.x, options.size.y, Graphics::WindowFlags());
            } catch (const NotSupportedError& e) {
                throw Error(std::string(e.what()) + "\nWith --headless the game runs without one.");
            }
            Window::OnResized += [](int width, int height) { Graphics::Resize(width, height); };
            Window::OnUncovered += [] { Graphics::DrawAnew(); };
            Window::OnDeviceLost += [] {
                Graphics::Init({Window::NativeHandle()});
                Graphics::DrawAnew();
            };
        }
        Graphics::Init({Window::NativeHandle(), Window::Width(), Window::Height()});
        Graphics::DrawOnDemand(options.headless);
        // Mistakes show here and not when the player gets there; and a screen that is read opens without a pause.
        for (const std::string& file : Files::List(Content::File("views"))) {
            if (file.ends_with(".xml")) Template::Open("views/" + file);
        }
        Scene::LoadFile(options.scene);
    }
    // Takes things down in an order that matters: the loop first, then the window's handlers,
    // which call Graphics, then Graphics itself and last the window it was given. The playing file
    // is let go after this body, when the members are destroyed.
    ~Session() {
        Loop::Reset();
        Window::OnResized.Clear();
        Window::OnUncovered.Clear();
        Window::OnDeviceLost.Clear();
        Graphics::Shutdown();
        Window::Close();
    }

    // Two games with the same files would undo what the other one stores.
    std::optional<HeldFile> playing;
};

// The script is opened ahead of the session, so an error thrown there comes before the game is set
// up or a window opens.
int Play(const Options& options) {
    std::optional<ScriptPlayer> script;
    if (!options.script.empty()) script = ScriptPlayer::Open(options.script);
    Session session(options);
    std::exception_ptr failure;
    bool played = !script;
    if (script) {
        Loop::Add(Phase::EndOfFrame, "script", [&] {
            try {
                // Advance says whether there is more to do, so played turns true once it returns
                // false. An exception is kept and not thrown through the loop, so that the picture
                // can still be written.
                played = !script->Advance();
            } catch (...) {
                failure = std::current_exception();
            }
            if (played || failure) Loop::Quit();
        });
    }
    for (int ending : {SIGINT, SIGTERM}) {
        // Ctrl+C then ends the loop like another quit, so the picture is written and the session
        // closed. signal takes a plain function pointer, hence a lambda without captures.
        if (options.headless) signal(ending, [](int) { Loop::Quit(); });
    }
    int code = Loop::Run(options.frames, options.headless);
    // The step holds references to locals of this function, so it leaves the loop before they go.
    Loop::Remove("script");
    if (!options.shot.empty()) WriteScreenshot(options.shot);
    if (failure) std::rethrow_exception(failure);
    // A run that is cut short gets here, say by --frames 10 when the script needs 50. A failure
    // also leaves played false, so it has to be thrown first to keep its own message.
    if (!played) throw Error(script->Place() + ": the game ended before this step was done");
    return code;
}

}  // namespace

// An exception derived from std::exception becomes a line on stderr and exit code 1. Catching it
// here also makes sure that the stack is unwound, so ~Session runs for a session that was fully
// made.
int main(int count, char** words) {
    try {
        Options options = ReadOptions(count, words);
        if (options.help) {
            fputs(Help, stdout);
            return 0;
        }
        return Play(options);
    } catch (const std::exception& e) {
        fprintf(stderr, "%s\n", e.what());
        return 1;
    }
}
