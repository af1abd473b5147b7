#include "screens/contest/vote/VoteSelectionView.h"

#include "core/util/ImageExtensions.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/run/Tween.h"
#include "services/UserDataService.h"

using namespace engine;

void VoteSelectionView::Describe(TypeBuilder<VoteSelectionView>& type) {
    type.Base<UIView<VoteSelectionViewModel>>();
    FIELDS(ImageA, ImageB, ImageAMask, ImageBMask, Btn1, Btn2, ReloadBtn, VoteDescription, ProgressBar, VoteANameText,
           VoteBNameText, VoteAUserIcon, VoteBUserIcon, VoteADefaultUserIcon, VoteBDefaultUserIcon, VoteAContainer,
           VoteBContainer, VoteAResultText, VoteBResultText, VoteASelected, VoteBSelected);
}

void VoteSelectionView::FinishInit() {
    UIView::FinishInit();
    auto model = ViewModel();
    StayBetweenBars();
    KeepPicturesWhole();
    ProgressBar->SetMaxValue(float(model->MaxVote));
    OnTap(MEMBER(*this, Btn1), [model] { model->DoVote(model->Vot1RawData_); });
    OnTap(MEMBER(*this, Btn2), [model] { model->DoVote(model->Vot2RawData_); });
    OnTap(MEMBER(*this, ReloadBtn), &Model::OnReloadBtnClicked);
    Follow(MEMBER(*model, LoadImage), &VoteSelectionView::ShowPair);
    Follow(MEMBER(*model, VoteCount), &VoteSelectionView::OnVoteProgressChanged, true);
    Follow(MEMBER(*model, ShowResult), &VoteSelectionView::OnShowResultChanged, true);
    Follow(
        MEMBER(*model, VoteASelected),
        [this](bool selected) {
            Log::Line(Format("VoteASelected: {0}", selected));
            VoteASelected->SetActive(selected);
            VoteBSelected->SetActive(!selected);
        },
        true);
    VoteDescription->SetText(model->Contest->RichVoteDescription());
    if (model->Vot1RawData_) ShowPair();  // it came before the screen was there
}

// As high as a long phone they would lose their sides, with hands and shoes.
void VoteSelectionView::KeepPicturesWhole() {
    constexpr float Longest = 2.1f;  // times its width
    const float spare = ImageAMask->Height() - Longest * ImageAMask->Width();
    if (spare <= 0) return;
    for (auto& column : {Btn1, Btn2}) {
        auto& place = engine::RectOf(*column);
        place.SetOffsetMin(place.OffsetMin() + Vec2(0, spare / 2));
        place.SetOffsetMax(place.OffsetMax() - Vec2(0, spare / 2));
    }
}

static void ShowLook(RawImageBindAction& pictures, const Ref<RawImage>& image, const std::string& path) {
    pictures.OnUnRegister(*image);
    pictures.OnValueChanged(*image, path);
}

void VoteSelectionView::ShowPair() {
    auto model = ViewModel();
    pictures_.OnRawImageLoaded = WhileAlive(this, [this, weak = std::weak_ptr(model)](RawImage& image) {
        auto& frame = &image == ImageA.Get() ? *ImageAMask : *ImageBMask;
        if (Live(image.GetTexture())) {
            CoreExtensions::ImageExtensions::SetNativeSize(image, CoreExtensions::ImageAnchor::HEIGHT, frame.Height());
        }
        if (auto model = weak.lock()) model->OnPictureShown();
    });
    ShowLook(pictures_, ImageA, model->Vot1RawData_->image_path);
    ShowLook(pictures_, ImageB, model->Vot2RawData_->image_path);
    VoteANameText->SetText(model->Vot1RawData_->userName);
    VoteBNameText->SetText(model->Vot2RawData_->userName);

    VoteADefaultUserIcon->SetActive(true);
    VoteBDefaultUserIcon->SetActive(true);
    portraits_.OnRawImageLoaded = WhileAlive(this, [this](RawImage& image) {
        auto& stand = &image == VoteAUserIcon.Get() ? VoteADefaultUserIcon : VoteBDefaultUserIcon;
        stand->SetActive(!Live(image.GetTexture()));
    });
    ShowLook(portraits_, VoteAUserIcon, UserDataService::UserProfileImagePath(model->Vot1RawData_->userDeviceId));
    ShowLook(portraits_, VoteBUserIcon, UserDataService::UserProfileImagePath(model->Vot2RawData_->userDeviceId));
}

void VoteSelectionView::OnShowResultChanged() {
    auto model = ViewModel();
    VoteAContainer->Owner().SetActive(model->ShowResult);
    VoteBContainer->Owner().SetActive(model->ShowResult);
    VoteAResultText->SetText(model->Vote1ResultString());
    VoteBResultText->SetText(model->Vote2ResultString());
}

void VoteSelectionView::OnVoteProgressChanged() {
    Tween::To([this] { return ProgressBar->GetValue(); }, [this](float value) { ProgressBar->SetValue(value); },
              float(ViewModel()->VoteCount), 1.f)
        .Target(this);
}

void VoteSelectionView::OnDestroyed() {
    for (auto& image : {ImageA, ImageB, VoteAUserIcon, VoteBUserIcon}) {
        if (image) pictures_.OnUnRegister(*image);
    }
    UIView::OnDestroyed();
}
