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
void HighlightMask::BringForward(SceneObject& words) {
    if (copy_) Destroy(copy_.Get());
    words_ = &words;
    copy_ = &Instantiate(words, &GetTransform());
}
// The target may still be on its way in with its screen, or be moved by a list that grows.
void HighlightMask::OnLateUpdate() {
    if (copy_ && words_) {
        copy_->SetActive(words_->Active());
        copy_->GetTransform().SetPosition(words_->GetTransform().Position());
        copy_->GetTransform().SetLocalScale(words_->GetTransform().LocalScale());
    }
    if (!Target) return;
    Vec3 place = Target->Position();  // all layers share the pixels of the screen
    if (Mask->Size() == Target->Size() && glm::distance(Mask->Position(), place) < 0.5f) return;
    Mask->SetAnchors(Vec2(0.5f), Vec2(0.5f));
    Mask->SetPivot(Target->Pivot());
    Mask->SetSizeDelta(Target->Size());
    Mask->SetPosition(place);
}
void HighlightMask::OnMaskBtnClicked() {
    MaskButton->Owner().SetActive(false);
    BackgroundButton->Owner().SetActive(false);
    if (copy_) Destroy(copy_.Get());  // the words themselves stay with their screen
    MaskButtonCallback();
}
void HighlightMask::OnBgBtnClicked() {
    BackgroundButtonCallback();
}
