// Values that move over time.
//
//   Tween::To([this] { return Fade->Alpha(); }, [this](float alpha) { Fade->SetAlpha(alpha); }, 0.5f, 0.4f)
//       .Ease(Ease::InOutQuad).Target(this).OnComplete([this] { ... });
//
// The start value is read when the tween begins, after its delay. All tweens run, also several on one value: they write
// in the order of starting, so the last one started wins. A tween whose target was destroyed ends silently.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/base/Math.h"
#include "engine/base/Ref.h"

namespace engine {

enum class Ease {
    Default,
    Linear,  // Default is OutQuad
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InBack,
    OutBack,
    InOutBack,
    InElastic,
    OutElastic,
    InOutElastic,
    InBounce,
    OutBounce,
    InOutBounce
};
float Evaluate(Ease ease, float t, float overshoot = 1.70158f);

namespace detail {
struct TweenData;
}

// A handle; copies name the same tween. Every operation is harmless once it has ended.
class Tween {
public:
    // `write` gets the share of the way, 0 to 1 after easing (it may lie outside for some eases).
    static Tween Run(float seconds, std::function<void()> begin, std::function<void(float)> write);
    template <class Get, class Set, class V>
    static Tween To(Get get, Set set, V end, float seconds) {
        auto from = std::make_shared<V>();
        return Run(
            seconds, [get, from] { *from = V(get()); }, [set, from, end](float t) { set(Mix(*from, end, t)); });
    }

    Tween& Ease(engine::Ease ease);
    Tween& Delay(float seconds);
    Tween& Id(std::string id);
    Tween& Target(const Object* target);          // ends silently with it
    Tween& Unscaled();                            // real time in place of game time
    Tween& OnStart(std::function<void()> call);   // after the delay
    Tween& OnUpdate(std::function<void()> call);  // after each write
    Tween& OnComplete(std::function<void()> call);

    bool Running() const;
    void Complete();  // jumps to the end and runs OnComplete
    void Kill();      // stops where it is, without callbacks
    static int CompleteAll(std::string_view id);
    static int KillAll(std::string_view id);
    explicit operator bool() const { return data_ != nullptr; }

private:
    friend class Sequence;
    friend class Tweens;
    template <class V>
    static V Mix(const V& a, const V& b, float t) {
        if constexpr (std::is_integral_v<V>) {
            return V(RoundHalfToEven(double(a) + (double(b) - double(a)) * t));
        } else if constexpr (std::is_same_v<V, Color>) {
            return {a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t, a.a + (b.a - a.a) * t};
        } else if constexpr (std::is_same_v<V, Rect>) {
            return {a.x + (b.x - a.x) * t, a.y + (b.y - a.y) * t, a.width + (b.width - a.width) * t,
                    a.height + (b.height - a.height) * t};
        } else {
            return V(a + (b - a) * t);
        }
    }
    std::shared_ptr<detail::TweenData> data_;
};

// Tweens, pauses and calls at their times. It begins at the next frame, or with Play() inside the call.
class Sequence {
public:
    Sequence();
    Sequence& Append(Tween tween);  // behind all that is there
    Sequence& Join(Tween tween);    // together with the last appended one
    Sequence& Insert(float at, Tween tween);
    Sequence& AppendInterval(float seconds);
    Sequence& AppendCallback(std::function<void()> call);
    Sequence& InsertCallback(float at, std::function<void()> call);
    Sequence& Id(std::string id);
    Sequence& Target(const Object* target);
    Sequence& Unscaled();
    Sequence& OnComplete(std::function<void()> call);
    bool Running() const;
    void Complete();
    void Kill();

private:
    std::shared_ptr<detail::TweenData> data_;
};

class Tweens {
public:
    static void Run(float gameSeconds, float realSeconds);
    static void Clear();
    static size_t Count();
};

}  // namespace engine
