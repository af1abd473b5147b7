// Reshapes a face: adds up what each slider does to each point and gives the mesh its new points. The importer puts one
// on every visual object that has sliders; the asset's root passes the values on.
#pragma once

#include "character/binding/MorphChannel.h"
#include "engine/base/OrderedMap.h"
#include "engine/gpu/Renderer.h"

class MorphComponent : public engine::Component {
    DESCRIBED(MorphComponent)
public:
    using MorphChannel = Kovrel::Efa::MorphChannel;
    using Points = std::vector<engine::Vec3>;
    template <class V>
    using IgnoreCaseMap = engine::OrderedMap<std::string, V, engine::IgnoreCaseHash, engine::IgnoreCaseEqual>;

    Kovrel::Efa::Shape BaseVertices;  // the face as it was made
    engine::OrderedMap<std::string, std::shared_ptr<MorphChannel>> MorphChannels;
    engine::Ref<engine::Renderer> Renderer;
    inline static bool ShortCircuit = true;  // points that a slider leaves alone cost nothing

    // The first channel of a name counts. Its value at this moment is the one that a reset goes back to.
    void AddMorphChannel(std::shared_ptr<MorphChannel> mc);
    void ResetMorphChannelParameters();
    // Sliders that the map doesn't name keep their value.
    void ApplyMorph(const engine::OrderedMap<std::string, float>& parameters);
    void ResetMorph();

    // The point at `u` of the curve from p[0] to p[3].
    static engine::Vec3 Bez3D(const std::array<engine::Vec3, 4>& p, float u) {
        const float a = 1 - u;
        return (p[0] * a + p[1] * (3 * u)) * (a * a) + (p[2] * (3 * a) + p[3] * u) * (u * u);
    }

    void DumpInfo() const {}
    void CalculateDifference() const {}

    void OnBeforeSerialize() override;
    void OnAfterDeserialize() override;

private:
    // What a slider does to the points that it moves at all. Known until the slider stands elsewhere or gets other
    // shapes: most of them rest while one is drawn.
    struct Influence {
        MorphChannel channel;
        std::vector<uint32_t> moved;
        Points ways;  // of those
    };

    template <class Map>
    void SetMorphChannelParameters(const Map& parameters);
    void ApplyMorph();
    Points CalculateVertices();
    void Update(Influence& influence, const MorphChannel& channel) const;
    static void LinearMorphing(Influence& influence, const Points& base);
    static void ProgressiveMorphing(Influence& influence, const Points& base);
    void ApplyVertices(Points vertices);

    std::vector<Influence> influences_;  // in the order of the channels
    Kovrel::Efa::Shape influenced_;      // the base that they were worked out for

    IgnoreCaseMap<float> baseParameters_;
    // Copies of the component get channels of their own: two faces have two noses.
    std::vector<std::shared_ptr<MorphChannel>> copiedChannels_;
    std::vector<std::string> copiedKeys_, copiedBaseKeys_;
    std::vector<float> copiedBaseValues_;
};
