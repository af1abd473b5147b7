// Makes the pictures that the game ships from drawings:
//
//   draw-pictures atlas main.xml content/icons content/style/frames
//                                                         all sprites in one texture
//   draw-pictures picture drawing.svg drawing.etc2.pvr    one drawing as a file for the game; also .png and .m4v
//   draw-pictures sheet sheet.png content/icons           all drawings of a folder side by side, to look at
#include <cstdio>

#include "Atlas.h"
#include "Film.h"
#include "VectorPicture.h"
#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/file/Files.h"
#include "io/imaging/PvrWriter.h"

using namespace engine;

namespace {

// A sheet with the lowest row first and colours from 0 to 255. Alpha starts at 255 and neither
// method touches it, so the page stays opaque.
struct Page {
    int width, height;
    std::vector<uint8_t> rgba;
    Page(int w, int h, Vec3 color) : width(w), height(h), rgba(size_t(w) * size_t(h) * 4, 255) {
        Fill(0, 0, w, h, color);
    }
    // Nothing is cut off here or in Put: the area has to lie within the page.
    void Fill(int left, int bottom, int w, int h, Vec3 color) {
        for (int y = bottom; y < bottom + h; ++y) {
            for (int x = left; x < left + w; ++x) {
                for (int c = 0; c < 3; ++c)
                    rgba[(size_t(y) * size_t(width) + size_t(x)) * 4 + size_t(c)] = uint8_t(color[c]);
            }
        }
    }
    // Lays a picture over the page by its alpha. The tint multiplies its colours, so white takes
    // the tint itself and black stays black.
    void Put(const Picture& picture, int left, int bottom, Vec3 tint) {
        for (int y = 0; y < picture.height; ++y) {
            for (int x = 0; x < picture.width; ++x) {
                const uint8_t* from = &picture.rgba[(size_t(y) * size_t(picture.width) + size_t(x)) * 4];
                uint8_t* to = &rgba[(size_t(bottom + y) * size_t(width) + size_t(left + x)) * 4];
                // An alpha of 51 is a share of 0.2, so black on a ground of 247 gives 197.
                float share = float(from[3]) / 255;
                for (int c = 0; c < 3; ++c)
                    to[c] = uint8_t(float(to[c]) * (1 - share) + float(from[c]) * tint[c] * share);
            }
        }
    }
};

// Tells coloured drawings from grey ones by the first fairly opaque pixel whose channels differ by
// more than 20. With 200, 190 and 185 the difference is 15, which still counts as grey.
bool HasColors(const Picture& picture) {
    for (size_t i = 0; i < picture.rgba.size(); i += 4) {
        const uint8_t* pixel = &picture.rgba[i];
        if (pixel[3] > 128 &&
            std::max({pixel[0], pixel[1], pixel[2]}) - std::min({pixel[0], pixel[1], pixel[2]}) > 20) {
            return true;
        }
    }
    return false;
}

// Each drawing large on paper, small on paper and small on ink, eight in a row.
void DrawSheet(const std::string& out, const std::string& folder) {
    constexpr int Cell = 210, Columns = 8;
    const Vec3 paper(247, 241, 232), ink(33, 28, 31);
    auto files = Files::List(folder);
    std::erase_if(files, [](auto& file) { return Files::Extension(file) != ".svg"; });
    // 17 drawings need 3 rows.
    int rows = (int(files.size()) + Columns - 1) / Columns;
    Page page(Cell * Columns, Cell * rows, paper);
    for (int i = 0; i < int(files.size()); ++i) {
        VectorPicture drawing = VectorPicture::Open(Files::Join(folder, files[size_t(i)]));
        // The longer side becomes 1, so a drawing of 48 by 24 is drawn 128 by 64 at the large
        // size.
        Vec2 shape = drawing.Size() / std::max(drawing.Size().x, drawing.Size().y);
        // The page counts upwards but the drawings are read from the top: with 3 rows the first
        // one starts at 420.
        int x = i % Columns * Cell, y = (rows - 1 - i / Columns) * Cell;
        auto put = [&](float side, int left, int bottom, Vec3 tint) {
            Picture picture = drawing.Draw(int(side * shape.x), int(side * shape.y));
            // Drawings with colours of their own are shown untinted.
            page.Put(picture, x + left, y + bottom, HasColors(picture) ? Vec3(1) : tint);
        };
        put(128, 8, 70, ink / 255.f);
        put(48, 10, 10, ink / 255.f);
        // The ink has to be laid before the drawing on it. It leaves a margin of 6 around the 48
        // pixels.
        page.Fill(x + 70, y + 4, 60, 60, ink);
        put(48, 76, 10, Vec3(1));
        // Row and column count from 1, so the tenth drawing is 2.2.
        printf("%d.%d %s\n", i / Columns + 1, i % Columns + 1, files[size_t(i)].c_str());
    }
    Files::Write(out, WritePng(page.width, page.height, page.rgba, false));
}

void DrawPicture(const std::string& from, const std::string& to) {
    VectorPicture drawing = VectorPicture::Open(from);
    // A film renders its own frames, so it branches off before the single picture is drawn.
    if (Files::Extension(to) == ".m4v") return WriteFilm(drawing, to);
    Picture picture = drawing.Draw(int(drawing.Size().x), int(drawing.Size().y));
    // Any other ending than .pvr gets the bytes of a PNG.
    bool forGame = Files::Extension(to) == ".pvr";
    Files::Write(to, forGame ? PvrWriter::Write(picture) : WritePng(picture.width, picture.height, picture.rgba, true));
}

int Run(const std::vector<std::string>& words) {
    // Any number of folders may follow the list's name, but at least one.
    if (words.size() >= 3 && words[0] == "atlas") {
        DrawAtlas({words.begin() + 2, words.end()}, words[1]);
    } else if (words.size() == 3 && words[0] == "picture") {
        DrawPicture(words[1], words[2]);
    } else if (words.size() == 3 && words[0] == "sheet") {
        DrawSheet(words[1], words[2]);
    } else {
        fprintf(stderr,
                "draw-pictures atlas <list.xml> <folders>\ndraw-pictures picture <drawing.svg> <picture.png or .pvr>\n"
                "draw-pictures sheet <picture.png> <folder>\n");
        // Wrong usage ends with 2, a failure while drawing with 1.
        return 2;
    }
    return 0;
}

}  // namespace

int main(int count, char** words) {
    try {
        // The first word is the program's own name.
        return Run({words + 1, words + count});
    } catch (const std::exception& failure) {
        fprintf(stderr, "%s\n", failure.what());
        return 1;
    }
}
