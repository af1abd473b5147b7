/*
 * Puts both waiting signs in front of their siblings as they wake.
 */
#include "ui/view/LoadingView.h"

using namespace engine;

void LoadingView::Init() {
    UIView::Init();
    RectTransform().SetAsLastSibling();
}

void NetworkUnstableView::Init() {
    UIView::Init();
    RectTransform().SetAsLastSibling();
}
