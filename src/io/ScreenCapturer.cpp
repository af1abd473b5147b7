/*
 * Takes photos by two routes: one reads the finished frame back from the screen, the other has the
 * camera draw once into a borrowed target. Screen reads run as routines because they must wait for
 * a frame to end, while the drawn photo is handed over before the call returns. HandOver turns
 * exceptions of either route into the failure callback; the fast variants bypass it and write a
 * PNG file from a task. The current-layer variants wrap both callbacks so that cameras switched
 * off for the photo return first. Screen photos share tex_, so each one overwrites the last.
 */
#include "io/ScreenCapturer.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include "core/KovrelDebugTrace.h"
#include "core/ProjectPath.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/gpu/Camera.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/PictureFiles.h"
#include "engine/gpu/RenderTexture.h"
#include "engine/run/Task.h"
#include "engine/scene/SceneObject.h"

using namespace engine;

namespace Kovrel {

// All cameras but one are off for as long as a photo takes. They come back also when the photo fails, or when the
// capturer goes before it is taken.
struct ScreenCapturer::HiddenCameras {
    struct Look {
        CameraClear clear;
        Color background;
    };

    explicit HiddenCameras(Camera& own) : own_(&own), look_{own.clear, own.backgroundColor} {
        for (Camera* camera : Camera::All()) {
            if (camera == &own) continue;
            hidden_.emplace_back(camera);
            camera->SetEnabled(false);
        }
        own.clear = CameraClear::SolidColor;
        own.backgroundColor = {0, 0, 0, 0};
    }
    ~HiddenCameras() { Restore(); }

    // Runs from a callback and again from the destructor. Both members are emptied as they are
    // read, so the second run changes nothing, and cameras destroyed in the meantime are skipped.
    void Restore() {
        for (auto& camera : std::exchange(hidden_, {}))
            if (camera) camera->SetEnabled(true);
        if (Camera* own = std::exchange(own_, nullptr))
            own->clear = look_.clear, own->backgroundColor = look_.background;
    }
    // Cameras first, so that the callback finds the screen as it was.
    template <class... Args>
    static std::function<void(Args...)> Before(std::shared_ptr<HiddenCameras> hidden,
                                               std::function<void(Args...)> call) {
        // The wrapper is callable even where `call` is empty. The capture's own null checks
        // therefore pass, and the cameras come back although the caller gave no callback.
        return [hidden, call](Args... args) {
            hidden->Restore();
            if (call) call(args...);
        };
    }

private:
    Ref<Camera> own_;
    Look look_;
    std::vector<Ref<Camera>> hidden_;
};

void ScreenCapturer::Describe(TypeBuilder<ScreenCapturer>& type) {
    type.Base<Component>();
    FIELDS(AutoInit, PreserveTextureMemory, PreserveTextureFormat, CapMethod, TempFileName);
}

static Rect WholeScreen() {
    return {0, 0, float(Graphics::Width()), float(Graphics::Height())};
}

// Once OnStart has done the automatic setup, a call here leaves both fields as they are. Called
// earlier, it keeps OnStart from making the texture, and ReadScreen makes it for the first photo.
void ScreenCapturer::Init(bool preserveTextureMemory, CaptureFormat preserveTextureFormat) {
    if (isInited_) return;
    PreserveTextureMemory = preserveTextureMemory;
    PreserveTextureFormat = preserveTextureFormat;
    isInited_ = true;
}

void ScreenCapturer::OnStart() {
    if (!AutoInit || isInited_) return;
    isInited_ = true;
    if (PreserveTextureMemory) tex_ = NewTexture(WholeScreen());
}

ScreenCapturer::Photo ScreenCapturer::NewTexture(const Rect& size) const {
    // The number of a CaptureFormat is used directly as a TextureFormat, so the values of the two
    // enums have to agree.
    return std::make_shared<Texture2D>(int(size.width), int(size.height), TextureFormat(int(PreserveTextureFormat)));
}

void ScreenCapturer::CaptureScreen(const Rect& captureArea, const Rect& cameraArea, const Rect& textureSize,
                                   Captured onCaptured, Call onCaptureFailed) {
    if (CapMethod == CapturerMethod::Camera) {
        StartRoutine(StartCaptureScreen(captureArea, textureSize, std::move(onCaptured), std::move(onCaptureFailed)));
    } else if (CapMethod == CapturerMethod::RenderTexture) {
        HandOver([&] { return CaptureWithRenderTexture(cameraArea, textureSize); }, onCaptured, onCaptureFailed);
    }
}

void ScreenCapturer::CaptureCamera(const Rect& captureArea, const Rect& cameraArea, const Rect& textureSize,
                                   Captured onCaptured, Call onCaptureFailed) {
    CaptureScreen(captureArea, cameraArea, textureSize, std::move(onCaptured), std::move(onCaptureFailed));
}

void ScreenCapturer::CaptureWholeScreen(const Rect& textureSize, Captured onCaptured, Call onCaptureFailed) {
    CaptureScreen(WholeScreen(), WholeScreen(), textureSize, std::move(onCaptured), std::move(onCaptureFailed));
}

void ScreenCapturer::CaptureCurrentLayer(const Rect& textureSize, Captured onCaptured, Call onCaptureFailed) {
    // OwnCamera throws before any camera is switched off, and that exception goes to the caller,
    // not to onCaptureFailed. The two wrappers share one HiddenCameras: whichever is called
    // restores the screen, and if neither is, dropping the last of them does.
    auto hidden = std::make_shared<HiddenCameras>(OwnCamera());
    CaptureWholeScreen(textureSize, HiddenCameras::Before(hidden, std::move(onCaptured)),
                       HiddenCameras::Before(hidden, std::move(onCaptureFailed)));
}

void ScreenCapturer::FastCaptureWholeScreen(const std::string& destinationPath, Call onCaptured, Call onCaptureFailed) {
    StartRoutine(SaveScreen(destinationPath, std::move(onCaptured), std::move(onCaptureFailed)));
}

void ScreenCapturer::FastCaptureCurrentLayer(const std::string& destinationPath, Call onCaptured,
                                             Call onCaptureFailed) {
    auto hidden = std::make_shared<HiddenCameras>(OwnCamera());
    FastCaptureWholeScreen(destinationPath, HiddenCameras::Before(hidden, std::move(onCaptured)),
                           HiddenCameras::Before(hidden, std::move(onCaptureFailed)));
}

Camera& ScreenCapturer::OwnCamera() const {
    auto* camera = GetComponent<Camera>();
    if (!camera) throw InvalidOperationError("There is no camera beside the capturer on " + Owner().name);
    return *camera;
}

template <class Take>
void ScreenCapturer::HandOver(Take&& take, const Captured& onCaptured, const Call& onCaptureFailed) {
    try {
        Photo photo = take();
        if (onCaptured) onCaptured(photo);
    } catch (const std::exception& e) {
        KovrelDebugTrace::Error("Capture error:{0}", e.what());
        if (onCaptureFailed) onCaptureFailed();
    }
}

static constexpr int PhotoSamples = 4;  // hair and straps show stairs without

static void CheckSize(const Rect& size) {
    // Sizes are cut to whole pixels later, so a width of 0.5 would become 0.
    if (size.width < 1 || size.height < 1) throw ArgumentError("A photo needs a size.");
}

Routine ScreenCapturer::StartCaptureScreen(Rect area, Rect size, Captured onCaptured, Call onCaptureFailed) {
    // What was changed for the photo shows in the next frame.
    co_await EndOfFrame();
    co_await EndOfFrame();
    HandOver([&] { return ReadScreen(area, size); }, onCaptured, onCaptureFailed);
}

ScreenCapturer::Photo ScreenCapturer::ReadScreen(const Rect& area, const Rect& size) {
    CheckSize(area);
    CheckSize(size);
    const int width = int(area.width), height = int(area.height);
    // Scaling leaves tex_ in the photo's size. After a 1000x800 area was scaled to 500x400, the
    // next read of that area finds a mismatch: without PreserveTextureMemory the texture is
    // destroyed and made anew, otherwise it is resized back to 1000x800.
    if (Live(tex_) && !PreserveTextureMemory && (tex_->Width() != width || tex_->Height() != height)) Destroy(tex_);
    if (!Live(tex_)) tex_ = NewTexture(area);
    // The last photo left it in the size of a photo.
    tex_->Resize(width, height);
    tex_->ReadPixels(area);
    tex_->Scale(int(size.width), int(size.height));
    return tex_;
}

ScreenCapturer::Photo ScreenCapturer::CaptureWithRenderTexture(const Rect& cameraArea, const Rect& textureSize) {
    CheckSize(textureSize);
    // The old rect and targets are read while this is built, before anything below changes them,
    // and are put back on every way out, exceptions included. The target is released only after
    // neither the camera nor the active slot refers to it.
    struct Borrowed {
        Camera& camera;
        std::shared_ptr<RenderTexture> target;
        Rect rect = camera.rect;
        std::shared_ptr<RenderTexture> cameraTarget = camera.targetTexture, active = RenderTexture::Active();
        ~Borrowed() {
            camera.targetTexture = cameraTarget;
            RenderTexture::SetActive(active);
            RenderTexture::ReleaseTemporary(target);
            camera.rect = rect;
        }
    } borrowed{OwnCamera(), RenderTexture::GetTemporary(int(textureSize.width), int(textureSize.height), 24,
                                                        TargetFormat::Default, PhotoSamples)};
    if (!borrowed.target) throw InvalidOperationError("The device can't make a photo of this size.");

    // The area limits where the camera draws, not what is read: with {0, 0, 0.5, 1} and a 600x400
    // photo, the picture fills the left 300 columns of the target, and all 600 are read.
    borrowed.camera.rect = cameraArea;
    borrowed.camera.targetTexture = borrowed.target;
    borrowed.camera.Render();
    RenderTexture::SetActive(borrowed.target);
    // A texture of its own, unlike a screen photo: later captures don't touch it, and the receiver
    // has to unload it.
    Photo photo = NewTexture(textureSize);
    photo->ReadPixels({0, 0, textureSize.width, textureSize.height});
    photo->Apply();
    return photo;
}

Routine ScreenCapturer::SaveScreen(std::string destinationPath, Call onCaptured, Call onCaptureFailed) {
    co_await EndOfFrame();
    try {
        const Rect screen = WholeScreen();
        const int width = int(screen.width), height = int(screen.height);
        Texture2D picture(width, height);
        picture.ReadPixels(screen);
        // Not inside co_await: some compilers free what a lambda there holds twice.
        auto written = Run([destinationPath, width, height, pixels = picture.GetPixels32(),
                            temp = Files::Join(ProjectPath::PersistentDataPath(), TempFileName)] {
            // Path, sizes and temporary name were captured as values, so the task never reads the
            // component. The move comes last, so a failed write leaves the destination untouched.
            Files::Write(temp, WritePng(width, height, pixels, false));
            Files::Move(temp, destinationPath);
        });
        co_await written;
    } catch (const std::exception& e) {
        KovrelDebugTrace::Warning("SrceenCap error: {0}", e.what());
        if (onCaptureFailed) onCaptureFailed();
        co_return;
    }
    co_await EndOfFrame();
    co_await EndOfFrame();
    // Outside the try, so an exception from onCaptured doesn't lead to onCaptureFailed as it does
    // in HandOver.
    if (onCaptured) onCaptured();
}

void ScreenCapturer::Save(const std::string& destinationPath, const Photo& texture, bool unloadTexture) {
    // Case doesn't matter: "A.PNG" gives a PNG, while "a.jpeg" or a name without an ending gives a
    // JPEG.
    const bool png = ToLower(destinationPath).ends_with(".png");
    Files::Write(destinationPath, png ? texture->EncodeToPng() : texture->EncodeToJpg());
    if (unloadTexture) UnloadTexture(texture);
}

bool ScreenCapturer::IsFileLocked(const std::string& file) const {
    int opened = open(file.c_str(), O_RDWR | O_CLOEXEC);
    // A file that can't be opened for reading and writing, a missing one included, counts as
    // locked. flock is advisory and notices only holders that use it too; LOCK_NB answers at once
    // instead of waiting, and closing gives up the lock taken for the test.
    bool locked = opened < 0 || flock(opened, LOCK_EX | LOCK_NB) != 0;
    if (opened >= 0) close(opened);
    return locked;
}

void ScreenCapturer::UnloadTexture(const Photo& texture) {
    // This may be the shared tex_; ReadScreen checks whether it is still live and makes another.
    Destroy(texture);
}

}  // namespace Kovrel
