// A question to the player, with pictures or words to choose from, or only a gift for looking. The answer is sent, the
// reward paid and the letter gone.
#pragma once

#include "data/ProfileRecords.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"
#include "ui/widget/SelectButton.h"

enum class PollType { Image = 0, Text, Reward };

class PollPopupViewModel : public BaseViewModel {
public:
    std::shared_ptr<::InBoxObject> InBoxObject;
    ::PollType PollType = ::PollType::Image;

    void Init(std::shared_ptr<::InBoxObject> inBoxObject);
    void OnSelect(const std::string& text) { selectedText_ = text; }
    void OnBtnClicked();
    void OnCloseClicked();
    void RewardPoll(const InBoxPoll& poll);

private:
    std::string selectedText_;  // the answer
    bool answered_ = false;
};

class PollPopupView : public UIView<PollPopupViewModel>, public IPopupView {
    DESCRIBED(PollPopupView)
public:
    engine::Ref<engine::SceneObject> ImageTypeContainer, TextTypeContainer, RewardTypeContainer;
    engine::Ref<engine::Text> ImageTypeTitleText, TextTypeTitleText, RewardTypeTitleText;
    engine::Ref<engine::Text> ImageTypeBtnText, TextTypeBtnText, RewardTypeBtnText, RewardTypeAmountText;
    engine::Ref<engine::Button> ImageTypeConfirmBtn, TextTypeConfirmBtn, RewardTypeConfirmBtn, CloseBtn;
    engine::Ref<engine::RawImage> ImageTypeSelectedImage, RewardRawImage;
    engine::Ref<engine::Image> RewardImage;
    std::vector<engine::Ref<SelectButton>> ImageTypeSelectButtonList, TextTypeSelectButtonList;

    void FinishInit() override;
    void OnImageBtnSelected(SelectButton& sb);
    void OnTextBtnSelected(SelectButton& sb);

private:
    void ShowReward(const InBoxPoll& poll);
};
