/*
 * Binds the career screen's one button, so that a click goes to the view model.
 */
#include "screens/contest/CareerView.h"

void CareerView::Describe(engine::TypeBuilder<CareerView>& type) {
    type.Base<UIView<CareerViewModel>>();
    FIELDS(Btn);
}

void CareerView::FinishInit() {
    UIView::FinishInit();
    RegisterBind(Bind(this, MEMBER(*this, Btn), [this] { ViewModel()->OnBtnClicked(); }), false);
}
