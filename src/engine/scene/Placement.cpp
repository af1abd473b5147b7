/*
 * Turns the placement attributes of a template node into optional transform values. Read parses
 * and checks the numbers of one attribute; ReadRectangle and ReadPlace combine them. In
 * ReadRectangle the order matters: anchors settle which sides stretch, the pivot follows, and size
 * and inset are worked out from both before the offsets are added. What no word has set stays
 * empty.
 */
#include "engine/scene/Placement.h"

#include "engine/base/Common.h"
#include "engine/base/Text.h"

namespace engine {

namespace {

struct Anchors {
    std::string_view name;
    Vec2 min, max, pivot;
};
constexpr float Half = 0.5f;
const Anchors Named[] = {
    {"center", {Half, Half}, {Half, Half}, {Half, Half}},
    {"top", {Half, 1}, {Half, 1}, {Half, 1}},
    {"bottom", {Half, 0}, {Half, 0}, {Half, 0}},
    {"left", {0, Half}, {0, Half}, {0, Half}},
    {"right", {1, Half}, {1, Half}, {1, Half}},
    {"topLeft", {0, 1}, {0, 1}, {0, 1}},
    {"topRight", {1, 1}, {1, 1}, {1, 1}},
    {"bottomLeft", {0, 0}, {0, 0}, {0, 0}},
    {"bottomRight", {1, 0}, {1, 0}, {1, 0}},
    {"fill", {0, 0}, {1, 1}, {Half, Half}},
    {"fillTop", {0, 1}, {1, 1}, {Half, 1}},
    {"fillBottom", {0, 0}, {1, 0}, {Half, 0}},
    {"fillLeft", {0, 0}, {0, 1}, {0, Half}},
    {"fillRight", {1, 0}, {1, 1}, {1, Half}},
    {"fillWidth", {0, Half}, {1, Half}, {Half, Half}},
    {"fillHeight", {Half, 0}, {Half, 1}, {Half, Half}},
};

constexpr std::string_view RectangleWords[] = {"anchors", "pivot", "size", "width", "height", "inset"};
constexpr std::string_view PlaceWords[] = {"pos", "x", "y", "z", "rotation", "scale"};

struct Numbers {
    float of[4]{};
    int count = 0;
};

// Splits at commas and spaces alike. A part that isn't a number, or a fifth number, makes the
// count -1, which no caller allows; an empty value fails in the same way with a count of 0.
Numbers Read(const TemplateElement::Attribute& attribute, std::initializer_list<int> counts) {
    Numbers numbers;
    for (const std::string& part : Split(Replace(attribute.value, ",", " "), " ", true)) {
        auto number = ReadFloat(part);
        if (!number || numbers.count == 4) {
            numbers.count = -1;
            break;
        }
        numbers.of[numbers.count++] = float(*number);
    }
    if (std::find(counts.begin(), counts.end(), numbers.count) == counts.end()) {
        FailAt(*attribute.scope, attribute.line, attribute.name + "=\"" + attribute.value + "\" can't be read");
    }
    return numbers;
}

}  // namespace

bool IsRectangleWord(std::string_view attribute) {
    return std::ranges::find(RectangleWords, attribute) != std::end(RectangleWords);
}
bool IsPlacementWord(std::string_view attribute) {
    return IsRectangleWord(attribute) || std::ranges::find(PlaceWords, attribute) != std::end(PlaceWords);
}

// `fills` stretches a node over its parent when it has neither anchors nor a size.
RectanglePlace ReadRectangle(const TemplateElement& node, bool fills) {
    RectanglePlace place;
    Vec2 min{Half}, max{Half}, pivot{Half};
    bool filled = false;  // by name; four numbers leave the size as it is written
    auto take = [&](const Anchors& anchors) {
        place.anchorMin = min = anchors.min;
        place.anchorMax = max = anchors.max;
        place.pivot = pivot = anchors.pivot;
    };
    if (const auto* words = node.Find("anchors")) {
        auto known = std::ranges::find(Named, words->value, &Anchors::name);
        if (known != std::end(Named)) {
            take(*known);
            filled = true;
        } else {
            Numbers n = Read(*words, {2, 4});
            // Two numbers are a single point, so the maximum repeats the minimum: "0 1" gives (0,
            // 1) for both. With four, the maximum comes from the third and fourth.
            int last = n.count == 4 ? 2 : 0;
            take({"", {n.of[0], n.of[1]}, {n.of[last], n.of[last + 1]}, pivot});
        }
    } else if (fills && !node.Find("size")) {
        take(*std::ranges::find(Named, "fill", &Anchors::name));
    }
    if (const auto* words = node.Find("pivot")) {
        Numbers n = Read(*words, {2});
        place.pivot = pivot = {n.of[0], n.of[1]};
    }

    // Along a stretched side the size is what the rectangle has beyond its parent's.
    Vec2 size{min.x == max.x ? 100.f : 0.f, min.y == max.y ? 100.f : 0.f}, at{0};
    // Stretched anchors always write a size, even with no size word, because the transform's own
    // would count as an excess over the parent.
    bool sized = min != max;
    if (const auto* words = node.Find("size")) {
        Numbers n = Read(*words, {1, 2});
        // One number makes a square: with a count of 1 both indices are 0.
        size = {n.of[0], n.of[n.count - 1]};
        sized = true;
    }
    if (const auto* words = node.Find("width")) size.x = Read(*words, {1}).of[0], sized = true;
    if (const auto* words = node.Find("height")) size.y = Read(*words, {1}).of[0], sized = true;
    // A widget that is told to fill brings a size of its own, which counts for the other side only.
    for (int axis = 0; axis < 2 && filled; ++axis) {
        // With "fillTop" and size="720 72" the width becomes 0 and the height stays 72.
        if (min[axis] != max[axis]) size[axis] = 0;
    }
    if (const auto* words = node.Find("inset")) {
        // From the left, the bottom, the right and the top; two numbers: from the sides, from above and below.
        Numbers n = Read(*words, {1, 2, 4});
        // Repeats what was given: "10 20" becomes 10 20 10 20.
        for (int i = n.count; i < 4; ++i) n.of[i] = n.of[i % n.count];
        for (int axis = 0; axis < 2; ++axis) {
            if (min[axis] == max[axis]) continue;
            // Replaces any size on a stretched side. With "fill" and inset="10 20 30 40" the size
            // is (-40, -60), and the pivot at one half puts the position at (10 - 20, 20 - 30) =
            // (-10, -10).
            size[axis] = -(n.of[axis] + n.of[axis + 2]);
            at[axis] = n.of[axis] + size[axis] * pivot[axis];
        }
        sized = true;
    }
    if (sized) place.sizeDelta = size;

    if (const auto* words = node.Find("pos")) {
        Numbers n = Read(*words, {2, 3});
        at += Vec2(n.of[0], n.of[1]);
    }
    // Here x and y add to pos and to the inset's shift; in ReadPlace they replace the part from
    // pos. With pos="10 20" x="5", x is 15 here and 5 there.
    if (const auto* words = node.Find("x")) at.x += Read(*words, {1}).of[0];
    if (const auto* words = node.Find("y")) at.y += Read(*words, {1}).of[0];
    // A sum of zero is left unset, so the transform keeps its own position.
    if (at != Vec2(0)) place.anchoredPosition = at;
    return place;
}

PlainPlace ReadPlace(const TemplateElement& node, bool rectangle) {
    PlainPlace place;
    if (!rectangle) {
        Vec3 at{0};
        if (const auto* words = node.Find("pos")) {
            Numbers n = Read(*words, {2, 3});
            // Numbers not given are still 0, so two of them put the node at z 0.
            at = {n.of[0], n.of[1], n.of[2]};
        }
        if (const auto* words = node.Find("x")) at.x = Read(*words, {1}).of[0];
        if (const auto* words = node.Find("y")) at.y = Read(*words, {1}).of[0];
        if (const auto* words = node.Find("z")) at.z = Read(*words, {1}).of[0];
        if (at != Vec3(0)) place.position = at;
    }
    if (const auto* words = node.Find("rotation")) {
        Numbers n = Read(*words, {1, 3});
        // A single number turns around z, the axis that faces the viewer in a flat layout.
        place.euler = n.count == 1 ? Vec3(0, 0, n.of[0]) : Vec3(n.of[0], n.of[1], n.of[2]);
    }
    if (const auto* words = node.Find("scale")) {
        Numbers n = Read(*words, {1, 2, 3});
        // One number scales all three axes, while two leave z at 1.
        place.scale = n.count == 1 ? Vec3(n.of[0]) : Vec3(n.of[0], n.of[1], n.count == 3 ? n.of[2] : 1);
    }
    return place;
}

}  // namespace engine
