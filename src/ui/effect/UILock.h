// Keeps a feature closed until the player is ready for it: its control stops reacting, a lock is shown, and a tap tells
// the player how to open it.
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Toggle.h"

class UILock : public engine::Component {
    DESCRIBED(UILock)
public:
    // Set in the view; whatever is missing is left out.
    engine::Ref<engine::Toggle> TargetToggle;
    engine::Ref<engine::Button> TargetButton;
    engine::Ref<engine::Image> TargetImage;
    engine::Ref<engine::Image> LockIcon;
    engine::Color LockColor = engine::Color::White;  // of TargetImage while locked; white leaves it
    bool DisplayIconWhenLock = true;
    bool CanCreateMask = false;  // catches taps from the end of this frame on, locked or not

    // `lockAction` runs on each tap while locked. Without a change of state nothing happens.
    void SetLock(bool isLock, engine::Action<> lockAction);
    bool IsLocked() const { return isLocked_; }
    void CreateMaskButton();

    void OnStart() override { Init(); }
    void OnLateUpdate() override;

private:
    void Init();
    engine::Color defaultColor_ = engine::Color::White;
    bool inited_ = false, isLocked_ = false;
    engine::Ref<engine::Button> maskBtn_;
    engine::Action<> onButtonClicked_;
};
