// Bags and jewellery, which the data package lacks: they are modelled from rings, tubes and boxes by what the table
// says of them.
#pragma once

#include "make-wardrobe/Clothes.h"

namespace wardrobe {

void MakeModelled(const Avatar& avatar, const Row& row, const std::string& path);

}  // namespace wardrobe
