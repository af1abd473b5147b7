/*
 * Turns the clips written in a scene or view file into AnimationClips and hands them to the
 * player, which is added when the object has none.
 */
#include "engine/anim/ClipList.h"

#include "engine/anim/Player.h"

namespace engine {

void ClipCurve::Describe(TypeBuilder<ClipCurve>& type) {
    FIELDS(path, property, keys);
}
void ClipData::Describe(TypeBuilder<ClipData>& type) {
    FIELDS(name, curves);
}
void ClipList::Describe(TypeBuilder<ClipList>& type) {
    type.Base<Component>();
    FIELDS(clips);
}

void ClipList::OnCreated() {
    auto* player = GetComponent<AnimationPlayer>();
    if (!player) player = &Owner().AddComponent<AnimationPlayer>();
    for (const ClipData& data : clips) {
        auto clip = std::make_shared<AnimationClip>(data.name);
        for (const ClipCurve& curve : data.curves) clip->SetCurve(curve.path, curve.property, curve.keys);
        // Of two clips with the same name, the later one replaces the earlier.
        player->AddClip(clip, data.name);
    }
}

}  // namespace engine
