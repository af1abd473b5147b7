/*
 * Writes a header's title straight from a view-model, after dropping the bindings the view had.
 */
#include "ui/widget/BasicHeaderView.h"

using namespace engine;

void BasicHeaderView::Describe(TypeBuilder<BasicHeaderView>& type) {
    type.Base<UIView<BasicHeaderViewModel>>();
    FIELDS(Panel, Title);
}

void BasicHeaderView::SetItemData(const BasicHeaderViewModel& vm) {
    UnregisterBind();
    Title->SetText(vm.Title);
}
