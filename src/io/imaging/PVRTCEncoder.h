// Packs pictures that the game makes at run time into PVRTC blocks of four bits a pixel, which older iOS devices read.
// Sides are powers of two. Plain pixels are RGBA, rows in the order of the texture.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace engine {
class Texture2D;
}

namespace PVRTCEncoder {

// Throws ArgumentError for sides that aren't powers of two of at least 8, or too few pixels.
std::vector<uint8_t> EncodeToPVRTC(std::span<const uint8_t> rgba, int32_t width, int32_t height);
inline std::vector<uint8_t> EncodeToPVRTC_software(std::span<const uint8_t> rgba, int32_t width, int32_t height) {
    return EncodeToPVRTC(rgba, width, height);
}
// Where a device brings an encoder of its own, this is its place; until then the same one works for all.
inline std::vector<uint8_t> EncodeToPVRTC_native(std::span<const uint8_t> rgba, int32_t width, int32_t height) {
    return EncodeToPVRTC(rgba, width, height);
}
// A new texture without alpha that can't be read back.
std::shared_ptr<engine::Texture2D> Encode(const engine::Texture2D& src);

}  // namespace PVRTCEncoder
