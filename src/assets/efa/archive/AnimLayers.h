// The avatar moves in layers: an expression on the head, a pose on the body, and eight spare ones for what she wears.
// Clips are known by their archive and their layer.
#pragma once

#include "engine/base/ValueTypes.h"

namespace Kovrel::Efa {

struct CharacterLayers {
    enum class AnimLayers : int32_t {
        Unknown = 0,  // gets a spare layer
        Head = 1,
        UpperBody = 2,
        LeftArm = 4,
        RightArm = 8,
        LowerBody = 16,
        Arms = LeftArm | RightArm,
        UpperBodyFemale = Head | UpperBody | Arms,
        Other8 = 256,
        Other7 = 512,
        Other6 = 1024,
        Other5 = 2048,
        Other4 = 4096,
        Other3 = 8192,
        Other2 = 16384,
        Other1 = 32768,
        All = 65535,
        ExceptHead = ~Head,
    };
    // The spare layers are this one shifted right by 0 to 7.
    static constexpr int32_t BaseOtherAnimationLayer = int32_t(AnimLayers::Other1);
    static constexpr int32_t TotalOtherAnimationLayers = 8;

    // "3DPackages:Animation:animation.12.efa:Head"
    static std::string ClipName(const std::string& assetId, AnimLayers layer);
};
using AnimLayers = CharacterLayers::AnimLayers;

constexpr AnimLayers operator&(AnimLayers a, AnimLayers b) {
    return AnimLayers(int32_t(a) & int32_t(b));
}
constexpr AnimLayers operator|(AnimLayers a, AnimLayers b) {
    return AnimLayers(int32_t(a) | int32_t(b));
}

}  // namespace Kovrel::Efa

namespace engine {
// By their bits; the last one has the highest. Three bits have no name but their number.
template <>
inline constexpr auto EnumNames<Kovrel::Efa::AnimLayers> = std::to_array<EnumName>({
    {0, "Unknown"},
    {1, "Head"},
    {2, "UpperBody"},
    {4, "LeftArm"},
    {8, "RightArm"},
    {12, "Arms"},
    {15, "UpperBodyFemale"},
    {16, "LowerBody"},
    {32, "32"},
    {64, "64"},
    {128, "128"},
    {256, "Other8"},
    {512, "Other7"},
    {1024, "Other6"},
    {2048, "Other5"},
    {4096, "Other4"},
    {8192, "Other3"},
    {16384, "Other2"},
    {32768, "Other1"},
    {65535, "All"},
    {-2, "ExceptHead"},
});
template <>
inline constexpr bool IsFlagSet<Kovrel::Efa::AnimLayers> = true;
}  // namespace engine

inline std::string Kovrel::Efa::CharacterLayers::ClipName(const std::string& assetId, AnimLayers layer) {
    return assetId + ":" + engine::EnumText(layer);
}
