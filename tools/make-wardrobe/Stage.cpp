#include "make-wardrobe/Stage.h"

#include "character/import/EfaAssetImporter.h"
#include "character/import/EfaLoader.h"
#include "character/material/MaterialComponent.h"
#include "character/material/TattooRenderer.h"
#include "engine/Engine.h"
#include "engine/file/Files.h"
#include "engine/file/Stream.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/RenderPipeline.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "make-wardrobe/Figure.h"

using namespace engine;
using namespace Kovrel::Efa;

namespace wardrobe {

Stage::Stage(const std::string& assets) : wardrobe_(Files::Join(assets, "wardrobe/newest")) {
    Graphics::Init({nullptr, 512, 512});
    Graphics::DrawOnDemand(true);
    EfaLoader::InitDefaultShadersLit();
    RegisterEngineTypes();
    Rendering::ambientIntensity = .5f;  // as on the stage
    Rendering::lightsUseLinearIntensity = true;
    camera_ = &SceneObject::Create("Camera").AddComponent<Camera>();
    camera_->clear = CameraClear::SolidColor;
    camera_->nearPlane = .1f;
    camera_->farPlane = 50;
    Template::Open("style/StageLights.xml").Create();
    {
        Scene::Building together;
        auto& compositor = SceneObject::Create("Compositor");
        compositor.tag = "TattooRenderer";
        auto& renderer = compositor.AddComponent<TattooRenderer>();
        renderer.RGBA_Shader = "Avatar/Layer";
        renderer.RGB_A_Shader = "Avatar/Layer ETC1";
    }
    auto& object = SceneObject::Create("Her");
    her_ = &object.AddComponent<CharacterComponent>();
    her_->Animation = &object.AddComponent<AnimationPlayer>();
    for (const char* file : {"Avatar/Female_body_new.efa", "Avatar/UniversalHead_new.efa"})
        avatar_.push_back(Open(file));
    her_->SetBody(Import(*avatar_[0]));
    her_->SetHead(Import(*avatar_[1]));
    her_->Head()->GetTransform().Parent()->SetLocalScale(Vec3(HeadScale));
    for (const char* eye : {"eye_color_L", "eye_color_R"}) Color(eye, engine::Color::Bytes(0x8A, 0x6A, 0x3C));
}

Stage::~Stage() {
    Loop::Reset();
    Graphics::Shutdown();
}

std::unique_ptr<EfaBundle> Stage::Open(const std::string& file) const {
    auto bundle = std::make_unique<EfaBundle>(file);
    MemoryStream stream(Files::ReadBytes(Files::Join(wardrobe_, file)));
    bundle->Preload(stream);
    if (!bundle->Complete) throw FormatError(file + " is damaged");
    return bundle;
}

EfaRootComponent* Stage::Import(const EfaBundle& bundle) {
    EfaAssetImporter importer;
    importer.Import(bundle);
    auto* asset = importer.EfaComponent().Get();
    if (!asset) throw FormatError(bundle.FilePath + " has nothing to show");
    importer.EfaRootObject()->SetActive(true);
    return asset;
}

void Stage::Wear(const std::string& file) {
    worn_.push_back(Open(file));
    const EfaBundle& bundle = *worn_.back();
    if (bundle.FobLoaders.empty()) {
        bundle.MaterialCustomizer->DecompressedTextures = bundle.DecompressedTextures;
        return Paint(bundle.MaterialCustomizer);
    }
    auto* asset = Import(bundle);
    her_->Apply(*asset);
    if (int missing = asset->CheckSkinBind()) throw FormatError(Format("{0} lacks {1} bones", file, missing));
    if (!asset->HasHeelHeight && !asset->HasShoeHeight) return;
    her_->SetShoesParameters(0, 0);
    her_->ValidateHeel();
    her_->SetShoesParameters(asset->HeelHeight, asset->ShoeHeight);
    her_->ValidateHeel();
}

void Stage::Tint(const std::string& kind, engine::Color color) {
    auto makeUp = std::make_shared<MaterialCustomizer>();
    Paint(makeUp->AddColor(kind, color).shared_from_this());
}
void Stage::Paint(const std::shared_ptr<MaterialCustomizer>& makeUp) {
    her_->ApplyMaterialCustomizer(makeUp);
    her_->RefreshAllMaterials(false, CharacterComponent::Quality::R1024, CharacterComponent::Colorbits::ARGB,
                              TextureFormat::RGB24);
}

void Stage::TakeOff() {
    while (!her_->Assets.empty()) {
        EfaRootComponent& asset = *her_->Assets.back();
        her_->Unapply(asset);
        Destroy(&asset.Owner());
    }
    const bool painted = !her_->MaterialCustomizers.empty();
    while (!her_->MaterialCustomizers.empty()) {
        auto last = her_->MaterialCustomizers.back();
        her_->UnapplyMaterialCustomizer(last);
    }
    if (painted) her_->RefreshAllMaterials();
    her_->SetShoesParameters(0, 0);
    her_->ValidateHeel();
    Loop::Step(.02);
    worn_.clear();
}

void Stage::Play(const std::string& file) {
    const auto bundle = Open(file);
    auto options = std::make_shared<EfaAssetImporter::ImportOptions>();
    options->IgnoreAsset = true;
    options->AnimationRoot = &her_->GetTransform();
    options->BodyComponent = her_->Body();
    options->HeadComponent = her_->Head();
    EfaAssetImporter importer;
    importer.Import(*bundle, options);
    for (auto& clips : importer.AnimationClips) {
        for (auto& [layer, clip] : clips) {
            const std::string name = clip->name + std::to_string(++clips_);
            her_->Animation->AddClip(clip, name);
            her_->Animation->State(name)->layer = int(layer);
            her_->Animation->Play(name, PlayMode::StopSameLayer);
        }
    }
    Loop::Step(.02);
}

void Stage::Color(const std::string& name, engine::Color color) {
    for (auto* part : {her_->Body(), her_->Head()}) {
        for (auto& material : part->Materials) {
            if (material->name == name) material->SetColor("_Color", color);
        }
        for (auto& component : part->MaterialComponents) {
            if (component->MaterialName == name) component->MaterialBaseColor = color;
        }
    }
}

void Stage::Skin(engine::Color color) {
    for (const char* part : {"body", "UpperLimbs", "LowerLimbs", "head_Material"}) Color(part, color);
}

void Stage::ShowHer(bool on) {
    for (auto* part : {her_->Body(), her_->Head()}) {
        for (auto& renderer : part->SkinnedMeshRenderers) renderer->SetEnabled(on);
    }
}

Vec3 Stage::Place(const std::string& bone, float turn) {
    her_->GetTransform().SetLocalRotation(FromEuler({0, turn, 0}));
    auto* found = her_->Body()->Bones.Find(bone);
    if (!found) found = her_->Head()->Bones.Find(bone);
    if (!found) throw ArgumentError("She has no bone " + bone);
    return (*found)->Position();
}

Picture Stage::Shoot(const View& view, int width, int height) {
    // Drawn at twice the size and averaged, as a photo is.
    auto target = std::make_shared<RenderTexture>(width * 2, height * 2, 24);
    camera_->targetTexture = target;
    camera_->backgroundColor = view.background;
    her_->GetTransform().SetLocalRotation(FromEuler({0, view.turn, 0}));
    // Small things are seen with a longer lens, not from nearby.
    const float far = std::max(1.5f, view.height * 4);
    camera_->fieldOfView = glm::degrees(2 * std::atan(view.height / 2 / far));
    const Quat down = FromEuler({view.rise, 0, 0});
    camera_->GetTransform().SetLocalRotation(down);
    camera_->GetTransform().SetLocalPosition(view.at - down * Vec3(0, 0, far));
    Loop::Step(.02);
    camera_->Render();
    Texture2D drawn(width * 2, height * 2);
    RenderTexture::SetActive(target);
    drawn.ReadPixels({0, 0, float(width * 2), float(height * 2)});
    RenderTexture::SetActive(nullptr);
    camera_->targetTexture = nullptr;
    const auto pixels = drawn.GetPixels32();
    Picture picture{width, height, std::vector<uint8_t>(size_t(width * height * 4))};
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            int sums[4] = {}, seen = 0;
            for (int k = 0; k < 4; ++k) {
                const uint8_t* from = &pixels[size_t(((2 * y + k / 2) * width * 2 + 2 * x + k % 2) * 4)];
                for (int c = 0; c < 3; ++c) sums[c] += from[c] * from[3];
                seen += from[3];
            }
            uint8_t* to = &picture.rgba[size_t((y * width + x) * 4)];
            for (int c = 0; c < 3 && seen; ++c) to[c] = uint8_t(sums[c] / seen);
            to[3] = uint8_t(seen / 4);
        }
    }
    return picture;
}

Stage::View Stage::Fit(View view) {
    view.background = {1, 1, 1, 0};
    // Small pictures tell where it is; the last one sees small things well enough, and all of them.
    constexpr int Small = 96;
    bool cut = false;
    for (int look = 0; look < 3 || cut; ++look) {
        const Picture first = Shoot(view, Small, Small);
        IVec2 low(Small), high(-1);
        for (int y = 0; y < Small; ++y) {
            for (int x = 0; x < Small; ++x) {
                if (first.rgba[size_t((y * Small + x) * 4 + 3)] < 16) continue;
                low = glm::min(low, IVec2(x, y));
                high = glm::max(high, IVec2(x, y));
            }
        }
        if (high.x < 0) throw FormatError("There is nothing to photograph");
        cut = std::min(low.x, low.y) == 0 || std::max(high.x, high.y) == Small - 1;
        const Vec2 middle = (Vec2(low + high) + 1.f) / 2.f / float(Small) - .5f,
                   size = Vec2(high - low + 1) / float(Small);
        view.at += FromEuler({view.rise, 0, 0}) * Vec3(middle * view.height, 0);
        view.height *= std::max(size.x, size.y) * 1.12f;
    }
    return view;
}

}  // namespace wardrobe
