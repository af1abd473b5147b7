// An answer of a poll: words, a picture or both. A tap chooses it, another tap takes that back.
#pragma once

#include "core/binding/NotifyPropertyBehaviour.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

class SelectButton : public NotifyPropertyBehaviour {
    DESCRIBED(SelectButton)
public:
    // Each may be none.
    engine::Ref<engine::Text> Text;
    engine::Ref<engine::RawImage> RawImage;
    engine::Ref<engine::Image> Background;
    engine::Ref<engine::Button> Btn;
    engine::Color BackgroundSelectedColor, BackgroundUnselectedColor;
    bool IsSelected = false;

    // Once. `onClicked` comes after the choice has changed.
    void Init(const std::string& text, const std::string& imagePath, engine::Action<SelectButton&> onClicked);
    void Set(bool select) { IsSelected = select; }
    void OnUpdate() override;

private:
    bool cacheIsSelected_ = false, isInited_ = false;
};
