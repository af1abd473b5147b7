#include "make-wardrobe/Photos.h"

#include "engine/base/Text.h"
#include "make-wardrobe/Stage.h"

using namespace engine;

namespace wardrobe {

namespace {

constexpr int Side = 256;

struct Kind {
    int firstLayer, lastLayer;
    float turn, rise;
    Vec3 at;
    float height;
    bool worn;  // on her, close enough that only its place is seen
};
const Kind Kinds[] = {
    {20, 20, 42, 16, {0, .08f, 0}, .62f, false},   // shoes
    {30, 30, 36, 2, {0, 1.40f, 0}, 1.0f, true},    // hair
    {33, 33, 84, 0, {0, 1.55f, 0}, .40f, false},   // earrings
    {34, 34, 0, 38, {0, 1.40f, 0}, .60f, false},   // necklaces
    {45, 45, 0, 38, {0, 1.40f, 0}, .60f, false},   // chokers
    {35, 36, 35, 12, {0, 1.05f, 0}, 1.3f, false},  // bracelets and rings
    {37, 37, 45, 4, {0, .85f, 0}, 2.1f, false},    // bags
    {38, 38, 60, 10, {0, .80f, 0}, .16f, true},    // nails
    {40, 41, 0, 0, {0, 0, 0}, .075f, true},        // eyes
    {42, 44, 0, 0, {0, 0, 0}, .15f, true},         // cheeks, lips, face
    {62, 66, 0, 0, {0, 0, 0}, .34f, true},         // tattoos
};

// Where her bones are, for what is seen on a limb: the bone, how far along it, and from which side one looks.
struct Spot {
    int layer;
    const char* bone;
    const char* next;
    float along, turn, height;
};
const Spot Spots[] = {
    {38, "Bip01 R Hand", "Bip01 R Hand", 0, -70, .13f},
    {40, "Dummy_Leye", "Dummy_Leye", 0, 0, .075f},
    {41, "Dummy_Leye", "Dummy_Leye", 0, 0, .075f},
    {42, "Dummy_Leye", "UpperTooth", .5f, 20, .15f},
    {43, "UpperTooth", "UpperTooth", 0, 10, .070f},
    {44, "Dummy_Leye", "UpperTooth", .25f, 40, .13f},
    {62, "Bip01 L UpperArm", "Bip01 L Forearm", .45f, 85, .24f},
    {63, "Bip01 R Forearm", "Bip01 R Hand", .45f, -45, .26f},
    {64, "Bip01 L Thigh", "Bip01 L Calf", .5f, 62, .30f},
    {65, "Bip01 R Calf", "Bip01 R Foot", .35f, -70, .22f},
    {66, "Bip01 Spine2", "Bip01 Neck", .45f, 180, .42f},
};

}  // namespace

Picture Photograph(Stage& stage, const Row& row) {
    stage.TakeOff();
    const int layer = row.source == "lip_color"   ? 43
                      : row.source == "eye_color" ? 40
                      : row.layers.empty()        ? 12
                                                  : row.layers[0];
    Stage::View view;
    auto kind = std::find_if(std::begin(Kinds), std::end(Kinds),
                             [&](const Kind& one) { return layer >= one.firstLayer && layer <= one.lastLayer; });
    const bool worn = kind != std::end(Kinds) && kind->worn;
    view.turn = 14;
    view.height = 2.1f;
    if (kind != std::end(Kinds))
        view.turn = kind->turn, view.rise = kind->rise, view.at = kind->at, view.height = kind->height;
    const bool carried = layer == 37 && row.cut != 2143;
    stage.Her().Animation->SetEnabled(!carried);
    if (carried) view.turn = row.place == "right hand" ? -12 : 12;  // it shows its front
    if (row.cut == 2101) view.turn = 98;                            // studs are so small that they must lie close
    stage.ShowHer(worn);
    auto wear = [&](int id) { stage.Wear(Format("3DPackages/Material/texture_c_hd_pvretc2.{0}.efa", id)); };
    if (layer == 42 || layer == 44) wear(216);  // hair that hides nothing
    if (worn && layer > 60) wear(131), wear(129);
    const Rgb& tint = row.fabric.one;
    row.kind == "colour" ? stage.Tint(row.source, {tint.r, tint.g, tint.b}) : wear(row.id);
    if (layer == 35 || layer == 36) {
        const bool left = row.place.find("left") != std::string::npos;
        if (layer == 36) view.turn = left ? 70 : -70;  // rings show the back of her hand
        view.at = stage.Place(left ? "Bip01 L Hand" : "Bip01 R Hand", view.turn);
        view.height = .45f;
    }
    if (layer == 30) {
        // All of it is seen, and her face with the shortest.
        constexpr float Least = .36f;
        stage.ShowHer(false);
        view = stage.Fit(view);
        stage.ShowHer(true);
        wear(1);
        view.at.y -= std::max(0.f, Least - view.height) / 2;
        view.height = std::max(Least, view.height);
    }
    if (row.cut == 2111) {
        // What hangs on a fine chain is seen from nearby.
        const Vec3 neck = stage.Place("Bip01 Neck", 0);
        view = {.at = {neck.x, neck.y - .093f, neck.z}, .height = .07f, .background = {1, 1, 1, 0}};
        Picture picture = stage.Shoot(view, Side, Side);
        // Its chain fades out on both sides.
        for (int i = 0; i < Side * Side; ++i) {
            const float edge = float(std::min(i % Side, Side - 1 - i % Side)) / Side;
            uint8_t& alpha = picture.rgba[size_t(i * 4 + 3)];
            alpha = uint8_t(float(alpha) * Soft(.02f, .22f, edge));
        }
        return picture;
    }
    if (!worn) return stage.Shoot(stage.Fit(view), Side, Side);
    for (auto& spot : Spots) {
        if (spot.layer != layer) continue;
        view.turn = spot.turn;
        view.height = spot.height;
        const Vec3 from = stage.Place(spot.bone, spot.turn), to = stage.Place(spot.next, spot.turn);
        view.at = Vec3(Vec2(glm::mix(from, to, spot.along)), 0);
        if (layer == 38) view.at.y -= .157f;
        if (layer == 43) view.at.y += .006f;  // past her chin
    }
    view.background = {1, 1, 1, 0};
    Picture picture = stage.Shoot(view, Side, Side);
    // Lashes and tips of hair thin out what lies behind them.
    for (size_t i = 3; i < picture.rgba.size(); i += 4)
        picture.rgba[i] = uint8_t(std::min(255, picture.rgba[i] * 4 / 3));
    return picture;
}

}  // namespace wardrobe
