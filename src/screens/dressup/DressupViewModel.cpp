#include "screens/dressup/DressupViewModel.h"

#include "screens/dressup/FilterInfo.h"

DressupViewModel::DressupViewModel() {
    SelectSubProductTab = SubProductTab::SubTabCategory;
    SelectMainTab = DressupMainTab::ProductTab;
    ShowProductTabFilterBtn = IsExpanded = true;
}

std::string DressupViewModel::dressupBackground() const {
    return Contest ? Contest->FashionPath() : Career ? Career->FashionPath() : "";
}

void DressupViewModel::InitContest(std::shared_ptr<Kovrel::KVS::DB::Contest> c) {
    Contest = std::move(c);
    Init();
}
void DressupViewModel::InitCareer(std::shared_ptr<Kovrel::KVS::DB::Career> c) {
    Career = std::move(c);
    CheckAndEnableTutorial();
    Init();
}
void DressupViewModel::InitProfileSnapShot() {
    ShowProfileSnapShotReadyBtn = true;
    Init();
}
void DressupViewModel::Init() {}
void DressupViewModel::Close() {
    BaseViewModel::Close();
}

void DressupViewModel::OnMainToggled(DressupMainTab, bool) {}
void DressupViewModel::OnSubProductToggle(SubProductTab, bool) {}
void DressupViewModel::SetBrandList(int) {}
void DressupViewModel::OnCategorySelected(BasicIconElementViewModel&) {}
void DressupViewModel::OnBrandSelected(BasicIconElementViewModel&) {}
int DressupViewModel::GridCapacity() const {
    return MaxProductsCount;
}
DressupViewModel::Cells DressupViewModel::FetchProductList() {
    return {};
}
void DressupViewModel::OnFilterClicked() {}
void DressupViewModel::OnFilterApplied(const FilterElements&, DressupMainTab) {}
void DressupViewModel::OnRequirementClicked(const ContestRequirementElementViewModel&) {}
void DressupViewModel::OnRequirementClicked(const CareerRequirementElementViewModel&) {}
void DressupViewModel::OnPositionerMoved(float) {}
void DressupViewModel::OnWearingButtonClicked(DressupElementViewModel&) {}
void DressupViewModel::OnUserEquipmentProductClicked(DressupElementViewModel&) {}
void DressupViewModel::SetProductPreviewViewModel(std::shared_ptr<::ProductPreviewViewModel> vm) {
    ProductPreviewViewModel = std::move(vm);
}
void DressupViewModel::UpdateElement() {}
void DressupViewModel::UndoBtnClicked() {}
void DressupViewModel::RedoBtnClicked() {}
void DressupViewModel::UserEquipmentClicked() {}
void DressupViewModel::CheckRequirement() {}
void DressupViewModel::OnReviewBtnClicked() {}
void DressupViewModel::OnDealBtnClicked() {}
void DressupViewModel::GotoContestSnapShot() {}
void DressupViewModel::OnSnapShotBtnClicked() {}
void DressupViewModel::OnProfileSnapShotReadyBtnClicked() {}
void DressupViewModel::OnProfileSnapShotBtnClicked() {}
