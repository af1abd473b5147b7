// The importer's materials: which shader a surface gets, by its name, and which pictures.

#include "assets/fob/BlendNodes.h"
#include "assets/fob/FileNameExtensionMethods.h"
#include "assets/fob/MaterialBlock.h"
#include "character/import/EfaAssetImporter.h"
#include "character/import/EfaLoader.h"
#include "character/material/MaterialComponent.h"
#include "core/KovrelDebugTrace.h"
#include "engine/base/Text.h"
#include "engine/scene/SceneObject.h"
#include "io/imaging/TextureDecoder.h"

using namespace engine;

namespace Kovrel::Efa {

using namespace Fob;

namespace {

constexpr int DefaultRenderQueue = 3000;
const Color SkinColor = Color::Bytes(255, 186, 150);

bool IsAny(const std::string& name, std::initializer_list<const char*> names) {
    return std::any_of(names.begin(), names.end(), [&](const char* one) { return EqualsIgnoreCase(name, one); });
}
// A chair has no hair.
bool IsHair(const std::string& name) {
    size_t at = ToLower(name).find("hair");
    return at == 0 || (at != std::string::npos && std::tolower(static_cast<unsigned char>(name[at - 1])) != 'c');
}
bool IsFace(const std::string& name) {
    return IsAny(name, {"head_Material"});
}
bool IsSkin(const std::string& name) {
    return IsAny(name, {"body"});
}
bool IsUpperLimbs(const std::string& name) {
    return IsAny(name, {"UpperLimbs", "arm_L", "arm_R", "hand_L", "hand_R"});
}
bool IsLowerLimbs(const std::string& name) {
    return IsAny(name, {"LowerLimbs", "leg_L", "leg_R", "foot_L", "foot_R"});
}
bool IsEye(const std::string& name) {
    return IsAny(name, {"eye_color_L", "eye_color_R"});
}
bool IsEyeLash(const std::string& name) {
    return IsAny(name, {"eye_lash"});
}

void SetWhere(Material& material, const char* property, float value) {
    if (material.HasProperty(property)) material.SetFloat(property, value);
}

// "skirt_layer_3100" lies at 3100. None for a name without a layer.
std::optional<int> LayerOf(const std::string& name) {
    std::string small = ToLower(name);
    for (std::string_view word : {"_layer_", "_layer"}) {
        size_t at = small.find(word);
        if (at == std::string::npos) continue;
        std::string_view rest = Trim(std::string_view(name).substr(at + word.size()));
        auto number = rest.find(',') == rest.npos ? ReadInt(rest) : std::nullopt;
        return number && std::in_range<int>(*number) ? int(*number) : 0;
    }
    return std::nullopt;
}

}  // namespace

std::string EfaAssetImporter::GetMaskedPropertyName(const std::string& propertyName) {
    return propertyName == "_MainTex" ? "_Alpha" : Replace(propertyName, "Tex", "Alpha");
}

const std::shared_ptr<Texture2D>& EfaAssetImporter::GetDefaultTransparent() {
    static std::shared_ptr<Texture2D> transparent;
    if (!Live(transparent)) {
        transparent = std::make_shared<Texture2D>(2, 2);
        transparent->name = "DefaultTransparent";
    }
    transparent->SetPixels32(std::vector<uint8_t>(16, 0));
    transparent->Apply();
    return transparent;
}

std::shared_ptr<Texture2D> EfaAssetImporter::CreateEditorBumpMap(const Texture2D& source) {
    return MaterialComponent::CreateEditorBumpMap(source);
}

void EfaAssetImporter::SetupMaterialWithBlendMode(Material& material, BlendMode blendMode) {
    material.SetRenderQueue(blendMode == BlendMode::Opaque ? -1 : blendMode == BlendMode::Cutout ? 2450 : 3000);
}

EFAMaterialType EfaAssetImporter::GetMaterialTypeFromMatBlock(const MaterialBlock& matblock) {
    using enum EFAMaterialType;
    const std::string& name = matblock.m_resourceName;
    if (IsHair(name)) return EFA_HairMaterial;
    if (IsFace(name)) return EFA_FaceMaterial;
    if (IsSkin(name) || IsUpperLimbs(name) || IsLowerLimbs(name)) return EFA_SkinMaterial;
    if (IsEye(name)) return EFA_EyeMaterial;
    return IsEyeLash(name) ? EFA_EyeLashMaterial : EFA_DefaultMaterial;
}

std::shared_ptr<Shader> EfaAssetImporter::GetReplacementShader(const MaterialBlock& block) const {
    auto& shaders = importOptions_->ReplacementShaders;
    bool transparent = block.textureFileNames.Contains(uint8_t(TextureSlot::DiffuseOpacity));
    const std::string* name = shaders.Find(transparent ? TextureFormat::RGBA32 : TextureFormat::RGB24);
    if (!name && transparent) name = shaders.Find(TextureFormat::ARGB32);
    if (name) return Shader::Find(*name);
    KovrelDebugTrace::TaggedWarning("EfaLoader", transparent ? "No replacement shader defined for transparent material"
                                                             : "No replacement shader defined for opaque material");
    return nullptr;
}

std::shared_ptr<Shader> EfaAssetImporter::GetMaterialShader(const MaterialBlock& block,
                                                            const std::string& overrideShaderName) {
    const std::string& name = block.m_resourceName;
    if (block.textureFileNames.Contains(uint8_t(TextureSlot::SelfIllumination)))
        return EfaLoader::GetOrCreateShader("Legacy Shaders/Lightmapped/Diffuse");
    if (!overrideShaderName.empty()) return EfaLoader::GetOrCreateShader(overrideShaderName);
    return EfaLoader::GetOrCreateShader(IsHair(name)                      ? EfaLoader::DefaultHairShader
                                        : IsFace(name)                    ? EfaLoader::DefaultFaceShader
                                        : IsSkin(name)                    ? EfaLoader::DefaultSkinShader
                                        : IsUpperLimbs(name)              ? EfaLoader::DefaultUpperLimbsShader
                                        : IsLowerLimbs(name)              ? EfaLoader::DefaultLowerLimbsShader
                                        : IsEye(name)                     ? EfaLoader::DefaultEyeShader
                                        : IsEyeLash(name)                 ? EfaLoader::DefaultEyeLashShader
                                        : EqualsIgnoreCase(name, "tooth") ? "Diffuse"
                                                                          : EfaLoader::DefaultShader);
}

void EfaAssetImporter::CreateVisualObjectMaterial(SceneObject& object, const MaterialBlock& block,
                                                  const EfaRootComponent::DecodedTextures* textures) {
    auto& materials = component_->Materials;
    auto known = std::find_if(materials.begin(), materials.end(),
                              [&](auto& one) { return EqualsIgnoreCase(one->name, block.m_resourceName); });
    auto material = known != materials.end() ? *known : CreateMaterial(block, textures);
    if (known == materials.end()) materials.push_back(material);

    auto& part = object.AddComponent<MaterialComponent>();
    part.EfaMaterialType = GetMaterialTypeFromMatBlock(block);
    part.MaterialName = material->name;
    part.EfaComponent = component_;
    part.Material = material;
    part.MaterialBaseColor = material->GetColor("_Color");
    part.MaterialBaseTexture = material->MainTexture();
    if (auto layer = LayerOf(material->name)) {
        material->SetRenderQueue(*layer);
        part.RenderQueue = *layer;
    }
    if (auto* skinned = object.GetComponent<SkinnedMeshRenderer>()) {
        skinned->SetSharedMaterial(material);
    } else if (auto* plain = object.GetComponent<MeshRenderer>()) {
        plain->SetSharedMaterial(material);
    }
}

std::shared_ptr<Material> EfaAssetImporter::CreateMaterial(const MaterialBlock& block,
                                                           const EfaRootComponent::DecodedTextures* textures) {
    const std::string& name = block.m_resourceName;
    auto shader = importOptions_->ReplacementShaders.empty() ? nullptr : GetReplacementShader(block);
    if (!shader) shader = GetMaterialShader(block);
    auto material = std::make_shared<Material>(shader);
    auto picture = [&](const std::string& key, int index, WrapMode wrap = WrapMode::Clamp) {
        return component_->CreateTexture(key, textures, wrap, index, false, index == 1 ? key + "Alpha" : "");
    };
    int assigned = 0;
    // The alpha of a texture, where both the shader and the archive have one of its own.
    auto setAlpha = [&](const std::string& property, const std::string& key, WrapMode wrap = WrapMode::Clamp) {
        std::string masked = GetMaskedPropertyName(property);
        auto* found = textures ? textures->Find(key) : nullptr;
        bool separate = !textures || (found && (*found)->TextureCount() > 1);
        auto alpha = material->HasProperty(masked) && separate ? picture(key, 1, wrap) : nullptr;
        if (!alpha) return std::string();
        material->SetTexture(masked, alpha);
        ++assigned;
        return masked;
    };

    material->EnableKeyword("_NORMALMAP");
    if (material->HasProperty("_Clipping")) {
        material->SetFloat("_Clipping", 1);
        material->EnableKeyword("_CLIPPING_ON");
    }
    SetWhere(*material, "_Glossiness", 0);
    material->name = name;
    if (material->GetShader()->name.find("Diffuse TwoSided") != std::string::npos)
        SetWhere(*material, "_Cutoff", DefaultAlphaCutOffB);
    material->SetRenderQueue(DefaultRenderQueue);

    if (IsHair(name)) {
        SetWhere(*material, "_Richness", 0);
        SetWhere(*material, "_Glossiness", 0.25f);
        material->HasProperty("_AlphaTestRef") ? material->SetFloat("_AlphaTestRef", 0.95f)
                                               : SetWhere(*material, "_Cutoff", DefaultAlphaCutOffB);
        SetWhere(*material, "_SpecularHighlights", 0);
    } else if (IsEye(name)) {
        const std::string pupil = FileNameExtensionMethods::GetPathWithoutImageExtension("eye_map.png");
        material->SetTexture("_PupilTex", picture(pupil, 0));
        ++assigned;
        setAlpha("_PupilTex", pupil);
        for (const char* lens : {"_ContactLensTex", "_ContactLensAlpha"}) {
            if (material->HasProperty(lens)) material->SetTexture(lens, GetDefaultTransparent());
        }
    } else if (IsSkin(name) || IsUpperLimbs(name) || IsLowerLimbs(name) || IsFace(name)) {
        if (material->HasProperty("_Clipping")) {
            material->SetFloat("_Clipping", 0);
            material->EnableKeyword("_CLIPPING_OFF");
        }
        material->SetRenderQueue(-1);
        material->SetColor("_Color", SkinColor);
        std::string relief = name + "_NM";
        auto normals = textures && !textures->Contains(relief) ? nullptr : picture(relief, 0);
        if (auto source = std::dynamic_pointer_cast<Texture2D>(normals)) {
            auto packed = CreateEditorBumpMap(*source);
            component_->Textures.push_back(packed);  // goes with the asset
            material->SetTexture("_BumpMap", packed);
            material->EnableKeyword("_NORMALMAP");
        }
        // Where colours of lips and brows show on a face.
        for (auto [property, mask] : {std::pair("_LipsMask", "_Lips"), std::pair("_Eyebrow", "_Brows")}) {
            if (textures && textures->Contains(name + mask) && material->HasProperty(property))
                material->SetTexture(property, picture(name + mask, 0));
        }
    } else if (IsEyeLash(name)) {
        material->SetRenderQueue(-1);
    }

    size_t position = 0;
    for (auto& [slot, key] : block.textureFileNames) {
        size_t i = position++;
        std::string property;
        if (slot == uint8_t(TextureSlot::Diffuse) || slot == uint8_t(TextureSlot::DiffuseOpacity)) {
            property = "_MainTex";
        } else if (slot == uint8_t(TextureSlot::SelfIllumination)) {
            for (const char* light : {"_EmissionMap", "_StaticLightmap", "_LightMap"}) {
                if (property.empty() && material->HasProperty(light)) property = light;
            }
        }
        if (property.empty()) continue;
        Vec2 scale(1), offset(0);
        WrapMode wrap = WrapMode::Clamp;
        if (i < block.textureParams.size()) {
            const TextureParameter& lies = block.textureParams[i];
            scale = lies.uvScale;
            offset = lies.uvOffset;
            wrap = scale.x > 1 || scale.y > 1 ? WrapMode::Repeat : lies.wrapMode;
        }
        auto place = [&](const std::string& where) {
            material->SetTextureOffset(where, -offset * scale);
            material->SetTextureScale(where, scale);
        };
        material->SetTexture(property, picture(key, 0, wrap));
        place(property);
        ++assigned;
        if (std::string masked = setAlpha(property, key, wrap); !masked.empty()) place(masked);
    }

    auto* tree = block.blendTrees.empty() ? nullptr : block.blendTrees[0].get();
    auto layer =
        tree ? std::dynamic_pointer_cast<BitmapNode>(tree->FindNodeByFirstMatchType(BlendNodeType::bitmap)) : nullptr;
    if (layer) {
        std::string key = layer->FileName();
        auto color = picture(key, 0);
        material->SetMainTexture(color);
        ++assigned;
        if (setAlpha("_MainTex", key).empty() && key == "eyelash1_256") material->SetTexture("_Alpha", color);
    }
    if (assigned == 0 && textures && textures->size() == 1) {
        const std::string& key = textures->begin()->first;
        material->SetMainTexture(picture(key, 0));
        setAlpha("_MainTex", key);
    }
    return material;
}

}  // namespace Kovrel::Efa
