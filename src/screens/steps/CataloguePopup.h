// Opens a popup whose texts are in the catalogue: PopupTag names them.
#pragma once

#include <functional>
#include <optional>

#include "ui/view/PopupView.h"

// `onYes` runs on the popup's own button. Nothing opens for a tag that the catalogue doesn't know.
void OpenCataloguePopup(const char* tag, std::function<void()> onYes = nullptr, std::optional<PopupButtonInfo> no = {});
