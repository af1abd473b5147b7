// Asks once, after the first entry, whether the player wants to hear when results are out.
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"

class AskForResultNotificationPopupViewModel : public BaseViewModel {
public:
    std::string ImagePath() const { return "Images/2x/IAP/4.etc2.pvr"; }

    void Init() {}
    void OnViewShowing() override {}
    void OnYesBtnClicked();
    void OnNoBtnClicked();
    void Close() override;
};

class AskForResultNotificationPopupView : public UIView<AskForResultNotificationPopupViewModel>, public IPopupView {
    DESCRIBED(AskForResultNotificationPopupView)
public:
    engine::Ref<engine::Button> YesBtn, NoBtn;
    engine::Ref<engine::RawImage> Icon;
    engine::Ref<engine::Text> Title, Msg, YesText, NoText;

    void FinishInit() override;
};
