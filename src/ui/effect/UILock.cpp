/*
 * Switches a control between locked and open, and lays a nearly invisible button over it that
 * catches taps while it is locked. SetLock does the switching and calls Init first, so the
 * original colour is known before any tint. The button is made once, on the first lock or when
 * CanCreateMask asks for it, and is then only shown or hidden.
 */
#include "ui/effect/UILock.h"

#include "core/UserPreferenceService.h"
#include "engine/ui/LayoutGroups.h"
#include "game/GameManager.h"
#include "services/ServiceManager.h"

using namespace engine;

void UILock::Describe(TypeBuilder<UILock>& type) {
    type.Base<Component>();
    FIELDS(TargetToggle, TargetButton, TargetImage, LockIcon, LockColor, DisplayIconWhenLock, CanCreateMask);
}

// Runs once, from OnStart or from an earlier SetLock. A second run would take the lock colour for
// the default one and hide the icon again.
void UILock::Init() {
    if (std::exchange(inited_, true)) return;
    if (TargetImage) defaultColor_ = TargetImage->GetColor();
    if (LockIcon) LockIcon->Owner().SetActive(false);
}

void UILock::SetLock(bool isLock, Action<> lockAction) {
    auto preferences = ServiceManager::Instance()->UserPreferenceService;
    // Only a stored false turns locking off; without the key it works.
    if (preferences->HasKey(UserPreferenceTag::CanFeatureLock) &&
        !preferences->GetBool(UserPreferenceTag::CanFeatureLock)) {
        return;
    }
    if (isLock == isLocked_) return;
    Init();
    onButtonClicked_ = std::move(lockAction);
    if (TargetToggle) TargetToggle->SetInteractable(!isLock);
    if (TargetButton) TargetButton->SetInteractable(!isLock);
    if (TargetImage && !isLock) TargetImage->SetColor(defaultColor_);
    if (TargetImage && isLock && LockColor != Color::White) TargetImage->SetColor(LockColor);
    if (LockIcon) LockIcon->Owner().SetActive(isLock && DisplayIconWhenLock);
    if (isLock) CreateMaskButton();
    if (maskBtn_) maskBtn_->Owner().SetActive(isLock);
    isLocked_ = isLock;
}

void UILock::OnLateUpdate() {
    if (!std::exchange(CanCreateMask, false)) return;
    CreateMaskButton();
    maskBtn_->Owner().SetActive(true);
}

void UILock::CreateMaskButton() {
    if (maskBtn_) return;
    auto& object = SceneObject::CreateWith<RectTransform>("MaskBtn", GetTransform().Parent());
    // The button is a sibling of the lock, so a layout group on the parent would otherwise give it
    // a place of its own.
    object.AddComponent<LayoutElement>().SetIgnoreLayout(true);
    object.AddComponent<Image>().SetColor({1, 1, 1, 0.001f});  // can't be seen, but can be tapped
    maskBtn_ = &object.AddComponent<Button>();
    // The action is looked up at the tap, so a later SetLock can replace it without a new button.
    maskBtn_->onClick.Add([self = Ref(this)] {
        if (self) self->onButtonClicked_();
    });
    // Once the lock's own rectangle stands.
    GameManager::Instance->DelayFrame(2, [self = Ref(this), button = maskBtn_] {
        RectTransform* own = self ? RectTransform::From(*self) : nullptr;
        if (!own || !button) return;
        auto& cover = RectOf(*button);
        // Both share a parent, so equal anchors, pivot, size and position give the same rectangle.
        // It is copied once and doesn't follow later moves.
        cover.SetAnchors(own->AnchorMin(), own->AnchorMax());
        cover.SetPivot(own->Pivot());
        cover.SetSizeDelta(own->SizeDelta());
        cover.SetAnchoredPosition(own->AnchoredPosition());
    });
}
