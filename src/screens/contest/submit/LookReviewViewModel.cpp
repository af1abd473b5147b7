#include "screens/contest/submit/LookReviewViewModel.h"

#include "data/Deal.h"
#include "screens/dressup/DressupViewModel.h"
#include "screens/steps/DealThemeLink.h"
#include "screens/steps/OtherScreens.h"
#include "ui/view/UIViewController.h"

void LookReviewViewModel::OnSubmitBtnClicked() {
    UIViewController::Instance()->CloseView(*this);
    if (DressupViewModel) DressupViewModel->GotoContestSnapShot();
}

void LookReviewViewModel::OnNoBtnClicked() {
    if (DressupViewModel) DressupViewModel->UserEquipmentClicked();
    AnimClose();
}

void LookReviewViewModel::OnBuyBtnClicked() {
    auto self = shared_from_this();
    AnimClose();
    if (NotOwnedItem.empty()) return;
    if (auto product = WornProducts::DealProduct(NotOwnedItem)) return ShowDealUI(*product);
    if (!WornProducts::Buy(NotOwnedItem)) return;
    if (DressupViewModel) DressupViewModel->UpdateElement();
    OnSubmitBtnClicked();
}

void LookReviewViewModel::AnimClose() {
    if (!std::exchange(slidesOut_, true)) UIViewController::Instance()->CloseView(*this);
}
// The view slides out first, and then calls again.
void LookReviewViewModel::Close() {
    if (slidesOut_ && !std::exchange(told_, true)) return OnPropertyChanged(MEMBER(*this, PlayClose));
    BaseViewModel::Close();
}

void LookReviewViewModel::ShowDealUI(const Product& product) {
    auto theme = product.DealTheme();
    if (!theme) return;
    DealThemeLink::Open(theme->DealThemeId);  // one whose time was over begins anew: the look needs it
    OpenDeals(theme);
}
