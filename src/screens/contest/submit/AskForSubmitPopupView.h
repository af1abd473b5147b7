// The last question before a look is sent in: the snapshot, Yes and No.
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/contest/submit/AskForSubmitPopupViewModel.h"
#include "ui/view/UIView.h"

class AskForSubmitPopupView : public UIView<AskForSubmitPopupViewModel> {
    DESCRIBED(AskForSubmitPopupView)
public:
    engine::Ref<engine::RawImage> Image;
    engine::Ref<engine::Button> YesBtn, NoBtn;
    engine::Ref<engine::Text> Title, YesText, NoText;

    void FinishInit() override;
    void OnDestroyed() override;
};
