// The badge that counts what waits for the player: unread letters, results, products that are worn but not owned.
// Without a number it is a plain dot.
#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/view/UIView.h"

class IndicatorViewModel : public BaseViewModel {};

class IndicatorView : public UIView<IndicatorViewModel> {
    DESCRIBED(IndicatorView)
public:
    engine::Ref<engine::Image> IndicatorImage;
    engine::Ref<engine::Text> CountText;
    PROPERTY(Count, int)
    PROPERTY(CanDisplayText, bool)

    void FinishInit() override;

private:
    void Show();
};
