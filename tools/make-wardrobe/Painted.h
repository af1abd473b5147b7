// Make-up, tattoos and lenses: pictures that are laid over her skin or her eyes, each in an archive of its own.
#pragma once

#include "make-wardrobe/Clothes.h"

namespace wardrobe {

// `drawings` is the folder of the tattoos' drawings.
void MakePainted(const Avatar& avatar, const Row& row, const std::string& drawings, const std::string& path);

}  // namespace wardrobe
