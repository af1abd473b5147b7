/*
 * Cuts named rectangles out of a texture and finds them again by name. Loading an atlas decodes
 * its picture and fills a table of areas; sprites are built from that table only when asked for.
 * Atlases that have been shared sit in one list for the whole program, which both lookups by name
 * search, so an atlas has to be shared before they can find it or its sprites.
 */
#include "engine/gpu/Sprite.h"

#include "engine/base/Text.h"
#include "engine/base/Types.h"
#include "engine/file/Files.h"
#include "engine/file/Xml.h"

namespace engine {

Sprite::Sprite(std::shared_ptr<Texture> texture, Rect rect, SpriteBorder border, float pixelsPerUnit)
    : texture_(std::move(texture)),
      rect_(rect),
      border_(border),
      pixelsPerUnit_(pixelsPerUnit > 0 ? pixelsPerUnit : 1) {
    // One side of zero or less is enough to drop the whole rectangle, its corner included.
    if (texture_ && (rect.width <= 0 || rect.height <= 0)) {
        rect_ = {0, 0, float(texture_->Width()), float(texture_->Height())};
    }
    if (texture_) name = texture_->name;
}

Rect Sprite::Uv() const {
    const Texture* texture = Live(texture_);
    // After Free there is no size to divide by, so the full range stands in. Otherwise, x 64 and
    // width 32 in a texture 256 wide give 0.25 and 0.125.
    if (!texture) return {0, 0, 1, 1};
    float w = float(texture->Width()), h = float(texture->Height());
    return {rect_.x / w, rect_.y / h, rect_.width / w, rect_.height / h};
}

std::shared_ptr<SpriteAtlas> SpriteAtlas::Load(const std::string& path) {
    XmlDocument document = XmlDocument::Open(path);
    std::string picture = Files::Join(Files::Folder(path), document.root.Get("picture"));
    auto texture = std::make_shared<Texture2D>(1, 1, TextureFormat::RGBA32, true);
    texture->name = Files::Name(picture);
    texture->wrapMode = WrapMode::Clamp;
    texture->filterMode = FilterMode::Trilinear;
    if (!texture->LoadEncoded(Files::ReadBytes(picture))) document.Fail(document.root, "the picture is broken");
    texture->LeaveInFile(picture);
    auto atlas = std::make_shared<SpriteAtlas>(texture);
    std::string file = Files::Name(path);
    atlas->name = file.substr(0, file.size() - Files::Extension(file).size());
    // Pixels per unit for every sprite of the file: at 2, an area 64 wide has a Size of 32. A
    // missing value counts as 1.
    auto scale = float(ReadFloat(document.root.Get("scale")).value_or(1));
    for (const XmlElement& one : document.root.children) {
        Rect area;
        Vec4 border{0};
        if (!Convert<Rect>::From(area, one.Get("area"))) document.Fail(one, "the area of a sprite is four numbers");
        if (one.Attribute("border") && !Convert<Vec4>::From(border, one.Get("border"))) {
            document.Fail(one, "the border of a sprite is four numbers");
        }
        // The border's numbers run left, bottom, right, top; without the attribute all four stay
        // 0.
        atlas->Add(one.Get("name"), area, {border.x, border.y, border.z, border.w}, scale);
    }
    return atlas;
}

void SpriteAtlas::Add(std::string spriteName, const Rect& rect, const SpriteBorder& border, float pixelsPerUnit) {
    entries_.Set(std::move(spriteName), {rect, border, pixelsPerUnit});
}

std::shared_ptr<Sprite> SpriteAtlas::GetSprite(std::string_view spriteName) const {
    const Entry* entry = entries_.Find(spriteName);
    if (!entry) return nullptr;
    auto sprite = std::make_shared<Sprite>(texture_, entry->rect, entry->border, entry->pixelsPerUnit);
    // Replaces the texture's name, which the constructor has set.
    sprite->name = spriteName;
    return sprite;
}

std::vector<std::string> SpriteAtlas::Names() const {
    std::vector<std::string> names;
    for (auto& [spriteName, entry] : entries_) names.push_back(spriteName);
    return names;
}

static std::vector<std::shared_ptr<SpriteAtlas>> shared;

void SpriteAtlas::Share(const std::shared_ptr<SpriteAtlas>& atlas) {
    // Erasing first keeps names unique, but moves a replaced atlas to the end of the search order.
    std::erase_if(shared, [&](auto& one) { return one->name == atlas->name; });
    shared.push_back(atlas);
}
std::shared_ptr<SpriteAtlas> SpriteAtlas::ByName(std::string_view atlasName) {
    for (auto& atlas : shared) {
        if (atlas->name == atlasName) return atlas;
    }
    return nullptr;
}
std::shared_ptr<Sprite> Sprite::ByName(std::string_view name) {
    for (auto& atlas : shared) {
        // When several atlases have the name, the one shared earliest wins.
        if (auto sprite = atlas->GetSprite(name)) return sprite;
    }
    return nullptr;
}

}  // namespace engine
