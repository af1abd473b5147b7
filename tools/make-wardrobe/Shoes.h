// Open shoes: a shell that a cobbler's last would give, drawn around her foot from the edge of the sole to the opening.
#pragma once

#include "make-wardrobe/Woman.h"

namespace wardrobe {

// Both of them; pointed and on slim heels when they are `high`, else soft and flat.
Shape MakeShoes(const Woman& her, bool high);

}  // namespace wardrobe
