/*
 * Fills a popup from one contest goal and lets either of two buttons close it; Init must have
 * supplied the goal before FinishInit reads it.
 */
#include "screens/contest/ContestGoalPopupView.h"

#include "core/SoundManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;

void ContestGoalPopupViewModel::Init(std::shared_ptr<DB::ContestGoal> contestGoal) {
    ContestGoal = std::move(contestGoal);
    // Read once, here. If the path is empty, FinishInit hides the whole image container.
    ImagePath = ContestGoal->ImagePath();
}
void ContestGoalPopupViewModel::OnBtnClicked() {
    // The sound is all that sets this button apart from the close button.
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    OnCloseBtnClicked();
}
void ContestGoalPopupViewModel::OnCloseBtnClicked() {
    UIViewController::Instance()->CloseView(*this);
}

void ContestGoalPopupView::Describe(TypeBuilder<ContestGoalPopupView>& type) {
    type.Base<UIView<ContestGoalPopupViewModel>>().Marker<IPopupView>();
    FIELDS(Btn, CloseBtn, Title, Msg, BtnText, Image, ImageContainer);
}

void ContestGoalPopupView::FinishInit() {
    UIView::FinishInit();
    auto model = ViewModel();
    OnTap(MEMBER(*this, Btn), &Model::OnBtnClicked);
    OnTap(MEMBER(*this, CloseBtn), &Model::OnCloseBtnClicked);
    Title->SetText(model->ContestGoal->Title());
    Msg->SetText(model->ContestGoal->Description());
    BtnText->SetText(GlobalNamingText().Okay());
    Follow(MEMBER(*model, ImagePath), MEMBER(*this, Image), true);
    ImageContainer->SetActive(!model->ImagePath.empty());
}
