// What a product without a shape of its own changes on the avatar: make-up and tattoos lay pictures over her skin,
// colours tint it, lenses replace her eyes. It comes from an archive's definition or from a colour of the catalogue,
// and is applied to the avatar's materials, and undone, as a whole.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/OrderedMap.h"

class TextureDecoder;
namespace engine {
class Texture;
}

namespace Kovrel::Efa {

// The pictures of an archive by their keys, in its order.
using DecodedTextures =
    engine::OrderedMap<std::string, std::shared_ptr<TextureDecoder>, engine::IgnoreCaseHash, engine::IgnoreCaseEqual>;

// One change of one material.
struct MaterialCustomItem {
    std::string operation;  // "BlendLayer", "Tex", "TexOffset" or "Color"
    std::string matName;    // exactly as the material is called
    std::string type;       // "Texture", "Color", "Int" or nothing
    std::string target;     // where in the material: the part after the last "." counts
    std::string parameter;  // "filename", "color" or "opacity"
    std::string value;      // the key of a texture, or a colour
    std::string shaderName;
    engine::Color color_val{0, 0, 0, 0};
    engine::Vec3 vec3_val{0};
    engine::Vec4 vec4_val{0};
    engine::Vec2 vec2_val{0};
    int32_t int_val = 0;
    // Kept by who applies the item: what it made and what was there before, each with its separate alpha.
    std::shared_ptr<engine::Texture> undo_tex, texture, undo_tex2, texture2;
    engine::Vec2 uvTiling{1}, uvOffset{0};
    float uvRotDeg = 0;

    std::string ToString() const;
};

struct MaterialCustomizer : std::enable_shared_from_this<MaterialCustomizer> {
    std::string AssetId;
    DecodedTextures DecompressedTextures;       // where items find their pictures
    std::vector<MaterialCustomItem> UndoItems;  // a stack, filled while applying
    std::vector<MaterialCustomItem> items;

    std::vector<MaterialCustomItem>& Items() { return items; }
    bool IsEmpty() const { return items.empty(); }
    void ClearItems() { items.clear(); }
    // An opacity in percent becomes one of 0 to 255.
    void AddItem(MaterialCustomItem item);

    // Tints what that kind of colour is for: "skin_color", "lip_color"... Throws ArgumentError for other kinds.
    MaterialCustomizer& AddColor(const std::string& jsonType, const engine::Color& color);
    MaterialCustomizer& AddSkinColor(const engine::Color& color) { return AddColor("skin_color", color); }
    MaterialCustomizer& AddLipColor(const engine::Color& color) { return AddColor("lip_color", color); }
    MaterialCustomizer& AddEyelashColor(const engine::Color& color) { return AddColor("eyelash_color", color); }
    MaterialCustomizer& AddEyeColor(const engine::Color& color) { return AddColor("eye_color", color); }
    MaterialCustomizer& AddEyebrowColor(const engine::Color& color) { return AddColor("eyebrow_color", color); }

    // The same changes of the same pictures, with nothing to undo yet.
    std::shared_ptr<MaterialCustomizer> Clone() const;
    std::string ToString() const;

    // Numbers in definition files; what can't be read gives the default.
    static float StringToFloat(const std::string& text, float fallback = 0);
    static int32_t StringToInt(const std::string& text, int32_t fallback = 0);
    static float ParseFloat(const std::string& text);  // to seven digits; throws FormatError
    static std::string FloatToString(float value);
    static engine::Color StringToColor(const std::string& text);   // "r,g,b" or "r,g,b,a"; else white
    static engine::Vec2 StringToVector2(const std::string& text);  // "x,y"; else zero
    static int32_t HashString(const std::string& text);
    // "head.Lips.Color.color" is the parameter "color" of "Lips.Color" on the material "head".
    static void SplitTargetString(const std::string& paramName, std::string& matName, std::string& target,
                                  std::string& parameter);
};

}  // namespace Kovrel::Efa
