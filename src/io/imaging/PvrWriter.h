// Packs the pictures that we ship into PVR files with ETC2 blocks. It takes its time for the best blocks, so only our
// tools use it; what the game packs while it runs goes through ETC1Encoder.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/gpu/PictureFiles.h"

namespace PvrWriter {

// Three or four channels, whichever the picture needs. `levels` adds the smaller copies that 3D textures want.
std::vector<uint8_t> Write(const engine::Picture& picture, bool levels = false);

// One block of 4 by 4 RGBA pixels, row by row.
void PackBlock(const uint8_t rgba[64], uint8_t block[8]);

}  // namespace PvrWriter
