// A reward of several parts at once: the daily gift, a reached goal. It only shows what was credited already; rows are
// added before the popup is seen.
#pragma once

#include "data/DataServices.h"
#include "screens/shell/RewardElementView.h"
#include "ui/view/ViewMarkers.h"

class RewardPopupViewModel : public BaseViewModel {
public:
    std::string Title, Description, ImagePath, BtnText;
    bool ShowCollectButton = false;  // without it the close button closes
    std::vector<std::shared_ptr<RewardElementViewModel>> RewardElementVMList;

    void Init(std::string title, std::string description, std::string imagePath, std::string buttonText = {});
    void AddReward(std::shared_ptr<DB::Product> p);
    void AddReward(CurrencyType type, int amount);
    void OnBtnClicked();
    void OnCloseBtnClicked();
};

class RewardPopupView : public UIView<RewardPopupViewModel>, public IPopupView {
    DESCRIBED(RewardPopupView)
public:
    engine::Ref<engine::Button> CollectBtn, CloseBtn;
    engine::Ref<engine::Text> Title, Msg, BtnText;
    engine::Ref<engine::RawImage> Image;
    engine::Ref<::RewardElementListAdapter> RewardElementListAdapter;

    void FinishInit() override;

private:
    void OnUpdateLevelElementList();
    float room_ = 0;  // for the list
};
