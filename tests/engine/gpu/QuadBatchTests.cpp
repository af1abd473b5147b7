/*
 * Tests how a batch of quads is joined into few draws, and how it paints. The first test needs no
 * screen: it counts the draws for cells that lie apart and then for a panel over them. The second
 * paints sprites, rounded boxes and plain quads; effect, clip and transform are states of the
 * batch that hold for what is added after them, so they are set back in between.
 */
#include "engine/gpu/Camera.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/RenderPipeline.h"
#include "engine/gpu/Renderer.h"
#include "engine/run/Loop.h"
#include "support/Pictures.h"

using namespace engine;

namespace {

std::shared_ptr<Texture2D> Plain(std::array<uint8_t, 4> color) {
    return Texture2D::FromPixels(1, 1, color);
}

// A panel with a dark border of 4 pixels and light corners of 2.
std::shared_ptr<Texture2D> PanelPicture() {
    std::vector<uint8_t> pixels;
    for (int y = 0; y < 16; ++y) {
        for (int x = 0; x < 16; ++x) {
            // edge is the distance to the nearest side, corner the larger of the two distances,
            // small just near a corner. (1, 1) gives corner 1 and light 255; (1, 8) gives edge 1,
            // corner 7 and light 60; (8, 8) gives light 180. Corners are asked first, as they lie
            // within the border too.
            int edge = std::min({x, y, 15 - x, 15 - y}), corner = std::max(std::min(x, 15 - x), std::min(y, 15 - y));
            uint8_t light = corner < 2 ? 255 : edge < 4 ? 60 : 180;
            pixels.insert(pixels.end(), {light, light, light, 255});
        }
    }
    auto texture = Texture2D::FromPixels(16, 16, pixels);
    texture->wrapMode = WrapMode::Clamp;
    return texture;
}

}  // namespace

TEST(QuadBatch, JoinsWhatDoesNotOverlapAndKeepsTheOrderOfWhatDoes) {
    QuadBatch quads;
    auto panel = Plain({1, 1, 1, 255}), picture = Plain({2, 2, 2, 255}), letters = Plain({3, 3, 3, 255});
    // A grid of cells, each painted whole before the next: panel, picture, letters.
    for (int cell = 0; cell < 40; ++cell) {
        // Four columns and ten rows with gaps of 52 and 40, so no cell touches another: cell 5
        // starts at (252, 180).
        Rect at{float(cell % 4) * 252, float(cell / 4) * 180, 200, 140};
        quads.Add(panel, at, {0, 0, 1, 1}, Color::White);
        quads.Add(picture, {at.x + 10, at.y + 50, 100, 80}, {0, 0, 1, 1}, Color::White);
        quads.Add(letters, {at.x + 10, at.y + 5, 150, 30}, {0, 0, 1, 1}, Color::White);
    }
    EXPECT_EQ(quads.QuadCount(), 120u);
    // 120 quads need one draw per texture, because equal textures of separate cells may be drawn
    // together.
    EXPECT_EQ(quads.DrawCount(), 3u);
    quads.Add(panel, {0, 0, 1000, 1900}, {0, 0, 1, 1}, Color::White);
    EXPECT_EQ(quads.DrawCount(), 4u) << "a panel over everything can't join the ones below";
}

TEST(QuadBatch, PaintsPanelsCutAndTurnedAsTheyAreMeant) {
    Graphics::Resize(128, 128);
    auto& camera = SceneObject::Create("Camera").AddComponent<Camera>();
    // With half a height of 64 around (64, 64) the camera sees 0 to 128, so one unit is one pixel.
    camera.GetTransform().SetLocalPosition({64, 64, -10});
    camera.orthographic = true;
    camera.orthographicSize = 64;
    camera.clear = CameraClear::SolidColor;
    camera.backgroundColor = {0.9f, 0.9f, 1, 1};
    auto& layer = SceneObject::Create("Layer").AddComponent<QuadRenderer>();
    QuadBatch& quads = layer.quads;
    Sprite panel(PanelPicture(), {}, {4, 4, 4, 4});
    quads.AddSprite(panel, {4, 4, 72, 40}, {1, 0.8f, 0.8f});
    quads.AddRounded({84, 4, 40, 40}, 12, {0.2f, 0.5f, 0.9f});
    quads.SetEffect({1, 0, 0});
    quads.AddRounded({84, 52, 40, 20}, 10, {0.2f, 0.5f, 0.9f});
    quads.SetEffect({});
    quads.SetClip(Rect{4, 60, 50, 50});
    quads.SetTransform(glm::rotate(glm::translate(Mat4(1), Vec3(30, 80, 0)), 0.5f, Vec3(0, 0, 1)));
    quads.AddSprite(panel, {-40, -20, 80, 40}, {0.7f, 1, 0.7f});
    quads.SetTransform(Mat4(1));
    quads.SetClip(std::nullopt);
    quads.SetEffect({0, 0, 1});
    quads.Add(nullptr, {70, 84, 50, 36}, {0, 0, 1, 1}, {0.4f, 0, 0, 1});
    auto lit = Plain({0, 255, 0, 255});
    quads.SetEffect({});
    quads.Add(lit, {90, 100, 10, 10}, {0, 0, 1, 1}, Color::White);
    Rendering::DrawFrame();
    EXPECT_TRUE(LooksLike(*ReadScreen(), "tests/engine/gpu/pictures/panels.png"));
    // The batch isn't filled again: its quad still refers to the destroyed texture.
    Destroy(lit);
    Rendering::DrawFrame();
    EXPECT_EQ(ReadScreen()->GetPixel(95, 105), Color::White) << "a destroyed picture leaves plain colour";
    Loop::Reset();
}
