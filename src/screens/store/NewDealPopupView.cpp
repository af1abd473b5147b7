#include "screens/store/NewDealPopupView.h"

#include "engine/base/Text.h"
#include "screens/steps/OtherScreens.h"
#include "ui/view/UIViewController.h"

using namespace engine;

void NewDealPopupViewModel::Init(ThemePtr dealTheme) {
    DealTheme = std::move(dealTheme);
    ImagePath = DealTheme->ImagePath();
}
void NewDealPopupViewModel::OnCloseBtnClicked() {
    UIViewController::Instance()->CloseView(*this);
}
void NewDealPopupViewModel::OnSeeMoreBtnClicked() {
    OnCloseBtnClicked();
    OpenDeals(DealTheme);
}

void NewDealPopupView::Describe(TypeBuilder<NewDealPopupView>& type) {
    type.Base<UIView<NewDealPopupViewModel>>().Marker<IPopupView>();
    FIELDS(Title, DescriptionText, SeeMoreText, SeeMoreBtn, CloseBtn, Image);
}

void NewDealPopupView::FinishInit() {
    UIView::FinishInit();
    auto popup = ViewModel();
    Title->SetText(GlobalNamingText().NewPack());
    DescriptionText->SetText(Format(GlobalNamingText().DealRelease(), popup->DealTheme->Title()));
    SeeMoreText->SetText(GlobalNamingText().View());
    OnTap(MEMBER(*this, SeeMoreBtn), &Model::OnSeeMoreBtnClicked);
    OnTap(MEMBER(*this, CloseBtn), &Model::OnCloseBtnClicked);
    Follow(MEMBER(*popup, ImagePath), MEMBER(*this, Image), true);
}
