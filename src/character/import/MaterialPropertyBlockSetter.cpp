/*
 * Lays named colours, vectors, floats and textures over renderers by means of one property block.
 * The public lists hold the wanted values, UpdateMaterialPropertyBlock copies them into block_,
 * and Apply gives that block to the renderers in Renderers. Whoever edits the lists directly must
 * call those two in that order, while the setters here bring their value to the renderers
 * themselves.
 */
#include "character/import/MaterialPropertyBlockSetter.h"

#include "engine/scene/SceneObject.h"

using namespace engine;

namespace Kovrel::Efa {

// The override of that name; a new one with the given value when there is none.
template <class Property>
static Property& At(std::vector<Property>& list, const char* name, decltype(Property::Value) fresh = {}) {
    for (Property& one : list) {
        if (one.Name == name) return one;
    }
    // The reference points into the vector and lasts until the next append.
    return list.emplace_back(Property{name, fresh});
}

void MaterialPropertyBlockSetter::UpdateRendererList() {
    Renderers.clear();
    for (Renderer* renderer : Owner().GetComponentsInChildren<Renderer>()) {
        auto& materials = renderer->SharedMaterials();
        bool uses = MaterialName.empty() || std::any_of(materials.begin(), materials.end(), [&](auto& material) {
                        return Live(material) && material->name == MaterialName;
                    });
        if (uses) Renderers.push_back(renderer);
    }
}

void MaterialPropertyBlockSetter::UpdateMaterialPropertyBlock() {
    // Without this, an override taken out of its list would live on in the block.
    block_.Clear();
    for (auto& one : ColorOverrides) block_.SetColor(one.Name, one.Value);
    for (auto& one : VectorOverrides) block_.SetVector(one.Name, one.Value);
    for (auto& one : FloatOverrides) block_.SetFloat(one.Name, one.Value);
    for (auto& one : TextureOverrides) block_.SetTexture(one.Name, one.Value);
}

void MaterialPropertyBlockSetter::Apply() {
    for (auto& renderer : Renderers) {
        if (renderer) renderer->SetPropertyBlock(block_);
    }
}
void MaterialPropertyBlockSetter::Reset() {
    for (auto& renderer : Renderers) {
        if (renderer) renderer->SetPropertyBlock({});
    }
}

void MaterialPropertyBlockSetter::UseTexture() {
    At(TextureOverrides, "_MainTex").Value = TextureToUse;
    UpdateMaterialPropertyBlock();
    Apply();
}

Vec4 MaterialPropertyBlockSetter::GetTextureTilingAndOffset() const {
    // At appends what it does not find, so it works on a copy and the getter leaves the lists
    // alone.
    auto copy = VectorOverrides;
    return At(copy, "_MainTex_ST", {1, 1, 0, 0}).Value;
}
void MaterialPropertyBlockSetter::SetTextureTilingAndOffset(const Vec4& tilingAndOffset) {
    At(VectorOverrides, "_MainTex_ST").Value = tilingAndOffset;
    UpdateMaterialPropertyBlock();
    Apply();
}

Color MaterialPropertyBlockSetter::GetColor() const {
    auto copy = ColorOverrides;
    return At(copy, "_Color", Color::Clear).Value;
}
void MaterialPropertyBlockSetter::SetColor(const Color& color) {
    At(ColorOverrides, "_Color").Value = color;
    // Colours go over what the block already holds; edits to the other lists wait for
    // UpdateMaterialPropertyBlock.
    for (auto& one : ColorOverrides) block_.SetColor(one.Name, one.Value);
    Apply();
}

}  // namespace Kovrel::Efa
