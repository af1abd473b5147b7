// A picture as the contest server takes it: a JPEG file, written as text. Packing one takes longer than a frame.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/run/Task.h"

namespace engine {
class Texture2D;
}

struct PackedPicture {
    std::vector<uint8_t> Jpeg;
    std::string Text;

    // The pixels are read inside the call, so the texture may change or go at once; the rest is done on the pool. A
    // small one has half as many bytes, for weak lines.
    static engine::Task<PackedPicture> Pack(const engine::Texture2D& image, bool small = false);
};
