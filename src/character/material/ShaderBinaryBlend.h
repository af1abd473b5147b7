// How large and how finely make-up and tattoos are composed. Base of the compositor, TattooRenderer.
#pragma once

#include "engine/scene/Component.h"

class ShaderBinaryBlend : public engine::Component {
public:
    enum class Quality { R64 = 0, R128, R256, R512, R1024, R2048, R4096 };
    enum class Colorbits { ARGB = 0, RGB565, Default };
};
