// Another player's profile: portrait, level and what she has reached. The top-ten popup opens it.
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "screens/shell/ProfileInfoElementView.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/list/ListViewHandler.h"

class UserData;

class ContestWinnerProfileViewModel : public BaseViewModel {
public:
    std::shared_ptr<UserData> WinnerUserData;
    std::vector<std::shared_ptr<ProfileInfoElementViewModel>> ProfileInfoVMList;
    bool ReloadProfileInfoList = false;  // only announced

    void Init(std::shared_ptr<UserData> userData);
    void LoadProfileInfo();
    void OnBgCloseBtnClicked();
};

class ContestWinnerProfileView : public UIView<ContestWinnerProfileViewModel> {
    DESCRIBED(ContestWinnerProfileView)
public:
    engine::Ref<engine::Button> BgCloseBtn;
    engine::Ref<engine::ListView> ProfileInfoList;
    engine::Ref<engine::RawImage> PlayerIcon;
    std::shared_ptr<RawImageBindAction> ImageBind;
    engine::Ref<engine::Image> PlayerDefaultIcon;
    engine::Ref<engine::Text> PlayerName;
    engine::Ref<engine::Slider> LevelBar;
    engine::Ref<engine::Text> XP, LevelText;
    ListViewHandler<ProfileInfoElementView, ProfileInfoElementViewModel> handler;

    void Init() override;
    void FinishInit() override;
    void OnDestroyed() override;
    void UpdateInfo();
    void RefreshWinnerInfo() { UpdateInfo(); }
    void RefreshPlayerIcon();

private:
    void ShowLevel();
};
