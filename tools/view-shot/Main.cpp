// Opens any screen, popup or widget with sample data and writes a picture of it:
//
//   view-shot PopupView popup.png [--size 1080x1920] [--after 2] [--language zh-TW]
//   view-shot PopupView.long popup.png           with other data, see Samples.cpp
//   view-shot widgets/Switch switch.png          any other template below content/views, as it stands
//
// The picture is taken after that many seconds, so that motions can be looked at too.

#include <unistd.h>

#include <filesystem>

#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/PictureFiles.h"
#include "engine/gpu/Texture.h"
#include "engine/run/Loop.h"
#include "engine/scene/Template.h"
#include "ui/view/UIViewController.h"
#include "view-shot/Room.h"
#include "view-shot/Samples.h"

using namespace engine;

int main(int count, char** words) {
    std::vector<std::string> names;
    IVec2 size{1080, 1920};
    double after = 2;
    std::string language = "en";
    try {
        for (int i = 1; i < count; ++i) {
            std::string word = words[i];
            if (word == "--size" && i + 1 < count) {
                auto sides = Split(words[++i], "x");
                if (sides.size() == 2) size = {int(ReadInt(sides[0]).value_or(0)), int(ReadInt(sides[1]).value_or(0))};
                if (size.x < 1 || size.y < 1) throw ArgumentError("--size needs two numbers, as 720x1280");
            } else if (word == "--after" && i + 1 < count) {
                after = ReadFloat(words[++i]).value_or(after);
            } else if (word == "--language" && i + 1 < count) {
                language = words[++i];
            } else {
                names.push_back(word);
            }
        }
        if (names.size() != 2) {
            fprintf(stderr, "Usage: view-shot VIEW PICTURE.png [--size 1080x1920] [--after 2] [--language zh-TW]\n");
            return 1;
        }
        auto folder = std::filesystem::temp_directory_path() / ("kovrel-view-shot-" + std::to_string(getpid()));
        Graphics::Init({nullptr, size.x, size.y});
        Graphics::DrawOnDemand(true);
        OpenRoom(folder.string(), language);

        auto sample = ViewSamples().find(names[0]);
        if (sample != ViewSamples().end()) {
            sample->second();
        } else {
            Template::Open("views/" + names[0] + ".xml")
                .Create(&UIViewController::Instance()->UICamera().GetTransform());
        }
        for (int frame = 0; frame < after * 30; ++frame) Loop::Step(1 / 30.0);
        Texture2D picture(size.x, size.y);
        picture.ReadPixels({0, 0, float(size.x), float(size.y)});
        // A window shows no transparency either.
        Files::Write(names[1], WritePng(size.x, size.y, picture.GetPixels32(), false));
        CloseRoom();
        Graphics::Shutdown();
        std::filesystem::remove_all(folder);
        return 0;
    } catch (const std::exception& e) {
        fprintf(stderr, "%s\n", e.what());
        return 1;
    }
}
