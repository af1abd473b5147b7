// The daily gift as one card that stands alone. It grows to its height when it opens.
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/shell/DailyGift.h"
#include "ui/view/UIView.h"

class DailyBonusViewModel : public DailyGiftViewModel {
public:
    bool UpdateUI = false;  // its change asks the view to redraw

    void Init() {}
    void OnCollectBtnClicked();
};

class DailyBonusView : public UIView<DailyBonusViewModel> {
    DESCRIBED(DailyBonusView)
public:
    engine::Ref<engine::Button> Btn;
    engine::Ref<engine::Text> Title, Description;
    engine::Ref<engine::Image> Background, GemImage;  // the first while there is a gift
    engine::Ref<engine::LayoutElement> LayoutElement;

    void FinishInit() override;
    void UpdateUI(std::function<void()> OnComplete);
};
