// How the pixels of a texture lie in memory: as plain bytes, or as the small blocks that graphics chips read directly.
// The numbers of the first formats are known to the data of the game; row 0 is the bottom row.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

namespace engine {

enum class TextureFormat : int32_t {
    None = 0,
    Alpha8 = 1,
    RGB24 = 3,
    RGBA32 = 4,
    ARGB32 = 5,
    RGB565 = 6,
    DXT1 = 10,
    DXT5 = 11,
    PVRTC_RGB2 = 20,
    PVRTC_RGBA2 = 21,
    PVRTC_RGB4 = 22,
    PVRTC_RGBA4 = 23,
    ETC_RGB4 = 30,
    ETC2_RGB = 31,
    ETC2_RGBA1 = 32,
    ETC2_RGBA8 = 33,
};

// One line for each format: a block of blockWidth by blockHeight pixels takes blockBytes; a level has at least
// minBlocks of them on each side.
struct TextureLayout {
    TextureFormat format;
    const char* name;
    int32_t blockWidth, blockHeight, blockBytes, minBlocks;
    bool HasAlpha() const {
        return format == TextureFormat::Alpha8 || format == TextureFormat::RGBA32 || format == TextureFormat::ARGB32 ||
               format == TextureFormat::DXT5 || format == TextureFormat::PVRTC_RGBA2 ||
               format == TextureFormat::PVRTC_RGBA4 || format == TextureFormat::ETC2_RGBA1 ||
               format == TextureFormat::ETC2_RGBA8;
    }
    bool IsBlocks() const { return blockWidth > 1; }
};

inline constexpr auto TextureLayouts = std::to_array<TextureLayout>({
    {TextureFormat::Alpha8, "Alpha8", 1, 1, 1, 1},
    {TextureFormat::RGB24, "RGB24", 1, 1, 3, 1},
    {TextureFormat::RGBA32, "RGBA32", 1, 1, 4, 1},
    {TextureFormat::ARGB32, "ARGB32", 1, 1, 4, 1},
    {TextureFormat::RGB565, "RGB565", 1, 1, 2, 1},
    {TextureFormat::DXT1, "DXT1", 4, 4, 8, 1},
    {TextureFormat::DXT5, "DXT5", 4, 4, 16, 1},
    {TextureFormat::PVRTC_RGB2, "PVRTC_RGB2", 8, 4, 8, 2},
    {TextureFormat::PVRTC_RGBA2, "PVRTC_RGBA2", 8, 4, 8, 2},
    {TextureFormat::PVRTC_RGB4, "PVRTC_RGB4", 4, 4, 8, 2},
    {TextureFormat::PVRTC_RGBA4, "PVRTC_RGBA4", 4, 4, 8, 2},
    {TextureFormat::ETC_RGB4, "ETC_RGB4", 4, 4, 8, 1},
    {TextureFormat::ETC2_RGB, "ETC2_RGB", 4, 4, 8, 1},
    {TextureFormat::ETC2_RGBA1, "ETC2_RGBA1", 4, 4, 8, 1},
    {TextureFormat::ETC2_RGBA8, "ETC2_RGBA8", 4, 4, 16, 1},
});

constexpr const TextureLayout* LayoutOf(TextureFormat format) {
    for (auto& layout : TextureLayouts)
        if (layout.format == format) return &layout;
    return nullptr;
}

// Bytes of one level of width by height pixels; 0 for a format that isn't listed.
constexpr int64_t LevelBytes(TextureFormat format, int64_t width, int64_t height) {
    const TextureLayout* layout = LayoutOf(format);
    if (!layout) return 0;
    auto blocks = [&](int64_t side, int32_t block) {
        return std::max<int64_t>((side + block - 1) / block, layout->minBlocks);
    };
    return blocks(width, layout->blockWidth) * blocks(height, layout->blockHeight) * layout->blockBytes;
}

}  // namespace engine
