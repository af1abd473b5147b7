// Joins the colour and the alpha picture of a texture, each packed as ETC1, into the one format that graphics chips
// read with alpha, and parts them again. Colours are copied as they are; alpha is packed anew, block by block.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace ETCTranscoder {

// ETC2_RGBA8 blocks from two runs of ETC1 blocks. Throws ArgumentError when there is less alpha than colour.
std::vector<uint8_t> TranscodeCombine(std::span<const uint8_t> etc1Rgb, std::span<const uint8_t> etc1Alpha);
void TranscodeSplit(std::span<const uint8_t> etc2Rgba, std::vector<uint8_t>& etc1Rgb, std::vector<uint8_t>& etc1Alpha);

// In place: the green channel of an ETC1 block as an EAC alpha block.
void ETCTranscodeBlockETC1_R11EAC_Inline(uint8_t block[8]);
// The same, but red decides whether a block of one colour is wholly opaque or clear.
void ETCTranscodeBlockETC1RGB_R11EAC_Inline(uint8_t block[8]);
// In place: an EAC alpha block as a grey ETC1 block.
void ETCTranscodeBlockR11EAC_Etc1_Inline(uint8_t block[8]);
// 16 alpha values, row by row, as an EAC block. Mostly opaque or mostly clear blocks become wholly so.
void EncodeA8_R11_Inline(const uint8_t alpha8[16], uint8_t block[8]);

// The ETC1 block of sixteen white pixels.
const std::array<uint8_t, 8>& OpaqueETC1();

}  // namespace ETCTranscoder
