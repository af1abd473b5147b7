// The small question box that any screen can open: a title, a text, an icon and up to two answers. It closes after an
// answer; boxes asked for in the meantime wait their turn.
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"

class PopupViewModel;

struct PopupButtonInfo {
    std::string Text;
    std::function<void(PopupViewModel&)> OnClick;
};

class PopupViewModel : public BaseViewModel {
public:
    void Init(std::string title, std::string body, std::optional<PopupButtonInfo> yesInfo,
              std::optional<PopupButtonInfo> noInfo = {}) {
        Init(std::move(title), std::move(body), {}, std::move(yesInfo), std::move(noInfo));
    }
    void Init(std::string title, std::string body, std::string spriteName, std::optional<PopupButtonInfo> yesInfo,
              std::optional<PopupButtonInfo> noInfo);

    std::string Title, Body;
    std::string SpriteName;  // of the main atlas; empty: no icon
    std::optional<PopupButtonInfo> YesBtnInfo, NoBtnInfo;
};

// One answer. Its picture is hidden while there is none.
class PopupButton : public engine::Component {
    DESCRIBED(PopupButton)
public:
    engine::Ref<engine::Image> Image;
    engine::Ref<engine::Text> Text;
    engine::Ref<engine::Button> Button;

    void OnUpdate() override;
};

class PopupView : public UIView<PopupViewModel>, public IPopupView {
    DESCRIBED(PopupView)
public:
    engine::Ref<engine::Text> Title, Body;
    engine::Ref<PopupButton> YesBtn, NoBtn;
    engine::Ref<engine::Image> Icon;

    void FinishInit() override;

private:
    void InitButton(PopupButton& button, const std::optional<PopupButtonInfo>& info);
};

// A question with one answer, or two.
void OpenPopup(std::string title, std::string text, PopupButtonInfo yes, std::optional<PopupButtonInfo> no = {});

// The texts of the catalogue's popups. They also name what a player has seen for the first time.
struct PopupTag {
    static constexpr const char* PopupTutorial = "Popup_Tutorial";
    static constexpr const char* PopupCalculatingScore = "Popup_CalculatingScore";
    static constexpr const char* PopupContinueTutorial = "Popup_ContinueTutorial";
    static constexpr const char* PopupYourFirstChallenge = "Popup_YourFirstChallenge";
    static constexpr const char* PopupResults = "Popup_Results";
    static constexpr const char* PopupVoting = "Popup_Voting";
    static constexpr const char* PopupWinnersTab = "Popup_WinnersTab";
    static constexpr const char* PopupFinishedTutorial = "Popup_FinishedTutorial";
    static constexpr const char* PopupVoted = "Popup_Voted";
    static constexpr const char* PopupNetworkError = "Popup_NetworkError";
};
