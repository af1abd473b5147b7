// A new level, with music and light. It pays the level's reward when it opens; the clothes that the level unlocks and
// each currency follow in popups of their own.
#pragma once

#include "data/CurrencyType.h"
#include "data/DataServices.h"
#include "data/Level.h"
#include "screens/shell/LevelUpElementView.h"
#include "ui/view/ViewMarkers.h"

class LevelUpViewModel : public BaseViewModel {
public:
    using Level = DB::Level;

    std::shared_ptr<Level> NewLevel;
    std::vector<std::shared_ptr<LevelUpElementViewModel>> LevelUpVMList;

    void Init(std::shared_ptr<Level> newLevel);
    void OnBtnClicked();

private:
    void AddRow(std::string icon, std::string text, int from, int to, engine::Color color = engine::Color::White);
    void Pay(CurrencyType type, int base);
};

class LevelUpView : public UIView<LevelUpViewModel>, public IPopupView {
    DESCRIBED(LevelUpView)
public:
    engine::Ref<engine::Button> Btn;
    engine::Ref<engine::Text> BtnText, Title;
    engine::Ref<engine::RawImage> Icon;
    engine::Ref<::LevelUpElementListAdapter> LevelUpElementListAdapter;

    void FinishInit() override;
    void OnUpdateLevelElementList();
};
