/*
 * Moves values over time. Tween::Run and Sequence put shared data on one list, and Tweens::Run
 * advances its entries by game or real time; TweenData::Advance turns the time since the start
 * into an eased share and hands it to `write`. A tween placed in a sequence leaves the list and is
 * advanced by the sequence instead, with the time since its place there. Ended entries are swept
 * after the pass, so callbacks may kill, complete or start tweens while it runs.
 */
#include "engine/run/Tween.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"

namespace engine {

// Four pieces of one parabola that meet at 1, since n is d squared. At t = 2 / d the second piece
// has moved t to 0.5 / d, which gives 0.25 + 0.75; its low point is 0.75, that of the next 0.9375.
static float BounceOut(float t) {
    constexpr float n = 7.5625f, d = 2.75f;
    if (t < 1 / d) return n * t * t;
    if (t < 2 / d) return t -= 1.5f / d, n * t * t + 0.75f;
    if (t < 2.5f / d) return t -= 2.25f / d, n * t * t + 0.9375f;
    return t -= 2.625f / d, n * t * t + 0.984375f;
}

// Every family is told by its way in; the ways out and in-out mirror it.
static float In(int family, float t, float s) {
    constexpr float Pi = 3.14159265f;
    switch (family) {
        case 0:
            return 1 - std::cos(t * Pi / 2);
        case 1:
            return t * t;
        case 2:
            return t * t * t;
        case 3:
            return t * t * t * t;
        case 4:
            return t * t * t * t * t;
        case 5:
            // The power alone gives about 0.001 at 0, and the value would jump at the start.
            return t <= 0 ? 0 : std::pow(2.f, 10 * (t - 1));
        case 6:
            return 1 - std::sqrt(std::max(0.f, 1 - t * t));
        case 7:
            // Runs backwards first: with s = 1.70158 it falls to about -0.1 near t = 0.42.
            return t * t * ((s + 1) * t - s);
        case 8:
            return t <= 0 || t >= 1 ? t : -std::pow(2.f, 10 * (t - 1)) * std::sin((t - 1.075f) * 2 * Pi / 0.3f);
        default:
            return 1 - BounceOut(1 - t);
    }
}

float Evaluate(Ease ease, float t, float overshoot) {
    if (ease == Ease::Default) ease = Ease::OutQuad;
    if (ease == Ease::Linear) return t;
    // Counts on the enum listing In, Out and InOut for each family in turn: OutBack has index 22,
    // so family 7 and remainder 1.
    int index = int(ease) - int(Ease::InSine), family = index / 3;
    if (index % 3 == 0) return In(family, t, overshoot);
    if (index % 3 == 1) return 1 - In(family, 1 - t, overshoot);
    // Each half is drawn at half height, which would halve the dip as well; the larger overshoot
    // brings it back to about 0.1.
    float s = family == 7 ? overshoot * 1.525f : overshoot;
    // InOutQuad at 0.25 gives 0.5 * 0.5 / 2 = 0.125, and at 0.75 the mirrored 0.875.
    return t < 0.5f ? In(family, t * 2, s) / 2 : 1 - In(family, 2 - t * 2, s) / 2;
}

namespace detail {
struct TweenData {
    float duration = 0, delay = 0, elapsed = 0;
    Ease ease = Ease::Default;
    bool unscaled = false;
    bool begun = false, ended = false, inSequence = false;
    std::string id;
    Ref<const Object> target;
    bool hasTarget = false;
    std::function<void()> begin, onStart, onUpdate, onComplete;
    std::function<void(float)> write;

    // Of a sequence: what it holds, by the time of its start.
    struct Part {
        float at;
        std::shared_ptr<TweenData> tween;  // or a call
        std::function<void()> call;
    };
    std::vector<Part> parts;
    float lastAppended = 0;

    float Length() const { return delay + duration; }

    // Moves to `time` since the start; true at the end.
    bool Advance(float time) {
        if (ended) return true;
        if (hasTarget && !target) return ended = true;
        elapsed = time;
        float inside = time - delay;
        if (inside < 0) return false;
        if (!begun) {
            begun = true;
            if (begin) Guarded(begin);
            if (onStart) Guarded(onStart);
            // Either callback may have killed the tween; then nothing is written.
            if (ended) return true;
        }
        bool last = inside >= duration;
        if (!parts.empty()) {
            // By index, with the size read anew, since a callback may add parts. They are visited
            // in order of adding, not of time, and a tween that has ended returns at once.
            for (size_t i = 0; i < parts.size() && !ended; ++i) {
                if (inside < parts[i].at) continue;
                if (parts[i].tween) {
                    auto tween = parts[i].tween;
                    tween->Advance(inside - parts[i].at);
                } else if (auto call = std::exchange(parts[i].call, nullptr)) {
                    // Already taken out of its part, so later frames find it empty and the call
                    // happens once.
                    Guarded(call);
                }
            }
        } else if (write) {
            // The last write uses a share of exactly 1 however far the frame overshot, which also
            // avoids dividing by a duration of 0.
            Guarded([&] { write(Evaluate(ease, last ? 1 : inside / duration)); });
        }
        if (ended) return true;
        if (onUpdate) Guarded(onUpdate);
        if (!last || ended) return ended;
        // Set before the callback, so Running is false inside it and a Complete there does
        // nothing.
        ended = true;
        if (auto call = std::exchange(onComplete, nullptr)) Guarded(call);
        return true;
    }
};
}  // namespace detail

using Data = std::shared_ptr<detail::TweenData>;
static std::vector<Data> tweens;

Tween Tween::Run(float seconds, std::function<void()> begin, std::function<void(float)> write) {
    Tween tween;
    tween.data_ = std::make_shared<detail::TweenData>();
    tween.data_->duration = std::max(0.f, seconds);
    tween.data_->begin = std::move(begin);
    tween.data_->write = std::move(write);
    tweens.push_back(tween.data_);
    return tween;
}

Tween& Tween::Ease(engine::Ease ease) {
    return data_->ease = ease, *this;
}
Tween& Tween::Delay(float seconds) {
    return data_->delay = std::max(0.f, seconds), *this;
}
Tween& Tween::Id(std::string id) {
    return data_->id = std::move(id), *this;
}
Tween& Tween::Target(const Object* target) {
    data_->target = target;
    data_->hasTarget = target != nullptr;
    return *this;
}
Tween& Tween::Unscaled() {
    return data_->unscaled = true, *this;
}
Tween& Tween::OnStart(std::function<void()> call) {
    return data_->onStart = std::move(call), *this;
}
Tween& Tween::OnUpdate(std::function<void()> call) {
    return data_->onUpdate = std::move(call), *this;
}
Tween& Tween::OnComplete(std::function<void()> call) {
    return data_->onComplete = std::move(call), *this;
}
bool Tween::Running() const {
    return data_ && !data_->ended;
}

static void CompleteNow(const Data& data) {
    if (!data || data->ended) return;
    // A callback may overwrite or destroy the handle behind `data`; the copy keeps the tween alive
    // until Advance returns.
    auto held = data;
    held->Advance(held->Length());
}
void Tween::Complete() {
    CompleteNow(data_);
}
void Tween::Kill() {
    if (data_) data_->ended = true;
}

static int ForAll(std::string_view id, const std::function<void(const Data&)>& call) {
    int count = 0;
    // A copy, since callbacks may start or clear tweens. `ended` is checked at each visit, so one
    // killed by an earlier callback isn't counted.
    auto now = tweens;
    for (auto& data : now) {
        if (data->ended || data->id != id) continue;
        ++count;
        call(data);
    }
    return count;
}
int Tween::CompleteAll(std::string_view id) {
    return ForAll(id, CompleteNow);
}
int Tween::KillAll(std::string_view id) {
    return ForAll(id, [](const Data& data) { data->ended = true; });
}

Sequence::Sequence() : data_(std::make_shared<detail::TweenData>()) {
    data_->ease = Ease::Linear;
    tweens.push_back(data_);
}
Sequence& Sequence::Insert(float at, Tween tween) {
    tween.data_->inSequence = true;  // from now on the sequence moves it
    // The length is read once, here: a Delay set on the tween afterwards doesn't move the end of
    // the sequence. A tween of 0.5 seconds with a delay of 0.2, appended first, brings the
    // duration to 0.7.
    data_->duration = std::max(data_->duration, at + tween.data_->Length());
    data_->parts.push_back({at, tween.data_, nullptr});
    return *this;
}
Sequence& Sequence::Append(Tween tween) {
    data_->lastAppended = data_->duration;
    return Insert(data_->lastAppended, std::move(tween));
}
Sequence& Sequence::Join(Tween tween) {
    return Insert(data_->lastAppended, std::move(tween));
}
Sequence& Sequence::AppendInterval(float seconds) {
    // A Join after the pause starts with the pause, not behind it: at duration 0.7, an interval of
    // 0.3 puts Join at 0.7 and the next Append at 1.0.
    data_->lastAppended = data_->duration;
    data_->duration += std::max(0.f, seconds);
    return *this;
}
Sequence& Sequence::InsertCallback(float at, std::function<void()> call) {
    data_->duration = std::max(data_->duration, at);
    data_->parts.push_back({at, nullptr, std::move(call)});
    return *this;
}
Sequence& Sequence::AppendCallback(std::function<void()> call) {
    // Leaves `lastAppended` alone, so a Join that follows still goes with the tween before.
    return InsertCallback(data_->duration, std::move(call));
}
Sequence& Sequence::Id(std::string id) {
    return data_->id = std::move(id), *this;
}
Sequence& Sequence::Target(const Object* target) {
    data_->target = target;
    data_->hasTarget = target != nullptr;
    return *this;
}
Sequence& Sequence::Unscaled() {
    return data_->unscaled = true, *this;
}
Sequence& Sequence::OnComplete(std::function<void()> call) {
    return data_->onComplete = std::move(call), *this;
}
bool Sequence::Running() const {
    return !data_->ended;
}
void Sequence::Complete() {
    CompleteNow(data_);
}
void Sequence::Kill() {
    data_->ended = true;
}

void Tweens::Run(float gameSeconds, float realSeconds) {
    size_t count = tweens.size();  // those begun meanwhile wait for the next frame
    // The second bound matters when a callback clears the list in the middle of the pass.
    for (size_t i = 0; i < count && i < tweens.size(); ++i) {
        Data data = tweens[i];
        if (!data->ended && !data->inSequence)
            data->Advance(data->elapsed + (data->unscaled ? realSeconds : gameSeconds));
    }
    // Tweens in a sequence are dropped here too; the sequence's parts keep them alive.
    std::erase_if(tweens, [](const Data& data) { return data->ended || data->inSequence; });
}
void Tweens::Clear() {
    tweens.clear();
}
size_t Tweens::Count() {
    return tweens.size();
}

}  // namespace engine
