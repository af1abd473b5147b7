// A named part of a texture, as controls show it. The border stays unstretched when the sprite fills a larger
// rectangle. An atlas is one texture with many sprites.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/base/OrderedMap.h"
#include "engine/gpu/Texture.h"

namespace engine {

struct SpriteBorder {
    float left = 0, bottom = 0, right = 0, top = 0;
    bool Any() const { return left > 0 || bottom > 0 || right > 0 || top > 0; }
};

class Sprite : public Asset {
public:
    // The whole texture when `rect` is empty. In pixels from the lower left corner.
    explicit Sprite(std::shared_ptr<Texture> texture, Rect rect = {}, SpriteBorder border = {},
                    float pixelsPerUnit = 1);

    // A fresh sprite from any of the shared atlases, as files name it; none when there is no such name.
    static std::shared_ptr<Sprite> ByName(std::string_view name);

    const std::shared_ptr<Texture>& GetTexture() const { return texture_; }
    const Rect& Area() const { return rect_; }
    const SpriteBorder& Border() const { return border_; }
    float PixelsPerUnit() const { return pixelsPerUnit_; }
    // Size in canvas units at its natural scale.
    Vec2 Size() const { return rect_.Size() / pixelsPerUnit_; }
    // The area as texture coordinates.
    Rect Uv() const;

private:
    void Free() override { texture_ = nullptr; }

    std::shared_ptr<Texture> texture_;
    Rect rect_;
    SpriteBorder border_;
    float pixelsPerUnit_;
};

class SpriteAtlas : public Asset {
public:
    explicit SpriteAtlas(std::shared_ptr<Texture> texture) : texture_(std::move(texture)) {}
    // The texture and its list of sprites, as tools/draw-pictures writes them. Throws FormatError or IoError.
    static std::shared_ptr<SpriteAtlas> Load(const std::string& path);
    // A shared one: "main" from main.xml. None when there is no such name.
    static std::shared_ptr<SpriteAtlas> ByName(std::string_view name);

    void Add(std::string name, const Rect& rect, const SpriteBorder& border = {}, float pixelsPerUnit = 1);
    // A fresh sprite each time, so that one control may destroy what it shows; none when there is no such name.
    std::shared_ptr<Sprite> GetSprite(std::string_view name) const;
    const std::shared_ptr<Texture>& GetTexture() const { return texture_; }
    size_t Count() const { return entries_.size(); }
    std::vector<std::string> Names() const;
    // Makes its sprites known to Sprite::ByName; replaces the shared atlas of the same name.
    static void Share(const std::shared_ptr<SpriteAtlas>& atlas);

private:
    struct Entry {
        Rect rect;
        SpriteBorder border;
        float pixelsPerUnit;
    };
    std::shared_ptr<Texture> texture_;
    OrderedMap<std::string, Entry> entries_;
};

}  // namespace engine
