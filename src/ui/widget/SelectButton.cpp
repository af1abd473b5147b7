/*
 * Fills in whichever parts are present, once, and lets a tap flip IsSelected before the owner is
 * called. OnUpdate compares that flag with its cached value and recolours the background on a
 * difference.
 */
#include "ui/widget/SelectButton.h"

#include "engine/base/Log.h"
#include "ui/binding/RawImageBindAction.h"

using namespace engine;

void SelectButton::Describe(TypeBuilder<SelectButton>& type) {
    type.Base<NotifyPropertyBehaviour>();
    FIELDS(Text, RawImage, Background, Btn, BackgroundSelectedColor, BackgroundUnselectedColor);
}

void SelectButton::Init(const std::string& text, const std::string& imagePath,
                        engine::Action<SelectButton&> onClicked) {
    if (isInited_) return Log::Warning("Select button already initialized");
    isInited_ = true;
    if (Text) Text->SetText(text);
    if (RawImage) RawImageBindAction().OnValueChanged(*RawImage, imagePath);
    if (!Btn) return;
    auto choose = [this, onClicked] {
        IsSelected = !IsSelected;
        onClicked(*this);
    };
    RegisterBind(Bind(this, MEMBER(*this, Btn), choose), false);
}

void SelectButton::OnUpdate() {
    // The cache starts as false like IsSelected, so the background keeps the colour it came with
    // until the first change.
    if (!isInited_ || IsSelected == cacheIsSelected_) return;
    cacheIsSelected_ = IsSelected;
    if (Background) Background->SetColor(IsSelected ? BackgroundSelectedColor : BackgroundUnselectedColor);
}
