/*
 * Sends copies of a coin's sprite from that coin to a target, each as a child of view on its own
 * curve, and removes them on landing while the target gives a little. They start 0.07 s apart and
 * fly for 0.6 s, so ten are done after about 1.23 s.
 */
#include "ui/effect/CoinFlight.h"

#include <cmath>

#include "engine/run/Tween.h"
#include "engine/scene/Scene.h"

using namespace engine;

static void GiveUnder(const Ref<RectTransform>& place) {
    if (!place) return;
    Tween::To([] { return 1.35f; }, [place](float size) { place->SetGive(size); }, 1.f, 0.2f).Target(place.Get());
}

void FlyCoins(RectTransform& view, const Image& coin, RectTransform& to, int count) {
    constexpr float Size = 84, Between = 0.07f, Seconds = 0.6f, Spread = 240, Turn = 2.4f;
    const Vec2 start = view.FromScreen(coin.GetRect().ScreenRect().Center()),
               end = view.FromScreen(to.ScreenRect().Center());
    for (int i = 0; i < count; ++i) {
        auto& object = SceneObject::CreateWith<RectTransform>("Coin", &view);
        auto& image = object.AddComponent<Image>();
        auto& rect = image.GetRect();
        image.SetSprite(coin.GetSprite());
        image.pointerTarget = false;
        rect.SetSizeDelta(Vec2(Size));
        // Size 0 hides the coin until its tween first sets a size.
        rect.SetLocalScale(Vec3(0));
        // Each takes its own bend.
        const Vec2 bend = start + Spread * Vec2(std::cos(Turn * float(i)), std::sin(Turn * float(i)));
        Tween::To([] { return 0.f; },
                  [&rect, start, bend, end](float way) {
                      // Mixing twice gives a smooth curve: from (0, 0) by the bend (240, 0) to (0,
                      // 400), way 0.5 lies at (120, 100).
                      Vec2 place = glm::mix(glm::mix(start, bend, way), glm::mix(bend, end, way), way);
                      rect.SetLocalPosition({place, 0});
                      rect.SetLocalScale(Vec3(1 - 0.4f * way));
                  },
                  1.f, Seconds)
            .Ease(Ease::InQuad)
            .Delay(Between * float(i))
            .Target(&object)
            .OnComplete([&object, place = Ref(&to)] {
                GiveUnder(place);
                Destroy(&object);
            });
    }
}
