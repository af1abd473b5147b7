/*
 * Draws the SVG files of some folders, packs the results into one texture and writes it as a PNG
 * beside an XML list of the sprites' areas. The drawings are first rendered and their clear pixels
 * coloured, then placed in rows by height, then copied with their edges repeated. Placing works on
 * pointers into the entries, so the list keeps the order of the folders, and the entries may not
 * grow once the pointers are taken.
 */
#include "Atlas.h"

#include "VectorPicture.h"
#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"

using namespace engine;

namespace {

// A drawing 24 units wide becomes 36 pixels wide. The list carries this number as its scale.
constexpr float PixelsPerUnit = 1.5f;  // sharp on the finest screens
constexpr int Gap = 8;                 // between sprites, so that they stay apart in the smaller levels of the texture

struct Entry {
    std::string name;
    Picture picture;
    Vec4 border;
    int x = 0, y = 0;
};

// Clear pixels take the colour of their neighbours: where the texture is made smaller they would darken the edges.
void SpreadColors(Picture& picture) {
    // The sums weigh each colour by its alpha, so that faint edge pixels hardly shift the average.
    size_t width = size_t(picture.width), count = width * size_t(picture.height);
    std::vector<uint8_t> known(count);
    std::array<uint64_t, 4> sum{};
    for (size_t i = 0; i < count; ++i) {
        const uint8_t* pixel = &picture.rgba[i * 4];
        known[i] = pixel[3] > 0;
        for (size_t c = 0; c < 3; ++c) sum[c] += uint64_t(pixel[c]) * pixel[3];
        sum[3] += pixel[3];
    }
    // A wholly clear picture has no colour to spread, and the average below would divide by zero.
    if (sum[3] == 0) return;
    for (int round = 0; round < Gap; ++round) {
        // A round reads only what was known before it, so the colours grow by one pixel in each
        // direction. Otherwise a colour would run along a whole row in one round.
        auto before = known;
        for (size_t i = 0; i < count; ++i) {
            if (before[i]) continue;
            size_t x = i % width;
            // At the picture's edge the pixel stands in for its missing neighbour; it is not known
            // yet, so it is passed over.
            for (size_t from : {x > 0 ? i - 1 : i, x + 1 < width ? i + 1 : i, i >= width ? i - width : i,
                                i + width < count ? i + width : i}) {
                if (!before[from]) continue;
                std::copy_n(&picture.rgba[from * 4], 3, &picture.rgba[i * 4]);
                known[i] = 1;
                break;
            }
        }
    }
    // Pixels that no round has reached take the average colour.
    for (size_t i = 0; i < count; ++i) {
        for (size_t c = 0; !known[i] && c < 3; ++c) picture.rgba[i * 4 + c] = uint8_t(sum[c] / sum[3]);
    }
}

// Rows of about one height, the tallest first. The height that they take.
int Place(std::vector<Entry*>& entries, int width) {
    int x = Gap, y = Gap, row = 0;
    for (Entry* entry : entries) {
        // With a width of 256, sprites 100 wide lie at 8 and 116; the third would need 332 and
        // begins a new row.
        if (x + entry->picture.width + Gap > width) x = Gap, y += row + Gap, row = 0;
        entry->x = x, entry->y = y;
        x += entry->picture.width + Gap;
        row = std::max(row, entry->picture.height);
    }
    return y + row + Gap;
}

}  // namespace

void DrawAtlas(const std::vector<std::string>& folders, const std::string& listFile) {
    std::vector<Entry> entries;
    for (const std::string& folder : folders) {
        for (const std::string& file : Files::List(folder)) {
            if (Files::Extension(file) != ".svg") continue;
            VectorPicture drawing = VectorPicture::Open(Files::Join(folder, file));
            std::string name = Files::Name(file);
            Vec2 size = drawing.Size() * PixelsPerUnit;
            entries.push_back({name.substr(0, name.size() - 4),
                               drawing.Draw(int(std::lround(size.x)), int(std::lround(size.y))),
                               drawing.Border() * PixelsPerUnit});
            SpreadColors(entries.back().picture);
        }
    }
    if (entries.empty()) throw ArgumentError("There is nothing to draw.");
    // Sorting the pointers leaves the entries in place, and equal heights keep their order.
    std::vector<Entry*> order;
    for (Entry& entry : entries) order.push_back(&entry);
    std::stable_sort(order.begin(), order.end(),
                     [](Entry* a, Entry* b) { return a->picture.height > b->picture.height; });
    // Each doubling places all sprites again and overwrites their old positions, until the texture
    // is no taller than wide.
    int width = 256, height = Place(order, width);
    while (height > width) height = Place(order, width *= 2);
    // So the smaller levels halve evenly, as far as any screen needs them.
    constexpr int Step = 64;
    // A height of 300 becomes 320.
    height = (height + Step - 1) / Step * Step;

    std::vector<uint8_t> pixels(size_t(width) * size_t(height) * 4);
    std::string list = Format("<atlas picture=\"{0}.png\" scale=\"{1}\">\n",
                              Replace(Files::Name(listFile), Files::Extension(listFile), ""), PixelsPerUnit);
    for (const Entry& entry : entries) {
        const Picture& picture = entry.picture;
        // Half the gap repeats the edge, for sprites that fill their area.
        for (int y = -Gap / 2; y < picture.height + Gap / 2; ++y) {
            for (int x = -Gap / 2; x < picture.width + Gap / 2; ++x) {
                // For a picture 20 pixels wide x runs from -4 to 23, and clamping reads column 0
                // or 19 beyond the edges.
                int fromX = std::clamp(x, 0, picture.width - 1), fromY = std::clamp(y, 0, picture.height - 1);
                size_t from = (size_t(fromY) * size_t(picture.width) + size_t(fromX)) * 4;
                size_t to = (size_t(entry.y + y) * size_t(width) + size_t(entry.x + x)) * 4;
                std::copy_n(&picture.rgba[from], 4, &pixels[to]);
            }
        }
        list += Format("  <sprite name=\"{0}\" area=\"{1} {2} {3} {4}\"", entry.name, entry.x, entry.y, picture.width,
                       picture.height);
        const Vec4& border = entry.border;
        if (border != Vec4(0)) list += Format(" border=\"{0} {1} {2} {3}\"", border.x, border.y, border.z, border.w);
        list += "/>\n";
    }
    std::string base = listFile.substr(0, listFile.size() - Files::Extension(listFile).size());
    Files::Write(base + ".png", WritePng(width, height, pixels, true));
    Files::Write(listFile, list + "</atlas>\n");
}
