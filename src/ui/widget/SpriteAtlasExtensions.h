// The same as ImageExtensions::SetSprite for code that starts from the atlas.
#pragma once

#include "core/util/ImageExtensions.h"

namespace SpriteAtlasExtensions {

inline void SetSprite(const engine::SpriteAtlas& atlas, engine::Image& image, std::string_view newSpriteName) {
    CoreExtensions::ImageExtensions::SetSprite(image, atlas, newSpriteName);
}
inline void SetSprite(const engine::SpriteAtlas& atlas, engine::Image& image, std::string_view newSpriteName,
                      const engine::Color& color) {
    CoreExtensions::ImageExtensions::SetSprite(image, atlas, newSpriteName, color);
}

}  // namespace SpriteAtlasExtensions
