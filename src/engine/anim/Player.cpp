/*
 * Plays named clips on the objects below the player and blends them. Enabled players stand in a
 * shared list that AdvanceAll steps through in the Animate phase. Advance moves the weights and
 * times of the playing states, sends the events passed on the way and ends in Sample, which binds
 * tracks to transforms, adds up the poses layer by layer and writes the result. Play, CrossFade
 * and Stop change only the states; the pose follows with the next Advance. Events call foreign
 * code in the middle of this, so the steps after them check again what still holds.
 */
#include "engine/anim/Player.h"

#include "engine/base/Common.h"
#include "engine/run/Loop.h"

namespace engine {

// Never freed, so that a player destroyed while the program shuts down can still take itself out
// of the list.
static std::vector<AnimationPlayer*>& Players() {
    static auto& running = *new std::vector<AnimationPlayer*>;
    return running;
}

static void AdvanceAll() {
    // A clip event may hide, show or destroy figures.
    for (size_t i = 0; i < Players().size(); ++i) Players()[i]->Advance(Time::Delta());
}

void AnimationPlayer::OnEnabled() {
    Loop::Add(Phase::Animate, "clips", AdvanceAll);
    Players().push_back(this);
}
void AnimationPlayer::OnDisabled() {
    std::erase(Players(), this);
}
AnimationPlayer::~AnimationPlayer() {
    std::erase(Players(), this);
}

void AnimationPlayer::AddClip(const std::shared_ptr<AnimationClip>& clip, const std::string& clipName) {
    if (!Live(clip)) return;
    // Keeps names unique among the states. A clip that was playing under this name stops, and the
    // new state waits for Play.
    RemoveClip(clipName);
    auto state = std::make_shared<AnimationState>();
    state->name = clipName;
    state->clip = clip;
    state->wrapMode = clip->wrapMode;
    states_.push_back(std::move(state));
    statesChanged_ = true;
}

void AnimationPlayer::RemoveClip(std::string_view clipName) {
    std::erase_if(states_, [&](const std::shared_ptr<AnimationState>& state) {
        if (state->name != clipName) return false;
        // Others may still hold the state, so it is stopped and marked as well as dropped. The
        // bindings of the remaining states stay valid, as their indices point into targets_, which
        // is not touched.
        Halt(*state);
        state->removed_ = true;
        return true;
    });
}

std::shared_ptr<AnimationState> AnimationPlayer::State(std::string_view clipName) const {
    for (auto& state : states_) {
        if (state->name == clipName) return state;
    }
    return nullptr;
}

void AnimationPlayer::Halt(AnimationState& state) {
    state.playing_ = false;
    state.weight_ = state.goal_ = state.time = 0;
    // Lets an event right at the start time be sent again when the state is next played.
    state.fresh_ = true;
}

void AnimationPlayer::StopOthers(const AnimationState& state, PlayMode mode, float fade) {
    for (auto& other : states_) {
        if (other.get() == &state || !other->playing_) continue;
        if (mode == PlayMode::StopSameLayer && other->layer != state.layer) continue;
        // The fade is a change of weight per second. A fading state goes on playing until Advance
        // finds its weight at 0 and halts it; without a fade it ends here.
        if (fade > 0) {
            other->goal_ = 0;
            other->fade_ = fade;
        } else {
            Halt(*other);
        }
    }
}

bool AnimationPlayer::Play(std::string_view clipName, PlayMode mode) {
    auto state = State(clipName);
    if (!state) return false;
    StopOthers(*state, mode, 0);
    // The time is left alone: a state that is already playing goes on from where it is, while Halt
    // has set a stopped one back to 0.
    state->playing_ = true;
    state->weight_ = state->goal_ = 1;
    return true;
}

bool AnimationPlayer::CrossFade(std::string_view clipName, float seconds, PlayMode mode) {
    auto state = State(clipName);
    if (!state) return false;
    bool alone = std::none_of(states_.begin(), states_.end(), [&](auto& other) {
        return other->playing_ && other->layer == state->layer && other != state;
    });
    // Without another clip playing on the layer there is nothing to fade from, so the clip starts
    // at full weight.
    if (seconds <= 0 || alone) return Play(clipName, mode);
    StopOthers(*state, mode, 1 / seconds);
    state->playing_ = true;
    // The weight starts from its present value, so a clip that was fading out turns round without
    // a jump. Over 0.5 seconds the rate is 2, which takes a weight from 0 to 0.5 in 0.25 seconds.
    state->goal_ = 1;
    state->fade_ = 1 / seconds;
    return true;
}

void AnimationPlayer::Stop() {
    for (auto& state : states_) Halt(*state);
}
void AnimationPlayer::Stop(std::string_view clipName) {
    if (auto state = State(clipName)) Halt(*state);
}
bool AnimationPlayer::IsPlaying() const {
    return std::any_of(states_.begin(), states_.end(), [](auto& state) { return state->playing_; });
}
bool AnimationPlayer::IsPlaying(std::string_view clipName) const {
    auto state = State(clipName);
    return state && state->playing_;
}

void AnimationPlayer::Advance(float seconds) {
    for (size_t i = 0; i < states_.size(); ++i) {
        // A copy of the pointer, which keeps the state alive if an event removes its clip from the
        // list.
        auto state = states_[i];
        if (!state->playing_) continue;
        float step = state->fade_ * seconds;
        // Moves towards the goal by at most one step and never past it.
        state->weight_ = state->goal_ > state->weight_ ? std::min(state->goal_, state->weight_ + step)
                                                       : std::max(state->goal_, state->weight_ - step);
        if (state->weight_ <= 0 && state->goal_ <= 0) {
            Halt(*state);
            continue;
        }
        float from = state->time, to = from + seconds * state->speed;
        state->time = to;
        if (Live(state->clip) && !state->clip->events_.empty()) SendEvents(state, from, to);
        // The flag and the time are read again, because an event may have stopped the state or set
        // it back.
        if (state->playing_ && state->wrapMode == ClipWrap::Once && state->time >= state->Length()) {
            // The figure keeps the last frame of a clip that has ended.
            Sample();
            Halt(*state);
        }
    }
    if (Alive()) Sample();
}

void AnimationPlayer::SendEvents(const std::shared_ptr<AnimationState>& state, float from, float to) {
    Ref<AnimationPlayer> self(this);
    // The span leaves out its beginning and includes its end, so an event on the border of two
    // frames is not sent twice. Only the first step after a start includes the beginning, for
    // events at that very time.
    bool start = std::exchange(state->fresh_, false);
    float length = state->Length(), shift = 0;
    bool loops = state->wrapMode == ClipWrap::Loop && length > 0;
    if (loops) {
        // Where the present round began. With length 2, a step from 5.9 to 6.3 has shift 4 and
        // becomes 1.9 to 2.3. It passes the end, so events after 1.9 up to 2 are sent first, then
        // those from 0 to 0.3.
        shift = std::floor(from / length) * length;
        // After a long pause each event comes once, not once for each round.
        if (to - from > length) to = from + length;
    }
    auto send = [&](float after, float until, bool withFirst) {
        // The player, the clip and the number of events are checked each time, since the last call
        // may have changed any of them.
        for (size_t i = 0; self && Live(state->clip) && i < state->clip->events_.size(); ++i) {
            const AnimationEvent& event = state->clip->events_[i];
            bool due = (event.time > after || (withFirst && event.time == after)) && event.time <= until;
            if (!due) continue;
            float before = state->time;
            // The receiver gets a copy with the state filled in; the clip's own event stays
            // without one and may even be removed during the call.
            auto sent = std::make_shared<AnimationEvent>(event);
            sent->state = state;
            Owner().SendMessage(sent->functionName, Value::Of(sent));
            // Set back or stopped by the call: what lay ahead is no longer due.
            if (state->time != before || !state->playing_) return false;
        }
        return bool(self);
    };
    if (!loops || to - shift <= length) {
        send(from - shift, to - shift, start);
    } else if (send(from - shift, length, start)) {
        send(0, to - shift - length, true);
    }
}

// Works in two stages. When the clips or their tracks have changed, the distinct paths are
// gathered as targets; when the tree of objects has changed, the transforms are looked up again.
// In other frames neither is repeated.
void AnimationPlayer::Bind() {
    for (auto& state : states_) {
        statesChanged_ = statesChanged_ || (Live(state->clip) && state->clip->version_ != state->clipVersion_);
    }
    if (statesChanged_) {
        statesChanged_ = false;
        // The new targets have no transforms yet, so the known tree version is dropped to bring on
        // the lookup below.
        treeVersion_ = 0;
        targets_.clear();
        std::unordered_map<std::string_view, int> places;
        for (auto& state : states_) {
            state->bound_.clear();
            if (!Live(state->clip)) continue;
            state->clipVersion_ = state->clip->version_;
            auto& tracks = state->clip->tracks_;
            for (size_t i = 0; i < tracks.size(); ++i) {
                // Tracks with the same path share one target, whichever clip they come from, and
                // so their values can be blended.
                auto [place, fresh] = places.try_emplace(tracks[i].path, int(targets_.size()));
                if (fresh) targets_.push_back({tracks[i].path});
                state->bound_.push_back({place->second, int(i), {}});
            }
        }
    }
    if (treeVersion_ == Transform::TreeVersion()) return;
    treeVersion_ = Transform::TreeVersion();
    for (Target& target : targets_) target.transform = GetTransform().Find(target.path);
}

void AnimationPlayer::AddPose(AnimationState& state, float share) {
    AnimationClip& clip = *state.clip;
    float time = state.time, length = clip.Length();
    // Rounding down also brings negative times into the clip: with length 2, -0.5 becomes 1.5.
    if (state.wrapMode == ClipWrap::Loop && length > 0) time -= std::floor(time / length) * length;
    for (AnimationState::Bound& bound : state.bound_) {
        Target& target = targets_[size_t(bound.target)];
        Transform* transform = target.transform.Get();
        if (!transform) continue;
        auto& curves = clip.tracks_[size_t(bound.track)].curves;
        // Reads one group of curves and tells whether it has any. A part without a curve keeps its
        // present value, so a clip that moves only x leaves y and z as they are.
        auto read = [&](int place, int count, const float* now, float* values) {
            bool any = false;
            for (int i = 0; i < count; ++i) {
                auto& curve = curves[size_t(place + i)];
                any = any || !curve.Empty();
                values[i] = curve.Empty() ? now[i] : curve.Evaluate(time, bound.near[size_t(place + i)]);
            }
            return any;
        };
        Vec3 now, value;
        float weight = share * target.positionRest;
        if (weight > 0 && (now = transform->LocalPosition(), read(AnimationClip::Position, 3, &now.x, &value.x))) {
            target.position += value * weight;
            target.positionWeight += weight;
        }
        weight = share * target.scaleRest;
        if (weight > 0 && (now = transform->LocalScale(), read(AnimationClip::Scale, 3, &now.x, &value.x))) {
            target.scale += value * weight;
            target.scaleWeight += weight;
        }
        weight = share * target.rotationRest;
        Quat turned = transform->LocalRotation();
        float parts[4] = {turned.x, turned.y, turned.z, turned.w}, result[4];
        if (weight > 0 && read(AnimationClip::Rotation, 4, parts, result)) {
            // The curves are in the order x, y, z, w, but the constructor takes w first. Parts
            // that are interpolated one by one lose unit length, which is restored here; a result
            // near zero counts as no turn.
            Quat turn(result[3], result[0], result[1], result[2]);
            float size = glm::length(turn);
            turn = size > 1e-6f ? turn / size : Quat(1, 0, 0, 0);
            // The short way round.
            if (glm::dot(target.rotation, turn) < 0) turn = -turn;
            target.rotation = target.rotation + turn * weight;
            target.rotationWeight += weight;
        }
    }
}

void AnimationPlayer::Sample() {
    Bind();
    order_.clear();
    for (auto& state : states_) {
        if (state->playing_ && state->weight_ > 0 && Live(state->clip)) order_.push_back(state.get());
    }
    // With nothing playing, the transforms keep what was last written.
    if (order_.empty()) return;
    // Few and nearly sorted, and a stable sort of the library would take memory each frame.
    for (size_t i = 1; i < order_.size(); ++i) {
        // Higher layers come first. The strict comparison keeps states of the same layer in their
        // order.
        for (size_t k = i; k > 0 && order_[k - 1]->layer < order_[k]->layer; --k) std::swap(order_[k - 1], order_[k]);
    }
    for (Target& target : targets_) {
        target.position = target.scale = Vec3(0);
        // All zero rather than the identity, since it is the start of a sum.
        target.rotation = Quat(0, 0, 0, 0);
        target.positionWeight = target.rotationWeight = target.scaleWeight = 0;
    }
    for (size_t i = 0; i < order_.size();) {
        size_t end = i;
        float sum = 0;
        while (end < order_.size() && order_[end]->layer == order_[i]->layer) sum += order_[end++]->weight_;
        // What the higher layers left over is fixed before the layer's states are added, so that
        // they don't take weight from one another. It is kept apart for position, rotation and
        // scale: a layer that only turns an object leaves its position to the layers below.
        for (Target& target : targets_) {
            target.positionRest = 1 - target.positionWeight;
            target.rotationRest = 1 - target.rotationWeight;
            target.scaleRest = 1 - target.scaleWeight;
        }
        // Weights that sum to more than 1 are scaled down; a smaller sum leaves room for lower
        // layers. Below a layer that took 0.3, two states of weight 0.8 each get 0.8 / 1.6 = 0.5
        // of the remaining 0.7, which is 0.35.
        for (; i < end; ++i) AddPose(*order_[i], order_[i]->weight_ / std::max(sum, 1.f));
    }
    for (Target& target : targets_) {
        Transform* transform = target.transform.Get();
        if (!transform) continue;
        // Divided by the weight gathered, so a single clip at weight 0.3 still sets its full
        // position and is not drawn towards zero.
        if (target.positionWeight > 0) transform->SetLocalPosition(target.position / target.positionWeight);
        if (target.scaleWeight > 0) transform->SetLocalScale(target.scale / target.scaleWeight);
        if (target.rotationWeight > 0) transform->SetLocalRotation(target.rotation);
    }
}

}  // namespace engine
