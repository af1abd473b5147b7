#include "core/util/ImageExtensions.h"

#include "engine/base/Common.h"

using namespace engine;

namespace CoreExtensions::ImageExtensions {

void SetNativeSize(PictureGraphic& image, ImageAnchor imageAnchor, float length) {
    image.SetNativeSize();
    if (imageAnchor == ImageAnchor::NONE) return;
    Vec2 size = image.GetRect().Size();
    float side = imageAnchor == ImageAnchor::HEIGHT ? size.y : size.x;
    if (side > 0) image.GetRect().SetSizeDelta(size * (length / side));
}

void SetSprite(Image& image, const SpriteAtlas& atlas, std::string_view newSpriteName) {
    image.SetSprite(atlas.GetSprite(newSpriteName));
}

void SetSprite(Image& image, const SpriteAtlas& atlas, std::string_view newSpriteName, const Color& color) {
    SetSprite(image, atlas, newSpriteName);
    image.SetColor(color);
}

}  // namespace CoreExtensions::ImageExtensions
