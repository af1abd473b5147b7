/*
 * Shows a finished contest entry in a popup and pays its prizes. Init fills the score, the rank
 * and two or three prize rows from the inbox object, and FinishInit then copies them into the
 * widgets and ties the buttons to the view model, so Init has to run first. Both ways of
 * collecting end in OnCollectBtnClicked, which pays once, guarded by the rewarded flag of the
 * entry, and closes the popup. The way through the video sets AdWatched before it, and that
 * doubles the money.
 */
#include "screens/contest/result/ContestResultPpopupView.h"

#include "core/AppMode.h"
#include "data/FirstWords.h"
#include "data/Product.h"
#include "engine/base/Text.h"
#include "screens/contest/result/ContestPrizes.h"
#include "screens/steps/OtherScreens.h"
#include "screens/steps/RewardVideo.h"
#include "services/AdMobService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "ui/view/PopupView.h"
#include "ui/view/UIViewController.h"

using namespace engine;

// The inbox object must carry both an entry and a contest, as both are read here without a check.
void ContestResultPpopupViewModel::Init(std::shared_ptr<InBoxObject> inBoxObject) {
    LookForVideo();
    InBoxObject_ = std::move(inBoxObject);
    ContestEntityInfo = InBoxObject_->ContestEntityInfo;
    // An entry without a score is taken as 50, and collecting pays by this same text, so the
    // fallback decides on money too.
    Score = ContestEntityInfo->score.empty() ? "50" : ContestEntityInfo->score;
    Rank = ContestEntityInfo->rank.empty() ? "0" : ContestEntityInfo->rank;
    auto& contest = *InBoxObject_->Contest;
    // Each range ends one below the next band. With a good band of 70 and an item band of 90, the
    // first row ends at 69% and the second at 89%.
    int good = ContestPrizes::Band(contest.GoodPrizeScore), item = ContestPrizes::Band(contest.RewardItemScore);
    using Prize = ContestResultElementViewModel;
    CRVM = {Prize::OfMoney(Format("{0} - {1}%", contest.ParticipantPrizeScore, good - 1),
                           contest.ParticipantCurrencyType(), std::to_string(contest.ParticipantPrize)),
            Prize::OfMoney(Format("{0} - {1}%", contest.GoodPrizeScore, item - 1), contest.GoodCurrencyType(),
                           std::to_string(contest.GoodPrize))};
    // Without a product the list stays at its two money rows.
    if (auto product = contest.RewardProduct())
        CRVM.push_back(Prize::OfProduct(contest.RewardItemScore + "+", *product));
}

void ContestResultPpopupViewModel::OnCollectBtnClicked() {
    if (ContestEntityInfo->rewarded) return;
    // Holds the model until the method ends, whatever closing the view releases.
    auto self = shared_from_this();
    auto player = UserDataService();
    auto& contest = *InBoxObject_->Contest;
    // The factor applies to money alone: a good prize of 300 pays 600 after the video, while the
    // product is still given once.
    int score = ContestPrizes::Band(Score), times = AdWatched ? 2 : 1;
    std::vector<ContestPrizes::Money> payments;
    // The bands add up. With bands of 50 and 70, a score of 75 earns both sums and a score of 60
    // only this first one.
    if (score >= ContestPrizes::Band(contest.ParticipantPrizeScore)) {
        payments.push_back({contest.ParticipantCurrencyType(), contest.ParticipantPrize * times});
    }
    if (score >= ContestPrizes::Band(contest.GoodPrizeScore)) {
        payments.push_back({contest.GoodCurrencyType(), contest.GoodPrize * times});
    }
    // Marked before anything is credited, so that a second call turns back at the top of the
    // method.
    ContestEntityInfo->rewarded = InBoxObject_->IsRewarded = true;
    for (auto [currency, amount] : payments) player->EarnCurrency(currency, amount, TransactionPlace::NONE, "");
    player->UpdateContestEntityInfo(ContestEntityInfo);
    player->UpdateInBoxObject(InBoxObject_, true);
    // The messages wait until the money is credited and both records are handed to the user data
    // service.
    for (auto [currency, amount] : payments) ShowEarned(currency, amount);
    if (score >= ContestPrizes::Band(contest.RewardItemScore)) GiveProduct(contest.RewardProductID);
    OnCloseBtnClicked();
}

// --- The video that doubles the prizes

void ContestResultPpopupViewModel::LookForVideo() {
    auto ads = ServiceManager::Instance()->AdMobService;
    AdLoadeded = ads->IsRewardAdLoaded();
    // When no video is ready, one is requested, and its arrival raises the flag that the double
    // button follows. WhileAlive drops the answer if the model is gone by then.
    if (!AdLoadeded) ads->RequestRewardBasicRewardAd(WhileAlive(this, [this] { SetAdLoadeded(true); }));
}

void ContestResultPpopupViewModel::OnAdWatched() {
    // Has to come before collecting, which reads the flag for its factor.
    AdWatched = true;
    OnCollectBtnClicked();
}

void ContestResultPpopupViewModel::OnWatcdAdBtnClicked() {
    if (AdWatched) return;
    // In the editor the way goes on without a loaded video.
    if (!AdLoadeded && !AppMode::IsEditor) {
        return OpenPopup(FirstWords("Double Reward"), FirstWords("No video at this moment.\n Please try again later."),
                         {FirstWords("Okay"), nullptr});
    }
    // The callback owns the model, so it can still pay if the popup closes while the video runs.
    // If the prizes were collected meanwhile, the rewarded flag stops a second payment.
    auto self = std::static_pointer_cast<ContestResultPpopupViewModel>(shared_from_this());
    RewardVideo::Show([self] { self->OnAdWatched(); });
}

void ContestResultPpopupViewModel::OnCloseBtnClicked() {
    UIViewController::Instance()->CloseView(*this);
}

void ContestResultPpopupView::Describe(TypeBuilder<ContestResultPpopupView>& type) {
    type.Base<UIView<ContestResultPpopupViewModel>>().Marker<IPopupView>();
    FIELDS(Title, ScoreText, RankText, PrizeText, SubmitImage, Score, Rank, CollectBtn, DoubleBtn, CloseBtn, ListView,
           ImageAnchor);
    OPTIONAL_FIELDS(DefaultLengthTarget);
}

void ContestResultPpopupView::FinishInit() {
    UIView::FinishInit();
    auto model = ViewModel();
    Title->SetText(model->ContestEntityInfo->contest_name);
    ScoreText->SetText(GlobalNamingText().TopScore());
    RankText->SetText(GlobalNamingText().Rank());
    PrizeText->SetText(GlobalNamingText().Prize());
    picture_.OnImageLoaded = WhileAlive(this, [this](Image&) { FitPicture(); });
    picture_.OnValueChanged(*SubmitImage, model->ContestEntityInfo->image_path);
    rows_.InitListView(*ListView, "ContestResultElementView", model->CRVM);
    // The value of the flag is not read: its announcement alone makes the list take CRVM anew.
    Follow(MEMBER(*model, ReloadCRVMList), [this] { rows_.SetNewItemList(ViewModel()->CRVM, false); });
    Follow(
        MEMBER(*model, AdLoadeded), [this](bool on) { DoubleBtn->Owner().SetActive(on); }, true);
    OnTap(MEMBER(*this, CollectBtn), &Model::OnCollectBtnClicked);
    OnTap(MEMBER(*this, DoubleBtn), &Model::OnWatcdAdBtnClicked);
    OnTap(MEMBER(*this, CloseBtn), &Model::OnCloseBtnClicked);
    // A paid entry can still be looked at and closed, but neither paying button reacts.
    if (model->ContestEntityInfo->rewarded) {
        CollectBtn->SetInteractable(false);
        DoubleBtn->SetInteractable(false);
    }
    Score->SetText(model->Score);
    Rank->SetText(model->Rank);
}

// As high as its place, in the middle of it.
void ContestResultPpopupView::FitPicture() {
    engine::RectTransform& rect = SubmitImage->GetRect();
    // Measured before the picture is resized, since without a target the measured rect is the one
    // that SetNativeSize changes.
    const engine::RectTransform& measured = DefaultLengthTarget ? *DefaultLengthTarget : rect;
    DefaultLength = ImageAnchor == CoreExtensions::ImageAnchor::HEIGHT ? measured.Height() : measured.Width();
    CoreExtensions::ImageExtensions::SetNativeSize(*SubmitImage, ImageAnchor, DefaultLength);
    // The anchors span the full height at the horizontal middle, and zero vertical offsets make
    // the picture fill it. The x offsets are kept because with both anchors at 0.5 their distance
    // is the width.
    rect.SetAnchors({0.5f, 0}, {0.5f, 1});
    rect.SetOffsetMin({rect.OffsetMin().x, 0});
    rect.SetOffsetMax({rect.OffsetMax().x, 0});
}
