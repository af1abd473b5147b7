/*
 * Lets a change of either property run the same Show, which works out both visibilities and the
 * text anew, so the order in which Count and CanDisplayText are set makes no difference.
 */
#include "ui/widget/IndicatorView.h"

using namespace engine;

void IndicatorView::Describe(TypeBuilder<IndicatorView>& type) {
    type.Base<UIView<IndicatorViewModel>>();
    FIELDS(IndicatorImage, CountText, Count, CanDisplayText);
}

void IndicatorView::FinishInit() {
    UIView::FinishInit();
    RegisterBind(Bind(this, MEMBER(*this, Count), &IndicatorView::Show), true);
    RegisterBind(Bind(this, MEMBER(*this, CanDisplayText), &IndicatorView::Show), true);
}

void IndicatorView::Show() {
    IndicatorImage->Owner().SetActive(Count > 0);
    CountText->Owner().SetActive(Count > 0 && CanDisplayText);
    CountText->SetText(std::to_string(Count));
}
