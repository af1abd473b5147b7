// The game program: reads the command line, opens the first scene and runs frames.

#include <SDL.h>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/Texture.h"
#include "engine/run/Loop.h"

using namespace engine;

namespace {

constexpr const char* Help = R"(Usage: kovrel [options]

  --headless       no window; everything is drawn as usual
  --frames N       stop after N frames
  --shot FILE.png  write the last frame as a picture
  --size WxH       size of the picture in pixels, 540x960 unless told
  --data FOLDER    where the player's files live
  --script FILE    play the steps of a file: tap NAME, drag NAME DX DY, type TEXT, wait SECONDS, until NAME, shot FILE
  --help           this text
)";

struct Options {
    bool headless = false, help = false;
    int frames = 0;
    std::string shot, data, script;
    IVec2 size{540, 960};
};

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
        auto value = [&]() -> std::string {
            if (++i >= count) throw ArgumentError(option + " needs a value");
            return words[i];
        };
        if (option == "--headless") {
            options.headless = true;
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
            if (!Files::Exists(options.script)) throw IoError("There is no file " + options.script);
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

void WriteShot(const std::string& file) {
    Texture2D picture(Graphics::Width(), Graphics::Height());
    picture.ReadPixels({0, 0, float(Graphics::Width()), float(Graphics::Height())});
    Files::Write(file, picture.EncodeToPng());
}

int Play(const Options& options) {
    SDL_Window* window = nullptr;
    if (!options.headless) {
        if (SDL_Init(SDL_INIT_VIDEO) != 0) {
            throw NotSupportedError(std::string("No window can be opened (") + SDL_GetError() +
                                    "); --headless runs without one");
        }
        window = SDL_CreateWindow("Kovrel", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, options.size.x,
                                  options.size.y, Graphics::WindowFlags());
        if (!window) throw NotSupportedError(std::string("No window can be opened: ") + SDL_GetError());
        Loop::Add(Phase::Input, "window", [] {
            for (SDL_Event event; SDL_PollEvent(&event);) {
                if (event.type == SDL_QUIT) Loop::Quit();
            }
        });
    }
    Graphics::Init({window, options.size.x, options.size.y});
    int code = Loop::Run(options.frames);
    if (!options.shot.empty()) WriteShot(options.shot);
    Loop::Reset();
    Graphics::Shutdown();
    if (window) SDL_DestroyWindow(window);
    SDL_Quit();
    return code;
}

}  // namespace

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
