// A card of the contest hub: a contest to join, an entry whose result is awaited, or a career of the first days.
#pragma once

#include "data/Career.h"
#include "data/Contest.h"
#include "data/DataServices.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/list/TreeElementView.h"
#include "ui/widget/BubbleText.h"

class ContestElementViewModel : public TreeElementViewModel {
public:
    enum class ContestStatus { STARTED = 0, UPCOMING, SUBMITTED };

    ContestStatus Status = ContestStatus::STARTED;
    PROPERTY(ImagePath, std::string)
    // One of the two.
    std::shared_ptr<DB::Contest> Contest;
    std::shared_ptr<DB::Career> Career;
    bool Submitted = false;
    bool IsLocked = false;  // a career whose turn is still to come
    std::function<void(ContestElementViewModel&)> OnContestSelectedAction;
    PROPERTY(Highlight, bool)
    PROPERTY(ForceClick, bool)  // the tutorial lets the player tap nothing else

    bool IsJoined() const;      // the fee is paid, or an entry was sent
    bool IsNewContest() const;  // the player hasn't opened it yet
    void OnContestSelected();
};

class ContestElementView : public TreeElementView<ContestElementViewModel> {
    DESCRIBED(ContestElementView)
public:
    engine::Ref<engine::RawImage> Image, RewardItem;
    engine::Ref<engine::SceneObject> RewardContainer;  // the frame of the reward's picture
    engine::Ref<engine::SceneObject> LoadingSpin, TimerContainer, NewContestContainer, ContestSubmittedConatiner,
        LockUI;
    engine::Ref<engine::Text> Title, Description, Timer, ResultTimer, JoinText, BtnText2, ContestSubmittedText,
        CostTitle, Cost;
    engine::Ref<engine::Image> ContestTypeIcon, CurrencyIcon;
    engine::Ref<engine::Button> SelectBtn, Btn2;
    engine::Ref<engine::GrayEffect> GrayEffect;
    engine::Ref<BubbleText> TutorialBubble;
    engine::Ref<engine::RectTransform> FakeEnterBtn;

    using TreeElementView::SetItemData;
    void SetItemData(std::shared_ptr<ContestElementViewModel> itemData, int headerIndex, int itemIndex) override;
    void OnTick();  // counts down to the result
    void OnJoinChanged();
    void ShowTutorialBubbleAgain();
    void OnDestroyed() override;

private:
    void BindPicture(ContestElementViewModel& card);
    void BindHighlights(ContestElementViewModel& card);
    void ShowForceClick(bool on);
    void ShowContest(const ContestElementViewModel& card);
    void ShowCareer(const ContestElementViewModel& card);
    void ShowTimeLeft(const ContestElementViewModel& card);
    void ShowTexts(const std::string& title, const std::string& description, const std::string& icon);
};
