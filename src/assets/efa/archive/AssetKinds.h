// The words by which the catalogue says what a product is: an archive of its own, or a colour or a face shape that
// stands in the catalogue itself.
#pragma once

#include <array>

namespace Kovrel::Efa {

struct JsonType {
    static constexpr const char *None = "none", *FaceShape = "face_shape", *SkinColor = "skin_color",
                                *EyeColor = "eye_color", *LipColor = "lip_color", *EyebrowColor = "eyebrow_color",
                                *EyelashColor = "eyelash_color";
    static constexpr std::array AllTypes{None, FaceShape, SkinColor, EyeColor, LipColor, EyebrowColor, EyelashColor};
};

struct AssetType {
    static constexpr const char *Efa = "efa", *Json = "json";
    static constexpr std::array AllTypes{Efa, Json};
};

}  // namespace Kovrel::Efa
