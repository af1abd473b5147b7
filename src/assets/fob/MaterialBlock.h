// What a surface of a character looks like: its colours, a texture for each slot and how it lies, and the layers from
// which an artist built it. The importer makes a material of it and chooses the shader by its name.
#pragma once

#include "assets/fob/BlendNode.h"
#include "engine/gpu/Texture.h"

namespace Kovrel::Fob {

enum class TextureSlot : uint8_t { Diffuse = 1, Specular = 2, Bump = 3, SelfIllumination = 5, DiffuseOpacity = 100 };

struct TextureParameter {
    uint8_t texSlot = 0;
    std::string texName;
    engine::WrapMode wrapMode = engine::WrapMode::Repeat;
    engine::Vec2 uvOffset{0};  // from the middle of the texture, as the artists' tool counts
    engine::Vec2 uvScale{1};
    engine::Vec2 _uvOffset{0};  // as it stands in the file
    engine::FilterMode filterMode = engine::FilterMode::Bilinear;
    bool uMirror = false, vMirror = false;

    void SetParameters(const Parameters& parameters);
    Parameters GetParameters() const;
    UVTransform ToUVTransform() const;
};

class MaterialBlock : public BlockResource {
public:
    static constexpr const char *TextureNameDiffuse = "diffuse", *TextureNameDiffuseOpacity = "diffuse_opacity",
                                *TextureNameSpecular = "specular_level", *TextureNameBump = "bump";

    engine::Color ambient{0, 0, 0, 1}, diffuse{0, 0, 0, 1}, specular{0, 0, 0, 1};
    float shininess = 0;
    bool isTwoSided = false;
    bool isSelfIllumin = false;
    engine::Color selfIlluminColor{0, 0, 0, 0};
    engine::OrderedMap<uint8_t, std::string> textureFileNames;  // keys of textures, by slot
    std::vector<TextureParameter> textureParams;
    std::vector<BlendNode::Node> blendTrees;

    static std::string TextureSlotToTextureName(uint8_t slot);

    int32_t m_blockType() const override { return TYPE_MATERIAL; }
    void DeserializeCore(FobReader& reader) override;
    void SerializeCore(FobWriter& writer) const override;

private:
    using Slots = std::vector<BlendNode::Node>;
    void ReadTextureList(FobReader& reader);
    void ReadTextureParams(FobReader& reader);
    void ReadMaterialParameters(FobReader& reader);
    Slots ReadNodes(FobReader& reader) const;
    void ReadTrees(FobReader& reader, const Slots& slots);
};

}  // namespace Kovrel::Fob
