// PNG and JPEG bytes to pixels and back, for textures. Rows are bottom first on our side and top first in the files.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace engine {

struct Picture {
    int width = 0, height = 0;
    std::vector<uint8_t> rgba;
};

// None when the bytes aren't a complete picture, or when a side is longer than `largestSide`. Any thread may call it.
std::optional<Picture> ReadPicture(std::span<const uint8_t> bytes, int largestSide = 16384);
std::vector<uint8_t> WritePng(int width, int height, std::span<const uint8_t> rgba, bool alpha);
std::vector<uint8_t> WriteJpeg(int width, int height, std::span<const uint8_t> rgba, int quality);

}  // namespace engine
