// Opens a popup whose texts are in the catalogue: PopupTag names them.
#pragma once

#include <functional>
#include <optional>

#include "ui/view/PopupView.h"

// `onYes` runs on the popup's own button. False when the catalogue doesn't know the tag: nothing opens then.
bool OpenCataloguePopup(const char* tag, std::function<void()> onYes = nullptr, std::optional<PopupButtonInfo> no = {});
