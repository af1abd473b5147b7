/*
 * Shows the view-model's message once the view has finished its setup, and closes the view-model
 * when the tween reports its end.
 */
#include "ui/widget/BubbleAlertView.h"

using namespace engine;

void BubbleAlertView::Describe(TypeBuilder<BubbleAlertView>& type) {
    type.Base<UIView<BubbleAlertViewModel>>();
    FIELDS(Msg);
    METHODS(OnTweenFinished);
}

void BubbleAlertView::FinishInit() {
    UIView::FinishInit();
    Msg->SetText(ViewModel()->Msg);
}

void BubbleAlertView::OnTweenFinished() {
    ViewModel()->Close();
}
