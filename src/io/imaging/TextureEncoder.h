// Packs a finished texture into the format of the device, so that the avatar's clothes take an eighth of the memory.
#pragma once

#include <cstdint>
#include <memory>

namespace engine {
class Texture2D;
}

class TextureEncoder {
public:
    enum class CompFormat : int32_t { Default = 0, ETC1 = 1, PVRTC = 2 };

    // None for other sources than plain RGB and RGBA; the reason is in the log. Throws when the pixels can't be read.
    static std::shared_ptr<engine::Texture2D> Compress(const std::shared_ptr<engine::Texture2D>& source,
                                                       CompFormat target = CompFormat::Default);
};
