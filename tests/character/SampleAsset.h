// The sample figure as a part of the avatar: packed, read and imported like everything that she wears.
#pragma once

#include "assets/SampleFigure.h"
#include "assets/efa/archive/EfaBundle.h"
#include "assets/efa/archive/EfaWriter.h"
#include "character/import/EfaAssetImporter.h"
#include "character/import/EfaLoader.h"
#include "engine/gpu/Camera.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/RenderPipeline.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "io/imaging/SamplePictures.h"
#include "support/Pictures.h"

namespace sample {

inline std::vector<uint8_t> Picture(int side, uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255) {
    Bytes rows;
    for (int i = 0; i < side * side; ++i) rows.insert(rows.end(), {r, g, b, a});
    return Png(side, side, rows, {});
}

inline Bytes Archive(const std::vector<Bytes>& fobs, const std::string& definition = {},
                     const engine::OrderedMap<std::string, Bytes>& pictures = {}) {
    engine::MemoryStream file;
    Kovrel::Efa::EfaWriter archive(file);
    for (size_t i = 0; i < fobs.size(); ++i) archive.Add(i == 0 ? "asset.fob" : std::to_string(i) + ".fob", fobs[i]);
    for (auto& [name, png] : pictures) archive.Add(name, png);
    if (!definition.empty()) archive.AddDefinition(definition);
    archive.Finish();
    return file.Bytes();
}

inline std::unique_ptr<Kovrel::Efa::EfaBundle> Packed(const std::string& path, const std::vector<Bytes>& fobs,
                                                      const std::string& definition = {},
                                                      const engine::OrderedMap<std::string, Bytes>& pictures = {}) {
    auto bundle = std::make_unique<Kovrel::Efa::EfaBundle>(path);
    engine::MemoryStream written(Archive(fobs, definition, pictures));
    bundle->Preload(written);
    EXPECT_TRUE(bundle->Complete);
    return bundle;
}

}  // namespace sample

// A lit stage of 96 x 160 pixels with one camera, and an empty scene after each test.
class OnStage : public testing::Test {
protected:
    void SetUp() override {
        Kovrel::Efa::EfaLoader::DefaultShader = "Transparent/Cutout/Diffuse TwoSided";
        Kovrel::Efa::EfaLoader::DefaultFaceShader = "Diffuse";
        engine::Graphics::Resize(96, 160);
        engine::Rendering::ambientLight = engine::Color::White;
        camera = &engine::SceneObject::Create("Camera").AddComponent<engine::Camera>();
        camera->GetTransform().SetLocalPosition({0, 0.5f, -10});
        camera->orthographic = true;
        camera->orthographicSize = 0.75f;
        camera->clear = engine::CameraClear::SolidColor;
        camera->backgroundColor = engine::Color::Black;
    }
    void TearDown() override { engine::Loop::Reset(); }

    engine::Camera* camera = nullptr;
};
