// The catalogue's thumbnails: every piece in one light, at the angle of its kind, with nothing behind it.
#pragma once

#include "make-wardrobe/Clothes.h"

namespace wardrobe {

class Stage;

engine::Picture Photograph(Stage& stage, const Row& row);

}  // namespace wardrobe
