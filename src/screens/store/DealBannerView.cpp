/*
 * Shows the picture of a deal theme with a countdown, and opens the deal on a tap. The model's
 * `Init` stores the data and reports it, so a banner that already stands can change to another
 * theme. From there the view works on two paths: each game tick writes the remaining time, and an
 * arriving picture sets the size.
 */
#include "screens/store/DealBannerView.h"

#include "core/SoundManager.h"
#include "game/GameManager.h"
#include "screens/steps/OtherScreens.h"
#include "services/TimeManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;

static constexpr float HeightToWidth = 0.25f;
static constexpr float DrawnHeight = 100;  // that the time's background was made for

void DealBannerViewModel::Init(ThemePtr theme, std::shared_ptr<DealThemeObject> dealThemeObj, int layoutElementIndex) {
    DealTheme = std::move(theme);
    DealThemeObj = std::move(dealThemeObj);
    ImagePath = DealTheme->BannerImagePath();
    LayoutElementIndex = layoutElementIndex;
    // Reported only after all the fields are set, so that a listener finds a theme, a state and a
    // path that belong together. The place among the neighbours isn't reported; `FinishInit`
    // applies it.
    OnPropertyChanged(MEMBER(*this, DealThemeObj));
    OnPropertyChanged(MEMBER(*this, ImagePath));
}
void DealBannerViewModel::OnBtnClicked() {
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    OpenDeals(DealTheme);
}

void DealBannerView::Describe(TypeBuilder<DealBannerView>& type) {
    type.Base<UIView<DealBannerViewModel>>();
    FIELDS(Btn, Image, LoadingIcon, RemainingTimeText, RemainingTextBackground, ViewLayoutElement);
}

void DealBannerView::FinishInit() {
    // Taken off before it is added again below, so a second `FinishInit` doesn't leave two
    // handlers for one banner.
    GameManager::Instance->RemoveOnGameTick({this, &DealBannerView::OnTick});
    UIView::FinishInit();
    auto banner = ViewModel();
    OnTap(MEMBER(*this, Btn), &Model::OnBtnClicked);
    Follow(
        MEMBER(*banner, DealThemeObj), [this] { OnTick(); }, true);
    RegisterBind(banner->Bind(this, MEMBER(*banner, ImagePath), MEMBER(*this, Image)),
                 WhileAlive(this, [this](auto&&...) { Fit(); }), true);
    GetTransform().SetSiblingIndex(banner->LayoutElementIndex);
    GameManager::Instance->AddOnGameTick({this, &DealBannerView::OnTick});
}

void DealBannerView::OnTick() {
    auto banner = ViewModel();
    if (!banner || !banner->DealThemeObj) return;
    RemainingTimeText->SetText(
        UIViewController::GetTimeDisplay(banner->DealThemeObj->EndDate - TimeManager::Instance->CurrentTime()));
}

// As high as a quarter of its width; the time grows along, once.
void DealBannerView::Fit() {
    LoadingIcon->SetActive(false);
    // A width of 400 gives a height of 100 and a scale of 1; a width of 800 gives 200 and 2.
    float width = RectTransform().Width(), height = width * HeightToWidth, scale = height / DrawnHeight;
    ViewLayoutElement->SetPreferredHeight(height);
    RectOf(*Image).SetSize({width, height});
    // The position is multiplied by the scale, so a second run would push it further: at scale 2,
    // 10 becomes 20 and then 40. The sizes above are set from the width and may be set again with
    // each picture.
    if (std::exchange(fitted_, true)) return;
    RemainingTextBackground->SetLocalScale(Vec3(scale));
    RemainingTextBackground->SetAnchoredPosition(RemainingTextBackground->AnchoredPosition() * scale);
}

void DealBannerView::OnDestroyed() {
    // The manager may be gone before the banner is, so it is checked here.
    if (GameManager::Instance) GameManager::Instance->RemoveOnGameTick({this, &DealBannerView::OnTick});
    UIView::OnDestroyed();
}
