// Puts meshes, figures and quads on the current target: picks the program, fills in properties, draws. Only the sources
// of this folder include this header.
#pragma once

#include "engine/gpu/Device.h"
#include "engine/gpu/Renderer.h"
#include "engine/gpu/ShaderProgram.h"

namespace engine {

// The lights that reach one object: how many, and their places in the arrays of the pipeline.
struct ObjectLights {
    static constexpr int Most = 8;
    int count = 0;
    float places[Most] = {};
};

class Drawing {
public:
    static void SetView(const Mat4& view, const Mat4& projection);
    static const Mat4& ViewProjection() { return viewProjection_; }

    static std::vector<Renderer*>& Running();
    static void Add(Renderer& renderer);
    static void Remove(Renderer& renderer);
    // Poses of figures are computed once between two calls.
    static void NewPicture() { ++picture_; }

    static int Parts(const Renderer& renderer) { return renderer.PartCount(); }
    // What a part is drawn with: never none.
    static Material& MaterialOf(const Renderer& renderer, int part);
    static std::vector<ShaderPass>& Passes(const Material& material) { return material.shader_->source_->passes; }
    static void Draw(Renderer& renderer, int part, const Material& material, ShaderPass& pass,
                     const ObjectLights* lights);
    static void DrawMesh(Mesh& mesh, const Mat4& place, const Material& material, int submesh, int pass);
    // Over the whole viewport. `source` arrives as "_MainTex".
    static void Fill(const Material& material, int pass, const std::shared_ptr<Texture>& source = nullptr);
    static const std::shared_ptr<Material>& Internal(const char* shader);

private:
    struct Values {
        const PropertyValues* first = nullptr;
        const PropertyValues* second = nullptr;
        bool shadows = true;  // of others fall on it
    };
    static bool Use(const Material& material, ShaderPass& pass, uint32_t variant, const Mat4& toWorld,
                    const Mat4& toClip, const Values& overrides, const ObjectLights* lights);
    static RenderState StateOf(const Material& material, const ShaderPass& pass);
    static void BindPicture(const ShaderProgram::Uniform& uniform, const Material& material, const Values& overrides);
    static void SetNumbers(ShaderProgram::Uniform& uniform, const Material& material, const Values& overrides);
    static void PrepareMesh(Mesh& mesh, int part);
    static void NotePose(const SkinnedMeshRenderer& figure);
    static void DrawPart(Mesh& mesh, int submesh);
    static void DrawQuads(QuadRenderer& quads, const Material& material, ShaderPass& pass);
    static void PrepareQuads(QuadRenderer& quads);
    static void BindPalette(SkinnedMeshRenderer& figure);

    static inline Mat4 viewProjection_{1};
    static inline uint64_t picture_ = 1;
};

}  // namespace engine
