/*
 * Carries a product's changes over to one material. Apply picks the items that name this material
 * and sends them to a handler chosen by operation or, failing that, by parameter. For skins the
 * handlers mostly gather state (layers, a base colour, a replacement base picture), and it takes a
 * later RenderMaterial to have the scene's TattooRenderer compose that into one main texture. Eye
 * materials skip composition: their handlers write shader properties at once, and the former
 * values go into the customizer's undo list. Undo runs through the same handlers and finds layers
 * and textures again by the key from GetKey.
 */
#include "character/material/MaterialComponent.h"

#include "assets/efa/archive/MaterialCustomizer.h"
#include "character/import/EfaAssetImporter.h"
#include "character/import/EfaRootComponent.h"
#include "character/material/TattooRenderer.h"
#include "core/KovrelDebugTrace.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/Scene.h"
#include "io/imaging/TextureDecoder.h"

using namespace engine;
using Kovrel::KovrelDebugTrace;
using Kovrel::Efa::EfaAssetImporter;

void MaterialComponent::Describe(TypeBuilder<MaterialComponent>& type) {
    type.Base<Component>();
    FIELDS(MaterialName, EfaComponent, Material, MaterialBaseTexture, MaterialBaseColor, RenderQueue, EfaMaterialType);
}

// Only stores the settings; they take effect the next time RenderMaterial composes layers.
void MaterialComponent::SetRenderQuality(bool compressed, ShaderBinaryBlend::Quality quality,
                                         ShaderBinaryBlend::Colorbits colorType, engine::TextureFormat tempformat) {
    CompressedFinal = compressed;
    RTQuality = quality;
    RTColorType = colorType;
    TempFormat = tempformat;
}

// The offset counts from the Transparent queue, not from the current one, so calling this twice
// with 5 gives Transparent + 5 both times.
void MaterialComponent::SetRenderQueueOffset(int offset) {
    RenderQueue = Transparent + offset;
    ApplyRenderQueue();
}
void MaterialComponent::ApplyRenderQueue() {
    Material->SetRenderQueue(RenderQueue);
}

// The numeric value of the mode is the row in Modes, so the rows must stay in the order of the
// enum. A value outside the table leaves the material as it was; the cast to size_t makes a
// negative one huge, so one comparison covers both ends.
void MaterialComponent::SetupMaterialWithBlendMode(BlendMode mode) {
    constexpr int Zero = 0, One = 1, SourceAlpha = 5, OneMinusSourceAlpha = 10;
    static constexpr struct {
        int source, destination, writesDepth;
        const char* keyword;
    } Modes[] = {{One, Zero, 1, nullptr},
                 {One, Zero, 1, "_ALPHATEST_ON"},
                 {SourceAlpha, OneMinusSourceAlpha, 0, "_ALPHABLEND_ON"},
                 {One, OneMinusSourceAlpha, 0, "_ALPHAPREMULTIPLY_ON"}};
    if (size_t(mode) >= std::size(Modes)) return;
    auto& one = Modes[size_t(mode)];
    Material->SetFloat("_Mode", float(mode));
    Material->SetInt("_SrcBlend", one.source);
    Material->SetInt("_DstBlend", one.destination);
    Material->SetInt("_ZWrite", one.writesDepth);
    // Goes through all three keywords, not just the wanted one, so that the keyword of an earlier
    // mode is switched off. The first row has none and so disables them all.
    for (const char* keyword : {"_ALPHATEST_ON", "_ALPHABLEND_ON", "_ALPHAPREMULTIPLY_ON"}) {
        one.keyword&& std::string_view(one.keyword) == keyword ? Material->EnableKeyword(keyword)
                                                               : Material->DisableKeyword(keyword);
    }
    // Opaque passes -1 but leaves the RenderQueue field alone, so a later change to another mode
    // brings the stored queue back.
    Material->SetRenderQueue(mode == BlendMode::Opaque ? -1 : RenderQueue);
}

namespace {
struct NodeProperty {
    std::string_view node;
    const char* property;
};
// Several nodes share a property: basemakeup_bitmap, fullface_bitmap and tattoo_bitmap all end in
// _BaseMakeupTex, so the one applied last is the one seen. Matching is case-sensitive, which is
// why Eye_Shadow_type and Eye_Shadow_Type each have a row.
constexpr NodeProperty TextureNodes[] = {
    {"color_con_bitmap", "_ContactLensTex"},
    {"basemakeup_bitmap", "_BaseMakeupTex"},
    {"fullface_bitmap", "_BaseMakeupTex"},
    {"tattoo_bitmap", "_BaseMakeupTex"},
    {"tattoo1_bitmap", "_TattooTex1"},
    {"tattoo2_bitmap", "_TattooTex2"},
    {"Lips_Bitmap", "_Lips"},
    {"Lips_Type", "_LipsMask"},
    {"Eye_Shadow_Bitmap", "_Eyeshadow"},
    {"Eye_Shadow_type", "_Eyeshadow"},
    {"Eye_Shadow_Type", "_Eyeshadow"},
    {"Eye_Shadow_Color", "_Eyeshadow"},
    {"Eye_Brow_type", "_Eyebrow"},
    {"Eyebrow_Type", "_Eyebrow"},
    {"Eyebrow_Bitmap", "_Eyebrow"},
    {"Blush", "_Blush"},
    {"Powder_Mask", "_Blush"},
    {"Eye_Lash_Bitmap", "_MainTex"},
    {"skinarms_bitmap", "_MainTex"},
    {"skinbody_bitmap", "_MainTex"},
    {"skinhead_bitmap", "_MainTex"},
    {"skinlegs_bitmap", "_MainTex"},
    {"normal_bitmap", "_BumpMap"},
};
constexpr NodeProperty ColorNodes[] = {
    {"Skin_Color", "_Color"},           {"Eye_Color", "_Color"},
    {"Eyelash_Color", "_Color"},        {"Lips_Color", "_LipsColor"},
    {"Eyebrow_Color", "_EyebrowColor"}, {"Powder_Color", "_PowderColor"},
};
// An unknown node gives an empty string, which the colour handlers take as "nothing to set".
std::string PropertyOf(std::span<const NodeProperty> table, std::string_view node) {
    for (auto& one : table) {
        if (one.node == node) return one.property;
    }
    return "";
}
// "a.b.Skin_Color" gives "Skin_Color" and ".Eyelash_Color" gives "Eyelash_Color". Without a dot
// the result is empty, which matches no row of the node tables.
std::string LastPart(const std::string& target) {
    size_t dot = target.rfind('.');
    return dot == std::string::npos ? "" : target.substr(dot + 1);
}
bool Has(const std::string& text, std::string_view part) {
    return text.find(part) != std::string::npos;
}
}  // namespace

std::string MaterialComponent::GetTextureParamNameForNode(std::string_view nodename) {
    return PropertyOf(TextureNodes, nodename);
}
std::string MaterialComponent::GetColorParamNameForNode(std::string_view nodename) {
    return PropertyOf(ColorNodes, nodename);
}
// Asset "a1" with value "rose" gives "a1:rose", and "a1:roseAlpha" for its mask. Undo builds the
// key anew to find what was added, so both directions must use the same asset id and value.
std::string MaterialComponent::GetKey(const MaterialCustomizer& mc, const MaterialCustomItem& item, bool alpha) {
    return Format("{0}:{1}{2}", mc.AssetId, item.value, alpha ? "Alpha" : "");
}

// Packs a normal map into two channels: red moves to alpha, green stays, red and blue become 0. A
// pixel (128, 90, 255, 255) turns into (0, 90, 0, 128). Alpha has to be written before red is
// cleared. The source is left unchanged.
std::shared_ptr<Texture2D> MaterialComponent::CreateEditorBumpMap(const Texture2D& source) {
    auto pixels = source.GetPixels32();
    for (size_t i = 0; i < pixels.size(); i += 4) {
        pixels[i + 3] = pixels[i];
        pixels[i] = pixels[i + 2] = 0;
    }
    auto packed = std::make_shared<Texture2D>(source.Width(), source.Height(), TextureFormat::RGBA32, true);
    packed->SetPixels32(pixels);
    packed->Apply();
    packed->name = source.name + ":Editor";
    return packed;
}

// Null for an unknown operation tells Apply to try the parameter instead.
MaterialComponent::Handler MaterialComponent::ByOperation(const std::string& operation) {
    static const OrderedMap<std::string, Handler> handlers = {
        {"BlendLayer", &MaterialComponent::Operation_BlendTextureLayer},
        {"Tex", &MaterialComponent::Operation_AddReplaceTextureLayer},
        {"TexOffset", &MaterialComponent::Operation_OffsetScaleTextureLayer},
        {"Color", &MaterialComponent::Operation_SetMaterialColor},
    };
    auto* found = handlers.Find(operation);
    return found ? *found : nullptr;
}
MaterialComponent::Handler MaterialComponent::ByParameter(const std::string& parameter) {
    // The placement parameters map to a handler that does nothing, so that ApplyToEyes doesn't
    // report them as unsupported. AddLayer reads a layer's placement from fields of the item
    // itself.
    static const OrderedMap<std::string, Handler> handlers = {
        {"color", &MaterialComponent::Apply_Color},
        {"color1", &MaterialComponent::Apply_Color1},
        {"color2", &MaterialComponent::Apply_Color2},
        {"color3", &MaterialComponent::Apply_Color3},
        {"filename", &MaterialComponent::Apply_Filename},
        {"opacity", &MaterialComponent::Apply_Opacity},
        {"uvScale", &MaterialComponent::Apply_Nothing},
        {"uvOffset", &MaterialComponent::Apply_Nothing},
        {"usePixelOffset", &MaterialComponent::Apply_Nothing},
        {"pixelOffset", &MaterialComponent::Apply_Nothing},
    };
    auto* found = handlers.Find(parameter);
    return found ? *found : nullptr;
}

void MaterialComponent::Apply(MaterialCustomizer& mc, bool IsUndo) {
    if (!Live(Material)) return;
    // The material's own name decides the path, and the test is case-sensitive. The eye path
    // returns before Changed is set, as RenderMaterial has nothing to do for it.
    if (Has(Material->name, "eye")) return ApplyToEyes(mc, IsUndo);
    Changed = true;
    for (MaterialCustomItem& item : mc.items) {
        if (item.matName != MaterialName) continue;
        // The operation wins over the parameter: an item with operation "Tex" goes to
        // Operation_AddReplaceTextureLayer whatever its parameter says.
        Handler handler = ByOperation(item.operation);
        if (!handler) handler = ByParameter(item.parameter);
        if (!handler) continue;
        // Gives the handlers a place to write former values; on this path it is dropped after each
        // item. Layers are taken back by key instead.
        MaterialCustomItem undo;
        (this->*handler)({mc, item, undo, LastPart(item.target), IsUndo});
    }
}

// Eyes and lashes are never composed: textures and colours go straight into their properties, and what was there before
// is kept with the product.
void MaterialComponent::ApplyToEyes(MaterialCustomizer& mc, bool IsUndo) {
    std::vector<MaterialCustomItem> work;
    if (IsUndo) {
        // Newest first, so that a property changed twice ends at its oldest value: after A, B, C
        // the list holds A and B, and undo sets B, then A. The work list is a copy, which lets the
        // customizer's own list be cleared here and refilled below.
        work.assign(mc.UndoItems.rbegin(), mc.UndoItems.rend());
        mc.UndoItems.clear();
    } else {
        work = mc.items;
    }
    std::vector<MaterialCustomItem> others;
    for (MaterialCustomItem& item : work) {
        // The lash colour comes filed under the head's material. It is renamed before the name
        // check so that the lash material picks it up; this changes the copy only, not the
        // customizer's items.
        if (item.matName == "head_Material" && item.target == ".Eyelash_Color") item.matName = "eye_lash";
        if (item.matName != MaterialName) {
            // One customizer can hold undo items of several materials; those of the others are
            // kept for their own components.
            if (IsUndo) others.push_back(item);
            continue;
        }
        Handler handler = ByParameter(item.parameter);
        if (!handler) {
            Log::Line("Unsupported function:" + item.parameter);
            continue;
        }
        std::string node = LastPart(item.target);
        // Skipped before anything is recorded, so these nodes leave no undo item. The ending is
        // case-sensitive: "Lips_Type" is skipped, "Eye_Brow_type" is not.
        if (node.ends_with("_Type")) continue;
        MaterialCustomItem undo;
        // Starts as a copy of the item's address and value. Texture handlers leave the value
        // alone, so undo arrives at the same key; SetColor replaces it with the former colour.
        undo.matName = item.matName, undo.target = item.target, undo.parameter = item.parameter;
        undo.type = item.type, undo.value = item.value;
        undo.undo_tex = item.undo_tex, undo.undo_tex2 = item.undo_tex2;
        (this->*handler)({mc, item, undo, node, IsUndo});
        if (!IsUndo) mc.UndoItems.push_back(undo);
    }
    // The others were gathered newest first, so they are turned round again: from 1, 2, 3, 4 with
    // 2 and 4 foreign, the loop collects 4, 2 and this stores 2, 4.
    if (IsUndo) mc.UndoItems.assign(others.rbegin(), others.rend());
}

// The layer shares ownership of the customizer, because Compose reads its pictures later; the
// customizer must therefore already be held by a shared_ptr. New layers go to the end, which is
// also the order of drawing. Without `placed` the layer keeps its default tiling, offset and
// rotation.
void MaterialComponent::AddLayer(const Change& change, bool placed) {
    BlendLayer layer;
    layer.mc = change.mc.shared_from_this();
    layer.Id = GetKey(change.mc, change.item, false);
    layer.TextureName = change.item.value;
    if (placed) {
        layer.uvTiling = change.item.uvTiling;
        layer.uvOffset = change.item.uvOffset;
        layer.rotDeg = change.item.uvRotDeg;
    }
    Layers.push_back(std::move(layer));
}
// Removes the first match only, so a product that was applied twice needs two undos. An unknown id
// changes nothing.
void MaterialComponent::RemoveLayer(const std::string& id) {
    auto layer = std::find_if(Layers.begin(), Layers.end(), [&](const BlendLayer& one) { return one.Id == id; });
    if (layer != Layers.end()) Layers.erase(layer);
}

void MaterialComponent::Operation_BlendTextureLayer(const Change& change) {
    change.IsUndo ? RemoveLayer(GetKey(change.mc, change.item, false)) : AddLayer(change, true);
    auto composed = Material->MainTexture();
    // Once the last layer is gone, the composed picture is released. The name check keeps a base
    // texture from being destroyed here. The main texture then stays empty until RenderMaterial
    // sets it again.
    if (!Layers.empty() || !composed || !Has(composed->name, "TattooRendered")) return;
    engine::Destroy(composed);
    Material->SetMainTexture(nullptr);
}

void MaterialComponent::Operation_AddReplaceTextureLayer(const Change& change) {
    // Targets outside "diffuse" are no skin layers and go by their parameter, as if the operation
    // were unknown.
    if (!change.item.target.starts_with("diffuse")) {
        if (Handler handler = ByParameter(change.item.parameter)) (this->*handler)(change);
        return;
    }
    if (!Has(change.item.target, "skinhead_bitmap")) {
        return change.IsUndo ? RemoveLayer(GetKey(change.mc, change.item, false)) : AddLayer(change, false);
    }
    // The head's skin is replaced as a whole instead of being layered. The earlier replacement
    // goes in both directions, so after an undo, or when no new picture can be made, rendering
    // falls back to MaterialBaseTexture.
    if (AltBaseTexture) engine::Destroy(std::exchange(AltBaseTexture, nullptr));
    if (change.IsUndo || change.mc.DecompressedTextures.empty()) return;
    AltBaseTexture = change.mc.DecompressedTextures.begin()->second->CreateTexture(false, true, 0, 0, 0);
    if (!AltBaseTexture) return;
    AltBaseTexture->wrapMode = WrapMode::Clamp;
    AltBaseTexture->name = "AltBase";
}

void MaterialComponent::Operation_OffsetScaleTextureLayer(const Change&) {
    Log::Line("Apply Offset and Scale");
}

// A skin's colour shows when the layers are composed. Lips and brows have a colour of their own where the shader knows
// one, and get back the one they had.
void MaterialComponent::Operation_SetMaterialColor(const Change& change) {
    if (Has(change.item.target, "Skin_Color")) {
        MaterialBaseColor = change.item.color_val;
        return;
    }
    std::string property = GetColorParamNameForNode(change.node);
    // "_Color" is left to RenderMaterial, which sets it on each pass that reaches the material.
    if (property.empty() || property == "_Color" || !Material->HasProperty(property)) return;
    // Must come before SetColor, which overwrites the colour that is read here.
    ownColors_.Add(property, Material->GetColor(property));
    Material->SetColor(property, change.IsUndo ? ownColors_.At(property) : change.item.color_val);
}

void MaterialComponent::Apply_Color(const Change& change) {
    if (!Has(change.item.target, "Powder_Color")) SetColor(GetColorParamNameForNode(change.node), change);
}

// The colour found is written to the undo item as "r,g,b,a" text. On undo that text arrives as the
// item's value and is parsed back, whereas a normal change uses color_val.
void MaterialComponent::SetColor(const std::string& property, const Change& change) {
    if (property.empty() || !Material->HasProperty(property)) return;
    Color now = Material->GetColor(property);
    change.undo.value = Format("{0},{1},{2},{3}", now.r, now.g, now.b, now.a);
    Material->SetColor(property,
                       change.IsUndo ? MaterialCustomizer::StringToColor(change.item.value) : change.item.color_val);
}

void MaterialComponent::Apply_Opacity(const Change& change) {
    // Maps 0..255 to 0..1, so 51 becomes 0.2. The cast comes before the division, as whole numbers
    // would give 0 for everything below 255.
    Material->SetFloat("_ColorModulate", float(change.item.int_val) / 255);
}

void MaterialComponent::Apply_Filename(const Change& change) {
    std::string property = GetTextureParamNameForNode(change.node);
    change.IsUndo ? RestoreTexture(property, change) : ReplaceTexture(property, change);
}

void MaterialComponent::ReplaceTexture(const std::string& property, const Change& change) {
    auto& pictures = change.mc.DecompressedTextures;
    std::string name = change.item.value;
    // A product with a single picture uses it whatever name the item gives; with two or more the
    // name has to match, or the material is left unchanged.
    if (!pictures.Contains(name) && pictures.size() == 1) name = pictures.begin()->first;
    if (!pictures.Contains(name)) {
        KovrelDebugTrace::TaggedError("MaterialComponent", "Unable to find texture?:{0}:{1}", property, name);
        KovrelDebugTrace::TaggedError("MaterialComponent", "Mat count:{0}", pictures.size());
        for (auto& [key, decoder] : pictures) KovrelDebugTrace::TaggedError("MaterialComponent", "FN:{0}", key);
        return;
    }
    // Index 0 is the picture, index 1 its mask. The key uses the item's value, not the name
    // settled on above, so that RestoreTexture can build the same key. Without an EfaComponent the
    // result is null.
    auto make = [&](int index) {
        return EfaComponent ? EfaComponent->CreateTexture(name, &pictures, WrapMode::Clamp, index, false,
                                                          GetKey(change.mc, change.item, index == 1))
                            : nullptr;
    };
    auto place = [&](const std::string& where, const TexturePtr& texture) {
        Material->SetTexture(where, texture);
        if (change.node != "color_con_bitmap") return;
        // The lookup becomes u * 2 - 0.5: u = 0.25 reads the lens at 0 and u = 0.75 at 1. Beyond
        // that, clamping repeats the edge pixels.
        Material->SetTextureOffset(where, Vec2(-0.5f));  // the lens covers the middle half of the eye's picture
        Material->SetTextureScale(where, Vec2(2));
    };
    if (Material->HasProperty(property)) {
        // The former texture has to be read before `place` overwrites it.
        change.undo.undo_tex = Material->GetTexture(property);
        change.undo.texture = make(0);
        place(property, change.undo.texture);
    } else {
        KovrelDebugTrace::TaggedError("MaterialComponent", "Unable to find texture param={0} node name={1}", property,
                                      change.node);
    }
    std::string masked = EfaAssetImporter::GetMaskedPropertyName(property);
    // An unchanged name means that the property has no mask of its own.
    if (property == "_BumpMap" || masked == property || !Material->HasProperty(masked)) return;
    change.undo.undo_tex2 = Material->GetTexture(masked);
    // When no mask can be made, the one in the material stays.
    if (auto alpha = make(1)) {
        change.undo.texture2 = alpha;
        place(masked, alpha);
    }
}

// Works from the undo item that ReplaceTexture filled. The former texture goes back into the
// material first, and only then is the replacement removed from EfaComponent by its key.
void MaterialComponent::RestoreTexture(const std::string& property, const Change& change) {
    const MaterialCustomItem& kept = change.item;
    if (Material->HasProperty(property)) {
        Material->SetTexture(property, kept.undo_tex);
        if (EfaComponent) EfaComponent->RemoveTexture(GetKey(change.mc, kept, false));
    } else {
        KovrelDebugTrace::TaggedError("MaterialComponent", "Unable to find texture param={0} node name={1}", property,
                                      change.node);
    }
    std::string masked = EfaAssetImporter::GetMaskedPropertyName(property);
    if (masked == property || !Material->HasProperty(masked)) return;
    if (kept.undo_tex2) {
        // With no former mask recorded, the current one stays, except for the lash picture named
        // below, which serves as its own mask.
        Material->SetTexture(masked, kept.undo_tex2);
    } else if (kept.undo_tex && kept.undo_tex->name == "eyelash1_256") {
        Material->SetTexture(masked, kept.undo_tex);
    }
    if (EfaComponent) EfaComponent->RemoveTexture(GetKey(change.mc, kept, true));
}

// What is found is kept for later calls, and what is missing is looked for again each time. Only
// the TattooRenderer decides the result; the LayerRenderer may be absent.
bool MaterialComponent::FindCompositor() {
    if (!tattooRendererObject_) tattooRendererObject_ = Scene::FindWithTag("TattooRenderer");
    if (!tattooRendererObject_) return false;
    if (!tattooRenderer_) tattooRenderer_ = tattooRendererObject_->GetComponent<TattooRenderer>();
    if (!layerRenderer_) layerRenderer_ = tattooRendererObject_->GetComponent<LayerRenderer>();
    return tattooRenderer_;
}

void MaterialComponent::RenderMaterial(bool PingPong) {
    if (!Live(Material) || Has(Material->name, "eye")) return;
    if (!Live(MaterialBaseTexture)) return Log::Line("Base Material is null!!!");
    Changed = false;
    if (!FindCompositor()) return;
    tattooRenderer_->ResetRendererMaterial();
    // Without layers nothing is composed: the base picture is shown directly and the shader tints
    // it with the skin colour.
    if (Layers.empty()) {
        Material->SetMainTexture(AltBaseTexture ? AltBaseTexture : MaterialBaseTexture);
        Material->SetColor("_Color", MaterialBaseColor);
        return;
    }
    tattooRenderer_->SetRTQuality(RTQuality, RTColorType,
                                  MaterialBaseTexture->Width() == MaterialBaseTexture->Height());
    tattooRenderer_->TempTexFormat = TempFormat;
    tattooRenderer_->SetUsePingPong(PingPong);
    tattooRenderer_->PreRenderSetup(Owner().name, false);
    Compose(*tattooRenderer_);
    // The copy is taken before the teardown below, while the compositor still holds its result.
    auto composed = tattooRenderer_->GetClonedTexture(CompressedFinal, Owner().name);
    // The previous result may already have been destroyed by Operation_BlendTextureLayer, hence
    // the check.
    if (Live(ClonedTexture)) engine::Destroy(ClonedTexture);
    ClonedTexture = composed;
    Material->SetMainTexture(composed);
    // The skin colour is already in the composed picture. Tinting again would apply it twice: 0.8
    // would come out as 0.64.
    Material->SetColor("_Color", Color::White);
    tattooRenderer_->PostRenderTeardown();
}

// Draws the skin first, with an opaque mask so that it covers the whole target, then the layers in
// the order they were added, each over the ones before.
void MaterialComponent::Compose(TattooRenderer& compositor) {
    LayerProperties skin;
    skin.Color = MaterialBaseColor;
    skin.Texture = AltBaseTexture ? AltBaseTexture : MaterialBaseTexture;
    skin.TextureAlpha = compositor.DefaultOpaque;
    compositor.RenderLayer(skin);

    // One texture serves all layers of a size and form.
    auto load = [](std::shared_ptr<Texture2D>& scratch, const TextureDecoder& picture, int index, std::string name) {
        // Size and format must all match for the texture to be reused. Its content is overwritten
        // for the next layer, so RenderLayer has to be done with it when it returns.
        bool fits = scratch && scratch->Width() == picture.Width && scratch->Height() == picture.Height &&
                    scratch->PixelFormat() == picture.TextureFormat;
        if (!fits) {
            if (scratch) engine::Destroy(scratch);
            scratch = std::make_shared<Texture2D>(picture.Width, picture.Height, picture.TextureFormat);
        }
        scratch->wrapMode = WrapMode::Clamp;
        scratch->name = std::move(name);
        TextureExtensionMethods::LoadImageRaw(*scratch, picture, index);
    };
    std::shared_ptr<Texture2D> color, alpha;
    for (size_t i = 0; i < Layers.size(); ++i) {
        const BlendLayer& one = Layers[i];
        // A product without pictures is passed over; of the others just the first picture is used.
        if (one.mc->DecompressedTextures.empty()) continue;
        const TextureDecoder& picture = *one.mc->DecompressedTextures.begin()->second;
        load(color, picture, 0, std::to_string(i));
        bool separate = picture.TextureCount() > 1;
        if (separate) load(alpha, picture, 1, std::to_string(i) + "_A");
        LayerProperties layer;
        layer.Texture = color;
        // `alpha` may still hold the mask of an earlier layer, so a picture without one of its own
        // must pass null here.
        layer.TextureAlpha = separate ? alpha : nullptr;
        layer.Color = one.layerColor;
        layer.Tiling = one.uvTiling;
        layer.Offset = one.uvOffset;
        layer.RotDegrees = one.rotDeg;
        compositor.RenderLayer(layer);
    }
    // Freed only after the last layer is drawn. Either may be null, for instance `alpha` when no
    // picture had a separate mask.
    for (auto& scratch : {color, alpha}) {
        if (scratch) engine::Destroy(scratch);
    }
}
