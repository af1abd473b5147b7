#include "ui/effect/HighlightMask.h"

using namespace engine;

void HighlightMask::Describe(TypeBuilder<HighlightMask>& type) {
    type.Base<Component>();
    FIELDS(Mask, Background, MaskButton, BackgroundButton);
    METHODS(OnMaskBtnClicked, OnBgBtnClicked);
}

void HighlightMask::SetButtonCallback(Action<> maskCb, Action<> BgCb) {
    MaskButtonCallback = std::move(maskCb);
    BackgroundButtonCallback = std::move(BgCb);
}
void HighlightMask::OnMaskBtnClicked() {
    MaskButton->Owner().SetActive(false);
    BackgroundButton->Owner().SetActive(false);
    MaskButtonCallback();
}
void HighlightMask::OnBgBtnClicked() {
    BackgroundButtonCallback();
}
