// The short words for a node's place in template files: anchors="top" size="720 72" y="-72". Used by Template only.
#pragma once

#include <optional>
#include <string_view>

#include "engine/scene/TemplateSource.h"
#include "engine/scene/Transform.h"

namespace engine {

bool IsPlacementWord(std::string_view attribute);
// Words that only a rectangle of the user interface has.
bool IsRectangleWord(std::string_view attribute);

// What the words of one node come to; fields without a value keep the transform's own.
struct RectanglePlace {
    std::optional<Vec2> anchorMin, anchorMax, pivot, sizeDelta, anchoredPosition;
};
struct PlainPlace {
    std::optional<Vec3> position, euler, scale;
};
RectanglePlace ReadRectangle(const TemplateElement& node, bool fills);
PlainPlace ReadPlace(const TemplateElement& node, bool rectangle);

}  // namespace engine
