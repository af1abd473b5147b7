/*
 * Turns paths into masks of pixel coverage with FreeType. A filled path is laid out directly as an
 * outline, while a stroked one goes through FreeType's stroker, which makes the outline of the
 * line. Both end in one function that cuts the outline's box to the picture and renders only that
 * part. Coordinates are rounded to 64ths of a pixel on the way.
 */
#include "Coverage.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include FT_FREETYPE_H
#include FT_OUTLINE_H

using namespace engine;

namespace {

// The letters' library knows how to fill and to stroke. Each thread has its own.
struct FontLibrary {
    FT_Library library = nullptr;
    FT_Stroker stroker = nullptr;
    FontLibrary() {
        if (FT_Init_FreeType(&library) || FT_Stroker_New(library, &stroker)) throw Error("No outlines can be drawn.");
    }
    ~FontLibrary() {
        // The stroker was made from the library, so it has to go first.
        FT_Stroker_Done(stroker);
        FT_Done_FreeType(library);
    }
};
const FontLibrary& Fonts() {
    static thread_local const FontLibrary fonts;
    return fonts;
}
// FreeType counts in 64ths of a pixel: 1.5 becomes 96.
FT_Vector Fixed(Vec2 p) {
    return {FT_Pos(std::lround(p.x * 64)), FT_Pos(std::lround(p.y * 64))};
}

// Moves the outline that it is given. The box is rounded outwards to whole pixels: from 100 to 200
// in 64ths it takes columns 1 to 3, a width of 3.
Coverage Cover(FT_Outline& outline, int width, int height) {
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    Coverage cover;
    cover.x = std::clamp(int(box.xMin >> 6), 0, width), cover.y = std::clamp(int(box.yMin >> 6), 0, height);
    cover.width = std::clamp(int((box.xMax + 63) >> 6), 0, width) - cover.x;
    cover.height = std::clamp(int((box.yMax + 63) >> 6), 0, height) - cover.y;
    // An outline beside the picture covers nothing, and there is no bitmap to render.
    if (cover.width <= 0 || cover.height <= 0) return {};
    cover.shares.resize(size_t(cover.width) * size_t(cover.height));
    // The bitmap holds only the box, so the box's corner has to lie at zero.
    FT_Outline_Translate(&outline, -64 * cover.x, -64 * cover.y);
    FT_Bitmap bitmap{};
    bitmap.width = unsigned(cover.width), bitmap.rows = unsigned(cover.height);
    bitmap.pitch = -cover.width;  // our y goes down
    bitmap.buffer = cover.shares.data();
    bitmap.num_grays = 256;
    bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
    if (FT_Outline_Get_Bitmap(Fonts().library, &outline, &bitmap)) throw Error("An outline can't be drawn.");
    return cover;
}

}  // namespace

Coverage CoverFilled(const Path& path, bool evenOdd, int width, int height) {
    std::vector<FT_Vector> points;
    std::vector<char> tags;
    std::vector<short> ends;
    auto add = [&](Vec2 p, char tag) {
        points.push_back(Fixed(p));
        tags.push_back(tag);
    };
    for (const Contour& contour : path.contours) {
        if (contour.pieces.empty()) continue;
        add(contour.start, FT_CURVE_TAG_ON);
        for (const auto& piece : contour.pieces) {
            // A cubic piece is two control points between two points on the curve. FreeType joins
            // the last point of a contour to its first, so open contours are filled too.
            if (!piece.line) add(piece.control1, FT_CURVE_TAG_CUBIC), add(piece.control2, FT_CURVE_TAG_CUBIC);
            add(piece.end, FT_CURVE_TAG_ON);
        }
        // The outline counts in shorts, which end at 32767, so this has to come before the index
        // is narrowed.
        if (points.size() > 32000) throw Error("A path has too many points.");
        ends.push_back(short(points.size() - 1));
    }
    if (points.empty()) return {};
    // The outline only borrows the three vectors; FreeType has nothing to free here.
    FT_Outline outline{};
    outline.n_contours = short(ends.size()), outline.n_points = short(points.size());
    outline.points = points.data(), outline.tags = tags.data(), outline.contours = ends.data();
    outline.flags = evenOdd ? FT_OUTLINE_EVEN_ODD_FILL : FT_OUTLINE_NONE;
    return Cover(outline, width, height);
}

Coverage CoverStroked(const Path& path, const Pen& pen, int width, int height) {
    FT_Stroker stroker = Fonts().stroker;
    // The stroker wants half the width: 3 pixels give 96, which is 1.5 pixels. The limit for
    // mitres is 4 in 16.16 fixed point. Setting also drops the lines of the call before.
    FT_Stroker_Set(stroker, FT_Fixed(std::lround(pen.width * 32)), pen.cap, pen.join, 4 << 16);
    for (const Contour& contour : path.contours) {
        FT_Vector start = Fixed(contour.start);
        auto stays = [&](Vec2 p) { return Fixed(p).x == start.x && Fixed(p).y == start.y; };
        // At a small size a contour can shrink to a point. It has no direction to stroke in; a dot is left of it.
        if (std::ranges::all_of(contour.pieces, [&](auto& piece) {
                return stays(piece.end) && (piece.line || (stays(piece.control1) && stays(piece.control2)));
            })) {
            FT_Vector beside{start.x + 1, start.y};
            FT_Stroker_BeginSubPath(stroker, &start, true);
            FT_Stroker_LineTo(stroker, &beside);
            FT_Stroker_EndSubPath(stroker);
            continue;
        }
        // An open contour gets caps at its ends, a closed one a join.
        FT_Stroker_BeginSubPath(stroker, &start, !contour.closed);
        for (const auto& piece : contour.pieces) {
            FT_Vector a = Fixed(piece.control1), b = Fixed(piece.control2), end = Fixed(piece.end);
            if (piece.line) {
                FT_Stroker_LineTo(stroker, &end);
            } else {
                FT_Stroker_CubicTo(stroker, &a, &b, &end);
            }
        }
        FT_Stroker_EndSubPath(stroker);
    }
    FT_UInt points = 0, contours = 0;
    FT_Stroker_GetCounts(stroker, &points, &contours);
    if (points == 0) return {};
    FT_Outline outline;
    if (points > 32000 || FT_Outline_New(Fonts().library, points, FT_Int(contours), &outline)) {
        throw Error("A line has too many points.");
    }
    // Exporting appends behind these counts, but a new outline starts with them full.
    outline.n_points = 0, outline.n_contours = 0;
    FT_Stroker_Export(stroker, &outline);
    Coverage cover = Cover(outline, width, height);
    FT_Outline_Done(Fonts().library, &outline);
    return cover;
}
