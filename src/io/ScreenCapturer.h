// The photographer: sits on the avatar's camera and takes the pictures for contests, careers and the profile. It reads
// the finished frame, or has its camera draw once into a picture of its own.
//
//   GameManager::Instance->AvatarScreenCapturer->CaptureScreen(area, view, size, [](auto photo) { ... }, [] { ... });
#pragma once

#include <functional>
#include <memory>

#include "engine/gpu/Texture.h"
#include "engine/scene/Component.h"

namespace engine {
class Camera;
}

namespace Kovrel {

enum class CaptureFormat : int32_t { RGB24 = 3, ARGB32 = 5 };
enum class CapturerMethod : int32_t { Camera = 0, RenderTexture = 1 };

class ScreenCapturer : public engine::Component {
    DESCRIBED(ScreenCapturer)
public:
    using Rect = engine::Rect;
    using Photo = std::shared_ptr<engine::Texture2D>;
    using Captured = std::function<void(const Photo&)>;
    using Call = std::function<void()>;

    bool AutoInit = true;               // without a call of Init
    bool PreserveTextureMemory = true;  // one texture for all photos of the screen
    CaptureFormat PreserveTextureFormat = CaptureFormat::RGB24;
    CapturerMethod CapMethod = CapturerMethod::Camera;
    std::string TempFileName = "capture-temp.png";  // below the player's folder, until the picture is whole

    // Counts the first time only.
    void Init(bool preserveTextureMemory, CaptureFormat preserveTextureFormat);

    // `captureArea` is a part of the screen in pixels, `cameraArea` a part of the camera's target from 0 to 1: the
    // method decides which one counts. The photo has the size of `textureSize`. One that was read from the screen is
    // used again for the next; who wants to keep it copies or packs it.
    void CaptureScreen(const Rect& captureArea, const Rect& cameraArea, const Rect& textureSize, Captured onCaptured,
                       Call onCaptureFailed = nullptr);
    void CaptureCamera(const Rect& captureArea, const Rect& cameraArea, const Rect& textureSize, Captured onCaptured,
                       Call onCaptureFailed = nullptr);
    void CaptureWholeScreen(const Rect& textureSize, Captured onCaptured, Call onCaptureFailed = nullptr);
    // Only what this camera sees, on a clear background.
    void CaptureCurrentLayer(const Rect& textureSize, Captured onCaptured, Call onCaptureFailed = nullptr);
    // The screen as it is, packed into a PNG file away from the main thread.
    void FastCaptureWholeScreen(const std::string& destinationPath, Call onCaptured = nullptr,
                                Call onCaptureFailed = nullptr);
    void FastCaptureCurrentLayer(const std::string& destinationPath, Call onCaptured = nullptr,
                                 Call onCaptureFailed = nullptr);

    // A PNG file where the path says so, else a JPEG file.
    static void Save(const std::string& destinationPath, const Photo& texture, bool unloadTexture);
    static void UnloadTexture(const Photo& texture);
    // By another program or thread that writes it.
    virtual bool IsFileLocked(const std::string& file) const;

    void OnStart() override;

private:
    struct HiddenCameras;

    engine::Camera& OwnCamera() const;
    template <class Take>
    void HandOver(Take&& take, const Captured& onCaptured, const Call& onCaptureFailed);
    engine::Routine StartCaptureScreen(Rect area, Rect size, Captured onCaptured, Call onCaptureFailed);
    engine::Routine SaveScreen(std::string destinationPath, Call onCaptured, Call onCaptureFailed);
    Photo ReadScreen(const Rect& area, const Rect& size);
    Photo CaptureWithRenderTexture(const Rect& cameraArea, const Rect& textureSize);
    Photo NewTexture(const Rect& size) const;

    Photo tex_;
    bool isInited_ = false;
};

}  // namespace Kovrel
