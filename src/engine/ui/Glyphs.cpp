/*
 * Finds and opens font files, and draws glyphs into one shared texture. Face::Open gives the same
 * Face for a name as long as somebody holds it. Glyphs::Find looks for a glyph by face, size and
 * pen phase; if it is new, FreeType renders it, the sheet reserves a spot on a shelf and the
 * pixels are copied there. When no spot is left, the sheet is emptied and its generation grows,
 * which makes earlier places worthless.
 */
#include "engine/ui/Glyphs.h"

#include FT_OUTLINE_H
#include <hb-ot.h>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/file/Files.h"
#include "engine/gpu/QuadBatch.h"
#include "engine/ui/Font.h"

namespace engine {

static FT_Library Library() {
    // Started by the first call; if that throws, the static stays unset and the next call tries
    // again.
    static FT_Library library = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made)) throw Error("Letters can't be drawn: the font library doesn't start.");
        return made;
    }();
    return library;
}

// Open can give up before both handles exist, so each is checked.
Face::~Face() {
    if (shaper) hb_font_destroy(shaper);
    if (outlines) FT_Done_Face(outlines);
}

static std::vector<std::string>& Folders() {
    static std::vector<std::string> folders{"/usr/share/fonts", "/usr/local/share/fonts", "/system/fonts",
                                            "/System/Library/Fonts"};
    return folders;
}
void Font::AddFolder(const std::string& folder) {
    auto& folders = Folders();
    // A new folder goes to the front and is searched before the others; a known one keeps its
    // place.
    if (std::find(folders.begin(), folders.end(), folder) == folders.end()) folders.insert(folders.begin(), folder);
}

static std::string PathOf(const std::string& file) {
    for (const std::string& folder : Folders()) {
        if (!Files::FolderExists(folder)) continue;
        for (const std::string& path : Files::List(folder)) {
            if (Files::Name(path) == file) return Files::Join(folder, path);
        }
    }
    return {};
}

std::shared_ptr<Face> Face::Open(const std::string& name) {
    // Weak pointers let a face close with its last user. Opened again it gets a new id, so glyphs
    // drawn for the old one aren't taken for its own.
    static std::unordered_map<std::string, std::weak_ptr<Face>> opened;
    static uint32_t nextId = 0;
    if (auto known = opened[name].lock()) return known;
    size_t mark = name.find('#');
    std::string path = PathOf(name.substr(0, mark)), family = mark == std::string::npos ? "" : name.substr(mark + 1);
    if (path.empty()) return nullptr;
    auto face = std::make_shared<Face>();
    FT_Long index = 0;
    // The number of faces is known only after the first one is open, so the count starts at 1. A
    // family found third leaves index at 2, which HarfBuzz needs below; without a match outlines
    // ends as null.
    for (FT_Long count = 1; index < count; ++index) {
        if (FT_New_Face(Library(), path.c_str(), index, &face->outlines)) return nullptr;
        count = face->outlines->num_faces;
        if (family.empty() || family == face->outlines->family_name) break;
        FT_Done_Face(std::exchange(face->outlines, nullptr));
    }
    if (!face->outlines) return nullptr;
    hb_blob_t* blob = hb_blob_create_from_file(path.c_str());
    hb_face_t* shape = hb_face_create(blob, unsigned(index));
    face->shaper = hb_font_create(shape);
    hb_ot_font_set_funcs(face->shaper);
    face->unitsPerEm = float(hb_face_get_upem(shape));
    // The font keeps its own reference to the face, and the face one to the blob, so ours can be
    // dropped.
    hb_face_destroy(shape);
    hb_blob_destroy(blob);
    face->id = nextId++;
    opened[name] = face;
    return face;
}

namespace {

// One row of glyphs: y is its lower edge, x the next free column.
struct Shelf {
    int y, height, x;
};
struct Sheet {
    static constexpr int Side = 2048;
    std::shared_ptr<Texture2D> texture;
    std::vector<Shelf> shelves;
    std::unordered_map<uint64_t, Glyphs::Place> places;
    uint32_t generation = 0;

    // Empties the sheet, or makes a texture where there is none alive. Places and shelves must go
    // together, or old places would point at new letters.
    void Begin() {
        if (!texture || !texture->Alive()) {
            texture = std::make_shared<Texture2D>(Side, Side, TextureFormat::Alpha8);
            texture->name = "Letters";
            texture->wrapMode = WrapMode::Clamp;
        }
        shelves.clear();
        places.clear();
        std::vector<uint8_t> pixels(size_t(Side) * Side);
        constexpr int Spot = 4;
        // Four pixels fit on an empty sheet, so the result is used unchecked: the spot is 1, 1 and
        // its middle 3, 3, with white all around it.
        IVec2 white = *Reserve(Spot, Spot);
        for (int y = 0; y < Spot; ++y) std::fill_n(&pixels[size_t((white.y + y) * Side + white.x)], Spot, uint8_t(255));
        texture->LoadRawTextureData(pixels);
        texture->Apply(false);
        QuadBatch::ShareWhite(texture, (Vec2(white) + float(Spot) / 2) / float(Side));
        ++generation;
    }

    // Rows of about one height; a free pixel lies around each letter.
    std::optional<IVec2> Reserve(int width, int height) {
        width += 1, height += 1;
        // Rounding to fours lets similar heights share a shelf: 17 rows plus the free one make 20.
        // A shelf of 24 takes them, one of 28 doesn't, as more than a fifth would be wasted.
        const int tall = (height + 3) / 4 * 4;
        for (Shelf& shelf : shelves) {
            if (tall > shelf.height || tall * 5 < shelf.height * 4 || shelf.x + width > Side) continue;
            IVec2 spot{shelf.x, shelf.y};
            shelf.x += width;
            return spot;
        }
        int y = shelves.empty() ? 1 : shelves.back().y + shelves.back().height;
        if (y + tall > Side || width + 1 > Side) return std::nullopt;
        shelves.push_back({y, tall, 1 + width});
        return IVec2{1, y};
    }
};
Sheet sheet;

}  // namespace

// The reference holds until the sheet begins anew; adding other glyphs doesn't move it.
const Glyphs::Place& Glyphs::Find(const Face& face, uint32_t glyph, float size, int phase) {
    if (!sheet.texture || !sheet.texture->Alive()) sheet.Begin();
    // A quarter of a pixel more or less in size can't be seen.
    auto quarters = uint32_t(std::clamp(size, 1.f, 512.f) * 4 + 0.5f);
    // The phase has the lowest 4 bits, the size 16, the glyph 24 and the face the rest. Quarters
    // reach 2048 at most, so they stay within their bits.
    uint64_t key = uint64_t(face.id) << 44 | uint64_t(glyph) << 20 | uint64_t(quarters) << 4 | uint64_t(phase);
    auto known = sheet.places.find(key);
    if (known != sheet.places.end()) return known->second;

    Place place;
    // At 72 dots per inch a point is a pixel, and FreeType counts in 64ths: size 20.1 becomes 80
    // quarters, then 1280, which is 20 pixels.
    FT_Set_Char_Size(face.outlines, 0, FT_F26Dot6(quarters) * 16, 72, 72);
    if (!FT_Load_Glyph(face.outlines, glyph, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) &&
        face.outlines->glyph->format == FT_GLYPH_FORMAT_OUTLINE) {
        // The outline is shifted before it is rendered, so the quarter pixel shows in the
        // smoothing of its edges.
        FT_Outline_Translate(&face.outlines->glyph->outline, phase * 16, 0);
        if (!FT_Render_Glyph(face.outlines->glyph, FT_RENDER_MODE_NORMAL)) {
            const FT_Bitmap& bitmap = face.outlines->glyph->bitmap;
            int width = int(bitmap.width), height = int(bitmap.rows);
            // A blank gets a spot that isn't used, so it doesn't look like a full sheet.
            auto spot = width && height ? sheet.Reserve(width, height) : IVec2(0);
            if (!spot) {
                sheet.Begin();
                spot = sheet.Reserve(width, height);
            }
            if (spot && width && height) {
                std::vector<uint8_t> rows(size_t(width) * size_t(height));
                for (int y = 0; y < height; ++y) {
                    // FreeType's first row is the top one, the sheet's the lowest, so rows are
                    // turned over. They are copied singly because pitch may be wider than the
                    // letter.
                    std::copy_n(bitmap.buffer + std::ptrdiff_t(height - 1 - y) * bitmap.pitch, width,
                                &rows[size_t(y) * size_t(width)]);
                }
                sheet.texture->UpdateArea(spot->x, spot->y, width, height, rows);
                constexpr float Side = Sheet::Side;
                place.uv = {float(spot->x) / Side, float(spot->y) / Side, float(width) / Side, float(height) / Side};
                // bitmap_top is measured up from the baseline: 14 with a height of 18 puts the
                // lower edge at -4.
                place.corner = {float(face.outlines->glyph->bitmap_left),
                                float(face.outlines->glyph->bitmap_top - height)};
                place.size = {float(width), float(height)};
            }
        }
    }
    // Blanks and glyphs that failed are kept too, without a size, so they aren't rendered again at
    // each call.
    return sheet.places.emplace(key, place).first->second;
}

const std::shared_ptr<Texture2D>& Glyphs::Sheet() {
    return sheet.texture;
}
uint32_t Glyphs::Generation() {
    return sheet.generation;
}

}  // namespace engine
