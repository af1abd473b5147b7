// "Your entry is in": shows the snapshot for four seconds. When the popup closes, a new goal is announced, and a
// new player is asked about notifications.
#pragma once

#include "data/Career.h"
#include "data/Contest.h"
#include "data/DataServices.h"
#include "engine/gpu/Texture.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/contest/ContestGoalView.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"

class ThanksForSubmitPopupViewModel : public BaseViewModel {
public:
    std::shared_ptr<engine::Texture2D> Tex;  // freed with the popup
    std::shared_ptr<DB::Contest> Contest;
    std::shared_ptr<DB::Career> Career;
    ContestGoalStep Goal;  // what this entry has done for it

    void Init(std::shared_ptr<DB::Career> career, std::shared_ptr<engine::Texture2D> tex);
    void Init(std::shared_ptr<DB::Contest> contest, std::shared_ptr<engine::Texture2D> tex);
    void OnBtnClicked() {}
    void Close() override;

private:
    void LogCareer() const;
    bool closed_ = false;
};

class ThanksForSubmitPopupView : public UIView<ThanksForSubmitPopupViewModel>, public IPopupView {
    DESCRIBED(ThanksForSubmitPopupView)
public:
    engine::Ref<engine::Text> Title, Value;
    engine::Ref<engine::RawImage> Image;

    void FinishInit() override;
    void OnDestroyed() override;

private:
    void FitPicture();
};
