/*
 * Connects the screen's one button to the view model, whose handler does nothing.
 */
#include "screens/contest/career/CareerView.h"

void CareerView::Describe(engine::TypeBuilder<CareerView>& type) {
    type.Base<UIView<CareerViewModel>>();
    FIELDS(Btn);
}

void CareerView::FinishInit() {
    UIView::FinishInit();
    OnTap(MEMBER(*this, Btn), &Model::OnBtnClicked);
}
