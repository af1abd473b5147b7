// Small steps that many screens do with their pictures.
#pragma once

#include "engine/ui/Image.h"

namespace CoreExtensions {

// The side of a picture that gets a given length; the other follows the picture's shape.
enum class ImageAnchor { NONE = 0, WIDTH, HEIGHT };

namespace ImageExtensions {

// The size of the picture itself, then scaled to `length`.
void SetNativeSize(engine::PictureGraphic& image, ImageAnchor imageAnchor, float length);

// The atlas's sprite of that name; none when it has no such sprite.
void SetSprite(engine::Image& image, const engine::SpriteAtlas& atlas, std::string_view newSpriteName);
void SetSprite(engine::Image& image, const engine::SpriteAtlas& atlas, std::string_view newSpriteName,
               const engine::Color& color);

}  // namespace ImageExtensions
}  // namespace CoreExtensions
