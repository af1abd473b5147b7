// How far the player has come in the current level, and the clothes that the next one unlocks. The HUD and the profile
// open it.
#pragma once

#include "data/DataServices.h"
#include "data/Level.h"
#include "engine/ui/Slider.h"
#include "screens/shell/LevelUpProductElementView.h"
#include "ui/view/ViewMarkers.h"

class LevelInfoPopupViewModel : public BaseViewModel {
public:
    using Level = DB::Level;

    std::shared_ptr<Level> TargetLevel;
    LevelUpProductElementViewModel::List LevelUpProductVMList;
    PROPERTY(NumbersPerFetch, int)

    void Init(std::shared_ptr<Level> targetLevel);
    LevelUpProductElementViewModel::List FetchProductList() const;
    void OnBtnClicked();
};

class LevelInfoPopupView : public UIView<LevelInfoPopupViewModel>, public IPopupView {
    DESCRIBED(LevelInfoPopupView)
public:
    engine::Ref<engine::Button> Btn;
    engine::Ref<engine::Text> Title, CurrentLevelText, LevelText, ExplainationText, XP, NextLevelUnlockText;
    engine::Ref<engine::Slider> LevelBar;
    engine::Ref<::LevelUpProductElementListAdapter> LevelUpProductElementListAdapter;

    void FinishInit() override;
    void OnAnimationFinished();  // the template calls it when the popup has come in

private:
    void OnUpdateLevelElementList();
};
