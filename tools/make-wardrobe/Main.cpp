// Makes what the avatar is made of and wears, from content/wardrobe.csv and a data package:
//
//   make-wardrobe make <project> <data package> <assets> [--first]    what is missing or changed; --first: her and the
//                                                                     outfit that everybody begins with
//   make-wardrobe look <assets> <picture.png> --wear 4 --each 9,19,41+92 --pose 1,3 --turn 0,180
//                                                                     a sheet of pictures, one for each combination;
//                                                                     also --face, --skin, --size, --columns, and
//                                                                     --frame 1.6,0.4 for the metres of her that it
//                                                                     shows
//   make-wardrobe thumbnails <assets> <picture.png>                   all of them side by side
#include <cstdio>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/file/Stream.h"
#include "engine/gpu/Texture.h"
#include "io/imaging/PvrDecoder.h"
#include "make-wardrobe/Paint.h"
#include "make-wardrobe/Stage.h"
#include "make-wardrobe/Wardrobe.h"

using namespace engine;
using namespace wardrobe;

namespace {

// Look counts on an empty string giving one empty word: --each and --face are empty by default,
// and their loops still have to run once to make a picture.
std::vector<std::string> List(const std::string& words) {
    std::vector<std::string> list;
    for (auto word : Split(words, ",")) list.emplace_back(word);
    return list;
}

// One picture for each combination of what the lists name, ten in a row.
int Look(const std::vector<std::string>& words) {
    std::map<std::string, std::string> given = {{"--wear", ""},        {"--each", ""},      {"--pose", "1"},
                                                {"--face", ""},        {"--turn", "0"},     {"--skin", "E3B48E"},
                                                {"--size", "270x450"}, {"--columns", "10"}, {"--frame", "0.85,1.85"}};
    // Options start after look, the assets and the picture, and come in pairs of name and value.
    // The map holds all the known names, so a name that isn't in it, or one without a value, ends
    // the run. A name given twice keeps its last value.
    for (size_t i = 3; i < words.size(); i += 2) {
        if (i + 1 == words.size() || !given.contains(words[i])) throw ArgumentError("What is " + words[i] + "?");
        given[words[i]] = words[i + 1];
    }
    const auto frame = List(given["--frame"]);
    // 270x450 becomes 270,450, so that List can take it apart. A word that isn't a number falls
    // back to the default, but a missing second number makes at() throw.
    const auto size = List(Replace(given["--size"], "x", ","));
    const int width = int(ReadInt(size.at(0)).value_or(270)), height = int(ReadInt(size.at(1)).value_or(450));
    Stage stage(words[1]);
    std::vector<Picture> cells;
    // The turn changes fastest and the skin slowest: --each 9,19 with --turn 0,180 gives 9 from
    // both sides, then 19 from both sides.
    for (auto& skin : List(given["--skin"])) {
        const Rgb tone = FromHex(skin);
        stage.Skin({tone.r, tone.g, tone.b});
        for (auto& one : List(given["--each"])) {
            // One stage serves every combination, so the clothes of the last one come off before
            // the next are put on.
            stage.TakeOff();
            // --wear 4 with 41+92 becomes 4,41,92. Without --wear the text begins with a comma,
            // hence the check for empty ids.
            for (auto& id : List(given["--wear"] + "," + Replace(one, "+", ","))) {
                if (!id.empty()) stage.Wear("3DPackages/Material/texture_c_hd_pvretc2." + id + ".efa");
            }
            for (auto& pose : List(given["--pose"])) {
                stage.Play("3DPackages/Animation/animation." + pose + ".efa");
                for (auto& face : List(given["--face"])) {
                    // A face is played on top of the pose, which isn't played again between faces.
                    if (!face.empty()) stage.Play("3DPackages/Animation/animation." + face + ".efa");
                    for (auto& turn : List(given["--turn"])) {
                        Stage::View view;
                        view.at.y = ReadFloat(frame.at(0)).value_or(view.at.y);
                        view.height = ReadFloat(frame.at(1)).value_or(view.height);
                        view.turn = ReadFloat(turn).value_or(0);
                        cells.push_back(stage.Shoot(view, width, height));
                    }
                }
            }
        }
    }
    // Fewer pictures than columns make a narrower sheet. The rows are rounded up: 23 pictures in
    // 10 columns take (23 + 9) / 10 = 3 rows.
    const int columns = std::min(int(cells.size()), int(ReadInt(given["--columns"]).value_or(10)));
    const int rows = (int(cells.size()) + columns - 1) / columns;
    // Filled with 255, so places left over in the last row stay white.
    Picture sheet{columns * width, rows * height,
                  std::vector<uint8_t>(size_t(columns * width * rows * height) * 4, 255)};
    for (int i = 0; i < int(cells.size()); ++i) {
        // Rows of pixels count from the bottom, so the first pictures get the highest offset. In 3
        // rows of 10 at 270x450, picture 12 lands at left 540, bottom 450.
        const int left = i % columns * width, bottom = (rows - 1 - i / columns) * height;
        for (int y = 0; y < height; ++y) {
            memcpy(&sheet.rgba[size_t((bottom + y) * sheet.width + left) * 4],
                   &cells[size_t(i)].rgba[size_t(y * width) * 4], size_t(width) * 4);
        }
    }
    Files::Write(words[2], WritePng(sheet.width, sheet.height, sheet.rgba, false));
    return 0;
}

// All thumbnails side by side, in the order of their ids.
int Thumbnails(const std::string& assets, const std::string& to) {
    // Each thumbnail is read as 256 pixels wide and drawn at half its size, in a cell of 128.
    constexpr int Side = 256, Columns = 20;
    const std::string folder = assets + "/Images/2x/3DPackages/Asset";
    auto files = Files::List(folder);
    // Compared as numbers, since as text 10 would come before 9.
    std::sort(files.begin(), files.end(), [](auto& a, auto& b) { return atoi(a.c_str()) < atoi(b.c_str()); });
    const int rows = (int(files.size()) + Columns - 1) / Columns;
    Picture sheet{Columns * Side / 2, rows * Side / 2, {}};
    sheet.rgba.assign(size_t(sheet.width * sheet.height) * 4, 240);
    for (int i = 0; i < int(files.size()); ++i) {
        PvrDecoder decoder;
        decoder.Decode(std::make_shared<MemoryStream>(Files::ReadBytes(Files::Join(folder, files[size_t(i)]))));
        const auto pixels = decoder.CreateTexture(false, false, 0, 0, 0)->GetPixels32();
        const int left = i % Columns * Side / 2, bottom = (rows - 1 - i / Columns) * Side / 2;
        for (int p = 0; p < Side * Side / 4; ++p) {
            // Takes every second pixel of every second row. For p = 129, which is x 1 and y 1 in
            // the cell, the source is pixel 2 * 256 + 2 = 514.
            const uint8_t* from = &pixels[size_t((p / (Side / 2) * 2 * Side + p % (Side / 2) * 2) * 4)];
            uint8_t* pixel = &sheet.rgba[size_t(((bottom + p / (Side / 2)) * sheet.width + left + p % (Side / 2)) * 4)];
            // Blends over the grey by the alpha of the thumbnail: a colour of 100 at alpha 128
            // over 240 gives (12800 + 30480) / 255 = 169.
            for (int c = 0; c < 3; ++c) pixel[c] = uint8_t((from[c] * from[3] + pixel[c] * (255 - from[3])) / 255);
        }
    }
    Files::Write(to, WritePng(sheet.width, sheet.height, sheet.rgba, false));
    return 0;
}

}  // namespace

int main(int count, char** words) {
    const std::vector<std::string> all(words + 1, words + count);
    try {
        // --first counts only as the very last word.
        if (all.size() >= 4 && all[0] == "make")
            return MakeWardrobe(all[1], all[2], all[3], all.back() == "--first") ? 0 : 1;
        if (all.size() >= 3 && all[0] == "look") return Look(all);
        if (all.size() == 3 && all[0] == "thumbnails") return Thumbnails(all[1], all[2]);
        fprintf(stderr,
                "make-wardrobe make <project> <data package> <assets> [--first]\n"
                "make-wardrobe look <assets> <picture.png> [--wear ids] [--each ids] [--pose ids] [--face ids] "
                "[--skin colours] [--turn degrees] [--frame middle,height]\n");
        // 2 stands for a command that wasn't understood, 1 for work that failed.
        return 2;
    } catch (const std::exception& failure) {
        fprintf(stderr, "%s\n", failure.what());
        return 1;
    }
}
