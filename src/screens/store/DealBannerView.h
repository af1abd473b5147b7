// A wide picture of a deal theme with the time that is left for it, above a list of another screen. A tap opens the
// deal.
#pragma once

#include "data/DataServices.h"
#include "data/Deal.h"
#include "data/ProfileRecords.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Text.h"
#include "ui/view/UIView.h"

class DealBannerViewModel : public BaseViewModel {
public:
    using ThemePtr = std::shared_ptr<DB::DealTheme>;

    ThemePtr DealTheme;
    std::shared_ptr<DealThemeObject> DealThemeObj;  // its end is the banner's
    std::string ImagePath;
    int LayoutElementIndex = 0;  // its place among its neighbours; 0: the first

    // Before the banner is shown, or later for another theme.
    void Init(ThemePtr theme, std::shared_ptr<DealThemeObject> dealThemeObj, int layoutElementIndex);
    void OnBtnClicked();
};

class DealBannerView : public UIView<DealBannerViewModel> {
    DESCRIBED(DealBannerView)
public:
    engine::Ref<engine::Button> Btn;
    engine::Ref<engine::RawImage> Image;
    engine::Ref<engine::SceneObject> LoadingIcon;
    engine::Ref<engine::Text> RemainingTimeText;
    engine::Ref<engine::RectTransform> RemainingTextBackground;
    engine::Ref<engine::LayoutElement> ViewLayoutElement;

    void FinishInit() override;
    void OnDestroyed() override;

private:
    void OnTick();
    void Fit();
    bool fitted_ = false;
};
