/*
 * Supplies a picture popup with one contest entry. Init stores the entry and has its equipped
 * products checked, and FinishInit passes the model to the shared Show together with the rank
 * text. Result and Worn return an empty optional when there is no entry.
 */
#include "screens/contest/result/ContestImagePpopupView.h"

#include "data/LocalizationService.h"
#include "engine/base/Text.h"
#include "services/AppDataService.h"
#include "services/ContestService.h"
#include "services/ServiceManager.h"
#include "services/TimeManager.h"

void ContestImagePpopupViewModel::Init(std::shared_ptr<ContestEntityInfo> info) {
    Info = std::move(info);
    if (Info) CheckWorn(Info->equipment_meta.EquippedProducts);
}

std::optional<std::string> ContestImagePpopupViewModel::Result() const {
    if (!Info) return {};
    auto& texts = GlobalNamingText();
    // The rank is text, and both an empty one and "0" count as not ranked. A rank of "12" is shown
    // after the localized word, ahead of any countdown.
    if (!Info->rank.empty() && Info->rank != "0") return engine::Format("{0} {1}", texts.Rank(), Info->rank);
    // A default DateTime stands for no end date, so no countdown is made from it.
    if (Info->vote_ends_date == engine::DateTime()) return {};
    return ServiceManager::Instance()->ContestService->ResultsIn(Info->vote_ends_date);
}

std::optional<ShownLook> ContestImagePpopupViewModel::Worn() const {
    if (!Info) return {};
    return ShownLook{
        Info->zoom_level, Info->bg_path,
        ServiceManager::Instance()->AppDataService->GetProductsByProductId(Info->equipment_meta.EquippedProducts)};
}

void ContestImagePpopupView::Describe(engine::TypeBuilder<ContestImagePpopupView>& type) {
    type.Base<UIView<ContestImagePpopupViewModel>>().Marker<IPopupView>();
    FIELDS(Image, AspectRatioFitter, ContestName, BtnText, Btn, CloseBtn, Rank);
}

void ContestImagePpopupView::FinishInit() {
    UIView::FinishInit();
    Show(*this, *ViewModel(), *Rank);
}
