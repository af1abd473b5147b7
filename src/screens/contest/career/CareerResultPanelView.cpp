/*
 * Completes a career, presents its result and pays coins for the stars it added. The view model's
 * Init does the completing and then raises CanStartAnimation, either at once or after an
 * explanatory popup. The view follows that property: PlayResult runs the count and the stars, and
 * the end of the star animation brings in the buttons. Watching a video doubles the reward, which
 * reaches the view through announced properties. The Done button leads to Close, where the payment
 * is made at most once.
 */
#include "screens/contest/career/CareerResultPanelView.h"

#include "core/SoundManager.h"
#include "core/util/ImageExtensions.h"
#include "core/util/ToggleExtensions.h"
#include "data/LocalizationService.h"
#include "data/MainUIAtlas.h"
#include "data/Product.h"
#include "screens/dressup/DressupElementListAdapter.h"
#include "screens/steps/CataloguePopup.h"
#include "screens/steps/OtherScreens.h"
#include "screens/steps/RewardVideo.h"
#include "services/AppDataService.h"
#include "services/CareerService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/PopupView.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;
using FirstStat = StatisticsService::FirstStat;

// --- The result

void CareerResultPanelViewModel::Init(std::shared_ptr<DB::Career> career, std::shared_ptr<Texture> tex) {
    // Asked before CompleteCareer runs, so the answer describes the player as she was before this
    // career.
    ShowTutorial = UserDataService()->CompletedCareer() == 0;
    Career = std::move(career);
    // CoinReward is built on this number: 2 added stars give 200 coins, or 400 once doubled. With
    // no added stars nothing is paid.
    AddedStar = ServiceManager::Instance()->CareerService->CompleteCareer(*Career);
    Tex = std::move(tex);
    SetStar(Career->CareerInfo()->Star);
    SetAdLoaded(RewardVideo::Prepare());
    ListWorn();
    // Comes last because it may raise CanStartAnimation immediately, and PlayResult then reads the
    // star and the career.
    AskToStart();
}

void CareerResultPanelViewModel::ListWorn() {
    auto worn = ServiceManager::Instance()->AppDataService->GetProductsByProductId(Career->CareerInfo()->WearIdList);
    for (auto& product : worn) {
        auto cell = std::make_shared<DressupElementViewModel>();
        // These cells are only for looking at, so wearing and highlighting are off before the
        // product is set.
        cell->CanWearProduct = cell->CanHighlightProduct = false;
        cell->SetProduct(product);
        ProductVMList.push_back(cell);
    }
    SetMaxProductsCount(int(ProductVMList.size()));
}

// Whoever sees a result for the first time is told what is counted.
void CareerResultPanelViewModel::AskToStart() {
    const char* popup = PopupTag::PopupCalculatingScore;
    auto player = UserDataService();
    if (player->ContainFirstStat(popup)) return SetCanStartAnimation(true);
    // Logged when the popup opens, not when it is closed, so leaving early doesn't bring it back
    // next time.
    player->LogFirstStat(popup);
    OpenCataloguePopup(popup, WhileAlive(this, [this] { SetCanStartAnimation(true); }));
}

void CareerResultPanelViewModel::OnWatcdAdBtnClicked() {
    // A reward that is already doubled starts no further video.
    if (!Career->DoubleReward) RewardVideo::Show(WhileAlive(this, [this] { OnAdWatched(); }));
}

void CareerResultPanelViewModel::OnAdWatched() {
    Career->DoubleReward = true;
    // AdWatched and CoinReward are computed from DoubleReward and have no setter, so both are
    // announced by hand. Without this the ad button would stay and the amount would keep showing,
    // say, 300 instead of 600.
    OnPropertyChanged(MEMBER(*this, AdWatched));
    OnPropertyChanged(MEMBER(*this, CoinReward));
}

void CareerResultPanelViewModel::OnDoneButtonClicked() {
    // The owner's action runs first, while the panel is still open.
    OnDoneButtonClickedAction();
    UIViewController::Instance()->CloseView(*this);
}

void CareerResultPanelViewModel::Close() {
    // The exchange marks the panel as paid on the first call, even if there is nothing to pay, so
    // a repeated Close can't pay twice. Career is tested before CoinReward because that
    // dereferences it.
    if (!std::exchange(paid_, true) && Career && CoinReward() >= 1) {
        auto player = UserDataService();
        player->EarnCurrency(CurrencyType::CURRENCY_COIN, CoinReward(), TransactionPlace::LocalChallenge, "");
        // The coins are already earned at this point; the callback only logs and announces. It
        // captures the player and the id instead of this, so it doesn't depend on a panel that is
        // being closed.
        ShowEarned(CurrencyType::CURRENCY_COIN, CoinReward(), [player, id = Career->CareerId] {
            player->LogFirstStat(FirstStat::TUTORIAL_COLLECT_REWARD);
            if (id == 2) player->LogFirstStat(FirstStat::FIRST_LOCAL_CHALLENGE_COLLECT_REWARD);
            player->OnPropertyChanged(MEMBER(*player, CompletedCareer));
            player->OnPropertyChanged(MEMBER(*player, TotalCareerStar));
        });
    }
    BaseViewModel::Close();
}

// --- The panel

void CareerResultPanelView::Describe(TypeBuilder<CareerResultPanelView>& type) {
    type.Base<UIView<CareerResultPanelViewModel>>();
    FIELDS(Title, RewardMsg, ResultSmallTitle, RewardCurrencyText, WatchAdBtnText, Image, Arf, HoriStarSlider,
           RewardCurrencyIcon, DoneBtn, WatchAdBtn, DoneBtnRT, BottomCanvasGroup, ProductToggle, ResultToggle,
           ProductPage, ResultPage, DressupElementListAdapter);
}

void CareerResultPanelView::FinishInit() {
    UIView::FinishInit();
    StayBetweenBars();
    auto result = ViewModel();
    // The buttons start out invisible and inert, so the player can't leave in the middle of the
    // count. ShowWayOut undoes both.
    BottomCanvasGroup->interactable = false;
    BottomCanvasGroup->SetAlpha(0);
    InitButtons();
    // The toggle listeners must be attached before ResultToggle is set below, or they would miss
    // that change.
    InitTabs();
    Title->SetText(result->Career->Title());
    CoreExtensions::ToggleExtensions::Set(*ResultToggle, true, true);
    RewardMsg->SetText("");
    Follow(MEMBER(*result, CanStartAnimation), &CareerResultPanelView::PlayResult, true);
    CoreExtensions::ImageExtensions::SetSprite(*RewardCurrencyIcon, *AtlasManager::Instance->MainUIAtlas,
                                               MainUIAtlas::CoinsDetail);
    Follow(
        MEMBER(*result, CoinReward), [this](int coins) { RewardCurrencyText->SetText(std::to_string(coins)); }, true);
    ShowPicture();
}

void CareerResultPanelView::InitButtons() {
    auto result = ViewModel();
    OnTap(MEMBER(*this, DoneBtn), &Model::OnDoneButtonClicked);
    OnTap(MEMBER(*this, WatchAdBtn), &Model::OnWatcdAdBtnClicked);
    WatchAdBtnText->SetText(GlobalNamingText().CareerDoubleReward());
    Follow(
        MEMBER(*result, AdWatched), [this](bool watched) { WatchAdBtn->Owner().SetActive(!watched); }, true);
}

void CareerResultPanelView::InitTabs() {
    auto result = ViewModel();
    for (auto& [toggle, tabPage] : {std::pair(ProductToggle, ProductPage), std::pair(ResultToggle, ResultPage)}) {
        // The refs are copied into the lambda because the pairs of the loop are temporary and gone
        // by the time a toggle is used.
        toggle->onValueChanged += [toggle = toggle, tabPage = tabPage](bool isOn) {
            Tween::CompleteAll("ContestResultMainToggle");
            tabPage->SetActive(isOn);
            // The first child of each toggle has to be its selection mark; reordering the children
            // would fade the wrong object.
            SceneObject& mark = toggle->GetTransform().Child(0)->Owner();
            auto effects = UIEffectManager::Instance;
            isOn ? effects->PlayFadeIn(mark) : effects->PlayFadeOut(mark);
        };
    }
    // The products are handed over in the adapter's callback instead of right after the call, so
    // they are read when it asks for them.
    DressupElementListAdapter->InitAdapter([this] { DressupElementListAdapter->SetItems(ViewModel()->ProductVMList); });
    Follow(MEMBER(*result, MaxProductsCount),
           [this](int count) { DressupElementListAdapter->Parameters.totalCapacity = count; });
}

// Fades from whatever alpha the graphic has now up to 1, so a caller that wants a full fade must
// set it to 0 first, as ShowPicture does.
static Tween Appear(const Ref<Graphic>& graphic, float seconds) {
    return Tween::To([graphic] { return graphic->Alpha(); }, [graphic](float alpha) { graphic->SetAlpha(alpha); }, 1.f,
                     seconds)
        .Target(graphic.Get());
}

void CareerResultPanelView::ShowPicture() {
    auto& picture = ViewModel()->Tex;
    Image->SetTexture(picture);
    // The check avoids a null texture and a division by zero. The casts keep the fraction: 1080 by
    // 1440 gives 0.75, where integers would give 0.
    if (picture && picture->Height() > 0) Arf->SetAspectRatio(float(picture->Width()) / float(picture->Height()));
    Image->SetColor(Color::White.WithAlpha(0));
    Appear(Ref<Graphic>(Image), 1);
}

// The score counts up while the stars fill, and then the way out appears.
void CareerResultPanelView::PlayResult(bool canStart) {
    if (!canStart) return;
    constexpr float Seconds = 2;
    float star = ViewModel()->Star;
    SoundManager::Instance()->Play(SoundTag::IncrementScore);
    // 2.5 stars make 50%. Fractions are cut off, and anything above 5 stars counts as 100%.
    int percent = std::min(int(std::min(star, 5.f) / 5 * 100), 100);
    Tween::To([] { return 0; }, [this](int now) { RewardMsg->SetText(std::to_string(now) + "%"); }, percent, Seconds)
        .Target(this);
    // The way out hangs on the end of this animation; without it the bottom buttons would stay
    // hidden.
    Tween::To([this] { return HoriStarSlider->GetValue(); }, [this](float now) { HoriStarSlider->SetValue(now); },
              star / 5, Seconds)
        .Target(this)
        .OnComplete([this] { ShowWayOut(); });
    ShowVerdict();
}

void CareerResultPanelView::ShowWayOut() {
    // On the first career the ad button is hidden and Done highlighted, which leaves a single way
    // to go on.
    if (ViewModel()->ShowTutorial) {
        UIEffectManager::Instance->Highlight(DoneBtnRT, false);
        WatchAdBtn->Owner().SetActive(false);
    }
    // Taps are accepted only once this one-second fade is complete.
    Tween::To([this] { return BottomCanvasGroup->Alpha(); }, [this](float now) { BottomCanvasGroup->SetAlpha(now); },
              1.f, 1)
        .Target(this)
        .OnComplete([this] { BottomCanvasGroup->interactable = true; });
}

void CareerResultPanelView::ShowVerdict() {
    auto& texts = GlobalNamingText();
    // Must stay in descending order, because the first row whose limit is reached wins: 85 passes
    // over 90 and stops at 80.
    const struct {
        float from;
        std::string text;
        const char* sound;
    } verdicts[] = {{90, texts.CareerFabulousMsg(), SoundTag::WonChallenge},
                    {80, texts.CareerExcellentMsg(), SoundTag::GreatChallenge},
                    {70, texts.CareerWelldoneMsg(), SoundTag::GoodChallenge},
                    {60, texts.CareerGoodMsg(), SoundTag::ParticipantChallenge},
                    {-1, texts.CareerResultMsg(), SoundTag::ParticipantChallenge}};
    float score = ViewModel()->Career->CareerInfo()->Score;
    // The search leaves out the last row. If nothing matches, it returns exactly that row, so the
    // result can always be dereferenced and 45 gets the general message.
    auto verdict =
        std::find_if(std::begin(verdicts), std::end(verdicts) - 1, [&](auto& one) { return score >= one.from; });
    // Kept in a member because the table is local and gone when the delayed animation plays the
    // sound.
    sound = verdict->sound;
    ResultSmallTitle->SetText(verdict->text);
    // The delay of 2 matches Seconds in PlayResult, so the verdict arrives as the count ends;
    // change them together.
    Appear(Ref<Graphic>(ResultSmallTitle), 2).Delay(2).OnStart([this] { SoundManager::Instance()->Play(sound); });
}

void CareerResultPanelView::OnDestroyed() {
    // Image may be unset here, hence the test. The snapshot is released before the base class
    // tears down.
    if (Image) Image->SetTexture(nullptr);
    UIView::OnDestroyed();
}
