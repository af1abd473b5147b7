#include "engine/gpu/RenderPipeline.h"

#include <numeric>

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/gpu/Drawing.h"
#include "engine/run/Loop.h"

namespace engine {

std::vector<Light*>& RunningLights();

namespace {

struct Installed {
    std::shared_ptr<PipelineAsset> asset;
    std::shared_ptr<PipelineAsset> madeFrom;
    uint32_t version = 0;
    std::unique_ptr<RenderPipeline> pipeline;
};
Installed& Current() {
    static auto& installed = *new Installed;
    return installed;
}

constexpr const char* CasterTag = "Caster";

// Planes that look inwards, from the matrix that brings the world onto the screen.
std::array<Vec4, 6> PlanesOf(const Mat4& viewProjection) {
    Mat4 m = glm::transpose(viewProjection);
    return {m[3] + m[0], m[3] - m[0], m[3] + m[1], m[3] - m[1], m[3] + m[2], m[3] - m[2]};
}
bool Sees(std::span<const Vec4> planes, const Bounds& bounds) {
    for (const Vec4& plane : planes) {
        Vec3 normal(plane);
        if (glm::dot(normal, bounds.center) + glm::dot(glm::abs(normal), bounds.extents) + plane.w < 0) return false;
    }
    return true;
}

// The engine's own pipeline: lights without shadows, opaque things, sky, transparent things.
class PlainPipeline : public RenderPipeline {
public:
    void Render(RenderContext& context, std::vector<Camera*>& cameras) override {
        for (Camera* camera : cameras) {
            CullParams params;
            if (!camera->GetCullingParameters(params)) continue;
            context.Cull(params, cull_);
            context.SetupCameraProperties(*camera);
            buffer_.Clear();
            SetLights();
            if (camera->clear == CameraClear::SolidColor) {
                buffer_.ClearRenderTarget(false, true, camera->backgroundColor);
            }
            context.ExecuteCommandBuffer(buffer_);
            SortingSettings order(*camera);
            DrawingSettings drawing("SRPDefaultUnlit", order);
            drawing.perObjectData = uint32_t(PerObjectData::LightIndices);
            context.DrawRenderers(cull_, drawing, FilteringSettings::Opaque());
            context.DrawSkybox(*camera);
            drawing.sorting.criteria = SortCriteria::CommonTransparent;
            context.DrawRenderers(cull_, drawing, FilteringSettings::Transparent());
            context.Submit();
        }
    }

private:
    void SetLights() {
        static const PropertyId colors("_VisibleLightColors"), places("_VisibleLightDirectionsOrPositions"),
            reaches("_VisibleLightAttenuations"), directions("_VisibleLightSpotDirections");
        std::array<Vec4, 16> color{}, place{}, reach{}, direction{};
        for (size_t i = 0; i < std::min<size_t>(16, cull_.visibleLights.size()); ++i) {
            const VisibleLight& light = cull_.visibleLights[i];
            color[i] = {light.finalColor.r, light.finalColor.g, light.finalColor.b, light.finalColor.a};
            Vec4 back = Vec4(-Vec3(light.localToWorld[2]), 0);
            bool sun = light.type == LightType::Directional;
            place[i] = sun ? back : light.localToWorld[3];
            reach[i] = {sun ? 0 : 1 / std::max(light.range * light.range, 0.00001f), 0, 0, 1};
            direction[i] = Vec4(1);
            if (light.type != LightType::Spot) continue;
            float outer = glm::radians(light.spotAngle / 2), outerCos = std::cos(outer);
            float innerCos = std::cos(std::atan(std::tan(outer) * 0.71875f));
            reach[i].z = 1 / std::max(innerCos - outerCos, 0.001f);
            reach[i].w = -outerCos * reach[i].z;
            direction[i] = back;
        }
        buffer_.SetGlobalVectorArray(colors, color);
        buffer_.SetGlobalVectorArray(places, place);
        buffer_.SetGlobalVectorArray(reaches, reach);
        buffer_.SetGlobalVectorArray(directions, direction);
    }

    CullResults cull_;
    CommandBuffer buffer_{"Plain"};
};

RenderPipeline& ReadyPipeline(uint32_t version) {
    Installed& now = Current();
    bool dead = now.asset && !now.asset->Alive();
    std::shared_ptr<PipelineAsset> wanted = dead ? nullptr : now.asset;
    if (!now.pipeline || now.madeFrom != wanted || now.version != version) {
        if (now.pipeline) Guarded([&] { now.pipeline->Dispose(); });
        now.pipeline = nullptr;
        now.madeFrom = wanted;
        now.version = version;
        if (wanted) Guarded([&] { now.pipeline = wanted->CreatePipeline(); });
        if (!now.pipeline) now.pipeline = std::make_unique<PlainPipeline>();
    }
    return *now.pipeline;
}

void DrawCameras(std::vector<Camera*> cameras, uint32_t version) {
    static auto& context = *new RenderContext;
    Drawing::NewPicture();
    RenderPipeline& pipeline = ReadyPipeline(version);
    auto before = RenderTexture::Active();
    Guarded([&] { pipeline.Render(context, cameras); });
    RenderTexture::SetActive(before);
}

}  // namespace

const std::shared_ptr<PipelineAsset>& Rendering::Pipeline() {
    return Current().asset;
}
void Rendering::SetPipeline(std::shared_ptr<PipelineAsset> asset) {
    Current().asset = std::move(asset);
}
uint32_t Rendering::PipelineVersion() {
    return Live(Current().asset) ? Current().asset->version_ : 0;
}
void Rendering::DrawFrame() {
    auto& device = GraphicsDevice::Get();
    device.SetTarget(nullptr);
    device.Clear(true, true, background);
    DrawCameras(Camera::All(), PipelineVersion());
}
void Camera::Render() {
    DrawCameras({this}, Rendering::PipelineVersion());
}

Color Rendering::ToLinear(const Color& c) {
    auto linear = [](float v) { return v <= 0.04045f ? v / 12.92f : std::pow((v + 0.055f) / 1.055f, 2.4f); };
    return {linear(c.r), linear(c.g), linear(c.b), c.a};
}

SortingSettings::SortingSettings(const Camera& camera)
    : position(camera.GetTransform().Position()),
      forward(camera.orthographic ? camera.GetTransform().Forward() : Vec3(0)) {}

bool CullResults::GetShadowCasterBounds(int light, Bounds& bounds) const {
    if (light < 0 || size_t(light) >= visibleLights.size()) return false;
    const VisibleLight& source = visibleLights[size_t(light)];
    std::optional<Bounds> all;
    for (Renderer* renderer : Drawing::Running()) {
        if (!renderer->castShadows || !(params_.layers >> renderer->Owner().layer & 1)) continue;
        Bounds one = renderer->WorldBounds();
        if (source.type != LightType::Directional) {
            Vec3 place(source.localToWorld[3]), nearest = glm::clamp(place, one.Min(), one.Max());
            if (glm::distance(place, nearest) > source.range) continue;
        } else if (glm::distance(one.center, params_.position) - glm::length(one.extents) > params_.shadowDistance) {
            continue;
        }
        if (all) {
            all->Include(one);
        } else {
            all = one;
        }
    }
    if (all) bounds = *all;
    return all.has_value();
}

bool CullResults::ComputeDirectionalShadow(int light, int split, int splitCount, Vec3 ratios, int resolution,
                                           float nearOffset, Mat4& view, Mat4& projection, ShadowSplit& data) const {
    Bounds casters;
    if (!GetShadowCasterBounds(light, casters) || !params_.camera || splitCount < 1 || resolution < 1) return false;
    // Each split reaches from the end of the one before to its share of the shadow distance.
    auto end = [&](int i) { return i < 0 ? 0.f : i >= splitCount - 1 || i > 2 ? 1.f : ratios[i]; };
    const Camera& camera = *params_.camera;
    float from = std::max(camera.nearPlane, end(split - 1) * params_.shadowDistance);
    float to = std::max(from + 0.01f, end(split) * params_.shadowDistance);
    Mat4 cameraProjection = camera.Projection(), fromCamera = glm::inverse(camera.View());
    std::array<Vec3, 8> corners;
    Vec3 middle(0);
    for (size_t i = 0; i < 8; ++i) {
        float depth = i & 4 ? to : from, spread = camera.orthographic ? 1 : depth;
        Vec3 seen{(i & 1 ? 1 : -1) * spread / cameraProjection[0][0],
                  (i & 2 ? 1 : -1) * spread / cameraProjection[1][1], depth};
        corners[i] = MultiplyPoint(fromCamera, seen);
        middle += corners[i] / 8.f;
    }
    float radius = 0;
    for (Vec3 corner : corners) radius = std::max(radius, glm::distance(corner, middle));
    data.sphere = Vec4(middle, radius);
    data.planes.clear();

    Vec3 forward = Normalize(Vec3(visibleLights[size_t(light)].localToWorld[2]));
    Quat turn = LookRotation(forward);
    // Steps of whole texels, so that shadows don't crawl when the camera moves.
    Vec3 local = glm::inverse(turn) * middle;
    float texel = radius * 2 / float(resolution);
    local.x = std::floor(local.x / texel) * texel, local.y = std::floor(local.y / texel) * texel;
    middle = turn * local;
    float back = radius + nearOffset;
    float reach = glm::dot(glm::abs(forward), casters.extents) - glm::dot(forward, casters.center - middle);
    back = std::max(back, reach + nearOffset);
    view = glm::inverse(TRS(middle - forward * back, turn, Vec3(1)));
    projection = glm::orthoLH_NO(-radius, radius, -radius, radius, 0.f, back + radius);
    return true;
}

bool CullResults::ComputeSpotShadow(int light, Mat4& view, Mat4& projection, ShadowSplit& data) const {
    Bounds casters;
    if (!GetShadowCasterBounds(light, casters)) return false;
    const VisibleLight& source = visibleLights[size_t(light)];
    if (source.type != LightType::Spot) return false;
    Vec3 place(source.localToWorld[3]), forward = Normalize(Vec3(source.localToWorld[2]));
    view = glm::inverse(TRS(place, LookRotation(forward, Vec3(source.localToWorld[1])), Vec3(1)));
    float nearPlane = source.light ? std::max(0.01f, source.light->shadowNearPlane) : 0.1f;
    projection = glm::perspectiveLH_NO(glm::radians(std::clamp(source.spotAngle, 1.f, 170.f)), 1.f, nearPlane,
                                       std::max(source.range, nearPlane + 0.01f));
    data.sphere = Vec4(place, source.range);
    data.planes.clear();
    return true;
}

void RenderContext::Cull(const CullParams& params, CullResults& results) {
    results.params_ = params;
    results.renderers.clear();
    auto planes = PlanesOf(params.viewProjection);
    for (Renderer* renderer : Drawing::Running()) {
        if (!(params.layers >> renderer->Owner().layer & 1)) continue;
        if (Sees(planes, renderer->WorldBounds())) results.renderers.push_back(renderer);
    }
    results.visibleLights.clear();
    for (Light* light : RunningLights()) {
        if (!(light->cullingMask & params.layers) || light->intensity <= 0) continue;
        const Mat4& place = light->GetTransform().LocalToWorld();
        if (light->type != LightType::Directional && !Sees(planes, {Vec3(place[3]), Vec3(light->range)})) continue;
        Color color = Rendering::lightsUseLinearIntensity ? Rendering::ToLinear(light->color) : light->color;
        float i = light->intensity;
        results.visibleLights.push_back({light,
                                         light->type,
                                         {color.r * i, color.g * i, color.b * i, color.a * i},
                                         light->range,
                                         light->spotAngle,
                                         place});
    }
    auto strength = [](const VisibleLight& l) {
        float sum = l.finalColor.r + l.finalColor.g + l.finalColor.b;
        return l.type == LightType::Directional ? sum + 1e6f : sum;
    };
    std::stable_sort(results.visibleLights.begin(), results.visibleLights.end(),
                     [&](auto& a, auto& b) { return strength(a) > strength(b); });
    results.lightIndexMap_.resize(results.visibleLights.size());
    std::iota(results.lightIndexMap_.begin(), results.lightIndexMap_.end(), 0);
}

void RenderContext::SetupCameraProperties(Camera& camera) {
    static const PropertyId position("CameraPosition"), time("GameTime"), size("TargetSize"), ambient("AmbientLight");
    camera_ = &camera;
    BindTarget({}, {});
    Drawing::SetView(camera.View(), camera.Projection());
    Shader::SetGlobalVector(position, Vec4(camera.GetTransform().Position(), 1));
    float seconds = float(Time::Game());
    Shader::SetGlobalVector(time, {seconds / 20, seconds, seconds * 2, seconds * 3});
    Rect pixels = camera.PixelRect();
    Shader::SetGlobalVector(size, {pixels.width, pixels.height, 1 / pixels.width, 1 / pixels.height});
    Color light = Rendering::ambientLight;
    Shader::SetGlobalVector(ambient, Vec4(light.r, light.g, light.b, 1) * Rendering::ambientIntensity);
    if (camera.clear != CameraClear::Nothing) GraphicsDevice::Get().Clear(true, false, Color::Clear);
}

std::shared_ptr<RenderTexture> RenderContext::Find(const TargetId& target) const {
    if (target.texture) return Live(target.texture) ? target.texture : nullptr;
    if (target.id >= 0) {
        for (const Temporary& one : temporaries_) {
            if (one.id == target.id) return one.target;
        }
        Log::Error("There is no temporary target \"" + PropertyId(target.id).Name() + "\".");
    }
    return camera_ && Live(camera_->targetTexture) ? camera_->targetTexture : nullptr;
}

void RenderContext::BindTarget(const TargetId& color, const TargetId& depth) {
    auto& device = GraphicsDevice::Get();
    bool hasDepth = depth.texture || depth.id >= 0;
    device.SetTarget(Find(color).get(), hasDepth ? Find(depth).get() : nullptr);
    if (color.texture || color.id >= 0 || !camera_) return;
    Rect pixels = camera_->PixelRect();
    device.SetViewport(pixels);
    device.SetScissor(pixels);
}

struct RenderContext::Item {
    Renderer* renderer;
    const Material* material;
    ShaderPass* pass;
    int part;
    int64_t layer;  // sorting layer and order
    int queue;
    float distance;
    uint32_t number;  // as found: keeps the passes of a material in order
};

RenderContext::RenderContext() = default;
RenderContext::~RenderContext() = default;

void RenderContext::DrawRenderers(const CullResults& cull, const DrawingSettings& drawing,
                                  const FilteringSettings& filtering) {
    items_.clear();
    const SortingSettings& order = drawing.sorting;
    bool opaque = order.criteria == SortCriteria::CommonOpaque;
    for (Renderer* renderer : cull.renderers) {
        if (!(filtering.layers >> renderer->Owner().layer & 1)) continue;
        Vec3 away = renderer->WorldBounds().center - order.position;
        float distance = order.forward == Vec3(0) ? glm::length(away) : glm::dot(away, order.forward);
        // Opaque things only roughly, so that equal materials stay together.
        if (opaque) distance = std::floor(std::log2(1 + std::max(0.f, distance)) * 4);
        int64_t layer = int64_t(renderer->sortingLayer) * (int64_t(1) << 32) + renderer->sortingOrder;
        for (int part = 0; part < Drawing::Parts(*renderer); ++part) {
            const Material& own = Drawing::MaterialOf(*renderer, part);
            int queue = std::clamp(own.RenderQueue(), 0, 5000);
            if (queue < filtering.firstQueue || queue > filtering.lastQueue) continue;
            bool replaced = Live(drawing.overrideMaterial);
            const Material& material = replaced ? *drawing.overrideMaterial : own;
            auto tagged = [&](const ShaderPass& pass) {
                return std::find(drawing.tags.begin(), drawing.tags.end(), pass.tagId) != drawing.tags.end();
            };
            if (replaced) {
                auto &passes = Drawing::Passes(material), &ownPasses = Drawing::Passes(own);
                bool drawn = std::any_of(ownPasses.begin(), ownPasses.end(), tagged);
                if (!drawn || size_t(drawing.overridePass) >= passes.size()) continue;
                items_.push_back({renderer, &material, &passes[size_t(drawing.overridePass)], part, layer, queue,
                                  distance, uint32_t(items_.size())});
                continue;
            }
            for (ShaderPass& pass : Drawing::Passes(material)) {
                if (!tagged(pass)) continue;
                items_.push_back({renderer, &material, &pass, part, layer, queue, distance, uint32_t(items_.size())});
            }
        }
    }
    if (order.criteria != SortCriteria::None) {
        float sign = opaque ? 1.f : -1.f;
        std::sort(items_.begin(), items_.end(), [&](const Item& a, const Item& b) {
            if (a.layer != b.layer) return a.layer < b.layer;
            if (a.queue != b.queue) return a.queue < b.queue;
            if (a.distance != b.distance) return a.distance * sign < b.distance * sign;
            if (opaque && a.material != b.material) return a.material < b.material;
            return a.number < b.number;
        });
    }

    bool listLights = drawing.perObjectData & uint32_t(PerObjectData::LightIndices);
    ObjectLights lights;
    Renderer* listed = nullptr;
    for (const Item& item : items_) {
        if (listLights && listed != item.renderer) {
            listed = item.renderer;
            lights.count = 0;
            Bounds bounds = listed->WorldBounds();
            for (size_t i = 0; i < cull.visibleLights.size() && lights.count < ObjectLights::Most; ++i) {
                if (i >= cull.lightIndexMap_.size() || cull.lightIndexMap_[i] < 0) continue;
                const VisibleLight& light = cull.visibleLights[i];
                Vec3 place(light.localToWorld[3]), nearest = glm::clamp(place, bounds.Min(), bounds.Max());
                if (light.type != LightType::Directional && glm::distance(place, nearest) > light.range) continue;
                lights.places[lights.count++] = float(cull.lightIndexMap_[i]);
            }
        }
        Drawing::Draw(*item.renderer, item.part, *item.material, *item.pass, listLights ? &lights : nullptr);
    }
}

void RenderContext::DrawShadows(const ShadowSettings& settings) {
    static const int caster = PropertyId(CasterTag).value;
    if (!settings.cull) return;
    auto planes = PlanesOf(Drawing::ViewProjection());
    // What stands between the light and its picture throws a shadow into it as well.
    for (Renderer* renderer : Drawing::Running()) {
        bool seen = settings.cull->params_.layers >> renderer->Owner().layer & 1;
        if (!renderer->castShadows || !seen || !Sees(std::span(planes).first(4), renderer->WorldBounds())) continue;
        for (int part = 0; part < Drawing::Parts(*renderer); ++part) {
            const Material& material = Drawing::MaterialOf(*renderer, part);
            for (ShaderPass& pass : Drawing::Passes(material)) {
                if (pass.tagId == caster) Drawing::Draw(*renderer, part, material, pass, nullptr);
            }
        }
    }
}

void RenderContext::DrawSkybox(Camera& camera) {
    if (camera.clear != CameraClear::Skybox) return;
    if (Live(Rendering::skybox)) return Drawing::Fill(*Rendering::skybox, 0);
    const auto& plain = Drawing::Internal("Hidden/Background");
    plain->SetColor("_Color", camera.backgroundColor);
    Drawing::Fill(*plain, 0);
}

void RenderContext::Submit() {
    camera_ = nullptr;
}

void RenderContext::ExecuteCommandBuffer(const CommandBuffer& buffer) {
    for (const auto& command : buffer.commands_) Run(buffer, command);
}

void RenderContext::Run(const CommandBuffer& buffer, const CommandBuffer::Command& c) {
    using Kind = CommandBuffer::Kind;
    auto& device = GraphicsDevice::Get();
    const float* numbers = buffer.numbers_.data() + c.first;
    switch (c.kind) {
        case Kind::Clear:
            device.Clear(c.flag, c.flag2, {c.vector.x, c.vector.y, c.vector.z, c.vector.w});
            break;
        case Kind::Numbers:
            GlobalValues::Get().Set(c.id, numbers, c.count);
            break;
        case Kind::GlobalTarget:
            GlobalValues::Get().Set(c.id, Find(c.target));
            break;
        case Kind::GlobalTexture:
            GlobalValues::Get().Set(c.id, c.texture);
            break;
        case Kind::Keyword:
            GlobalValues::Get().SetKeyword(c.id, c.flag);
            break;
        case Kind::GetTemporary: {
            auto made = RenderTexture::GetTemporary(c.a, c.b, c.c, c.format, c.d);
            if (!made) break;
            made->filterMode = c.filter;
            made->name = PropertyId(c.id).Name();
            std::erase_if(temporaries_, [&](const Temporary& one) { return one.id == c.id; });
            temporaries_.push_back({c.id, made});
            GlobalValues::Get().Set(c.id, made);
            break;
        }
        case Kind::ReleaseTemporary: {
            auto at = std::find_if(temporaries_.begin(), temporaries_.end(), [&](auto& one) { return one.id == c.id; });
            if (at == temporaries_.end()) break;
            if (device.Target() == at->target.get()) BindTarget({}, {});
            RenderTexture::ReleaseTemporary(at->target);
            temporaries_.erase(at);
            break;
        }
        case Kind::Target:
            BindTarget(c.target, c.second);
            break;
        case Kind::Blit: {
            std::shared_ptr<Texture> source = c.texture;
            if (!source) source = Find(c.target);
            BindTarget(c.second, {});
            const Material& material = Live(c.material) ? *c.material : *Drawing::Internal("Hidden/Copy");
            Drawing::Fill(material, c.a, source);
            break;
        }
        case Kind::Mesh:
            if (Live(c.mesh) && Live(c.material)) {
                Drawing::DrawMesh(*c.mesh, *reinterpret_cast<const Mat4*>(numbers), *c.material, c.a, c.b);
            }
            break;
        case Kind::Viewport:
            device.SetViewport({c.vector.x, c.vector.y, c.vector.z, c.vector.w});
            break;
        case Kind::Scissor:
            device.SetScissor(Rect{c.vector.x, c.vector.y, c.vector.z, c.vector.w});
            break;
        case Kind::NoScissor:
            device.SetScissor(std::nullopt);
            break;
        case Kind::Matrices: {
            auto* matrices = reinterpret_cast<const Mat4*>(numbers);
            Drawing::SetView(matrices[0], matrices[1]);
            break;
        }
    }
}

CommandBuffer::Command& CommandBuffer::Add(Kind kind) {
    commands_.emplace_back();
    commands_.back().kind = kind;
    return commands_.back();
}
void CommandBuffer::AddNumbers(Command& command, const float* numbers, size_t count) {
    command.first = numbers_.size(), command.count = count;
    numbers_.insert(numbers_.end(), numbers, numbers + count);
}
void CommandBuffer::Clear() {
    commands_.clear();
    numbers_.clear();
}
void CommandBuffer::ClearRenderTarget(bool depth, bool color, const Color& c) {
    Command& command = Add(Kind::Clear);
    command.flag = depth, command.flag2 = color;
    command.vector = {c.r, c.g, c.b, c.a};
}
void CommandBuffer::SetNumbers(PropertyId id, const float* numbers, size_t count) {
    Command& command = Add(Kind::Numbers);
    command.id = id.value;
    AddNumbers(command, numbers, count);
}
void CommandBuffer::SetGlobalTexture(PropertyId id, const TargetId& target) {
    Command& command = Add(Kind::GlobalTarget);
    command.id = id.value;
    command.target = target;
}
void CommandBuffer::SetGlobalTexture(PropertyId id, const std::shared_ptr<Texture>& texture) {
    Command& command = Add(Kind::GlobalTexture);
    command.id = id.value;
    command.texture = texture;
}
void CommandBuffer::SetKeyword(PropertyId keyword, bool on) {
    Command& command = Add(Kind::Keyword);
    command.id = keyword.value;
    command.flag = on;
}
void CommandBuffer::GetTemporaryRT(PropertyId id, int width, int height, int depthBits, FilterMode filter,
                                   TargetFormat format, int samples) {
    Command& command = Add(Kind::GetTemporary);
    command.id = id.value;
    command.a = width, command.b = height, command.c = depthBits, command.d = samples;
    command.filter = filter;
    command.format = format;
}
void CommandBuffer::ReleaseTemporaryRT(PropertyId id) {
    Add(Kind::ReleaseTemporary).id = id.value;
}
void CommandBuffer::SetRenderTarget(const TargetId& color, LoadAction, StoreAction) {
    Add(Kind::Target).target = color;
}
void CommandBuffer::SetRenderTarget(const TargetId& color, const TargetId& depth) {
    Command& command = Add(Kind::Target);
    command.target = color, command.second = depth;
}
void CommandBuffer::Blit(const TargetId& source, const TargetId& target, const std::shared_ptr<Material>& material,
                         int pass) {
    Command& command = Add(Kind::Blit);
    command.target = source, command.second = target;
    command.material = material;
    command.a = pass;
}
void CommandBuffer::DrawMesh(const std::shared_ptr<engine::Mesh>& mesh, const Mat4& place,
                             const std::shared_ptr<Material>& material, int submesh, int pass) {
    Command& command = Add(Kind::Mesh);
    command.mesh = mesh;
    command.material = material;
    command.a = submesh, command.b = pass;
    AddNumbers(command, &place[0].x, 16);
}
void CommandBuffer::SetViewport(const Rect& r) {
    Add(Kind::Viewport).vector = {r.x, r.y, r.width, r.height};
}
void CommandBuffer::EnableScissorRect(const Rect& r) {
    Add(Kind::Scissor).vector = {r.x, r.y, r.width, r.height};
}
void CommandBuffer::DisableScissorRect() {
    Add(Kind::NoScissor);
}
void CommandBuffer::SetViewProjectionMatrices(const Mat4& view, const Mat4& projection) {
    Command& command = Add(Kind::Matrices);
    AddNumbers(command, &view[0].x, 16);
    AddNumbers(command, &projection[0].x, 16);
    command.first -= 16, command.count = 32;
}

}  // namespace engine
