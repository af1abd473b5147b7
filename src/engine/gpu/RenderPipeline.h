// How a frame becomes a picture. An installed pipeline gets all cameras once a frame and draws them with the context:
// cull, clear, draw by pass tag, effects. Without one the engine draws opaque things, sky and transparent things.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "engine/base/Math.h"
#include "engine/gpu/Camera.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/Material.h"
#include "engine/gpu/Mesh.h"
#include "engine/gpu/RenderTexture.h"

namespace engine {

class PictureNotes;
class Renderer;
class RenderContext;

class RenderPipeline {
public:
    virtual ~RenderPipeline() = default;
    // Once a frame with all running cameras, lowest depth first; the list may be changed.
    virtual void Render(RenderContext& context, std::vector<Camera*>& cameras) = 0;
    virtual void Dispose() {}
};

// The settings that a pipeline is made from.
class PipelineAsset : public Asset {
public:
    virtual std::unique_ptr<RenderPipeline> CreatePipeline() = 0;
    // The settings have changed: a new pipeline is made before the next frame.
    void MarkChanged() { ++version_; }
    // Makes it known to scene files under its name, in place of an older one of that name.
    static void Share(const std::shared_ptr<PipelineAsset>& asset);
    static std::shared_ptr<PipelineAsset> ByName(std::string_view assetName);

private:
    friend class Rendering;
    uint32_t version_ = 0;
};

// The parts of rendering that the whole game shares.
class Rendering {
public:
    static const std::shared_ptr<PipelineAsset>& Pipeline();
    static void SetPipeline(std::shared_ptr<PipelineAsset> asset);  // none: the engine's own
    // Draws all running cameras; the frame loop calls it.
    static void DrawFrame();
    // Whether the next frame would look like the last one that was drawn. While things move, nobody looks: false.
    static bool IsStill();
    static uint32_t PipelineVersion();

    // Where no camera draws.
    static inline Color background = Color::Bytes(250, 246, 243);
    static inline bool lightsUseLinearIntensity = false;
    static inline bool distanceShadowMask = false;
    // Samples for each pixel of the targets that pipelines draw into. What the device can't do is lowered, so read it
    // back. The screen's own are Graphics::SetAntiAliasing's.
    static int AntiAliasing() { return antiAliasing_; }
    static void SetAntiAliasing(int samples) { antiAliasing_ = std::clamp(samples, 1, Graphics::Facts().maxSamples); }
    static inline Color subtractiveShadowColor{0.42f, 0.478f, 0.627f, 1};
    static inline float ambientIntensity = 1;
    static inline Color ambientLight{0.21f, 0.23f, 0.26f, 1};
    static inline std::shared_ptr<Material> skybox;
    static Color ToLinear(const Color& color);

private:
    static void NoteFrame(PictureNotes& notes, bool draw);
    static inline int antiAliasing_ = 1;
};

struct CullParams {
    Camera* camera = nullptr;
    Mat4 viewProjection{1};
    Vec3 position{0}, forward{0, 0, 1};
    uint32_t layers = ~0u;
    float shadowDistance = 50;
};

struct VisibleLight {
    Light* light = nullptr;
    LightType type = LightType::Directional;
    Color finalColor;
    float range = 0, spotAngle = 0;
    Mat4 localToWorld{1};  // column 2 looks forward, column 3 is the place
};

struct ShadowSplit {
    Vec4 sphere{0};  // centre and radius in the world
    std::vector<Vec4> planes;
};

// What one camera sees. Lights: the strongest directional one first.
class CullResults {
public:
    std::vector<Renderer*> renderers;
    std::vector<VisibleLight> visibleLights;

    // One entry for each visible light; -1 takes it out of the lists of the single objects.
    const std::vector<int>& GetLightIndexMap() const { return lightIndexMap_; }
    void SetLightIndexMap(std::vector<int> map) { lightIndexMap_ = std::move(map); }

    // False when the light has nothing that could throw a shadow in sight.
    bool GetShadowCasterBounds(int light, Bounds& bounds) const;
    bool ComputeDirectionalShadow(int light, int split, int splitCount, Vec3 ratios, int resolution, float nearOffset,
                                  Mat4& view, Mat4& projection, ShadowSplit& data) const;
    bool ComputeSpotShadow(int light, Mat4& view, Mat4& projection, ShadowSplit& data) const;

private:
    friend class RenderContext;
    std::vector<int> lightIndexMap_;
    CullParams params_;
};

// A texture to draw into, by what it is: the camera's own target, a temporary one by its id, or any.
struct TargetId {
    TargetId() = default;  // the camera's own target
    TargetId(PropertyId temporary) : id(temporary.value) {}
    TargetId(const char* temporary) : TargetId(PropertyId(temporary)) {}
    TargetId(std::shared_ptr<RenderTexture> any) : texture(std::move(any)) {}
    static TargetId CameraTarget() { return {}; }
    int id = -1;
    std::shared_ptr<RenderTexture> texture;
};

// Hints only: what is in a target is never lost.
enum class LoadAction { Load, DontCare };
enum class StoreAction { Store, DontCare };

// Steps written down once and run by a context, in order. Clear() keeps the memory for the next frame.
class CommandBuffer {
public:
    explicit CommandBuffer(std::string bufferName = {}) : name(std::move(bufferName)) {}
    std::string name;

    void Clear() {
        steps_.clear();
        numbers_.clear();
    }
    void Release() { Clear(); }
    bool Empty() const { return steps_.empty(); }

    void BeginSample(std::string_view) {}
    void EndSample(std::string_view) {}
    void ClearRenderTarget(bool depth, bool color, const Color& background) {
        steps_.push_back(ClearStep{depth, color, background});
    }
    void SetGlobalFloat(PropertyId id, float value) { SetNumbers(id, &value, 1); }
    void SetGlobalVector(PropertyId id, const Vec4& value) { SetNumbers(id, &value.x, 4); }
    void SetGlobalColor(PropertyId id, const Color& c) { SetNumbers(id, &c.r, 4); }
    void SetGlobalVectorArray(PropertyId id, std::span<const Vec4> values) {
        if (!values.empty()) SetNumbers(id, &values[0].x, values.size() * 4);
    }
    void SetGlobalMatrixArray(PropertyId id, std::span<const Mat4> values) {
        if (!values.empty()) SetNumbers(id, &values[0][0].x, values.size() * 16);
    }
    void SetGlobalTexture(PropertyId id, const TargetId& target) { steps_.push_back(GlobalTargetStep{id, target}); }
    void SetGlobalTexture(PropertyId id, const std::shared_ptr<Texture>& texture) {
        steps_.push_back(GlobalTextureStep{id, texture});
    }
    void SetKeyword(PropertyId keyword, bool on) { steps_.push_back(KeywordStep{keyword, on}); }
    void EnableKeyword(PropertyId keyword) { SetKeyword(keyword, true); }
    void DisableKeyword(PropertyId keyword) { SetKeyword(keyword, false); }

    void GetTemporaryRT(PropertyId id, int width, int height, int depthBits = 0,
                        FilterMode filter = FilterMode::Bilinear, TargetFormat format = TargetFormat::Default,
                        int samples = 1) {
        steps_.push_back(TemporaryStep{id, width, height, depthBits, filter, format, samples});
    }
    void ReleaseTemporaryRT(PropertyId id) { steps_.push_back(ReleaseStep{id}); }
    void SetRenderTarget(const TargetId& color, LoadAction = LoadAction::Load, StoreAction = StoreAction::Store) {
        steps_.push_back(TargetStep{color, {}});
    }
    void SetRenderTarget(const TargetId& color, const TargetId& depth) { steps_.push_back(TargetStep{color, depth}); }
    // Fills the target; the source arrives as "_MainTex".
    void Blit(const TargetId& source, const TargetId& target, const std::shared_ptr<Material>& material = nullptr,
              int pass = 0) {
        steps_.push_back(BlitStep{source, target, material, pass});
    }
    // The same pixels of the other target, which is as large; the rest of it stays undefined when it is a new one.
    void CopyArea(const TargetId& source, const TargetId& target, const Rect& pixels) {
        steps_.push_back(CopyStep{source, target, pixels});
    }
    void DrawMesh(const std::shared_ptr<Mesh>& mesh, const Mat4& place, const std::shared_ptr<Material>& material,
                  int submesh = 0, int pass = 0) {
        steps_.push_back(MeshStep{mesh, place, material, submesh, pass});
    }
    void SetViewport(const Rect& pixels) { steps_.push_back(ViewportStep{pixels}); }
    void EnableScissorRect(const Rect& pixels) { steps_.push_back(ScissorStep{pixels}); }
    void DisableScissorRect() { steps_.push_back(ScissorStep{}); }
    void SetViewProjectionMatrices(const Mat4& view, const Mat4& projection) {
        steps_.push_back(MatricesStep{view, projection});
    }

private:
    friend class RenderContext;
    struct ClearStep {
        bool depth, color;
        Color background;
    };
    struct NumbersStep {
        PropertyId id;
        size_t first, count;  // in numbers_
    };
    struct GlobalTargetStep {
        PropertyId id;
        TargetId target;
    };
    struct GlobalTextureStep {
        PropertyId id;
        std::shared_ptr<Texture> texture;
    };
    struct KeywordStep {
        PropertyId id;
        bool on;
    };
    struct TemporaryStep {
        PropertyId id;
        int width, height, depthBits;
        FilterMode filter;
        TargetFormat format;
        int samples;
    };
    struct ReleaseStep {
        PropertyId id;
    };
    struct TargetStep {
        TargetId color, depth;
    };
    struct BlitStep {
        TargetId source, target;
        std::shared_ptr<Material> material;
        int pass;
    };
    struct CopyStep {
        TargetId source, target;
        Rect pixels;
    };
    struct MeshStep {
        std::shared_ptr<Mesh> mesh;
        Mat4 place;
        std::shared_ptr<Material> material;
        int submesh, pass;
    };
    struct ViewportStep {
        Rect pixels;
    };
    struct ScissorStep {
        std::optional<Rect> pixels;
    };
    struct MatricesStep {
        Mat4 view, projection;
    };
    using Step =
        std::variant<ClearStep, NumbersStep, GlobalTargetStep, GlobalTextureStep, KeywordStep, TemporaryStep,
                     ReleaseStep, TargetStep, BlitStep, CopyStep, MeshStep, ViewportStep, ScissorStep, MatricesStep>;

    void SetNumbers(PropertyId id, const float* numbers, size_t count) {
        steps_.push_back(NumbersStep{id, numbers_.size(), count});
        numbers_.insert(numbers_.end(), numbers, numbers + count);
    }

    std::vector<Step> steps_;
    std::vector<float> numbers_;
};

enum class SortCriteria { None, CommonOpaque, CommonTransparent };
struct SortingSettings {
    SortingSettings() = default;
    explicit SortingSettings(const Camera& camera);
    SortCriteria criteria = SortCriteria::CommonOpaque;
    std::optional<Vec3> position;  // distances count from here, or from the camera that draws
    Vec3 forward{0};               // and along this direction, unless it is zero
};

enum class PerObjectData : uint32_t { None = 0, LightIndices = 1, LightProbes = 2, Lightmaps = 4, ShadowMask = 8 };

struct DrawingSettings {
    DrawingSettings(std::string_view tag, const SortingSettings& order) : sorting(order) { SetPassTag(0, tag); }
    void SetPassTag(size_t index, std::string_view tag) { tags.at(index) = PropertyId(tag).value; }
    std::array<int, 16> tags = {-1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1};
    SortingSettings sorting;
    bool dynamicBatching = false, instancing = false;
    uint32_t perObjectData = 0;
    std::shared_ptr<Material> overrideMaterial;
    int overridePass = 0;
};

struct FilteringSettings {
    int firstQueue = 0, lastQueue = 5000;
    uint32_t layers = ~0u;
    static FilteringSettings Opaque() { return {0, 2500}; }
    static FilteringSettings Transparent() { return {2501, 5000}; }
    static FilteringSettings All() { return {}; }
};

struct ShadowSettings {
    const CullResults* cull = nullptr;
    int light = 0;
    ShadowSplit split;
};

class RenderContext {
public:
    RenderContext();
    ~RenderContext();
    void Cull(const CullParams& params, CullResults& results);
    // View, projection, time, and the camera's own target with its rectangle. Depth is far inside the rectangle from
    // now on, unless the camera clears nothing.
    void SetupCameraProperties(Camera& camera);
    void ExecuteCommandBuffer(const CommandBuffer& buffer);
    void DrawRenderers(const CullResults& cull, const DrawingSettings& drawing, const FilteringSettings& filtering);
    void DrawShadows(const ShadowSettings& settings);
    // Only for cameras that clear to the sky; without a sky material it is the background colour.
    void DrawSkybox(Camera& camera);
    // Ends the camera.
    void Submit();

private:
    struct Item;
    struct Temporary {
        int id;
        std::shared_ptr<RenderTexture> target;
    };
    void Run(const CommandBuffer::TemporaryStep& step);
    void Run(const CommandBuffer::ReleaseStep& step);
    void Run(const CommandBuffer::BlitStep& step);
    void BindTarget(const TargetId& color, const TargetId& depth);
    std::shared_ptr<RenderTexture> Find(const TargetId& target) const;

    Camera* camera_ = nullptr;
    std::vector<Temporary> temporaries_;
    std::vector<Item> items_;
};

}  // namespace engine
