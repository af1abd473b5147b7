// Turns block-compressed pictures back into plain pixels, for read-back and for graphics chips that can't read a format
// themselves. Plain functions without state: any thread may call them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "engine/gpu/TextureFormat.h"

namespace engine {

bool CanDecodeBlocks(TextureFormat format);

// Writes width * height RGBA pixels, rows in the order of the blocks. Throws FormatError when `blocks` is shorter than
// the level needs, NotSupportedError for a format that has no blocks.
void DecodeBlocks(TextureFormat format, int width, int height, std::span<const uint8_t> blocks, uint8_t* rgba);

// One block, 16 RGBA pixels row by row.
void DecodeEtc1Block(const uint8_t block[8], uint8_t rgba[64]);
// The alpha half of an ETC2_RGBA8 block: 16 values row by row, each `stride` bytes after the other.
void DecodeEacBlock(const uint8_t block[8], uint8_t* alpha, size_t stride);

}  // namespace engine
