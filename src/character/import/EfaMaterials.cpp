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

// Whole names are compared without regard to case: "BODY" counts as "body", but "body_2" doesn't.
bool IsAny(const std::string& name, std::initializer_list<const char*> names) {
    return std::any_of(names.begin(), names.end(), [&](const char* one) { return EqualsIgnoreCase(name, one); });
}
// A chair has no hair.
bool IsHair(const std::string& name) {
    // Only the first "hair" in the name is judged. At 0 nothing stands before it, so that test
    // must come before name[at - 1]. "long_hair" has it at 5 after an underscore and passes;
    // "chair_01" has it at 1 after a 'c' and is refused.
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

// Shaders differ in what they offer, so a property that the shader lacks is passed over.
void SetWhere(Material& material, const char* property, float value) {
    if (material.HasProperty(property)) material.SetFloat(property, value);
}

// "skirt_layer_3100" lies at 3100. None for a name without a layer.
std::optional<int> LayerOf(const std::string& name) {
    // The longer word has to be tried first: "_layer" is also found in "_layer_", and would leave
    // "_3100" to be read as the number. Places found in the lower-case copy are used on the name
    // itself, so ToLower must keep the length.
    std::string small = ToLower(name);
    for (std::string_view word : {"_layer_", "_layer"}) {
        size_t at = small.find(word);
        if (at == std::string::npos) continue;
        std::string_view rest = Trim(std::string_view(name).substr(at + word.size()));
        auto number = rest.find(',') == rest.npos ? ReadInt(rest) : std::nullopt;
        // A name that has the word but no usable number lies at 0, which is not the same as having
        // no layer: the caller then does set the queue. "skirt_layer_3,100" gives 0 because of its
        // comma, as does a number too large for an int.
        return number && std::in_range<int>(*number) ? int(*number) : 0;
    }
    return std::nullopt;
}

}  // namespace

// The main picture needs its own case, since the rule would make "_MainAlpha" of it. Others follow
// the rule: "_PupilTex" becomes "_PupilAlpha".
std::string EfaAssetImporter::GetMaskedPropertyName(const std::string& propertyName) {
    return propertyName == "_MainTex" ? "_Alpha" : Replace(propertyName, "Tex", "Alpha");
}

// One picture shared by all who ask, made anew if it was destroyed in the meantime. The reference
// is to the static pointer itself, so a copy is needed to hold on to the present picture.
const std::shared_ptr<Texture2D>& EfaAssetImporter::GetDefaultTransparent() {
    static std::shared_ptr<Texture2D> transparent;
    if (!Live(transparent)) {
        transparent = std::make_shared<Texture2D>(2, 2);
        transparent->name = "DefaultTransparent";
    }
    // Sixteen zero bytes are the 2 x 2 pixels at four bytes each. They are written on each call,
    // so a picture that someone painted on is clear again.
    transparent->SetPixels32(std::vector<uint8_t>(16, 0));
    transparent->Apply();
    return transparent;
}

std::shared_ptr<Texture2D> EfaAssetImporter::CreateEditorBumpMap(const Texture2D& source) {
    return MaterialComponent::CreateEditorBumpMap(source);
}

// Only the place in the render queue changes here; blend factors and keywords stay as they are.
// All modes other than Opaque and Cutout end at 3000.
void EfaAssetImporter::SetupMaterialWithBlendMode(Material& material, BlendMode blendMode) {
    material.SetRenderQueue(blendMode == BlendMode::Opaque ? -1 : blendMode == BlendMode::Cutout ? 2450 : 3000);
}

// Hair is asked first because it is found anywhere in a name, while the others must match as a
// whole. Limbs count as skin here, though GetMaterialShader has shaders of their own for them.
EFAMaterialType EfaAssetImporter::GetMaterialTypeFromMatBlock(const MaterialBlock& matblock) {
    using enum EFAMaterialType;
    const std::string& name = matblock.m_resourceName;
    if (IsHair(name)) return EFA_HairMaterial;
    if (IsFace(name)) return EFA_FaceMaterial;
    if (IsSkin(name) || IsUpperLimbs(name) || IsLowerLimbs(name)) return EFA_SkinMaterial;
    if (IsEye(name)) return EFA_EyeMaterial;
    return IsEyeLash(name) ? EFA_EyeLashMaterial : EFA_DefaultMaterial;
}

// A block with a DiffuseOpacity picture counts as transparent and is looked up under RGBA32, then
// ARGB32; others only under RGB24. On null, CreateMaterial goes on with the shader that
// GetMaterialShader picks.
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
    // A light picture decides before all else, even before a shader that the caller asked for.
    if (block.textureFileNames.Contains(uint8_t(TextureSlot::SelfIllumination)))
        return EfaLoader::GetOrCreateShader("Legacy Shaders/Lightmapped/Diffuse");
    if (!overrideShaderName.empty()) return EfaLoader::GetOrCreateShader(overrideShaderName);
    // The names are asked in the same order as in GetMaterialTypeFromMatBlock. Keep the two in
    // step, or a part's type will no longer fit its shader.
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
    // Parts whose blocks have the same name share one material. The first block settles its shader
    // and pictures; those of later blocks with that name are not looked at.
    auto known = std::find_if(materials.begin(), materials.end(),
                              [&](auto& one) { return EqualsIgnoreCase(one->name, block.m_resourceName); });
    auto material = known != materials.end() ? *known : CreateMaterial(block, textures);
    if (known == materials.end()) materials.push_back(material);

    auto& part = object.AddComponent<MaterialComponent>();
    part.EfaMaterialType = GetMaterialTypeFromMatBlock(block);
    part.MaterialName = material->name;
    part.EfaComponent = component_;
    part.Material = material;
    // Read after CreateMaterial, so the base colour of newly made skin is already SkinColor and
    // not the shader's own.
    part.MaterialBaseColor = material->GetColor("_Color");
    part.MaterialBaseTexture = material->MainTexture();
    // The layer in a name has the last word over the queue that Prepare and LookByName chose.
    // Without one, that queue stays and part.RenderQueue isn't written.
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

namespace {

// A material while it gets its pictures and its looks.
class Surface {
public:
    using Textures = EfaRootComponent::DecodedTextures;
    // Only references are kept, so a Surface must not outlive the material and the asset. textures
    // may be null; then only pictures that the asset already keeps can be found.
    Surface(Material& material, EfaRootComponent& asset, const Textures* textures)
        : material_(material), asset_(asset), textures_(textures) {}

    void Prepare();
    void LookByName();
    void TakeSlots(const MaterialBlock& block);
    void TakeBlendTree(const MaterialBlock& block);
    void TakeOnlyPicture();  // of an archive that says nothing of where it goes

private:
    // CreateTexture looks for a kept picture by its key, so colour and alpha of one texture need
    // different ones. For "shirt", index 0 is kept as "shirt" and index 1 as "shirtAlpha"; with
    // one key for both, asking for the alpha would give back the colour.
    std::shared_ptr<Texture> Picture(const std::string& key, int index, WrapMode wrap = WrapMode::Clamp) {
        return asset_.CreateTexture(key, textures_, wrap, index, false, index == 1 ? key + "Alpha" : "");
    }
    // The alpha of a texture, where both the shader and the archive have one of its own: says of which property.
    std::string SetAlpha(const std::string& property, const std::string& key, WrapMode wrap = WrapMode::Clamp);
    void LookLikeHair();
    void LookLikeEye();
    void LookLikeSkin();
    std::string PropertyOf(uint8_t slot) const;

    Material& material_;
    EfaRootComponent& asset_;
    const Textures* textures_;
    // Counts the pictures that settle what the surface shows, so that TakeOnlyPicture knows
    // whether to step in. Relief and masks of skin are not counted.
    int assigned_ = 0;
};

// Sets the starting values for each material; LookByName changes some of them afterwards, such as
// the glossiness of hair and the queue of skin.
void Surface::Prepare() {
    material_.EnableKeyword("_NORMALMAP");
    if (material_.HasProperty("_Clipping")) {
        material_.SetFloat("_Clipping", 1);
        material_.EnableKeyword("_CLIPPING_ON");
    }
    SetWhere(material_, "_Glossiness", 0);
    if (material_.GetShader()->name.find("Diffuse TwoSided") != std::string::npos)
        SetWhere(material_, "_Cutoff", EfaAssetImporter::DefaultAlphaCutOffB);
    material_.SetRenderQueue(DefaultRenderQueue);
}

// Returns the name of the property that was set, or "" when there was none. TakeSlots needs it to
// place the alpha, TakeBlendTree to see that it is missing.
std::string Surface::SetAlpha(const std::string& property, const std::string& key, WrapMode wrap) {
    std::string masked = EfaAssetImporter::GetMaskedPropertyName(property);
    auto* found = textures_ ? textures_->Find(key) : nullptr;
    // With an archive, the texture must be there under this very key and hold a second picture;
    // otherwise CreateTexture would log a warning for each plain texture. Without an archive a
    // kept alpha may still be found, so the attempt is made.
    bool separate = !textures_ || (found && (*found)->TextureCount() > 1);
    auto alpha = material_.HasProperty(masked) && separate ? Picture(key, 1, wrap) : nullptr;
    if (!alpha) return "";
    material_.SetTexture(masked, alpha);
    ++assigned_;
    return masked;
}

void Surface::LookByName() {
    const std::string& name = material_.name;
    if (IsHair(name)) {
        LookLikeHair();
    } else if (IsEye(name)) {
        LookLikeEye();
    } else if (IsSkin(name) || IsUpperLimbs(name) || IsLowerLimbs(name) || IsFace(name)) {
        LookLikeSkin();
    } else if (IsEyeLash(name)) {
        material_.SetRenderQueue(-1);
    }
}

void Surface::LookLikeHair() {
    SetWhere(material_, "_Richness", 0);
    SetWhere(material_, "_Glossiness", 0.25f);
    // "_AlphaTestRef" goes first; "_Cutoff" is touched only in shaders that don't have it.
    material_.HasProperty("_AlphaTestRef") ? material_.SetFloat("_AlphaTestRef", 0.95f)
                                           : SetWhere(material_, "_Cutoff", EfaAssetImporter::DefaultAlphaCutOffB);
    SetWhere(material_, "_SpecularHighlights", 0);
}

void Surface::LookLikeEye() {
    // Both eyes take their pupil from this one name, whatever their blocks say. The archive is
    // searched by names without the ending.
    const std::string pupil = FileNameExtensionMethods::GetPathWithoutImageExtension("eye_map.png");
    material_.SetTexture("_PupilTex", Picture(pupil, 0));
    // Counted even if no picture was found, so TakeOnlyPicture leaves eyes alone.
    ++assigned_;
    SetAlpha("_PupilTex", pupil);
    // With clear pictures in both places, no contact lens covers the eye.
    for (const char* lens : {"_ContactLensTex", "_ContactLensAlpha"}) {
        if (material_.HasProperty(lens)) material_.SetTexture(lens, EfaAssetImporter::GetDefaultTransparent());
    }
}

void Surface::LookLikeSkin() {
    if (material_.HasProperty("_Clipping")) {
        material_.SetFloat("_Clipping", 0);
        material_.EnableKeyword("_CLIPPING_OFF");
    }
    // Takes back the DefaultRenderQueue that Prepare has set.
    material_.SetRenderQueue(-1);
    material_.SetColor("_Color", SkinColor);
    std::string relief = material_.name + "_NM";
    // The archive is asked first because CreateTexture hands out the only picture of an archive
    // for any name. Without this, a "body" that comes with just its colour picture would get that
    // as its relief "body_NM".
    auto normals = textures_ && !textures_->Contains(relief) ? nullptr : Picture(relief, 0);
    if (auto source = std::dynamic_pointer_cast<Texture2D>(normals)) {
        auto packed = EfaAssetImporter::CreateEditorBumpMap(*source);
        // CreateTexture has already listed the source, but the packed copy is made outside it and
        // has to be listed by hand, or OnDestroyed wouldn't free it.
        asset_.Textures.push_back(packed);  // goes with the asset
        material_.SetTexture("_BumpMap", packed);
        material_.EnableKeyword("_NORMALMAP");
    }
    // Where colours of lips and brows show on a face.
    for (auto [property, mask] : {std::pair("_LipsMask", "_Lips"), std::pair("_Eyebrow", "_Brows")}) {
        // The mask's key is the material's name with the ending added, such as
        // "head_Material_Lips". The test with Contains again keeps an archive's only picture from
        // serving as a mask.
        if (textures_ && textures_->Contains(material_.name + mask) && material_.HasProperty(property))
            material_.SetTexture(property, Picture(material_.name + mask, 0));
    }
}

// "" for a slot that the game doesn't show.
std::string Surface::PropertyOf(uint8_t slot) const {
    // Both slots lead to the same property, so in a block that has both, the later one in
    // textureFileNames stays.
    if (slot == uint8_t(TextureSlot::Diffuse) || slot == uint8_t(TextureSlot::DiffuseOpacity)) return "_MainTex";
    if (slot != uint8_t(TextureSlot::SelfIllumination)) return "";
    // Shaders call their light picture differently; the first of these names that the shader has
    // is taken.
    for (const char* light : {"_EmissionMap", "_StaticLightmap", "_LightMap"}) {
        if (material_.HasProperty(light)) return light;
    }
    return "";
}

void Surface::TakeSlots(const MaterialBlock& block) {
    size_t position = 0;
    for (auto& [slot, key] : block.textureFileNames) {
        // textureParams belong to the slots by position, so the count must also go on for slots
        // that are skipped. If the first slot isn't shown and the second is the diffuse one, that
        // one needs textureParams[1].
        size_t i = position++;
        const std::string property = PropertyOf(slot);
        if (property.empty()) continue;
        Vec2 scale(1), offset(0);
        WrapMode wrap = WrapMode::Clamp;
        if (i < block.textureParams.size()) {
            const TextureParameter& lies = block.textureParams[i];
            scale = lies.uvScale;
            offset = lies.uvOffset;
            // A scale above 1 repeats the picture, whatever wrap mode the block gives; clamped, it
            // would show once and then only its drawn-out edge.
            wrap = scale.x > 1 || scale.y > 1 ? WrapMode::Repeat : lies.wrapMode;
        }
        auto place = [&](const std::string& where) {
            // The offset is turned round and scaled too: an offset of 0.25 at scale 2 becomes
            // -0.5.
            material_.SetTextureOffset(where, -offset * scale);
            material_.SetTextureScale(where, scale);
        };
        material_.SetTexture(property, Picture(key, 0, wrap));
        place(property);
        ++assigned_;
        // The alpha gets the same offset and scale as its colour, or the cut-out would slide off
        // the picture.
        if (std::string masked = SetAlpha(property, key, wrap); !masked.empty()) place(masked);
    }
}

// Only the first tree counts, and in it the first bitmap node that the search finds. This runs
// after TakeSlots, so its picture replaces a main picture from there.
void Surface::TakeBlendTree(const MaterialBlock& block) {
    auto* tree = block.blendTrees.empty() ? nullptr : block.blendTrees[0].get();
    auto layer =
        tree ? std::dynamic_pointer_cast<BitmapNode>(tree->FindNodeByFirstMatchType(BlendNodeType::bitmap)) : nullptr;
    if (!layer) return;
    std::string key = layer->FileName();
    auto color = Picture(key, 0);
    material_.SetMainTexture(color);
    ++assigned_;
    // When this lash picture has no alpha of its own, the colour picture itself serves as one.
    if (SetAlpha("_MainTex", key).empty() && key == "eyelash1_256") material_.SetTexture("_Alpha", color);
}

void Surface::TakeOnlyPicture() {
    // With several pictures there would be no telling which is meant, so it must be exactly one,
    // and nothing may have been assigned before.
    if (assigned_ > 0 || !textures_ || textures_->size() != 1) return;
    const std::string& key = textures_->begin()->first;
    material_.SetMainTexture(Picture(key, 0));
    SetAlpha("_MainTex", key);
}

}  // namespace

std::shared_ptr<Material> EfaAssetImporter::CreateMaterial(const MaterialBlock& block,
                                                           const EfaRootComponent::DecodedTextures* textures) {
    // Asked only if there are replacements at all; GetReplacementShader would otherwise warn for
    // each material.
    auto shader = importOptions_->ReplacementShaders.empty() ? nullptr : GetReplacementShader(block);
    if (!shader) shader = GetMaterialShader(block);
    auto material = std::make_shared<Material>(shader);
    // The name must be set before LookByName, which goes by it.
    material->name = block.m_resourceName;
    Surface surface(*material, *component_, textures);
    // The order matters: LookByName overrides what Prepare sets, the blend tree goes over the
    // slots, and TakeOnlyPicture comes last because it depends on what the others have assigned.
    surface.Prepare();
    surface.LookByName();
    surface.TakeSlots(block);
    surface.TakeBlendTree(block);
    surface.TakeOnlyPicture();
    return material;
}

}  // namespace Kovrel::Efa
