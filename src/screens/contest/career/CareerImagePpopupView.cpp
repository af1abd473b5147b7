#include "screens/contest/career/CareerImagePpopupView.h"

#include "data/LocalizationService.h"
#include "engine/base/Text.h"
#include "screens/steps/CareerPicture.h"
#include "services/CareerService.h"
#include "services/ContestService.h"
#include "services/ServiceManager.h"

void CareerImagePpopupViewModel::Init(std::shared_ptr<CareerInfo> info) {
    Info = std::move(info);
    if (!Info) return;
    career_ = ServiceManager::Instance()->CareerService->GetCareer(Info->CareerId);
    CheckWorn(Info->WearIdList);
}

std::string CareerImagePpopupViewModel::Name() const {
    return career_ ? career_->Title() : "";
}
void CareerImagePpopupViewModel::FindPicture(std::function<void(const std::string&)> found) const {
    if (Info) CareerPicture::Find(Info, std::move(found));
}

std::optional<std::string> CareerImagePpopupViewModel::Result() const {
    auto& texts = GlobalNamingText();
    if (Info && Info->HasResult()) {
        return engine::Format("{0} {1}", texts.Rank(), Info->GetRank());
    }
    if (!Info || !career_ || Info->Status != CareerStatus::SUBMITED) return {};
    return career_->IsWaitingForResult() ? ServiceManager::Instance()->ContestService->ResultsIn(Info->ResultDate)
                                         : texts.CareerResultMsg();
}

std::optional<ShownLook> CareerImagePpopupViewModel::Worn() const {
    if (!career_) return {};
    return ShownLook{career_->OptionalZoomLevel, career_->FashionPath(), Info->WearList()};
}

void CareerImagePpopupView::Describe(engine::TypeBuilder<CareerImagePpopupView>& type) {
    type.Base<UIView<CareerImagePpopupViewModel>>().Marker<IPopupView>();
    FIELDS(Image, AspectRatioFitter, ContestName, BtnText, Btn, CloseBtn, Score);
}

void CareerImagePpopupView::FinishInit() {
    UIView::FinishInit();
    Show(*this, *ViewModel(), *Score);
}
