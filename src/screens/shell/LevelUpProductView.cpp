#include "screens/shell/LevelUpProductView.h"

#include "core/SoundManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;

void LevelUpProductViewModel::Init(std::shared_ptr<Level> newLevel) {
    SoundManager::Instance()->Play(SoundTag::LevelUpReward);
    NewLevel = std::move(newLevel);
    LevelUpProductVMList = FetchProductList();
    SetNumbersPerFetch(int(LevelUpProductVMList.size()));
}
LevelUpProductElementViewModel::List LevelUpProductViewModel::FetchProductList() const {
    return LevelUpProductElementViewModel::CardsOf(NewLevel->Products());
}
void LevelUpProductViewModel::OnBtnClicked() {
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    UIViewController::Instance()->CloseView(*this);
}

void LevelUpProductView::Describe(TypeBuilder<LevelUpProductView>& type) {
    type.Base<UIView<LevelUpProductViewModel>>().Marker<IPopupView>();
    FIELDS(Btn, BtnText, Title, LevelUpProductElementListAdapter);
    METHODS(OnAnimationFinished);
}

void LevelUpProductView::FinishInit() {
    UIView::FinishInit();
    OnTap(MEMBER(*this, Btn), &Model::OnBtnClicked);
    BtnText->SetText(GlobalNamingText().Continue());
    Title->SetText(GlobalNamingText().LevelUnlockTitle());
}

void LevelUpProductView::OnAnimationFinished() {
    LevelUpProductElementListAdapter->InitAdapter({this, &LevelUpProductView::OnUpdateLevelElementList});
    auto model = ViewModel();
    Follow(MEMBER(*model, LevelUpProductVMList), &LevelUpProductView::OnUpdateLevelElementList);
}

void LevelUpProductView::OnUpdateLevelElementList() {
    auto model = ViewModel();
    if (!model) return;
    LevelUpProductElementListAdapter->ShowAll(model->LevelUpProductVMList,
                                              [model] { return model->FetchProductList(); });
}
