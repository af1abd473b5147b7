#include "character/binding/MorphComponent.h"

#include "character/binding/CopiedMap.h"
#include "core/KovrelDebugTrace.h"

using namespace engine;
using Kovrel::KovrelDebugTrace;

void MorphComponent::Describe(TypeBuilder<MorphComponent>& type) {
    type.Base<Component>();
    FIELDS(BaseVertices, Renderer);
    type.Field<&MorphComponent::copiedChannels_>("copiedChannels")
        .Field<&MorphComponent::copiedKeys_>("copiedKeys")
        .Field<&MorphComponent::copiedBaseKeys_>("copiedBaseKeys")
        .Field<&MorphComponent::copiedBaseValues_>("copiedBaseValues");
}

void MorphComponent::AddMorphChannel(std::shared_ptr<MorphChannel> mc) {
    baseParameters_.Add(mc->Name, mc->ParameterValue);
    MorphChannels.Add(mc->Name, mc);
}

template <class Map>
void MorphComponent::SetMorphChannelParameters(const Map& parameters) {
    for (auto& [name, value] : parameters) {
        if (auto* channel = MorphChannels.Find(name)) (*channel)->ParameterValue = value;
    }
}

void MorphComponent::ResetMorphChannelParameters() {
    SetMorphChannelParameters(baseParameters_);
}
void MorphComponent::ApplyMorph(const OrderedMap<std::string, float>& parameters) {
    SetMorphChannelParameters(parameters);
    ApplyMorph();
}
void MorphComponent::ResetMorph() {
    ResetMorphChannelParameters();
    ApplyMorph();
}
void MorphComponent::ApplyMorph() {
    if (BaseVertices) ApplyVertices(CalculateVertices());
}

MorphComponent::Points MorphComponent::CalculateVertices() {
    if (influenced_ != BaseVertices) influences_.clear();
    influenced_ = BaseVertices;
    influences_.resize(MorphChannels.size());
    Points result = *BaseVertices;
    auto influence = influences_.begin();
    for (auto& [name, channel] : MorphChannels) {
        Update(*influence, *channel);
        for (size_t k = 0; k < influence->moved.size(); ++k) result[influence->moved[k]] += influence->ways[k];
        ++influence;
    }
    return result;
}

void MorphComponent::Update(Influence& influence, const MorphChannel& channel) const {
    auto& [known, moved, ways] = influence;
    const float before = std::exchange(known.ParameterValue, channel.ParameterValue);
    const Points& base = *BaseVertices;
    if (known != channel) {
        known = channel;
        moved.clear();
        auto moves = [&](size_t point) {
            return std::ranges::any_of(known.Targets, [&](auto& one) { return (*one.Vertices)[point] != base[point]; });
        };
        for (size_t i = 0; i < base.size(); ++i) {
            if (moves(i)) moved.push_back(uint32_t(i));
        }
    } else if (before == channel.ParameterValue) {
        return;
    }
    ways.assign(moved.size(), Vec3(0));
    if (moved.empty()) return;
    known.Targets.size() == 1 ? LinearMorphing(influence, base) : ProgressiveMorphing(influence, base);
}

void MorphComponent::LinearMorphing(Influence& influence, const Points& base) {
    auto& [channel, moved, ways] = influence;
    const Points& target = *channel.Targets[0].Vertices;
    float weight = channel.ParameterValue * 0.01f;
    for (size_t k = 0; k < moved.size(); ++k) ways[k] = (target[moved[k]] - base[moved[k]]) * weight;
}

namespace {
bool Same(const Vec3& a, const Vec3& b) {
    Vec3 way = a - b;
    return glm::dot(way, way) < 1e-10f;
}
// Points may differ and still have no distance that a float holds.
bool HasLength(const Vec3& chord) {
    return glm::dot(chord, chord) != 0;
}
// How far along the chord a point lies, as a part of it and softened by the tension.
Vec3 Along(const Vec3& chord, const Vec3& way, float tension) {
    return chord * (glm::dot(way, chord) * tension / glm::dot(chord, chord));
}
}  // namespace

// The shapes are stations of one smooth way that begins at the base shape. The curve between two stations looks at the
// ones before and after them.
void MorphComponent::ProgressiveMorphing(Influence& influence, const Points& base) {
    auto& [channel, moved, ways] = influence;
    int last = channel.TargetCount(), segment = 1;
    auto percentage = [&](int station) { return station == 0 ? 0 : channel.GetTargetPercentage(station - 2); };
    while (segment <= last && channel.ParameterValue >= percentage(segment)) ++segment;
    auto station = [&, &channel = channel](int which) -> const Points& {
        return which == 0 ? base : *channel.Targets[size_t(which - 1)].Vertices;
    };
    if (segment > last) {  // beyond the last station it stays there
        const Points& end = station(last);
        for (size_t k = 0; k < moved.size(); ++k) ways[k] = end[moved[k]] - base[moved[k]];
        return;
    }
    float from = percentage(segment - 1), to = percentage(segment), tension = channel.Tension;
    float u = to > from ? (std::clamp(channel.ParameterValue, 0.f, 100.f) - from) / (to - from) : 0;

    const Points &a = station(segment - 1), &b = station(segment);
    const Points& before = station(std::max(segment - 2, 0));
    const Points& after = station(std::min(segment + 1, last));
    for (size_t k = 0; k < moved.size(); ++k) {
        const size_t i = moved[k];
        const Vec3 &A = a[i], &B = b[i];
        if (ShortCircuit && Same(A, B) && Same(A, base[i])) continue;
        Vec3 first, second;
        if (segment == 1) {
            Vec3 chord = after[i] - A;
            bool there = HasLength(chord);
            second = there ? B - Along(chord, B - A, tension) : B;
            first = there ? A + (second - A) * tension : A;
        } else if (segment == last) {
            Vec3 chord = B - before[i];
            bool there = HasLength(chord);
            first = there ? A - Along(chord, A - B, tension) : before[i];
            second = there ? B + (first - B) * tension : A;
        } else {
            Vec3 chord = B - before[i], next = after[i] - A;
            first = HasLength(chord) ? A + Along(chord, A - before[i], tension) : before[i];
            second = HasLength(next) ? B - Along(next, B - A, tension) : A;
        }
        ways[k] = Bez3D({A, first, second, B}, u) - base[i];
    }
}

void MorphComponent::ApplyVertices(Points vertices) {
    auto* skinned = dynamic_cast<SkinnedMeshRenderer*>(Renderer.Get());
    if (skinned && skinned->sharedMesh) return skinned->sharedMesh->SetVertices(std::move(vertices));
    KovrelDebugTrace::TaggedError("MorphComponent", "{0}",
                                  Renderer ? "Unable to apply morph to " + Renderer->TypeName() : "Renderer is null");
}

void MorphComponent::OnBeforeSerialize() {
    copiedKeys_.clear(), copiedChannels_.clear();
    for (auto& [name, channel] : MorphChannels) {
        copiedKeys_.push_back(name);
        copiedChannels_.push_back(std::make_shared<MorphChannel>(*channel));
    }
    CopiedMap::Save(baseParameters_, copiedBaseKeys_, copiedBaseValues_);
}
void MorphComponent::OnAfterDeserialize() {
    CopiedMap::Load(MorphChannels, copiedKeys_, copiedChannels_);
    CopiedMap::Load(baseParameters_, copiedBaseKeys_, copiedBaseValues_);
}
