#include "screens/shell/NewsletterPopupView.h"

#include "screens/steps/OtherScreens.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

using namespace engine;

void NewsletterPopupViewModel::Init(std::shared_ptr<::InBoxObject> inBoxObject) {
    InBoxObject = std::move(inBoxObject);
    ImagePath = InBoxObject->DescriptionImage;
}

void NewsletterPopupViewModel::OnBtnClicked() {
    if (!std::exchange(InBoxObject->IsRewarded, true)) Collect();
    InBoxObject->IsRead = true;
    UserDataService()->UpdateInBoxObject(InBoxObject, true);
    UIViewController::Instance()->CloseView(*this);
}

void NewsletterPopupViewModel::Collect() {
    auto give = [](CurrencyType type, int amount) {
        if (amount > 0) GiveCurrency(type, amount, TransactionPlace::NONE);
    };
    give(CurrencyType::CURRENCY_COIN, InBoxObject->RewardCoin);
    give(CurrencyType::CURRENCY_GEM, InBoxObject->RewardGem);
    give(CurrencyType::CURRENCY_TICKET, InBoxObject->RewardTicket);
    GiveProduct(InBoxObject->RewardProduct);
}

void NewsletterPopupViewModel::OnCloseBtnClicked() {
    UIViewController::Instance()->CloseView(*this);
}

void NewsletterPopupView::Describe(TypeBuilder<NewsletterPopupView>& type) {
    type.Base<UIView<NewsletterPopupViewModel>>().Marker<IPopupView>();
    FIELDS(Btn, CloseBtn, Title, Msg, BtnText, Coin, Gem, Ticket, CoinContainer, GemContainer, TicketContainer,
           ImageContainer, SpaceIfNoReward, MsgRoom, Image, CollectButtonImage, CollectButtonColor,
           NotCollectButtonColor, CollectTextColor, NotCollectTextColor);
}

void NewsletterPopupView::FinishInit() {
    UIView::FinishInit();
    auto model = ViewModel();
    const ::InBoxObject& letter = *model->InBoxObject;
    bool hasReward = letter.HasReward();
    OnTap(MEMBER(*this, Btn), &Model::OnBtnClicked);
    OnTap(MEMBER(*this, CloseBtn), &Model::OnCloseBtnClicked);
    Title->SetText(letter.Title);
    Msg->SetText(letter.FullDescription.empty() ? letter.ShortDescription : letter.FullDescription);
    BtnText->SetText(!letter.ButtonText.empty() ? letter.ButtonText
                     : hasReward                ? GlobalNamingText().Collect()
                                                : GlobalNamingText().Okay());
    Btn->Owner().SetActive(!letter.IsRewarded);
    auto showAmount = [](SceneObject& container, engine::Text& text, int amount) {
        container.SetActive(amount > 0);
        text.SetText(std::to_string(amount));
    };
    showAmount(*CoinContainer, *Coin, letter.RewardCoin);
    showAmount(*GemContainer, *Gem, letter.RewardGem);
    showAmount(*TicketContainer, *Ticket, letter.RewardTicket);
    ImageContainer->SetActive(!model->ImagePath.empty());
    Follow(MEMBER(*model, ImagePath), MEMBER(*this, Image), true);
    CollectButtonImage->SetColor(hasReward ? CollectButtonColor : NotCollectButtonColor);
    BtnText->SetColor(hasReward ? CollectTextColor : NotCollectTextColor);
    SpaceIfNoReward->SetActive(!hasReward);
    FitWords();
}

// Whatever is written, the button and the cross stay on the screen.
void NewsletterPopupView::FitWords() {
    constexpr float Margin = 60;
    float words = engine::RectOf(*Msg).Height();
    MsgRoom->SetPreferredHeight(words);
    float over = TweenTarget->Height() + 2 * Margin - RectTransform().Height();
    if (over > 0) MsgRoom->SetPreferredHeight(std::max(words - over, 0.f));
}
