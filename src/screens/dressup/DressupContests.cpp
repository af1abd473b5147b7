// Where the dress-up screen meets contests and careers. Their panels follow.
#include "screens/dressup/DressupViewModel.h"
#include "ui/view/UIViewController.h"

void DressupViewModel::OnReviewBtnClicked() {}
void DressupViewModel::OnRequirementClicked(const ContestRequirementElementViewModel&) {}
void DressupViewModel::OnRequirementClicked(const CareerRequirementElementViewModel&) {}
void DressupViewModel::OnContestSubmitedAction() {
    UIViewController::Instance()->CloseView(Shared(*this), true);
}
void DressupViewModel::RefreshContestHub() {}
