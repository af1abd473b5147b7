#include "ui/view/LoadingView.h"

using namespace engine;

void LoadingView::Describe(TypeBuilder<LoadingView>& type) {
    type.Base<UIView<LoadingViewModel>>();
}
void LoadingView::Init() {
    UIView::Init();
    RectTransform().SetAsLastSibling();
}

void NetworkUnstableView::Describe(TypeBuilder<NetworkUnstableView>& type) {
    type.Base<UIView<NetworkUnstableViewModel>>();
}
void NetworkUnstableView::Init() {
    UIView::Init();
    RectTransform().SetAsLastSibling();
}
