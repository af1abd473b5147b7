// Packs pictures that the game makes at run time, such as make-up and tattoos, into ETC1 blocks of 4 by 4 pixels, an
// eighth of their size. Plain pixels are RGBA, rows in the order of the texture.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace engine {
class Texture2D;
}

namespace ETC1Encoder {

// Nothing, with a line in the log, when there are fewer pixels than the size says.
std::vector<uint8_t> EncodeETC1(std::span<const uint8_t> pixels, int32_t width, int32_t height);
std::vector<uint8_t> EncodeETC1Alpha(std::span<const uint8_t> pixels, int32_t width, int32_t height);
void EncodeETC1_Inline(const uint8_t* pixels, int32_t width, int32_t height, uint8_t* dest);

// All levels of a texture, largest first; empty when its pixels can't be read.
std::vector<uint8_t> EncodeBytes(const engine::Texture2D& src);
// The same as a new texture without mip levels that can't be read back; none when the pixels can't be read.
std::shared_ptr<engine::Texture2D> Encode(const engine::Texture2D& src);

// A picture of half the size made of every other block of every other row.
std::vector<uint8_t> HalfScaleETC1(std::span<const uint8_t> etc1Blocks, int32_t width, int32_t height);

}  // namespace ETC1Encoder
