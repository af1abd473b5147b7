// Shows a snapshot that was sent in, in a frame of its own.
#pragma once

#include "engine/gpu/Texture.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"

class ConfirmedSubmitPopupViewModel : public BaseViewModel {
public:
    std::shared_ptr<engine::Texture2D> Tex;

    void Init(std::shared_ptr<engine::Texture2D> tex) { Tex = std::move(tex); }
    void OnBtnClicked() {}
};

class ConfirmedSubmitPopupView : public UIView<ConfirmedSubmitPopupViewModel>, public IPopupView {
    DESCRIBED(ConfirmedSubmitPopupView)
public:
    engine::Ref<engine::Image> Image;
    engine::Ref<engine::Text> Title, Value;

    void FinishInit() override;
    void OnClose();  // for its template
};
