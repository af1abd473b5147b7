/*
 * Shows that a change to a control reaches the screen in the next frame. A table pairs a name with
 * a change; the loop applies one, takes a step, draws, reads the pixels and compares them with the
 * reading before. The changes act on the same photo, icon and group and add up, so their order
 * counts: the icon is switched off last, since nothing done to it would show after that.
 */
#include "engine/gpu/Graphics.h"
#include "engine/gpu/RenderPipeline.h"
#include "engine/gpu/Sprite.h"
#include "support/Pictures.h"
#include "support/Screen.h"

using namespace engine;

// A picture that comes late is seen at once, not when something beside it changes.
TEST_F(ScreenTest, WhatChangesOnAControlIsSeen) {
    Graphics::Resize(108, 192);
    // The two texels differ, (light, 9, 9) beside (99, light, 9), so a cut to one half can be told
    // from the whole.
    auto texture = [](uint8_t light) {
        return Texture2D::FromPixels(2, 1, std::vector<uint8_t>{light, 9, 9, 255, 99, light, 9, 255});
    };
    auto& page = Box("Page", {0, 0, 1000, 1000});
    // Photo and icon are children of the page, so the alpha of this group fades both.
    auto& group = page.Owner().AddComponent<CanvasGroup>();
    auto& photo = Box("Photo", {0, 0, 300, 200}, &page).Owner().AddComponent<RawImage>();
    auto& icon = Box("Icon", {200, 100, 300, 200}, &page).Owner().AddComponent<Image>();
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"a photo", [&] { photo.SetTexture(texture(200)); }},
        {"its part",
         [&] {
             photo.SetUvRect({0, 0, 0.5f, 1});
         }},
        {"a symbol", [&] { icon.SetSprite(std::make_shared<Sprite>(texture(120))); }},
        {"its shape", [&] { icon.SetPreserveAspect(true); }},
        {"its corners", [&] { icon.SetCornerRadius(40); }},
        {"a bar's kind", [&] { icon.SetFillMethod(FillMethod::Horizontal), icon.SetFillAmount(0.9f); }},
        {"a bar", [&] { icon.SetFillAmount(0.5f); }},
        {"a colour",
         [&] {
             icon.SetColor({1, 0.5f, 0.5f});
         }},
        {"a touch",
         [&] {
             icon.SetTint({0.5f, 0.5f, 0.5f});
         }},
        {"grey", [&] { icon.SetGrey(true); }},
        {"fading", [&] { group.SetAlpha(0.5f); }},
        {"a place",
         [&] {
             photo.GetRect().SetAnchoredPosition({50, 0});
         }},
        {"a size", [&] { photo.GetRect().SetLocalScale(Vec3(1.2f)); }},
        {"what lies on top", [&] { photo.GetRect().SetSiblingIndex(1); }},
        {"a control less", [&] { icon.Owner().SetActive(false); }},
    };
    auto seen = [] {
        Loop::Step(0.1);
        Rendering::DrawFrame();
        return ReadScreen()->GetPixels32();
    };
    auto before = seen();
    for (auto& [what, change] : changes) {
        change();
        auto after = seen();
        EXPECT_NE(before, after) << what;
        // The next change is measured against this picture, not against the first one.
        before = std::move(after);
    }
}
