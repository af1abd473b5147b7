// The contest goal that the player is working on, as a card in the contest hub: so many entries, then a gift to
// collect.
#pragma once

#include "data/ContestGoal.h"
#include "data/DataServices.h"
#include "engine/run/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "ui/view/UIView.h"

class ContestGoalViewModel : public BaseViewModel {
public:
    std::shared_ptr<DB::ContestGoal> ContestGoal;

    void Init(std::shared_ptr<DB::ContestGoal> contestGoal) { ContestGoal = std::move(contestGoal); }
    // Pays a fulfilled goal, once.
    void OnCollectBtnClicked();
};

class ContestGoalView : public UIView<ContestGoalViewModel> {
    DESCRIBED(ContestGoalView)
public:
    engine::Ref<engine::Button> Btn;
    engine::Ref<engine::LayoutElement> LayoutElement;
    engine::Ref<engine::Text> Title, Description, Progress;
    engine::Ref<engine::Slider> Bar;
    engine::Ref<engine::Image> Background, BoxImage;

    void FinishInit() override;
    void UpdateUI();

private:
    void OnClicked();
    void TakePlace();
    engine::Tween GrowTo(float height);
};

struct ContestGoalStep {
    std::shared_ptr<DB::ContestGoal> Goal;  // the current one, or none
    bool IsNew = false;                     // it has just been announced
};
// One more challenge was joined.
ContestGoalStep AdvanceContestGoal();
