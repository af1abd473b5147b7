// The voting screen: two looks side by side, a heart below each.
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "screens/contest/vote/VoteSelectionViewModel.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/view/UIView.h"

class VoteSelectionView : public UIView<VoteSelectionViewModel> {
    DESCRIBED(VoteSelectionView)
public:
    engine::Ref<engine::RawImage> ImageA, ImageB, VoteAUserIcon, VoteBUserIcon;
    engine::Ref<engine::RectTransform> ImageAMask, ImageBMask, VoteAContainer, VoteBContainer;
    engine::Ref<engine::Button> Btn1, Btn2, ReloadBtn;
    engine::Ref<engine::Slider> ProgressBar;
    engine::Ref<engine::Text> VoteDescription, VoteANameText, VoteBNameText, VoteAResultText, VoteBResultText;
    engine::Ref<engine::SceneObject> VoteADefaultUserIcon, VoteBDefaultUserIcon, VoteASelected, VoteBSelected;

    void FinishInit() override;
    void OnDestroyed() override;

private:
    void KeepPicturesWhole();
    void ShowPair();
    void OnShowResultChanged();
    void OnVoteProgressChanged();

    RawImageBindAction pictures_, portraits_;
};
