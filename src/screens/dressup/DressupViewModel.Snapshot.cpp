// The dress-up screen's photos: the entry of a contest or a career, and the picture of the player's profile.
#include "screens/dressup/DressupViewModel.h"
#include "character/CharacterManager.h"
#include "character/OrthographicCameraSetup.h"
#include "core/SoundManager.h"
#include "engine/ui/Canvas.h"
#include "game/GameManager.h"
#include "io/ScreenCapturer.h"
#include "screens/contest/submit/AskForSubmitPopupView.h"
#include "screens/dressup/PhotoFormat.h"
#include "screens/dressup/StageControls.h"
#include "screens/shell/AskForSubmitProfileIconView.h"
#include "screens/shell/HUDView.h"
#include "screens/steps/WornProducts.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"

using Stat = StatisticsService::FirstStat;

namespace {

// Leads the player through a photo in two steps: a ready step that clears the side panels and
// shows a camera button, then the capture, whose result goes to a popup for sending it in. Entry
// and profile photos share ShowPhotoStep and TakePhoto and differ in zoom, picture format and
// popup. The overlay canvas is switched off only around the capture and comes back whether that
// succeeds or fails. Callbacks that use the view model are wrapped in WhileAlive, because frames
// pass between the button and the picture.
void ShowOverlay(bool shown) {
    UIViewController::Instance()->OverlayCamera().GetComponent<engine::Canvas>()->SetEnabled(shown);
}

}  // namespace

// The side panels go, and the camera button comes. The HUD's back button leads back.
void DressupViewModel::ShowPhotoStep(bool DressupViewModel::*button, const Member& announced, bool shown) {
    // Which button is meant comes in as a pointer to member, so both kinds of photo use the same
    // code. Both flags are written before either is announced, so a listener never sees the button
    // and the side panels shown together.
    this->*button = shown;
    IsExpanded = !shown;
    OnPropertyChanged(announced);
    OnPropertyChanged(MEMBER(*this, IsExpanded));
    if (!shown) OnBackBtnClicked = nullptr;
}

void DressupViewModel::TakePhoto(PhotoFormat (*format)(int, int), std::function<void(const Photo&)> onTaken) {
    SoundManager::Instance()->Play(SoundTag::SnapShotBtn);
    UIEffectManager::Instance->DisableHighlight();
    CharacterManager& avatar = *CharacterManager::Instance;
    // What the review has let through stays on.
    if (!Career || WornProducts::CareersNeedOwned()) avatar.RemoveNotOwnedItems(nullptr, UserDataService(), false);
    // Comes after the removal, so that the look that is kept is the one in the photo.
    KeepLook();  // the phone may end the game before the look is sent in
    if (auto* stage = dynamic_cast<StageControls*>(View.Get())) stage->StandStill();
    // The backdrop follows the stage to its place with the next frame.
    GameManager::Instance->DelayFrame(2, engine::WhileAlive(this, [format, onTaken] {
                                          engine::Camera& camera =
                                              *CharacterManager::Instance->OrthographicCameraSetup->Camera;
                                          // The format is worked out from the camera's pixel size
                                          // at the time of the capture, not at the time of the
                                          // click.
                                          PhotoFormat photo = format(camera.PixelWidth(), camera.PixelHeight());
                                          // Hidden only now, after the delay: if the screen goes
                                          // away during the wait, the overlay has never been
                                          // switched off.
                                          ShowOverlay(false);
                                          GameManager::Instance->AvatarScreenCapturer->CaptureScreen(
                                              photo.captureArea, photo.cameraArea, photo.textureSize,
                                              [onTaken](const Photo& taken) {
                                                  // These callbacks hold no view model, so the overlay
                                                  // returns even if the screen is gone by then;
                                                  // onTaken was already wrapped by the caller.
                                                  onTaken(taken);
                                                  ShowOverlay(true);
                                              },
                                              [] { ShowOverlay(true); });
                                      }));
}

// --- For a contest or a career

void DressupViewModel::GotoContestSnapShot() {
    CharacterManager::Instance->MainCharacter()->ForgetWishes();  // what still arrives wasn't reviewed
    OnBackBtnClicked = engine::WhileAlive(this, [this] {
        ShowPhotoStep(&DressupViewModel::ShowSnapShotBtn, MEMBER(*this, ShowSnapShotBtn), false);
        UpdateElement();
    });
    if (Contest) SetZoomLevel(Contest->OptionalZoomLevel);
    // Each kind brings its own zoom; if both were set, the career's would win, as it is applied
    // last.
    if (Career) SetZoomLevel(Career->OptionalZoomLevel);
    ShowPhotoStep(&DressupViewModel::ShowSnapShotBtn, MEMBER(*this, ShowSnapShotBtn), true);
}

void DressupViewModel::OnSnapShotBtnClicked() {
    // The HUD may not be there, and its level bubble is put away only if it is showing.
    if (auto hud = UIViewController::Instance()->GetView<HUDView>(); hud && hud->LevelBubble->IsActive())
        hud->LevelBubble->SetActive(false, false);
    if (Career) UserDataService()->LogFirstStat(Stat::TUTORIAL_SUBMIT);
    TakePhoto(PhotoFormat::OfEntry,
              engine::WhileAlive(this, [this](const Photo& photo) { OnTextureAnimationFinished(photo); }));
}

void DressupViewModel::OnTextureAnimationFinished(const Photo& photo) {
    if (Contest) LogWithContest(Stat::CHALLENGE_TAKE_SNAPSHOT);
    // The photo is captured by value, so the popup's setup doesn't depend on how long the
    // reference passed in stays valid.
    Open<AskForSubmitPopupView>([this, photo](AskForSubmitPopupViewModel& popup) {
        // The contest goes first if both are set.
        Contest ? popup.Init(Contest, photo) : popup.Init(Career, photo);
        popup.DoneSubmit = {this, &DressupViewModel::OnContestSubmitedAction};
    });
}

// --- For the profile

void DressupViewModel::OnProfileSnapShotReadyBtnClicked() {
    using enum CharacterManager::ProductPart;
    // Pieces she doesn't own stop the photo before it starts: the panel of worn items opens
    // instead, and neither the zoom nor the buttons change.
    if (!CharacterManager::Instance->GetEquippedAndNotOwnedItem(All).empty()) return ShowWornItems();
    CharacterManager::Instance->MainCharacter()->ForgetWishes();
    OnBackBtnClicked = engine::WhileAlive(this, [this] {
        // Undoes the zoom of 2 that the ready step sets below.
        SetZoomLevel(1);
        ShowPhotoStep(&DressupViewModel::ShowProfileSnapShotBtn, MEMBER(*this, ShowProfileSnapShotBtn), false);
        UpdateElement();
    });
    SetZoomLevel(2);
    ShowPhotoStep(&DressupViewModel::ShowProfileSnapShotBtn, MEMBER(*this, ShowProfileSnapShotBtn), true);
}

void DressupViewModel::OnProfileSnapShotBtnClicked() {
    // Same path as the entry photo, with the profile's format and popup; both popups report back
    // to OnContestSubmitedAction.
    TakePhoto(PhotoFormat::OfProfile, engine::WhileAlive(this, [this](const Photo& photo) {
                  Open<AskForSubmitProfileIconView>([this, photo](AskForSubmitProfileIconViewModel& popup) {
                      popup.Init(Career, photo);
                      popup.DoneSubmit = {this, &DressupViewModel::OnContestSubmitedAction};
                  });
              }));
}
