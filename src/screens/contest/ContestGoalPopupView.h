// Announces a contest goal that begins now.
#pragma once

#include "data/ContestGoal.h"
#include "data/DataServices.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"

// Keeps a goal with the path of its picture and shows both in a popup that two buttons can close.
// Init needs a goal that isn't null and must run before the view's FinishInit, which reads the
// goal without a check.
class ContestGoalPopupViewModel : public BaseViewModel {
public:
    std::shared_ptr<DB::ContestGoal> ContestGoal;
    std::string ImagePath;

    void Init(std::shared_ptr<DB::ContestGoal> contestGoal);
    void OnBtnClicked();
    void OnCloseBtnClicked();
};

class ContestGoalPopupView : public UIView<ContestGoalPopupViewModel>, public IPopupView {
    DESCRIBED(ContestGoalPopupView)
public:
    engine::Ref<engine::Button> Btn, CloseBtn;
    engine::Ref<engine::Text> Title, Msg, BtnText;
    engine::Ref<engine::RawImage> Image;
    engine::Ref<engine::SceneObject> ImageContainer;

    void FinishInit() override;
};
