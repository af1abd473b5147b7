#include "screens/shell/LevelInfoPopupView.h"

#include "engine/base/Text.h"
#include "services/LevelService.h"
#include "services/ServiceManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;

void LevelInfoPopupViewModel::Init(std::shared_ptr<Level> targetLevel) {
    TargetLevel = std::move(targetLevel);
    LevelUpProductVMList = FetchProductList();
    SetNumbersPerFetch(int(LevelUpProductVMList.size()));
}
LevelUpProductElementViewModel::List LevelInfoPopupViewModel::FetchProductList() const {
    return LevelUpProductElementViewModel::CardsOf(TargetLevel->NextLevelProducts());
}
void LevelInfoPopupViewModel::OnBtnClicked() {
    UIViewController::Instance()->CloseView(*this);
}

void LevelInfoPopupView::Describe(TypeBuilder<LevelInfoPopupView>& type) {
    type.Base<UIView<LevelInfoPopupViewModel>>().Marker<IPopupView>();
    FIELDS(Btn, Title, CurrentLevelText, LevelText, ExplainationText, XP, NextLevelUnlockText, LevelBar,
           LevelUpProductElementListAdapter);
    METHODS(OnAnimationFinished);
}

void LevelInfoPopupView::FinishInit() {
    UIView::FinishInit();
    OnTap(MEMBER(*this, Btn), &Model::OnBtnClicked);
    auto& level = *ViewModel()->TargetLevel;
    auto& texts = GlobalNamingText();
    auto& levels = *ServiceManager::Instance()->LevelService;
    int xp = level.Reached(levels.UserXP());
    LevelBar->SetMaxValue(float(level.RequireXp));
    LevelBar->SetValue(float(xp));
    XP->SetText(Format("{0} / {1}", xp, level.RequireXp));
    Title->SetText(texts.LevelInfoPopupTitle());
    CurrentLevelText->SetText(texts.CurrentLevel());
    LevelText->SetText(Format("{0} {1}", texts.Level(), level.LevelId));
    ExplainationText->SetText(texts.LevelExplaination());
    NextLevelUnlockText->SetText(texts.NextLevelUnlock());
    ExplainationText->Owner().SetActive(!levels.IsLastLevel());
    const bool more = !ViewModel()->LevelUpProductVMList.empty();
    NextLevelUnlockText->Owner().SetActive(more);
    LevelUpProductElementListAdapter->Owner().SetActive(more);
}

void LevelInfoPopupView::OnAnimationFinished() {
    LevelUpProductElementListAdapter->InitAdapter({this, &LevelInfoPopupView::OnUpdateLevelElementList});
    auto model = ViewModel();
    Follow(MEMBER(*model, LevelUpProductVMList), &LevelInfoPopupView::OnUpdateLevelElementList);
}

void LevelInfoPopupView::OnUpdateLevelElementList() {
    auto model = ViewModel();
    if (!model) return;
    LevelUpProductElementListAdapter->ShowAll(model->LevelUpProductVMList,
                                              [model] { return model->FetchProductList(); });
}
