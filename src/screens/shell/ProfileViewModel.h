// The player's own page: her figures, her letters and all looks that she has sent in. New players are led to their
// picture and their name first.
#pragma once

#include "screens/shell/InBoxElementView.h"
#include "screens/shell/ProfileInfoElementView.h"
#include "screens/shell/ProfileResultElementView.h"
#include "ui/view/BaseViewModel.h"

enum class ProfileToggleTag { ProfileToggle = 0, InBoxToggle, ProfileResultToggle };
enum class ProfileResultTag { ALL = 0, Fashion, Makeup, Top10 };

class ProfileViewModel : public BaseViewModel {
public:
    using Info = std::shared_ptr<ProfileInfoElementViewModel>;

    std::vector<Info> ProfileInfoVMList;
    std::vector<std::shared_ptr<InBoxElementViewModel>> InBoxVMList;  // the newest first
    std::vector<std::shared_ptr<ProfileResultElementViewModel>> ProfileResultVMList;
    // Announced when the list has changed.
    bool ReloadProfileInfoList = false, ReloadInBoxList = false, ReloadProfileResultVMList = false;
    // The tutorial's two steps.
    PROPERTY(HighlightProfileSnapshot, bool)
    PROPERTY(HighlightProfileEditName, bool)

    void Init();
    void CheckTutorial();
    // After the first try the hint only points at the button: without a network nobody gets past it.
    bool HasTriedPicture() const;
    void OnPictureStepLeft();
    void OnMainToggled(ProfileToggleTag tag, bool isOn);
    void OnResultToggled(ProfileResultTag tag, bool isOn);
    void UpdateInBoxList();
    void StyleMyLook();
    void OnBtnClicked() {}

    Info CreateFirstInstallDateInfo();
    Info CreateBestChallengeRankInfo();
    Info CreateAvergeChallengeScoreInfo();
    Info CreateBestFashionChallengeRankingInfo();
    Info CreateBestMakeupChallengeRankingInfo();
    Info CreateTopScoreInfo();
    Info CreateJoinedFashionChallengeCountInfo();
    Info CreateJoinedMakeupChallengeCountInfo();

private:
    void FillInfoList();
};
