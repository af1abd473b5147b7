// The device that draws every picture of the game: in a window, or off screen where there is no display. Everything is
// drawn into a target of our own, which Present() brings to the window last. Whatever needs the device starts it, so
// tests and tools just use textures and cameras. Main thread only.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/base/Math.h"
#include "engine/gpu/TextureFormat.h"

namespace engine {

class Material;
class RenderTexture;
class Texture;

struct GraphicsSettings {
    void* window = nullptr;  // an SDL_Window made with Graphics::WindowFlags(), or none
    int width = 1080, height = 1920;
};

struct GraphicsFacts {
    std::string name, vendor, version;
    int maxTextureSize = 2048;
    int maxSamples = 1;
    float maxAnisotropy = 1;
    bool hdrTargets = false;
};

class Graphics {
public:
    // Flags for SDL_CreateWindow; also tells SDL which kind of context the window needs.
    static uint32_t WindowFlags();
    // From here on each frame draws all cameras and presents the picture.
    // Throws NotSupportedError, in one sentence for the player, when the driver is missing or too old.
    static void Init(const GraphicsSettings& settings = {});
    static bool Ready();
    // Frees everything on the device; pictures that are still held come back when they are next used.
    static void Shutdown();

    // Size of the screen picture in pixels.
    static int Width();
    static int Height();
    static void Resize(int width, int height);
    static void Present();
    // A frame that looks like the one before isn't drawn, nor brought to the window. From now on a few are in any case:
    // the window has lost its picture.
    static void DrawAnew();
    // Without a window nobody sees most pictures: a frame is then drawn only when the screen or the texture of a camera
    // is read, and once in sixty frames, so that faults of drawing show.
    static void DrawOnDemand(bool on);
    static const GraphicsFacts& Facts();
    // Whether the device reads the format itself; the others are turned into plain pixels first.
    static bool SupportsFormat(TextureFormat format);

    // Samples for each pixel of the screen picture. What the device can't do is lowered, so read it back.
    static int AntiAliasing();
    static void SetAntiAliasing(int samples);

    // Where drawing goes; none is the screen. The same as RenderTexture::SetActive.
    static void SetRenderTarget(const std::shared_ptr<RenderTexture>& target);
    static void Clear(bool depth, bool color, const Color& background);
    // Fills the target with `source` drawn through the material ("_MainTex"), or as it is.
    static void Blit(const std::shared_ptr<Texture>& source, const std::shared_ptr<RenderTexture>& target,
                     const std::shared_ptr<Material>& material = nullptr, int pass = 0);
};

}  // namespace engine
