// The whole wardrobe, made once and kept: a changed line of the table makes its own piece again.
#pragma once

#include <string>

namespace wardrobe {

// `project` has content/wardrobe.csv, `package` the unpacked data package, `assets` is the folder of the asset host.
// With `firstOnly` just her and what everybody begins with. False when a piece could not be made; the others are.
bool MakeWardrobe(const std::string& project, const std::string& package, const std::string& assets, bool firstOnly);

}  // namespace wardrobe
