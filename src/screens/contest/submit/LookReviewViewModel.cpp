/*
 * Remembers which items were worn and owned at the last review, and lets a look be bought or
 * photographed only while both still match. Otherwise the tap just reviews again. Closing takes
 * two passes, so that the view can slide out in between.
 */
#include "screens/contest/submit/LookReviewViewModel.h"

#include "data/Deal.h"
#include "screens/dressup/DressupViewModel.h"
#include "screens/steps/DealThemeLink.h"
#include "screens/steps/OtherScreens.h"
#include "services/WornLook.h"
#include "ui/view/UIViewController.h"

void LookReviewViewModel::Review() {
    worn_ = WornLook::Ids(false);
    owned_ = WornLook::Ids(true);
    NotOwnedItem = WornProducts::NotOwned();
}
bool LookReviewViewModel::IsUpToDate() {
    if (worn_ == WornLook::Ids(false) && owned_ == WornLook::Ids(true)) return true;
    Review();
    return false;
}

void LookReviewViewModel::OnSubmitBtnClicked() {
    if (!IsUpToDate()) return;
    UIViewController::Instance()->CloseView(*this);
    if (DressupViewModel) DressupViewModel->GotoContestSnapShot();
}

void LookReviewViewModel::OnNoBtnClicked() {
    if (DressupViewModel) DressupViewModel->ShowWornItems();
    AnimClose();
}

void LookReviewViewModel::OnBuyBtnClicked() {
    if (!IsUpToDate()) return;
    // Keeps the model alive to the end, as its members are still used after AnimClose.
    auto self = shared_from_this();
    AnimClose();
    if (NotOwnedItem.empty()) return;
    if (auto product = WornProducts::DealProduct(NotOwnedItem)) return ShowDealUI(*product);
    if (!WornProducts::Buy(NotOwnedItem)) return;
    // The purchase changed what is owned; without a new review IsUpToDate would fail and
    // OnSubmitBtnClicked would stop.
    LookReviewViewModel::Review();
    OnSubmitBtnClicked();
}

void LookReviewViewModel::AnimClose() {
    if (!std::exchange(slidesOut_, true)) UIViewController::Instance()->CloseView(*this);
}
// The view slides out first, and then calls again.
void LookReviewViewModel::Close() {
    if (!told_ && DressupViewModel) DressupViewModel->SetIsReviewed(false);
    // The first pass after AnimClose announces the slide and returns; the second finds told_ set
    // and closes.
    if (slidesOut_ && !std::exchange(told_, true)) return OnPropertyChanged(MEMBER(*this, PlayClose));
    BaseViewModel::Close();
}

void LookReviewViewModel::ShowDealUI(const Product& product) {
    auto theme = product.DealTheme();
    if (!theme) return;
    DealThemeLink::Open(theme->DealThemeId);  // one whose time was over begins anew: the look needs it
    OpenDeals(theme);
}
