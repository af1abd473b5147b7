/*
 * Draws a stage with a layer over it, asks the capturer for photos and checks pixels, callbacks
 * and the state of the cameras. A request only starts the work: Frames steps the loop and waits
 * for the pool, then the photo arrives through take, or fail counts a failure. The shutter test
 * steps the same loop without any graphics.
 */
#include "engine/base/Errors.h"
#include "engine/file/Files.h"
#include "engine/gpu/Camera.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/PictureFiles.h"
#include "engine/run/Loop.h"
#include "engine/run/Threads.h"
#include "engine/ui/Image.h"
#include "io/ScreenCapturer.h"
#include "support/Testing.h"
#include "ui/CameraShutter.h"

using namespace engine;
using Kovrel::CapturerMethod;
using Kovrel::ScreenCapturer;

namespace {

const Color Red{1, 0, 0, 1}, Blue{0, 0, 1, 1};

// A red stage that fills the screen, and a blue screen layer over its right half.
struct Capture : testing::Test {
    SceneObject &stage = SceneObject::Create("Stage"), &layer = SceneObject::Create("Layer");
    Camera &camera = stage.AddComponent<Camera>(), &over = layer.AddComponent<Camera>();
    ScreenCapturer& capturer = stage.AddComponent<ScreenCapturer>();
    ScreenCapturer::Photo photo;
    int failures = 0;
    ScreenCapturer::Captured take = [this](const ScreenCapturer::Photo& taken) { photo = taken; };
    ScreenCapturer::Call fail = [this] { failures++; };

    Capture() {
        Graphics::Init({nullptr, 64, 32});
        camera.clear = over.clear = CameraClear::SolidColor;
        camera.backgroundColor = Red;
        over.backgroundColor = Blue;
        over.depth = 1;
        over.rect = {0.5f, 0, 0.5f, 1};
    }
    ~Capture() override {
        Loop::Reset();
        Graphics::Shutdown();
    }
    void Frames(int count) {
        // Waiting after each step ends the work given to the pool before the next frame, so tests
        // can count frames exactly.
        for (; count > 0; --count) Loop::Step(0.016), WaitForPool();
    }
};

TEST_F(Capture, PhotosInARowAreWholeAndShareOneTexture) {
    // The cut spans x 16 to 48 and blue starts at 32, its middle. Halved to 16 pixels, column 2
    // comes from about x 20 and is red, column 13 from about x 42 and is blue.
    capturer.CaptureScreen({16, 0, 32, 32}, {}, {0, 0, 16, 8}, take, fail);
    Frames(1);
    EXPECT_FALSE(photo);
    Frames(1);
    ASSERT_TRUE(photo);
    auto first = photo;
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(photo->Width(), 16);
        EXPECT_EQ(photo->Height(), 8);
        EXPECT_EQ(photo->GetPixel(2, 4), Red);
        EXPECT_EQ(photo->GetPixel(13, 7), Blue);
        // first still holds the texture, so an equal pointer below means that the capturer filled
        // the same one again.
        photo = nullptr;
        capturer.CaptureScreen({16, 0, 32, 32}, {}, {0, 0, 16, 8}, take, fail);
        Frames(2);
        ASSERT_EQ(photo, first);
    }
    // A screen that threw the photo away gets a new one.
    ScreenCapturer::UnloadTexture(first);
    // photo still points to the old texture here, so the check below also fails when no new photo
    // comes.
    capturer.CaptureWholeScreen({0, 0, 8, 8}, take, fail);
    Frames(2);
    EXPECT_NE(photo, first);
    capturer.CaptureWholeScreen({0, 0, 0, 8}, take, fail);
    Frames(2);
    EXPECT_EQ(failures, 1);
}

TEST_F(Capture, OneLayerAloneAndTheOthersComeBack) {
    auto lookAsBefore = [&] {
        return over.Enabled() && camera.clear == CameraClear::SolidColor && camera.backgroundColor == Red &&
               camera.rect == Rect{0, 0, 1, 1} && !camera.targetTexture;
    };
    capturer.PreserveTextureFormat = Kovrel::CaptureFormat::ARGB32;
    for (auto method : {CapturerMethod::Camera, CapturerMethod::RenderTexture}) {
        capturer.CapMethod = method;
        bool before = false;
        // The state is read inside the callback, because the cameras must be restored before the
        // photo is handed over.
        capturer.CaptureCurrentLayer(
            {0, 0, 64, 32}, [&](auto& taken) { take(taken), before = lookAsBefore(); }, fail);
        Frames(2);
        ASSERT_TRUE(photo);
        // Blue here would mean that the other layer was drawn, red that the stage kept its own
        // background.
        EXPECT_EQ(photo->GetPixel(60, 5), (Color{0, 0, 0, 0}));
        EXPECT_TRUE(before) << "when the photo is handed over";
        photo = nullptr;

        capturer.CaptureCurrentLayer({0, 0, 0, 0}, take, fail);
        Frames(2);
        EXPECT_TRUE(lookAsBefore()) << "after a failure";
    }
    EXPECT_EQ(failures, 2);

    capturer.CapMethod = CapturerMethod::Camera;
    capturer.CaptureCurrentLayer({0, 0, 64, 32}, take, fail);
    // The other layer is off as soon as the call returns, so destroying the capturer before the
    // next frame has to bring it back.
    EXPECT_FALSE(over.Enabled());
    Destroy(&capturer);
    Frames(2);
    EXPECT_TRUE(lookAsBefore()) << "when the capturer went before the photo was taken";
    EXPECT_FALSE(photo);
}

TEST_F(Capture, PhotosAsFiles) {
    TestFolder folder;
    std::string ended;
    capturer.FastCaptureWholeScreen(folder.File("new/screen.png"), [&] { ended += "ok "; });
    // A plain file stands where the next path needs a folder, so that save has to fail.
    Files::Write(folder.File("file"), std::string_view("no folder"));
    capturer.FastCaptureCurrentLayer(folder.File("file/screen.png"), nullptr, [&] { ended += "failed "; });
    Frames(6);
    EXPECT_EQ(ended, "failed ok ");
    EXPECT_TRUE(over.Enabled());
    EXPECT_EQ(ReadPicture(Files::ReadBytes(folder.File("new/screen.png")))->width, 64);

    auto picture = Texture2D::FromPixels(1, 1, std::vector<uint8_t>{1, 2, 3, 255});
    ScreenCapturer::Save(folder.File("a.PNG"), picture, false);
    ScreenCapturer::Save(folder.File("a.photo"), picture, true);
    // The second byte tells the formats apart: a PNG starts with 0x89 and 'P', a JPEG with 0xff
    // and 0xd8.
    EXPECT_EQ(Files::ReadBytes(folder.File("a.PNG"))[1], 'P');
    EXPECT_EQ(Files::ReadBytes(folder.File("a.photo"))[1], 0xd8);
    EXPECT_FALSE(picture->Alive());
}

TEST(CameraShutter, ClosesHoldsAndOpens) {
    auto& shutter = SceneObject::Create("Shutter").AddComponent<CameraShutter>();
    shutter.ShutterLeft = &SceneObject::CreateWith<RectTransform>("Left").AddComponent<Image>();
    shutter.ShutterRight = &SceneObject::CreateWith<RectTransform>("Right").AddComponent<Image>();
    shutter.CloseSpeed = 0.2f, shutter.HoldTime = 0, shutter.OpenSpeed = 0.4f, shutter.ShutterValue = 0.5f;
    shutter.ShutterLeft->SetFillAmount(0);
    shutter.ShutterRight->SetFillAmount(0);
    std::string seen;
    shutter.DoShut([&] { seen += "closed "; }, [&] { seen += "open"; });
    float widest = 0;
    for (int frame = 1; frame <= 14; ++frame) {
        Loop::Step(0.05);
        widest = std::max(widest, shutter.ShutterRight->FillAmount());
        // The marks pin the calls to frames of 0.05 s: "closed" must come in frames 4 to 6, so 0.2
        // to 0.3 s after the start, and "open" in frames 7 to 14.
        if (frame == 3 || frame == 6) seen += "| ";
    }
    EXPECT_EQ(seen, "| closed | open");
    EXPECT_EQ(widest, 0.5f);
    EXPECT_EQ(shutter.ShutterLeft->FillAmount(), 0);
    Loop::Reset();
}

}  // namespace
