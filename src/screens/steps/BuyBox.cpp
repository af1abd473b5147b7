/*
 * Fills the box that offers the unowned products, fits a panel into the height it has, and slides
 * panels in and out by moving their pivot. The functions keep no state of their own; they work on
 * the controls they are given.
 */
#include "screens/steps/BuyBox.h"

#include "data/Deal.h"
#include "data/LocalizationService.h"
#include "engine/base/Text.h"
#include "engine/ui/Canvas.h"
#include "services/ServiceManager.h"
#include "ui/view/BaseView.h"

using namespace engine;

void FillBuyBox(const WornProducts::List& products, const BuyBoxControls& box) {
    if (products.empty()) return;
    auto language = ServiceManager::Instance()->LocalizationService;
    auto& texts = language->GlobalNamingText;
    bool one = products.size() == 1;
    box.Title->SetText(texts.BuyItemWhenSubmitTitle());
    box.Msg->SetText(Format(one ? texts.BuyItemWhenSubmitMsg() : texts.BuyMultiItemWhenSubmitMsg(), products.size()));
    box.BuyText->SetText(one ? texts.Buy() : texts.BuyAll());
    // Coins come after the deal.
    auto deal = WornProducts::DealProduct(products);
    // A deal with a theme replaces the message and the button's text set above; without one those
    // stay.
    if (auto theme = deal ? deal->DealTheme() : nullptr) {
        box.Msg->SetText(Format(texts.DealInLook(), theme->Title()));
        box.BuyText->SetText(texts.Deal());
    }
    if (box.NoText) box.NoText->SetText(texts.ViewItems());
    auto price = WornProducts::PriceOf(products);
    box.CoinContainer->SetActive(price.Coin > 0);
    box.GemContainer->SetActive(price.Gem > 0);
    box.CoinText->SetText(std::to_string(price.Coin));
    box.GemText->SetText(std::to_string(price.Gem));
}

float FitPanel(RectTransform& panel, std::initializer_list<SceneObject*> parts) {
    constexpr float Headline = 110;
    const float room = panel.ParentRect()->Height() - Headline;
    // The height is read anew before each part. With 890 of room and a panel of 950, the first
    // part goes; if that leaves 880, the others stay and 10 is returned. Parts already hidden stay
    // hidden, and the result is negative if it still doesn't fit.
    for (auto* part : parts) part->SetActive(part->ActiveSelf() && panel.Height() <= room);
    return room - panel.Height();
}

Tween SlideTo(const Ref<RectTransform>& panel, float pivot, Ease ease) {
    constexpr float Seconds = 0.4f;
    return Tween::To([panel] { return panel->Pivot().x; },
                     [panel](float x) {
                         panel->SetPivot({x, panel->Pivot().y});
                     },
                     pivot, Seconds)
        .Ease(ease)
        .Target(panel.Get());
}

void SlideAway(BaseView& view, const Ref<RectTransform>& panel, Ease ease) {
    // Set before the slide starts, so no tap gets through during its 0.4 seconds.
    view.Owner().AddComponent<CanvasGroup>().interactable = false;
    SlideTo(panel, 0, ease).OnComplete([model = view.ViewModel()] { model->Close(); });
}
