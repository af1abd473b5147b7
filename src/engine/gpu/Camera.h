// An eye on the scene. Each one draws the layers that it sees into the screen or a texture, lowest depth first. The
// avatar has one, the photo has one, and so has each layer of the user interface.
#pragma once

#include <memory>
#include <vector>

#include "engine/gpu/RenderTexture.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

namespace engine {

struct CullParams;

enum class CameraClear { Skybox = 1, SolidColor = 2, Depth = 3, Nothing = 4 };
enum class CameraType { Game = 1, SceneView = 2, Preview = 4, VR = 8, Reflection = 16 };

class Camera : public Component {
    DESCRIBED(Camera)
public:
    CameraClear clear = CameraClear::Skybox;
    Color backgroundColor{0.2f, 0.3f, 0.5f, 1};
    uint32_t cullingMask = ~0u;  // one bit for each layer
    float depth = 0;
    Rect rect{0, 0, 1, 1};  // the part of the target it fills, from 0 to 1
    // A flat picture that hangs over the left edge goes on to the right one, beyond the part that it fills.
    bool goesOn = false;
    bool orthographic = false;
    float orthographicSize = 5;  // half the height that it sees
    float fieldOfView = 60;      // degrees, upright
    float nearPlane = 0.3f, farPlane = 1000;
    float aspect = 0;  // width through height; 0 follows the rectangle
    std::shared_ptr<RenderTexture> targetTexture;
    bool allowMSAA = true, allowHDR = true;
    CameraType type = CameraType::Game;

    // The running camera with the tag "MainCamera".
    static Camera* Main();
    static std::vector<Camera*> All();  // running ones, lowest depth first

    // Draws now, through the same pipeline as a frame.
    void Render();

    // In pixels of the target.
    Rect PixelRect() const;
    int PixelWidth() const { return int(PixelRect().width); }
    int PixelHeight() const { return int(PixelRect().height); }
    float Aspect() const;
    float Middle() const;  // where it looks at: a share of the width
    Mat4 View() const;
    Mat4 Projection() const;
    // x and y in pixels of the target, z the distance from the camera.
    Vec3 WorldToScreen(Vec3 point) const;
    Vec3 ScreenToWorld(Vec3 point) const;
    // False when there is nothing to draw on: an empty rectangle, planes or a size that give no picture.
    bool GetCullingParameters(CullParams& params);

    void OnEnabled() override;
    void OnDisabled() override;
    ~Camera() override;
};

enum class LightType { Spot = 0, Directional = 1, Point = 2 };
enum class LightShadows { None = 0, Hard = 1, Soft = 2 };

// What was worked into the textures beforehand.
struct BakedLight {
    int occlusionChannel = -1;
    enum Kind { Realtime = 0, Mixed = 1, Full = 2 } kind = Realtime;
    enum Mode { IndirectOnly = 0, Subtractive = 1, ShadowMask = 2 } mode = IndirectOnly;
};

// What comes from everywhere: the sky above and the floor below. The scene has one.
class AmbientLight : public Component {
    DESCRIBED(AmbientLight)
public:
    Color color = Color::White;

    void OnEnabled() override;
};

class Light : public Component {
    DESCRIBED(Light)
public:
    LightType type = LightType::Directional;
    Color color = Color::White;
    float intensity = 1;
    float range = 10;
    float spotAngle = 30;  // degrees, the whole cone
    LightShadows shadows = LightShadows::None;
    float shadowStrength = 1, shadowBias = 0.05f, shadowNearPlane = 0.2f;
    uint32_t cullingMask = ~0u;
    BakedLight baked;

    void OnEnabled() override;
    void OnDisabled() override;
    ~Light() override;
};

}  // namespace engine
