// Make-up, tattoos and colours on her skin, by their pixels, and back.

#include "SampleAsset.h"
#include "character/material/MaterialComponent.h"
#include "character/material/TattooRenderer.h"

using namespace engine;
using namespace Kovrel::Efa;

namespace {

class Painted : public OnStage {
protected:
    void SetUp() override {
        OnStage::SetUp();
        Scene::Building together;
        SceneObject& compositor = SceneObject::Create("Compositor");
        compositor.tag = "TattooRenderer";
        auto& renderer = compositor.AddComponent<TattooRenderer>();
        renderer.RGBA_Shader = "Avatar/Layer";
        renderer.RGB_A_Shader = "Avatar/Layer ETC1";
        head = &SceneObject::Create("head").AddComponent<MaterialComponent>();
        head->EfaComponent = &head->Owner().AddComponent<EfaRootComponent>();
        head->MaterialName = "head_Material";
        head->Material = std::make_shared<Material>(Shader::Find("Diffuse"));
        head->Material->name = head->MaterialName;
        auto skin = Texture2D::FromPixels(1, 1, std::vector<uint8_t>{255, 255, 255, 255});
        head->MaterialBaseTexture = skin;
        head->Material->SetMainTexture(skin);
        head->SetRenderQuality(false, ShaderBinaryBlend::Quality::R64, ShaderBinaryBlend::Colorbits::ARGB,
                               TextureFormat::RGB24);
    }

    // A product that lays one colour over the whole face.
    static std::shared_ptr<MaterialCustomizer> MakeUp(const std::string& id, uint8_t r, uint8_t g, uint8_t b,
                                                      uint8_t a) {
        auto bundle = sample::Packed("3DPackages/Material/" + id, {},
                                     "<asset><BlendLayer mtl='head_Material' fname='paint.png'/>"
                                     "</asset>",
                                     {{"paint.png", sample::Picture(4, r, g, b, a)}});
        bundle->MaterialCustomizer->DecompressedTextures = bundle->DecompressedTextures;
        return bundle->MaterialCustomizer;
    }
    // What the face shows in the middle.
    void ExpectSkin(int r, int g, int b) {
        auto target = RenderTexture::GetTemporary(8, 8, 0);
        Graphics::Blit(head->Material->MainTexture(), target);
        RenderTexture::SetActive(target);
        auto picture = std::make_shared<Texture2D>(8, 8);
        picture->ReadPixels({0, 0, 8, 8});
        RenderTexture::SetActive(nullptr);
        RenderTexture::ReleaseTemporary(target);
        auto pixels = picture->GetPixels32();
        const uint8_t* at =
            &pixels[(size_t(picture->Height() / 2) * size_t(picture->Width()) + size_t(picture->Width() / 2)) * 4];
        Color tint = head->Material->GetColor("_Color");
        const int shown[] = {int(at[0] * tint.r), int(at[1] * tint.g), int(at[2] * tint.b)};
        const int expected[] = {r, g, b};
        for (int c = 0; c < 3; ++c) EXPECT_NEAR(shown[c], expected[c], 2) << "channel " << c;
    }

    MaterialComponent* head = nullptr;
};

}  // namespace

TEST_F(Painted, LayersLieOverTheSkinAndComeOffInAnyOrder) {
    auto powder = MakeUp("powder", 255, 0, 0, 128), tattoo = MakeUp("tattoo", 0, 0, 255, 128);
    MaterialCustomizer skin;
    skin.AddSkinColor({0.5f, 0.5f, 0.5f});
    for (bool pingPong : {false, true}) {
        head->Apply(skin, false);
        head->RenderMaterial(pingPong);
        ExpectSkin(127, 127, 127);
        head->Apply(*powder, false);
        head->Apply(*tattoo, false);
        head->RenderMaterial(pingPong);
        ExpectSkin(91, 32, 138);  // each a little darker for the skin below
        head->Apply(*powder, true);
        head->RenderMaterial(pingPong);
        ExpectSkin(63, 63, 182);
        head->Apply(*tattoo, true);
        head->RenderMaterial(pingPong);
        ExpectSkin(127, 127, 127);
        EXPECT_TRUE(head->Layers.empty());
    }
}

TEST_F(Painted, ADarkSkinKeepsItsColourUnderManyLayers) {
    head->SetRenderQuality(false, ShaderBinaryBlend::Quality::R64, ShaderBinaryBlend::Colorbits::RGB565,
                           TextureFormat::RGB24);
    head->MaterialBaseTexture = Texture2D::FromPixels(1, 1, std::vector<uint8_t>{66, 65, 33, 255});
    std::vector<std::shared_ptr<MaterialCustomizer>> clear;
    for (const char* id : {"lashes", "freckles", "blush", "brows", "shadow", "scar"}) {
        clear.push_back(MakeUp(id, 255, 255, 255, 0));
        head->Apply(*clear.back(), false);
    }
    head->RenderMaterial(false);
    ExpectSkin(66, 65, 33);
}

TEST_F(Painted, LipsAreColouredAndGetTheirColourBack) {
    head->Material->SetColor("_LipsColor", {1, 0.5f, 0.5f});
    MaterialCustomizer red, wine;
    red.AddLipColor({1, 0, 0});
    wine.AddLipColor({0.3f, 0, 0.1f});
    head->Apply(red, false);
    head->Apply(wine, false);
    EXPECT_EQ(head->Material->GetColor("_LipsColor"), Color(0.3f, 0, 0.1f));
    head->Apply(wine, true);
    head->Apply(red, true);
    EXPECT_EQ(head->Material->GetColor("_LipsColor"), Color(1, 0.5f, 0.5f));
}
