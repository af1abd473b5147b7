// The clothes that a new level has unlocked. LevelUpView opens it.
#pragma once

#include "data/DataServices.h"
#include "data/Level.h"
#include "screens/shell/LevelUpProductElementView.h"
#include "ui/view/ViewMarkers.h"

class LevelUpProductViewModel : public BaseViewModel {
public:
    using Level = DB::Level;

    std::shared_ptr<Level> NewLevel;
    LevelUpProductElementViewModel::List LevelUpProductVMList;
    PROPERTY(NumbersPerFetch, int)

    void Init(std::shared_ptr<Level> newLevel);
    LevelUpProductElementViewModel::List FetchProductList() const;
    void OnBtnClicked();
};

class LevelUpProductView : public UIView<LevelUpProductViewModel>, public IPopupView {
    DESCRIBED(LevelUpProductView)
public:
    engine::Ref<engine::Button> Btn;
    engine::Ref<engine::Text> BtnText, Title;
    engine::Ref<::LevelUpProductElementListAdapter> LevelUpProductElementListAdapter;

    void FinishInit() override;
    void OnAnimationFinished();  // the template calls it when the popup has come in

private:
    void OnUpdateLevelElementList();
};
