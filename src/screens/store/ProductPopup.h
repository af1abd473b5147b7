// What the popups have in common that show one product and go by themselves.
#pragma once

#include "data/DataServices.h"
#include "data/Product.h"
#include "engine/ui/Image.h"
#include "ui/view/BaseViewModel.h"

namespace ProductPopup {

inline constexpr float Seconds = 3;

void ShowIcon(const engine::Ref<engine::Image>& icon, const DB::Product& product);
void CloseLater(const std::shared_ptr<BaseViewModel>& model);

}  // namespace ProductPopup
