// Shows an asset with other textures or colours than its materials have, without touching the materials: a list of
// overrides that is given to its renderers.
#pragma once

#include "engine/gpu/Renderer.h"

namespace Kovrel::Efa {

struct ColorProperty {
    std::string Name;
    engine::Color Value{0, 0, 0, 0};
};
struct FloatProperty {
    std::string Name;
    float Value = 0;
};
struct VectorProperty {
    std::string Name;
    engine::Vec4 Value{0};
};
struct TextureProperty {
    std::string Name;
    std::shared_ptr<engine::Texture> Value;
};

class MaterialPropertyBlockSetter : public engine::Component {
public:
    std::vector<ColorProperty> ColorOverrides;
    std::vector<FloatProperty> FloatOverrides;
    std::vector<VectorProperty> VectorOverrides;
    std::vector<TextureProperty> TextureOverrides;
    std::vector<engine::Ref<engine::Renderer>> Renderers;
    std::string MaterialName;  // UpdateRendererList takes only those that use it; empty: all
    std::shared_ptr<engine::Texture> TextureToUse;

    void UpdateRendererList();           // all that are active here and below
    void UpdateMaterialPropertyBlock();  // from the lists; Apply shows it
    void Apply();
    void Reset();  // as the materials say

    void UseTexture();
    engine::Vec4 GetTextureTilingAndOffset() const;
    void SetTextureTilingAndOffset(const engine::Vec4& tilingAndOffset);
    engine::Color GetColor() const;
    void SetColor(const engine::Color& color);

private:
    engine::MaterialPropertyBlock block_;
};

}  // namespace Kovrel::Efa
