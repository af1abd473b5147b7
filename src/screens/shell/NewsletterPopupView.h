// A letter in full, with a picture and what lies in its envelope. The button takes that out, once; whoever opens a
// letter may hear in OnClosed that it was put away.
#pragma once

#include "data/ProfileRecords.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"

class NewsletterPopupViewModel : public BaseViewModel {
public:
    std::shared_ptr<::InBoxObject> InBoxObject;
    std::string ImagePath;

    void Init(std::shared_ptr<::InBoxObject> inBoxObject);
    void OnBtnClicked();
    void OnCloseBtnClicked();

private:
    void Collect();
};

class NewsletterPopupView : public UIView<NewsletterPopupViewModel>, public IPopupView {
    DESCRIBED(NewsletterPopupView)
public:
    engine::Ref<engine::Button> Btn, CloseBtn;
    engine::Ref<engine::Text> Title, Msg, BtnText, Coin, Gem, Ticket;
    engine::Ref<engine::SceneObject> CoinContainer, GemContainer, TicketContainer, ImageContainer, SpaceIfNoReward;
    engine::Ref<engine::LayoutElement> MsgRoom;
    engine::Ref<engine::RawImage> Image;
    engine::Ref<engine::Image> CollectButtonImage;
    engine::Color CollectButtonColor, NotCollectButtonColor, CollectTextColor, NotCollectTextColor;

    void FinishInit() override;

private:
    void FitWords();
};
