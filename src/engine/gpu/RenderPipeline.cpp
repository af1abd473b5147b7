/*
 * Turns the running cameras into a picture and carries out what a pipeline asks for on the way.
 * DrawFrame and IsStill go through NoteFrame to DrawCameras, which readies the installed pipeline
 * and hands it one long-lived RenderContext. For a camera the order is Cull,
 * SetupCameraProperties, draws and command buffers, then Submit: the draws read what Cull found,
 * and the camera's own target is known only between setup and Submit. Command buffers are lists of
 * steps that do nothing until ExecuteCommandBuffer runs them against the device and the global
 * shader values.
 */
#include "engine/gpu/RenderPipeline.h"

#include <numeric>

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/gpu/Drawing.h"
#include "engine/gpu/FrameTrace.h"
#include "engine/run/Loop.h"

namespace engine {

std::vector<Light*>& RunningLights();

namespace {

// What was asked for and what is running are kept apart: `asset` is the wish, while `madeFrom` and
// `version` tell what `pipeline` was built from. ReadyPipeline compares them and rebuilds when
// they differ.
struct Installed {
    std::shared_ptr<PipelineAsset> asset;
    std::shared_ptr<PipelineAsset> madeFrom;
    uint32_t version = 0;
    std::unique_ptr<RenderPipeline> pipeline;
};
Installed& Current() {
    // Allocated once and not deleted, so it can still be used while other static objects are being
    // destroyed at exit.
    static auto& installed = *new Installed;
    return installed;
}

constexpr const char* CasterTag = "Caster";

std::string* trace = nullptr;  // of the frame that is being told
template <class... T>
void Tell(const char* pattern, const T&... values) {
    // Without a trace nothing is formatted, but the arguments are still evaluated by the caller,
    // so they should stay cheap.
    if (trace) *trace += Format(pattern, values...);
}
// Looks at the texture before the id, the same order as in RenderContext::Find, so the trace names
// what is really bound.
std::string NameOf(const TargetId& target) {
    return target.texture ? target.texture->name : target.id >= 0 ? PropertyId(target.id).Name() : "camera";
}

// Planes that look inwards, from the matrix that brings the world onto the screen.
std::array<Vec4, 6> PlanesOf(const Mat4& viewProjection) {
    // glm stores columns, so after transposing m[i] is row i. A point is on the screen when -w <=
    // x <= w, and likewise for y and z, which gives one plane for each row added to or taken from
    // row 3. With the identity, m[3] + m[0] is (1, 0, 0, 1), which means x >= -1. The four side
    // planes come first, and DrawShadows relies on that order.
    Mat4 m = glm::transpose(viewProjection);
    return {m[3] + m[0], m[3] - m[0], m[3] + m[1], m[3] - m[1], m[3] + m[2], m[3] - m[2]};
}
bool Sees(std::span<const Vec4> planes, const Bounds& bounds) {
    for (const Vec4& plane : planes) {
        Vec3 normal(plane);
        // Tests the corner of the box that lies farthest along the plane's normal; if even that is
        // outside, the whole box is. For the plane (1, 0, 0, 1) and extents of 1, a centre at x =
        // -3 gives -3 + 1 + 1 = -1 and is out, while -1.5 gives 0.5 and stays. Only the sign
        // counts, so the planes need no normalizing. A box beyond a corner of the view may still
        // pass.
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
            // Binds the camera's target, so it has to come before the buffer that clears it.
            context.SetupCameraProperties(*camera);
            buffer_.Clear();
            // Reads cull_ and only records into buffer_; the values reach the shaders when the
            // buffer is executed, ahead of the first draw.
            SetLights();
            // Colour only, because SetupCameraProperties has already cleared the depth for this
            // mode.
            if (camera->clear == CameraClear::SolidColor) {
                buffer_.ClearRenderTarget(false, true, camera->backgroundColor);
            }
            context.ExecuteCommandBuffer(buffer_);
            SortingSettings order(*camera);
            DrawingSettings drawing("SRPDefaultUnlit", order);
            drawing.perObjectData = uint32_t(PerObjectData::LightIndices);
            context.DrawRenderers(cull_, drawing, FilteringSettings::Opaque());
            context.DrawSkybox(*camera);
            // Opaque things went near to far; from here the order is far to near, with the same
            // eye point and pass tag.
            drawing.sorting.criteria = SortCriteria::CommonTransparent;
            context.DrawRenderers(cull_, drawing, FilteringSettings::Transparent());
            context.Submit();
        }
    }

private:
    void SetLights() {
        static const PropertyId colors("_VisibleLightColors"), places("_VisibleLightDirectionsOrPositions"),
            reaches("_VisibleLightAttenuations"), directions("_VisibleLightSpotDirections");
        // Zeroed and sent at full length, so lights of an earlier camera don't linger in the
        // unused places.
        std::array<Vec4, 16> color{}, place{}, reach{}, direction{};
        for (size_t i = 0; i < std::min<size_t>(16, cull_.visibleLights.size()); ++i) {
            const VisibleLight& light = cull_.visibleLights[i];
            color[i] = {light.finalColor.r, light.finalColor.g, light.finalColor.b, light.finalColor.a};
            // Points from the lit surface back to the light. With w = 0 it is a direction, whereas
            // the place in column 3 of an ordinary transform has w = 1.
            Vec4 back = Vec4(-Vec3(light.localToWorld[2]), 0);
            bool sun = light.type == LightType::Directional;
            place[i] = sun ? back : light.localToWorld[3];
            // x is one over the squared range, 0.01 for a range of 10, and 0 for a sun, which
            // doesn't fade with distance. The lower bound avoids dividing by zero. z = 0 and w = 1
            // make the cone term below come out as 1 for lights without a cone.
            reach[i] = {sun ? 0 : 1 / std::max(light.range * light.range, 0.00001f), 0, 0, 1};
            direction[i] = Vec4(1);
            if (light.type != LightType::Spot) continue;
            float outer = glm::radians(light.spotAngle / 2), outerCos = std::cos(outer);
            // The tangent of the inner cone's half angle is 0.71875 of the outer one's.
            float innerCos = std::cos(std::atan(std::tan(outer) * 0.71875f));
            // z and w form a ramp, cosine * z + w, that is 0 at the outer cone and 1 at the inner
            // one. A spot angle of 60 has cosines of about 0.866 and 0.924, so z is about 17.36
            // and w about -15.03. The lower bound keeps z finite for very narrow cones.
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

// Keeps the running pipeline while asset and version stay the same. A destroyed asset counts as
// none, which leads back to the plain pipeline.
RenderPipeline& ReadyPipeline(uint32_t version) {
    Installed& now = Current();
    bool dead = now.asset && !now.asset->Alive();
    std::shared_ptr<PipelineAsset> wanted = dead ? nullptr : now.asset;
    if (!now.pipeline || now.madeFrom != wanted || now.version != version) {
        if (now.pipeline) Guarded([&] { now.pipeline->Dispose(); });
        now.pipeline = nullptr;
        // Noted before the attempt to create. If the asset yields no pipeline, the plain one takes
        // its place and the asset isn't tried again until it is replaced or its version changes.
        now.madeFrom = wanted;
        now.version = version;
        if (wanted) Guarded([&] { now.pipeline = wanted->CreatePipeline(); });
        if (!now.pipeline) now.pipeline = std::make_unique<PlainPipeline>();
    }
    return *now.pipeline;
}

// Takes the list by value, since a pipeline may change it. The context is shared by whole frames
// and by Camera::Render, so temporary targets that weren't released are still known to it in the
// next call.
void DrawCameras(std::vector<Camera*> cameras, uint32_t version) {
    static auto& context = *new RenderContext;
    Drawing::NewPicture();
    RenderPipeline& pipeline = ReadyPipeline(version);
    // Pipelines bind targets as they like; the one that was active before is put back afterwards.
    auto before = RenderTexture::Active();
    Guarded([&] { pipeline.Render(context, cameras); });
    RenderTexture::SetActive(before);
}

}  // namespace

static std::vector<std::shared_ptr<PipelineAsset>>& SharedPipelines() {
    static auto& shared = *new std::vector<std::shared_ptr<PipelineAsset>>;
    return shared;
}
void PipelineAsset::Share(const std::shared_ptr<PipelineAsset>& asset) {
    // Removing the old name first keeps one entry for a name, also when the same asset is shared
    // twice. The asset must not be null.
    std::erase_if(SharedPipelines(), [&](auto& one) { return one->name == asset->name; });
    SharedPipelines().push_back(asset);
}
std::shared_ptr<PipelineAsset> PipelineAsset::ByName(std::string_view assetName) {
    for (auto& asset : SharedPipelines()) {
        if (asset->name == assetName) return asset;
    }
    return nullptr;
}

const std::shared_ptr<PipelineAsset>& Rendering::Pipeline() {
    return Current().asset;
}
// Only notes the wish. The old pipeline is disposed of and the new one made when cameras are drawn
// next.
void Rendering::SetPipeline(std::shared_ptr<PipelineAsset> asset) {
    Current().asset = std::move(asset);
}
uint32_t Rendering::PipelineVersion() {
    // 0 when no asset is installed or it has been destroyed.
    return Live(Current().asset) ? Current().asset->version_ : 0;
}

// Of the last frame that was drawn, and of the one before or the one that may follow. While something moves, frames are
// drawn at once: only after two that look the same is the next one asked first.
static PictureNotes& drawnNotes = *new PictureNotes;
static PictureNotes& otherNotes = *new PictureNotes;
static bool rests = false;

// Goes through cameras and pipeline in the same way whether it draws or not, so the two sets of
// notes can be compared. A pipeline's Render therefore also runs for frames that are only noted.
void Rendering::NoteFrame(PictureNotes& notes, bool draw) {
    auto& device = GraphicsDevice::Get();
    notes.Clear();
    GlobalValues::Get().NoteAllAgain();
    device.notes = &notes;
    device.onlyNoted = !draw;
    device.SetTarget(nullptr);
    device.Clear(true, true, background);
    DrawCameras(Camera::All(), PipelineVersion());
    // The device only borrows the notes, so it is taken off them before later drawing can add to
    // them.
    device.notes = nullptr;
    device.onlyNoted = false;
    device.SetTarget(RenderTexture::Active().get());
}
void Rendering::DrawFrame() {
    // After the swap otherNotes holds the last drawn frame and drawnNotes is free for the new one,
    // so the comparison is between two drawn frames in a row.
    std::swap(drawnNotes, otherNotes);
    NoteFrame(drawnNotes, true);
    rests = drawnNotes.LooksLike(otherNotes);
}
bool Rendering::IsStill() {
    // Noting a frame costs a pass through the pipeline, so it is done only once two drawn frames
    // were alike. After a difference is found this stays false until DrawFrame sees two equal
    // frames again.
    if (!rests) return false;
    NoteFrame(otherNotes, false);
    return rests = otherNotes.LooksLike(drawnNotes);
}
std::string TraceFrame() {
    std::string told;
    trace = &told;
    Rendering::DrawFrame();
    // Must be reset before returning, because it points to a local string.
    trace = nullptr;
    return told;
}
// Draws this camera at once, outside the frame loop, with the same installed pipeline and context.
void Camera::Render() {
    DrawCameras({this}, Rendering::PipelineVersion());
}

Color Rendering::ToLinear(const Color& c) {
    // The sRGB curve: a straight piece near black, then a power. 0.5 becomes about 0.214. Alpha is
    // passed on unchanged.
    auto linear = [](float v) { return v <= 0.04045f ? v / 12.92f : std::pow((v + 0.055f) / 1.055f, 2.4f); };
    return {linear(c.r), linear(c.g), linear(c.b), c.a};
}

// A perspective camera leaves `forward` at zero, which makes DrawRenderers measure straight
// distances from the eye. An orthographic one sorts by depth along its view instead.
SortingSettings::SortingSettings(const Camera& camera)
    : position(camera.GetTransform().Position()),
      forward(camera.orthographic ? camera.GetTransform().Forward() : Vec3(0)) {}

bool CullResults::GetShadowCasterBounds(int light, Bounds& bounds) const {
    if (light < 0 || size_t(light) >= visibleLights.size()) return false;
    const VisibleLight& source = visibleLights[size_t(light)];
    std::optional<Bounds> all;
    // Goes through the running renderers and not the culled ones, because something outside the
    // view can still throw its shadow into it.
    for (Renderer* renderer : Drawing::Running()) {
        if (!renderer->castShadows || !(params_.layers >> renderer->Owner().layer & 1)) continue;
        Bounds one = renderer->WorldBounds();
        if (source.type != LightType::Directional) {
            // The point of the box nearest to the light decides. With the light at x = 0, a range
            // of 5 and a box from 4 to 6, the distance is 4 and the box counts.
            Vec3 place(source.localToWorld[3]), nearest = glm::clamp(place, one.Min(), one.Max());
            if (glm::distance(place, nearest) > source.range) continue;
        } else if (glm::distance(one.center, params_.position) - glm::length(one.extents) > params_.shadowDistance) {
            // A sun has no range, so the camera's shadow distance is the limit. A box 70 away with
            // a half diagonal of 15 comes as near as 55 and is left out at a distance of 50.
            continue;
        }
        if (all) {
            all->Include(one);
        } else {
            // The first box is taken as it is, so the result doesn't stretch to the origin.
            all = one;
        }
    }
    if (all) bounds = *all;
    return all.has_value();
}

// Fits a square light view around the sphere that encloses one slice of the camera's view. A
// sphere keeps its size when the camera turns, and so do the shadow's texels. When it returns
// false, the results are left untouched.
bool CullResults::ComputeDirectionalShadow(int light, int split, int splitCount, Vec3 ratios, int resolution,
                                           float nearOffset, Mat4& view, Mat4& projection, ShadowSplit& data) const {
    Bounds casters;
    if (!GetShadowCasterBounds(light, casters) || !params_.camera || splitCount < 1 || resolution < 1) return false;
    // Each split reaches from the end of the one before to its share of the shadow distance.
    auto end = [&](int i) { return i < 0 ? 0.f : i >= splitCount - 1 || i > 2 ? 1.f : ratios[i]; };
    const Camera& camera = *params_.camera;
    // With four splits, ratios of 0.1, 0.25 and 0.5 and a shadow distance of 50, split 1 reaches
    // from 5 to 12.5 and split 3 from 25 to 50. The first split starts at the near plane.
    float from = std::max(camera.nearPlane, end(split - 1) * params_.shadowDistance);
    // The small step keeps the slice from being empty, so the radius below is above zero.
    float to = std::max(from + 0.01f, end(split) * params_.shadowDistance);
    Mat4 cameraProjection = camera.Projection(), fromCamera = glm::inverse(camera.View());
    std::array<Vec3, 8> corners;
    Vec3 middle(0);
    for (size_t i = 0; i < 8; ++i) {
        // The bits of i choose the corner: 1 for right, 2 for top, 4 for the far end. In
        // perspective the half width grows with depth: where the projection's entry is 1, the
        // corners at depth 10 lie 10 to either side. An orthographic view has the same width
        // everywhere.
        float depth = i & 4 ? to : from, spread = camera.orthographic ? 1 : depth;
        Vec3 seen{(i & 1 ? 1 : -1) * spread / cameraProjection[0][0],
                  (i & 2 ? 1 : -1) * spread / cameraProjection[1][1], depth};
        corners[i] = MultiplyPoint(fromCamera, seen);
        middle += corners[i] / 8.f;
    }
    float radius = 0;
    for (Vec3 corner : corners) radius = std::max(radius, glm::distance(corner, middle));
    // The sphere is given before the centre is moved to whole texels below.
    data.sphere = Vec4(middle, radius);
    data.planes.clear();

    Vec3 forward = Normalize(Vec3(visibleLights[size_t(light)].localToWorld[2]));
    Quat turn = LookRotation(forward);
    // Steps of whole texels, so that shadows don't crawl when the camera moves.
    Vec3 local = glm::inverse(turn) * middle;
    float texel = radius * 2 / float(resolution);
    // Rounds down in the light's own axes, across its direction only. With texels of 0.02, 1.237
    // becomes 1.22, and stays there until the centre has moved a whole texel.
    local.x = std::floor(local.x / texel) * texel, local.y = std::floor(local.y / texel) * texel;
    middle = turn * local;
    float back = radius + nearOffset;
    // How far the casters' box reaches from the centre back towards the light. With light falling
    // straight down, a box centred 30 above with extents of 5 gives 5 + 30 = 35. The eye goes at
    // least that far back, otherwise the near plane would cut off casters between the sun and the
    // slice.
    float reach = glm::dot(glm::abs(forward), casters.extents) - glm::dot(forward, casters.center - middle);
    back = std::max(back, reach + nearOffset);
    view = glm::inverse(TRS(middle - forward * back, turn, Vec3(1)));
    // As wide as the sphere, and from the eye to the sphere's far side.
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
    // A VisibleLight may come without its Light; then a fixed near plane serves.
    float nearPlane = source.light ? std::max(0.01f, source.light->shadowNearPlane) : 0.1f;
    // The angle is kept well below 180 degrees, where the tangent in the projection has no finite
    // value, and the far plane stays beyond the near one.
    projection = glm::perspectiveLH_NO(glm::radians(std::clamp(source.spotAngle, 1.f, 170.f)), 1.f, nearPlane,
                                       std::max(source.range, nearPlane + 0.01f));
    data.sphere = Vec4(place, source.range);
    data.planes.clear();
    return true;
}

void RenderContext::Cull(const CullParams& params, CullResults& results) {
    // Kept because the shadow methods and DrawShadows later ask for the layers, the camera and the
    // shadow distance.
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
        // A light with a range is tested as a cube around its reach, so one that stands outside
        // the view but shines into it is kept. Directional lights reach everywhere and skip the
        // test.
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
    // The large addend puts directional lights ahead of the others: a sun of 0.5 counts as
    // 1000000.5 against 300 for a bright lamp. Within a kind the sum of the colours decides, and
    // equals keep the order in which they were found.
    auto strength = [](const VisibleLight& l) {
        float sum = l.finalColor.r + l.finalColor.g + l.finalColor.b;
        return l.type == LightType::Directional ? sum + 1e6f : sum;
    };
    std::stable_sort(results.visibleLights.begin(), results.visibleLights.end(),
                     [&](auto& a, auto& b) { return strength(a) > strength(b); });
    // Starts again with light i at index i, so a map given through SetLightIndexMap has to be set
    // after every Cull.
    results.lightIndexMap_.resize(results.visibleLights.size());
    std::iota(results.lightIndexMap_.begin(), results.lightIndexMap_.end(), 0);
}

void RenderContext::SetupCameraProperties(Camera& camera) {
    static const PropertyId position("CameraPosition"), time("GameTime"), size("TargetSize"), ambient("AmbientLight");
    // Set before BindTarget, which takes the target and its rectangle from this camera.
    camera_ = &camera;
    Tell("{0}:", camera.Owner().name);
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
    // A destroyed texture gives null, whereas an unknown temporary id is logged and falls through
    // to the camera's target.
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
    // Only the camera's own target gets the camera's rectangle as viewport and scissor; for others
    // this ends here.
    if (color.texture || color.id >= 0 || !camera_) return;
    Rect pixels = camera_->PixelRect();
    device.SetViewport(pixels);
    device.SetScissor(pixels);
}

// One draw: a pass of a material on one part of a renderer. The pointers are borrowed and used
// only within the DrawRenderers call that gathered them.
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

// Defined here because the vector of Item needs the complete type to be destroyed.
RenderContext::RenderContext() = default;
RenderContext::~RenderContext() = default;

// Gathers the passes that fit, sorts them, then draws them in that order. The list is a member so
// that its memory is reused.
void RenderContext::DrawRenderers(const CullResults& cull, const DrawingSettings& drawing,
                                  const FilteringSettings& filtering) {
    items_.clear();
    SortingSettings order = drawing.sorting;
    if (!order.position && camera_) {
        const SortingSettings fromCamera(*camera_);
        order.position = fromCamera.position;
        order.forward = fromCamera.forward;
    }
    const Vec3 eye = order.position.value_or(Vec3(0));
    bool opaque = order.criteria == SortCriteria::CommonOpaque;
    for (Renderer* renderer : cull.renderers) {
        if (!(filtering.layers >> renderer->Owner().layer & 1)) continue;
        Vec3 away = renderer->WorldBounds().center - eye;
        // For opaque things the value is then turned into steps that widen with distance: 7 and 8
        // both give 12, while 9 gives 13. Things behind the eye count as 0 there.
        float distance = order.forward == Vec3(0) ? glm::length(away) : glm::dot(away, order.forward);
        // Opaque things only roughly, so that equal materials stay together.
        if (opaque) distance = std::floor(std::log2(1 + std::max(0.f, distance)) * 4);
        // The sorting layer outweighs any order within it: layer 1 with order -5 is 4294967291,
        // still above the largest order of layer 0. Multiplying also works for negative layers.
        int64_t layer = int64_t(renderer->sortingLayer) * (int64_t(1) << 32) + renderer->sortingOrder;
        for (int part = 0; part < Drawing::Parts(*renderer); ++part) {
            const Material& own = Drawing::MaterialOf(*renderer, part);
            int queue = std::clamp(own.RenderQueue(), 0, 5000);
            // The renderer's own material decides the queue, even when another one replaces it for
            // drawing.
            if (queue < filtering.firstQueue || queue > filtering.lastQueue) continue;
            bool replaced = Live(drawing.overrideMaterial);
            const Material& material = replaced ? *drawing.overrideMaterial : own;
            auto tagged = [&](const ShaderPass& pass) {
                return std::find(drawing.tags.begin(), drawing.tags.end(), pass.tagId) != drawing.tags.end();
            };
            if (replaced) {
                auto &passes = Drawing::Passes(material), &ownPasses = Drawing::Passes(own);
                // The replacement is drawn only where the own material has a pass with a wanted
                // tag, and once for a part however many passes match. A pass number out of range
                // skips the part; a negative one turns into a huge size_t and is skipped too.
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
        // Opaque things go near to far, so that hidden pixels can be rejected by depth; the others
        // far to near, as blending needs.
        float sign = opaque ? 1.f : -1.f;
        std::sort(items_.begin(), items_.end(), [&](const Item& a, const Item& b) {
            if (a.layer != b.layer) return a.layer < b.layer;
            if (a.queue != b.queue) return a.queue < b.queue;
            if (a.distance != b.distance) return a.distance * sign < b.distance * sign;
            if (opaque && a.material != b.material) return a.material < b.material;
            // No two items have the same number, so the order is fully determined although
            // std::sort isn't stable.
            return a.number < b.number;
        });
    }

    Tell(" {0} {1}", PropertyId(drawing.tags[0]).Name(), items_.size());
    bool listLights = drawing.perObjectData & uint32_t(PerObjectData::LightIndices);
    ObjectLights lights;
    Renderer* listed = nullptr;
    for (const Item& item : items_) {
        // Neighbouring items of one renderer share the list, which is rebuilt only when the
        // renderer changes.
        if (listLights && listed != item.renderer) {
            listed = item.renderer;
            lights.count = 0;
            Bounds bounds = listed->WorldBounds();
            // The lights come strongest first within their kind and suns before the rest, so a
            // full list leaves out the weaker ones at the end.
            for (size_t i = 0; i < cull.visibleLights.size() && lights.count < ObjectLights::Most; ++i) {
                if (i >= cull.lightIndexMap_.size() || cull.lightIndexMap_[i] < 0) continue;
                const VisibleLight& light = cull.visibleLights[i];
                Vec3 place(light.localToWorld[3]), nearest = glm::clamp(place, bounds.Min(), bounds.Max());
                if (light.type != LightType::Directional && glm::distance(place, nearest) > light.range) continue;
                // Stores the index from the map, not i, so a pipeline can arrange its light arrays
                // differently.
                lights.places[lights.count++] = float(cull.lightIndexMap_[i]);
            }
        }
        Drawing::Draw(*item.renderer, item.part, *item.material, *item.pass, listLights ? &lights : nullptr);
    }
}

void RenderContext::DrawShadows(const ShadowSettings& settings) {
    static const int caster = PropertyId(CasterTag).value;
    if (!settings.cull) return;
    // Uses the matrices that are set at this moment, so the light's view and projection must have
    // been executed from a command buffer before.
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
    Tell(" sky");
    if (Live(Rendering::skybox)) return Drawing::Fill(*Rendering::skybox, 0);
    const auto& plain = Drawing::Internal("Hidden/Background");
    plain->SetColor("_Color", camera.backgroundColor);
    Drawing::Fill(*plain, 0);
}

void RenderContext::Submit() {
    Tell("\n");
    // The draws have already been issued; this only forgets the camera. From here on the camera's
    // target resolves to null, and temporary targets remain until their release step.
    camera_ = nullptr;
}

// Joins several lambdas into one overloaded call operator for std::visit. A new kind of step
// without its lambda doesn't compile.
template <class... F>
struct OneFor : F... {
    using F::operator()...;
};

// Targets are looked up when a step runs, not when it was recorded, so a temporary must be created
// by an earlier step or buffer. The buffer isn't changed and can be run again.
void RenderContext::ExecuteCommandBuffer(const CommandBuffer& buffer) {
    using Buffer = CommandBuffer;
    auto& device = GraphicsDevice::Get();
    auto& globals = GlobalValues::Get();
    const OneFor run{
        [&](const Buffer::ClearStep& step) {
            Tell(" clear{0}{1}", step.depth ? " depth" : "", step.color ? " colour" : "");
            device.Clear(step.depth, step.color, step.background);
        },
        [&](const Buffer::NumbersStep& step) {
            // The step holds an offset and not a pointer, since the numbers may move in memory
            // while the buffer is still being recorded.
            globals.Set(step.id.value, buffer.numbers_.data() + step.first, step.count);
        },
        [&](const Buffer::GlobalTargetStep& step) { globals.Set(step.id.value, Find(step.target)); },
        [&](const Buffer::GlobalTextureStep& step) { globals.Set(step.id.value, step.texture); },
        [&](const Buffer::KeywordStep& step) { globals.SetKeyword(step.id.value, step.on); },
        [&](const Buffer::TemporaryStep& step) { Run(step); },
        [&](const Buffer::ReleaseStep& step) { Run(step); },
        [&](const Buffer::TargetStep& step) {
            Tell(" >{0}", NameOf(step.color));
            BindTarget(step.color, step.depth);
        },
        [&](const Buffer::BlitStep& step) { Run(step); },
        [&](const Buffer::CopyStep& step) {
            Tell(" {0}>{1}", NameOf(step.source), NameOf(step.target));
            device.CopyArea(Find(step.source).get(), Find(step.target).get(), step.pixels);
        },
        [&](const Buffer::MeshStep& step) {
            if (!Live(step.mesh) || !Live(step.material)) return;
            Tell(" pass {0}", step.pass);
            Drawing::DrawMesh(*step.mesh, step.place, *step.material, step.submesh, step.pass);
        },
        [&](const Buffer::ViewportStep& step) { device.SetViewport(step.pixels); },
        [&](const Buffer::ScissorStep& step) { device.SetScissor(step.pixels); },
        [&](const Buffer::MatricesStep& step) { Drawing::SetView(step.view, step.projection); },
    };
    for (const Buffer::Step& step : buffer.steps_) std::visit(run, step);
}

void RenderContext::Run(const CommandBuffer::TemporaryStep& step) {
    auto made = RenderTexture::GetTemporary(step.width, step.height, step.depthBits, step.format, step.samples);
    if (!made) return;
    made->filterMode = step.filter;
    made->name = step.id.Name();
    Tell(" +{0} {1}x{2}x{3}", made->name, made->Width(), made->Height(), made->Samples());
    std::erase_if(temporaries_, [&](const Temporary& one) { return one.id == step.id.value; });
    temporaries_.push_back({step.id.value, made});
    // Also published as a global texture under the same id, so later shaders can read it by that
    // name.
    GlobalValues::Get().Set(step.id.value, made);
}

void RenderContext::Run(const CommandBuffer::ReleaseStep& step) {
    auto at = std::find_if(temporaries_.begin(), temporaries_.end(),
                           [&](const Temporary& one) { return one.id == step.id.value; });
    if (at == temporaries_.end()) return;
    // If the target is still bound, the camera's own takes its place before it is given back for
    // reuse.
    if (GraphicsDevice::Get().Target() == at->target.get()) BindTarget({}, {});
    RenderTexture::ReleaseTemporary(at->target);
    temporaries_.erase(at);
}

void RenderContext::Run(const CommandBuffer::BlitStep& step) {
    std::shared_ptr<Texture> source = Find(step.source);
    Tell(" {0}>{1}", NameOf(step.source), NameOf(step.target));
    BindTarget(step.target, {});
    // Without a material, or with a destroyed one, the blit is a plain copy.
    const Material& material = Live(step.material) ? *step.material : *Drawing::Internal("Hidden/Copy");
    Drawing::Fill(material, step.pass, source);
}

}  // namespace engine
