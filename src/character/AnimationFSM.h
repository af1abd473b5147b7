// What the end of a clip carries with it: whom to tell, and for which archive it was first made. The older avatar has
// one for each of its layers.
#pragma once

#include "engine/anim/Clip.h"

namespace Kovrel::Efa {
class EfaLoader;
}

class AnimationFSM : public engine::Object {
public:
    using Event = std::shared_ptr<engine::AnimationEvent>;
    std::function<void(const Event&)> EndAction;
    std::shared_ptr<Kovrel::Efa::EfaLoader> theObject;
};
