/*
 * Thanks the player for an entry, shows its snapshot and closes by itself after a few seconds. One
 * Init takes a contest, the other a career, and the code tells them apart by which pointer is set.
 * The closing does the bookkeeping: it announces the new counts, logs first-time statistics and
 * opens follow-up popups. The view destroys the snapshot at its end.
 */
#include "screens/contest/submit/ThanksForSubmitPopupView.h"

#include "core/SoundManager.h"
#include "core/util/ImageExtensions.h"
#include "engine/base/Text.h"
#include "game/GameManager.h"
#include "screens/contest/ContestGoalPopupView.h"
#include "screens/contest/submit/AskForResultNotificationPopupView.h"
#include "services/ContestService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using FirstStat = StatisticsService::FirstStat;

static constexpr float ThanksSeconds = 4;

void ThanksForSubmitPopupViewModel::Init(std::shared_ptr<DB::Career> career, std::shared_ptr<Texture2D> tex) {
    Career = std::move(career);
    Tex = std::move(tex);
}
void ThanksForSubmitPopupViewModel::Init(std::shared_ptr<DB::Contest> contest, std::shared_ptr<Texture2D> tex) {
    Contest = std::move(contest);
    Tex = std::move(tex);
}

// The popups opened here wait until this one has gone.
void ThanksForSubmitPopupViewModel::Close() {
    // Only the first call goes on, so statistics and follow-up popups aren't doubled.
    if (std::exchange(closed_, true)) return;
    auto player = UserDataService();
    player->OnPropertyChanged(MEMBER(*player, SubmittedChallengeCount));
    // The statistic doubles as a memory: it is logged as soon as the question opens, so later
    // entries don't ask again.
    if (!player->ContainFirstStat(FirstStat::ASK_FOR_RESULT_NOTIFICATION)) {
        Open<AskForResultNotificationPopupView>();
        player->LogFirstStat(FirstStat::ASK_FOR_RESULT_NOTIFICATION);
    }
    if (Career) {
        LogCareer();
        player->OnPropertyChanged(MEMBER(*player, SubmittedCareerCount));
    }
    // The goal is copied into the callback, which therefore doesn't depend on this model still
    // being there.
    if (Goal.IsNew) Open<ContestGoalPopupView>([goal = Goal.Goal](auto& popup) { popup.Init(goal); });
    int count = player->SubmittedChallengeCount();
    // The third entry logs ContestFunnel_3; from the eleventh on nothing is logged.
    if (count <= 10) player->LogFirstStat("ContestFunnel_" + NumberText(int64_t(count)));
    BaseViewModel::Close();
}

void ThanksForSubmitPopupViewModel::LogCareer() const {
    auto player = UserDataService();
    player->LogFirstStat(FirstStat::TUTORIAL_DONE);
    // Each career logs the first statistic, only the one with id 2 the others.
    if (Career->CareerId != 2) return;
    player->LogFirstStat(FirstStat::FIRST_LOCAL_CHALLENGE_DONE);
    player->LogFirstStat(FirstStat::TUTORIAL_TWO_PRACTICE);
    player->LogFirstStat(FirstStat::Second_Challenge_Completed);
}

void ThanksForSubmitPopupView::Describe(TypeBuilder<ThanksForSubmitPopupView>& type) {
    type.Base<UIView<ThanksForSubmitPopupViewModel>>().Marker<IPopupView>();
    FIELDS(Title, Value, Image);
}

void ThanksForSubmitPopupView::FinishInit() {
    UIView::FinishInit();
    auto model = ViewModel();
    FitPicture();
    Title->SetText(GlobalNamingText().EntrySubmitted());
    auto& contest = model->Contest;
    // A career has no result date to wait for, so its line stays empty.
    Value->SetText(contest ? ServiceManager::Instance()->ContestService->ResultsIn(contest->ResultDate()) : "");
    SoundManager::Instance()->Play(SoundTag::TutorialComplete);
    // Tied to the model's life: if the popup has gone before the time is up, the raw pointer isn't
    // used.
    GameManager::Instance->Delay(ThanksSeconds, WhileAlive(model.get(), [model = model.get()] {
                                     UIViewController::Instance()->CloseView(*model);
                                 }));
}

// As large as its place above the words allows.
void ThanksForSubmitPopupView::FitPicture() {
    auto model = ViewModel();
    Image->SetTexture(model->Tex);
    if (!Live(model->Tex)) return;
    using CoreExtensions::ImageAnchor, CoreExtensions::ImageExtensions::SetNativeSize;
    // Measured before the image is resized. In a place of 400 by 600, a picture of 1000 by 1200
    // first becomes 500 by 600; that is too wide, so it is set to 400 by 480.
    Vec2 place = Image->GetRect().Size();
    SetNativeSize(*Image, ImageAnchor::HEIGHT, place.y);
    if (Image->GetRect().Width() > place.x) SetNativeSize(*Image, ImageAnchor::WIDTH, place.x);
}

void ThanksForSubmitPopupView::OnDestroyed() {
    if (Image) {
        // The popup has taken the snapshot over, so it is destroyed here, and the image then lets
        // go of it.
        Destroy(Image->GetTexture());
        Image->SetTexture(nullptr);
    }
    UIView::OnDestroyed();
}
