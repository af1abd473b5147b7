/*
 * Keeps the lists of enabled cameras and lights and does the geometry of a camera. Components
 * enter their list when they are enabled and leave it when they are disabled or destroyed.
 * PixelRect is the base of the rest: Aspect derives from it, Projection from Aspect, and the
 * conversions between world and screen as well as the culling parameters combine these with View.
 */
#include "engine/gpu/Camera.h"

#include "engine/base/Common.h"
#include "engine/gpu/Device.h"
#include "engine/gpu/RenderPipeline.h"

namespace engine {

static std::vector<Camera*>& Cameras() {
    // The list is never freed, so cameras that are destroyed while the program ends can still take
    // themselves out.
    static auto& running = *new std::vector<Camera*>;
    return running;
}
std::vector<Light*>& RunningLights() {
    static auto& running = *new std::vector<Light*>;
    return running;
}

void Camera::Describe(TypeBuilder<Camera>& type) {
    type.Base<Component>();
    FIELDS(clear, backgroundColor, cullingMask, depth, rect, orthographic, orthographicSize, fieldOfView, nearPlane,
           farPlane, aspect, targetTexture, allowMSAA, allowHDR, type);
}
void Camera::OnEnabled() {
    Cameras().push_back(this);
}
void Camera::OnDisabled() {
    std::erase(Cameras(), this);
}
// Erases once more in case the camera goes without being disabled; when it isn't in the list,
// nothing happens.
Camera::~Camera() {
    std::erase(Cameras(), this);
}

Camera* Camera::Main() {
    // With several cameras of this tag, the one enabled first wins.
    for (Camera* camera : Cameras()) {
        if (camera->Owner().tag == "MainCamera") return camera;
    }
    return nullptr;
}
std::vector<Camera*> Camera::All() {
    // Sorts a copy, so the list keeps the order of enabling, which also decides between equal
    // depths.
    auto cameras = Cameras();
    std::stable_sort(cameras.begin(), cameras.end(), [](Camera* a, Camera* b) { return a->depth < b->depth; });
    return cameras;
}

Rect Camera::PixelRect() const {
    auto* target = Live(targetTexture);
    float width = float(target ? target->Width() : Graphics::Width());
    float height = float(target ? target->Height() : Graphics::Height());
    // Callers also pass screen pixels: what lies outside the target is cut off.
    float left = std::round(Clamp01(rect.x) * width), bottom = std::round(Clamp01(rect.y) * height);
    // With `goesOn`, a rect that starts left of the target still fills it to the right edge. At
    // width 1000, x = -0.25 and XMax() = 0.75, the right edge is 1000 instead of 750.
    float right = std::round(goesOn && rect.x < 0 ? width : Clamp01(rect.XMax()) * width),
          top = std::round(Clamp01(rect.YMax()) * height);
    return {left, bottom, std::max(0.f, right - left), std::max(0.f, top - bottom)};
}

float Camera::Aspect() const {
    Rect pixels = PixelRect();
    return aspect > 0 ? aspect : pixels.height > 0 ? pixels.width / pixels.height : 1;
}

// In the same example the centre of the view lies at 0.375 of the width.
float Camera::Middle() const {
    return goesOn && rect.x < 0 ? Clamp01(rect.XMax()) / 2 : 0.5f;
}

Mat4 Camera::View() const {
    // The scale of the object doesn't bend the picture.
    return glm::inverse(TRS(GetTransform().Position(), GetTransform().Rotation(), Vec3(1)));
}

Mat4 Camera::Projection() const {
    if (!orthographic) return glm::perspectiveLH_NO(glm::radians(fieldOfView), Aspect(), nearPlane, farPlane);
    float h = orthographicSize, w = 2 * h * Aspect(), middle = Middle();
    // The width stays `w` wherever the middle lies: 16 units with a middle of 0.375 reach from -6
    // to 10.
    return glm::orthoLH_NO(-w * middle, w * (1 - middle), -h, h, nearPlane, farPlane);
}

Vec3 Camera::WorldToScreen(Vec3 point) const {
    Vec4 seen = View() * Vec4(point, 1), clip = Projection() * seen;
    float w = std::abs(clip.w) > 1e-6f ? clip.w : 1e-6f;
    Rect pixels = PixelRect();
    // z is the distance along the view direction, not the depth of the projection; ScreenToWorld
    // expects it in this form.
    return {pixels.x + (clip.x / w + 1) / 2 * pixels.width, pixels.y + (clip.y / w + 1) / 2 * pixels.height, seen.z};
}

Vec3 Camera::ScreenToWorld(Vec3 point) const {
    Rect pixels = PixelRect();
    Vec2 at{(point.x - pixels.x) / std::max(1.f, pixels.width) * 2 - 1,
            (point.y - pixels.y) / std::max(1.f, pixels.height) * 2 - 1};
    Mat4 projection = Projection();
    // Undoes the perspective division, whose divisor was the view depth; an orthographic picture
    // has none.
    float w = orthographic ? 1 : point.z;
    // Takes out the sideways shift that Middle causes. Vertically the picture is symmetric and
    // needs no such step.
    if (orthographic) at.x -= projection[3][0];
    Vec3 seen{at.x * w / projection[0][0], at.y * w / projection[1][1], point.z};
    return MultiplyPoint(glm::inverse(View()), seen);
}

// On false `params` is left untouched. The caller must set shadowDistance beforehand, since it is
// only lowered here.
bool Camera::GetCullingParameters(CullParams& params) {
    Rect pixels = PixelRect();
    bool flat = orthographic ? orthographicSize == 0 : fieldOfView <= 0 || fieldOfView >= 180 || nearPlane <= 0;
    if (pixels.width < 1 || pixels.height < 1 || flat || farPlane <= nearPlane) return false;
    params.camera = this;
    params.viewProjection = Projection() * View();
    params.position = GetTransform().Position();
    params.forward = GetTransform().Forward();
    params.layers = cullingMask;
    params.shadowDistance = std::min(params.shadowDistance, farPlane);
    return true;
}

void AmbientLight::Describe(TypeBuilder<AmbientLight>& type) {
    type.Base<Component>();
    FIELDS(color);
}
void AmbientLight::OnEnabled() {
    // Copies the colour at the moment of enabling; the component enabled last decides.
    Rendering::ambientLight = color;
}

void Light::Describe(TypeBuilder<Light>& type) {
    type.Base<Component>();
    FIELDS(type, color, intensity, range, spotAngle, shadows, shadowStrength, shadowBias, shadowNearPlane, cullingMask,
           baked);
}
// Follows the same rules as the cameras: enter on enabling, leave on disabling or destruction.
void Light::OnEnabled() {
    RunningLights().push_back(this);
}
void Light::OnDisabled() {
    std::erase(RunningLights(), this);
}
Light::~Light() {
    std::erase(RunningLights(), this);
}

}  // namespace engine
