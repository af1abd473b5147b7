/*
 * Turns one row of the wardrobe into an archive with a picture and the definition that lays it
 * over a material. Make-up is a brush, a function from a place in the front view to colour and
 * cover, which is run over the texels of the head. A tattoo is a drawing projected onto a limb or
 * the back along one direction, and a lens is computed texel by texel without any mesh. The row's
 * source chooses among the three, and its part then chooses the brush or the place on the body.
 */
#include "make-wardrobe/Painted.h"

#include "draw-pictures/VectorPicture.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"

using namespace engine;

namespace wardrobe {

namespace {

// The colour of a place on the face; alpha says how much of the skin it covers.
using Brush = std::function<Vec4(Vec2 at, const Texel& texel)>;

// Colours aren't multiplied by their alpha, hence the division. Two layers of alpha .5 give .75,
// with two thirds of the colour from the upper one.
Vec4 Over(Vec4 below, Vec4 above) {
    const float alpha = above.w + below.w * (1 - above.w);
    if (alpha <= 0) return Vec4(0);
    return Vec4((Rgb(above) * above.w + Rgb(below) * below.w * (1 - above.w)) / alpha, alpha);
}

Brush Lipstick(const FrontView& front, const Fabric& paint) {
    // The fabric is copied into the brush, but the front view is held by reference and must
    // outlive it. The other brushes do the same.
    return [&front, paint](Vec2 at, const Texel&) {
        const float lips = front.Lips(at, .009f), line = front.LipLine(at);
        // Noise that changes quickly across and slowly upwards makes fine upright streaks, from
        // .96 to 1.04 of the colour.
        const float folds = 1 - .08f * (Noise(Vec3(at.x * 95, at.y * 8, 1)) - .5f);
        // Where line is 0 the colour falls to 58 percent; at .010 from there it is back at about
        // 85.
        Rgb color = paint.one * folds * (1 - .42f * std::exp(-std::pow(line / .010f, 2.f)));
        const float x = std::abs(at.x) / front.MouthCorner().x;
        const float shine =
            std::exp(-std::pow((line + .060f) / .022f, 2.f)) + .5f * std::exp(-std::pow((line - .045f) / .012f, 2.f));
        const float gloss = paint.Has({"gloss"})   ? .62f
                            : paint.Has({"metal"}) ? .55f
                            : paint.Has({"satin"}) ? .26f
                                                   : .06f;
        color = glm::mix(color, Rgb(1), gloss * shine * Soft(.8f, .2f, x));
        if (paint.Has({"metal"})) color *= .85f + .3f * Chance(int(at.x * 900), int(at.y * 900));
        return Vec4(color, lips * (paint.Has({"gloss"}) ? .80f : .94f));
    };
}

Brush Lids(const FrontView& front, const Fabric& paint) {
    return [&front, paint](Vec2 at, const Texel&) {
        // Mirrored, so that one set of numbers does for both eyes and a positive e.x points away
        // from the nose.
        const Vec2 e = Vec2(std::abs(at.x), at.y) - front.Eye();
        const float lid = front.FromLids(at), outside = Soft(-.12f, .18f, e.x), above = Soft(-.05f, .03f, e.y);
        // The line runs on over the outer corner, a little upwards.
        const Vec2 wing = (e - Vec2(.215f, .035f)) / Vec2(.085f, .03f);
        // A wedge with a hard edge: at wing.x 0 it reaches .45 * .03 = .0135 up and down from its
        // middle line, and at 1 it ends in a tip.
        const float flick =
            std::abs(wing.y - .9f * wing.x) < .45f * (1 - wing.x) && wing.x > -.6f && wing.x < 1 ? 1.f : 0.f;
        // Distances below 0 count as 0, so the line has its full strength right up to the lid.
        // Towards the inner corner it thins to about a third.
        const float line = above * std::exp(-std::pow(std::max(0.f, lid) / .020f, 2.f)) * (.35f + .65f * outside);
        if (paint.Has({"liner"})) return Vec4(paint.one, std::max(flick, Soft(.3f, .7f, line * 1.2f)) * .96f);
        const float reach = paint.Has({"smoky"}) ? .105f : paint.Has({"winged"}) ? .10f : .09f;
        float cover = above * std::exp(-std::pow(std::max(0.f, lid) / reach, 2.f));
        Rgb color = paint.one;
        if (paint.Has({"smoky"})) {
            // The second term is a narrow smudge below the eye, where above is small.
            cover = std::max(cover * (.55f + .35f * outside),
                             .55f * (1 - above) * std::exp(-std::pow(std::max(0.f, lid) / .03f, 2.f)));
        } else if (paint.Has({"winged"})) {
            // A band around a line that climbs .45 for each unit outwards, through .10 above the
            // eye at .2 beside it.
            const float tail = std::exp(-std::pow((e.y - .10f - .45f * (e.x - .2f)) / .05f, 2.f)) *
                               Soft(.10f, .2f, e.x) * Soft(.42f, .27f, e.x);
            cover = std::max(cover, tail) * .82f;
            color = glm::mix(paint.one, paint.two, outside);
        } else {
            // Many are as light as her skin: a deeper tone in the crease sets them off.
            const float crease = Soft(.45f, 1.2f, lid / reach) + .5f * outside * Soft(.2f, .8f, lid / reach);
            const Rgb deep = color * Rgb(.62f, .50f, .46f);
            if (paint.Has({"shimmer"})) {
                // One number for each cell of 1/420, so a glint fills a whole cell. About one cell
                // in seven lies over .86 and brightens.
                const float spark = Chance(int(at.x * 420), int(at.y * 420));
                color = glm::mix(color, Rgb(1), .24f + .7f * Soft(.86f, .98f, spark));
            } else {
                color = glm::mix(color, Rgb(1), .2f);
            }
            color = glm::mix(color, deep, std::min(1.f, crease));
            // With a reach of .09 the shadow begins to fade at .081 from the lid and is gone at
            // .171; the last Soft clears the inner corner.
            cover =
                above * Soft(1.9f, .9f, lid / reach) * Soft(-.27f, -.14f, e.x) * (paint.Has({"shimmer"}) ? .88f : .74f);
        }
        // A thin dark line goes over the shadow, so that the edge of the lid stays visible under
        // pale colours.
        return Over(Vec4(color, cover), Vec4(.10f, .07f, .07f, .6f * line));
    };
}

Brush Cheeks(const FrontView& front, const Fabric& paint) {
    return [&front, paint](Vec2 at, const Texel&) {
        const Vec2 p = Vec2(std::abs(at.x), at.y) - front.Eye() - Vec2(.17f, -.29f);
        // Turns the axes by about 28 degrees, so that the long side of the patch rises towards the
        // temple.
        const Vec2 turned(p.x * .88f + p.y * .47f, p.y * .88f - p.x * .47f);
        const Vec2 off = turned / Vec2(.24f, .105f);
        // Lighter on the bone and deeper below it, it is seen on skin of its own colour, too.
        return Vec4(paint.one * glm::mix(.72f, 1.15f, Soft(-.8f, .8f, off.y)), .60f * std::exp(-glm::dot(off, off)));
    };
}

Brush OnFace(const FrontView& front, const Fabric& paint) {
    return [&front, paint](Vec2 at, const Texel&) {
        const Vec2 p = Vec2(std::abs(at.x), at.y) - front.Eye();
        // Holds all three patterns off the eye itself; it is applied to the alpha at the end.
        const float open = Soft(.02f, .05f, front.FromLids(at));
        Vec4 color(paint.one, 0);
        if (paint.Has({"freckles"})) {
            const Vec2 band = (p - Vec2(-.06f, -.24f)) / Vec2(.34f, .13f);
            const float where = std::exp(-glm::dot(band, band)), cell = .030f;
            // Cells are counted from the unmirrored place, so the two cheeks get different
            // freckles although the band is symmetric.
            const Vec2 base = glm::floor(at / cell);
            // A freckle may reach out of its cell, so the eight around it are looked at, too. One
            // ring is enough: the largest reaches .010, a cell measures .030.
            for (int k = 0; k < 9; ++k) {
                const int x = int(base.x) + k % 3 - 1, y = int(base.y) + k / 3 - 1;
                // In the middle of the band about 62 percent of the cells have a freckle, and
                // fewer towards its edge. The third number of Chance tells the draws of one cell
                // apart.
                if (Chance(x, y, 1) > .62f * where) continue;
                const Vec2 middle = (Vec2(x, y) + Vec2(Chance(x, y, 2), Chance(x, y, 3))) * cell;
                const float size = .0035f + .0045f * Chance(x, y, 4);
                // The larger alpha wins, so freckles that overlap don't grow darker.
                color.w = std::max(color.w, .40f * Soft(size + .002f, size - .002f, glm::length(at - middle)));
            }
        } else if (paint.Has({"gems"})) {
            // An arc of small stones from the outer corner down to the cheek.
            for (int k = 0; k < 9; ++k) {
                // The count runs from the cheek upwards: stone 0 lies near (.09, -.28) with a
                // radius of .023, stone 8 near (.30, -.02) with .013.
                const float t = float(k) / 8, a = -.35f + 1.75f * t;
                const Vec2 middle(.30f * std::cos(a - 1.0f) + .02f, -.02f + .26f * std::sin(a - 1.2f) - .05f * t);
                const Vec2 off = p - middle;
                const float size = .023f - .010f * t, r = glm::length(off) / size;
                if (r > 1.1f) continue;
                // Six bright and six dark sectors; the middle of the stone stays even.
                const float facet = .72f + .28f * std::cos(6 * std::atan2(off.y, off.x)) * Soft(.25f, .5f, r);
                const Rgb stone = glm::mix(paint.one * facet * Soft(1.2f, .7f, r), Rgb(1),
                                           Soft(.5f, .1f, glm::length(off / size - Vec2(-.3f, .35f))));
                color = Over(color, Vec4(stone, Soft(1.06f, .94f, r)));
            }
        } else {
            // Three feathers that sweep from the eye to the temple.
            for (int k = 0; k < 3; ++k) {
                const float a = .15f + .42f * float(k);
                const Vec2 from = Vec2(.17f, -.09f + .10f * float(k)), way(std::cos(a), std::sin(a));
                const Vec2 off = p - from;
                // along runs from 0 at the root to 1 at the tip, side is the signed distance from
                // the shaft.
                const float along = glm::dot(off, way) / (.25f - .03f * float(k)), side = off.y * way.x - off.x * way.y;
                if (along < 0 || along > 1) continue;
                // Zero at both ends and widest at about .37 of the length, nearer to the root.
                const float half = .050f * std::sin(3.14f * std::pow(along, .7f));
                // The distance from the shaft enters without its sign, so the stripes slant alike
                // on both sides of it.
                const float barb = .75f + .25f * std::sin(170 * (along * .3f + std::abs(side)));
                const Rgb tone = glm::mix(paint.one, paint.two, Soft(.25f, .55f, along)) * barb;
                const float shaft = Soft(.006f, .002f, std::abs(side));
                color = Over(color,
                             Vec4(glm::mix(tone, Rgb(1), .7f * shaft), .9f * Soft(half, half - .008f, std::abs(side))));
            }
        }
        return Vec4(Rgb(color), color.w * open);
    };
}

struct Place {
    Vec3 middle, out, up;
    float size;  // of the drawing's longer side
};

Place PlaceOf(const Woman& her, const std::string& part) {
    // A part that doesn't name the left counts as right. Positive x is her left.
    const float side = part.find("left") != std::string::npos ? 1 : -1;
    const std::string end = side > 0 ? ".L" : ".R";
    auto between = [&](const char* a, const char* b, float share, Vec3 out, float size) {
        const Vec3 from = her.Joint(a + end), to = her.Joint(b + end), up = glm::normalize(from - to);
        // Takes away what runs along the bone, so that out and up are at right angles and the
        // drawing isn't skewed.
        out = glm::normalize(out - up * glm::dot(out, up));
        return Place{glm::mix(from, to, share), out, up, size};
    };
    if (part.find("upper arm") != std::string::npos)
        return between("upperarm01", "lowerarm01", .45f, {side, .5f, .35f}, .95f);
    if (part.find("forearm") != std::string::npos)
        return between("lowerarm01", "wrist", .45f, {side * .4f, .3f, 1}, 1.35f);
    if (part.find("thigh") != std::string::npos) return between("upperleg01", "lowerleg01", .5f, {side, 0, .9f}, 1.5f);
    if (part.find("calf") != std::string::npos) return between("lowerleg01", "foot", .35f, {side, 0, -.3f}, .9f);
    // Any other part goes on her back, looked at from behind.
    return {her.Joint("spine01") + Vec3(0, .8f, 0), {0, 0, -1}, {0, 1, 0}, 2.2f};
}

Picture Tattoo(const Avatar& avatar, const Row& row, const std::string& drawings) {
    // "Moth and Moon" is moth-and-moon.svg.
    const std::string file = drawings + "/" + Replace(ToLower(row.name), " ", "-") + ".svg";
    VectorPicture drawing = VectorPicture::Open(file);
    // The longer side becomes 1: a drawing of 400 by 200 gives (1, .5) and is drawn at 512 by 256.
    const Vec2 shape = drawing.Size() / std::max(drawing.Size().x, drawing.Size().y);
    const Picture ink = drawing.Draw(int(512 * shape.x), int(512 * shape.y));
    const Place place = PlaceOf(avatar.Her(), row.part);
    // Points to the right for someone who looks at the skin from outside, so lettering isn't
    // mirrored.
    const Vec3 right = glm::cross(place.up, place.out);
    return Paint(avatar.Part(row.source), 1024, 1024, [&](const Texel& at) {
        const Vec3 off = at.point - place.middle;
        // The depth along place.out is lost here. The tests below make up for it: without them the
        // drawing would also appear on the far side of the limb and on whatever else lies in line
        // with it.
        const Vec2 uv = Vec2(glm::dot(off, right), glm::dot(off, place.up)) / (shape * place.size) + .5f;
        const float facing = glm::dot(at.normal, place.out);
        // The margin matters because Sample repeats and would bring in the opposite edge. The
        // colour is kept at alpha 0, so that blending with a neighbouring texel doesn't darken the
        // rim.
        if (facing < .05f || uv != glm::clamp(uv, Vec2(.004f), Vec2(.996f)) || glm::length(off) > 2.5f)
            return Vec4(row.fabric.one, 0);
        // Drawings are black; the lighter a place, the less ink is there.
        const Vec4 drawn = Sample(ink, uv);
        // Opaque black gives .86, white gives nothing, and skin that turns away fades out before
        // the cut at .05.
        return Vec4(row.fabric.one, drawn.w * (1 - Grey(Rgb(drawn))) * .86f * Soft(.05f, .3f, facing));
    });
}

// Fills the square around the iris.
Picture Lens(const Fabric& paint) {
    constexpr int Side = 256;
    Picture picture{Side, Side, std::vector<uint8_t>(size_t(Side * Side) * 4)};
    for (int i = 0; i < Side * Side; ++i) {
        // From the middles of the texels to -1..1, with the iris centred on 0.
        const Vec2 p = (Vec2(i % Side, i / Side) + .5f) / float(Side) * 2.f - 1.f;
        const float r = glm::length(p), a = std::atan2(p.y, p.x);
        // Quick changes around the circle and slow ones along the radius give fibres that run
        // outwards.
        const float fibre = .8f + .4f * Noise(Vec3(a * 16, r * 3, 1));
        float pupil = Soft(.34f, .30f, r);
        Rgb color = paint.one;
        if (paint.Has({"slit"})) {
            // The slit is .16 wide to each side in the middle and closes at a p.y of about .87.
            // The max keeps the root real beyond that, and .001 keeps the divisor above 0.
            pupil = Soft(1.05f, .9f, std::abs(p.x) / (.16f * std::sqrt(std::max(0.f, 1 - p.y * p.y / .75f)) + .001f));
        } else {
            // The border between the two colours swings between a radius of .30 and .70, twelve
            // times around.
            const float burst = .50f + .20f * std::cos(a * 12);
            color = glm::mix(paint.two, paint.one, Soft(burst - .06f, burst + .06f, r));
        }
        color *= fibre * (1 - .6f * Soft(.78f, .98f, r)) * (1 - .35f * Soft(.2f, .8f, p.y));
        color *= 1 - pupil * .96f;
        // Fibres can lift a colour to 1.2, which wouldn't fit a byte without the clamp.
        for (int c = 0; c < 3; ++c) picture.rgba[size_t(i * 4 + c)] = uint8_t(255 * Clamp01(color[c]));
        picture.rgba[size_t(i * 4 + 3)] = uint8_t(255 * Soft(1, .94f, r));
    }
    return picture;
}

}  // namespace

void MakePainted(const Avatar& avatar, const Row& row, const std::string& drawings, const std::string& path) {
    Figure figure("Painted");
    // Both eyes share one picture that replaces a bitmap of their materials, so this way ends
    // before the layer that the others need.
    if (row.source == "eyes") {
        figure.AddPicture("lens", Lens(row.fabric), true);
        figure.Define(
            "<asset><Tex mtl=\"eye_color_L\" field=\".color_con_bitmap\" value=\"lens.png\"/>"
            "<Tex mtl=\"eye_color_R\" field=\".color_con_bitmap\" value=\"lens.png\"/></asset>");
        return figure.Write(path);
    }
    std::string material = row.source;
    if (row.source == "head") {
        const FrontView& front = avatar.Front();
        // An unknown part throws here, before the figure is written.
        const Brush brush = row.part == "lips"      ? Lipstick(front, row.fabric)
                            : row.part == "eyelids" ? Lids(front, row.fabric)
                            : row.part == "cheeks"  ? Cheeks(front, row.fabric)
                            : row.part == "face"    ? OnFace(front, row.fabric)
                                                    : throw ArgumentError("Nobody paints " + row.part);
        material = "head_Material";
        figure.AddPicture("paint",
                          Paint(avatar.Part("head"), 1024, 1024,
                                [&](const Texel& at) {
                                    Vec4 color = brush(Vec2(at.point), at);
                                    // The brush knows x and y alone and would paint the back of
                                    // the head as well; what doesn't face forwards is faded out.
                                    color.w *= Soft(0, .3f, at.normal.z);
                                    if (row.part == "lips") color.w *= avatar.BeforeTeeth(at.point);
                                    return color;
                                }),
                          true);
    } else {
        // Here row.source names both the mesh that is painted and the material that gets the
        // layer, while the head's material has a name of its own.
        figure.AddPicture("paint", Tattoo(avatar, row, drawings), true);
    }
    figure.Define("<asset><BlendLayer mtl=\"" + material +
                  "\" fname=\"paint.png\" ftiling=\"1,1\" foffset=\"0,0\" frotdeg=\"0\"/></asset>");
    figure.Write(path);
}

}  // namespace wardrobe
