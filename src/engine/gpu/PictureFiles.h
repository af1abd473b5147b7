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

// Twice as long as any side that the game shows or uploads. Longer ones are refused before their pixels take memory.
constexpr int LargestPictureSide = 4096;

// None when the bytes aren't a complete picture, or when a side is too long. Any thread may call it.
std::optional<Picture> ReadPicture(std::span<const uint8_t> bytes);
std::vector<uint8_t> WritePng(int width, int height, std::span<const uint8_t> rgba, bool alpha);
std::vector<uint8_t> WriteJpeg(int width, int height, std::span<const uint8_t> rgba, int quality);

}  // namespace engine
