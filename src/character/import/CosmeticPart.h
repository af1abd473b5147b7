// The regions of the avatar's skin whose make-up, tattoos and colours are composed. What is worn or taken off tells
// which of them have to be composed anew.
#pragma once

#include "engine/base/Types.h"

namespace Kovrel::Efa {

enum class CosmeticPart { None = 0, body = 1, LowerLimbs = 2, UpperLimbs = 4, FullBody = 7, Head = 8, All = 15 };

inline CosmeticPart operator|(CosmeticPart a, CosmeticPart b) {
    return CosmeticPart(int(a) | int(b));
}
inline CosmeticPart operator&(CosmeticPart a, CosmeticPart b) {
    return CosmeticPart(int(a) & int(b));
}
inline CosmeticPart& operator|=(CosmeticPart& a, CosmeticPart b) {
    return a = a | b;
}

}  // namespace Kovrel::Efa

template <>
inline constexpr bool engine::IsFlagSet<Kovrel::Efa::CosmeticPart> = true;
