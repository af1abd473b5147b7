// Announces a new pack of deals with its picture. Developers open it.
#pragma once

#include "data/DataServices.h"
#include "data/Deal.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"

class NewDealPopupViewModel : public BaseViewModel {
public:
    using ThemePtr = std::shared_ptr<DB::DealTheme>;

    ThemePtr DealTheme;
    std::string ImagePath;

    void Init(ThemePtr dealTheme);
    void OnCloseBtnClicked();
    void OnSeeMoreBtnClicked();
};

class NewDealPopupView : public UIView<NewDealPopupViewModel>, public IPopupView {
    DESCRIBED(NewDealPopupView)
public:
    engine::Ref<engine::Text> Title, DescriptionText, SeeMoreText;
    engine::Ref<engine::Button> SeeMoreBtn, CloseBtn;
    engine::Ref<engine::RawImage> Image;

    void FinishInit() override;
};
