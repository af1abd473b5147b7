/*
 * Shows a title, a message, a picture and a list of reward parts, and closes through the view
 * controller. The view-model gathers texts and rows; FinishInit copies the texts once and follows
 * the picture and the rows, and OnUpdateLevelElementList fits the list into its room. Texts set
 * after FinishInit don't reach the screen, so the view-model's Init has to come before it.
 */
#include "screens/shell/RewardPopupView.h"

#include "ui/view/UIViewController.h"

using namespace engine;

void RewardPopupViewModel::Init(std::string title, std::string description, std::string imagePath,
                                std::string buttonText) {
    Title = std::move(title);
    Description = std::move(description);
    ImagePath = std::move(imagePath);
    // Asked before the move below, after which buttonText can't be relied on to hold its text.
    ShowCollectButton = !buttonText.empty();
    BtnText = std::move(buttonText);
}

void RewardPopupViewModel::AddReward(std::shared_ptr<DB::Product> p) {
    RewardElementVMList.push_back(std::make_shared<RewardElementViewModel>());
    RewardElementVMList.back()->Init(std::move(p));
}
void RewardPopupViewModel::AddReward(CurrencyType type, int amount) {
    RewardElementVMList.push_back(std::make_shared<RewardElementViewModel>());
    RewardElementVMList.back()->Init(type, amount);
}

void RewardPopupViewModel::OnBtnClicked() {
    UIViewController::Instance()->CloseView(*this);
}
void RewardPopupViewModel::OnCloseBtnClicked() {
    // While the collect button is shown, a tap on the close button does nothing.
    if (!ShowCollectButton) UIViewController::Instance()->CloseView(*this);
}

void RewardPopupView::Describe(TypeBuilder<RewardPopupView>& type) {
    type.Base<UIView<RewardPopupViewModel>>().Marker<IPopupView>();
    FIELDS(CollectBtn, CloseBtn, Title, Msg, BtnText, Image, RewardElementListAdapter);
}

void RewardPopupView::FinishInit() {
    UIView::FinishInit();
    auto reward = ViewModel();
    OnTap(MEMBER(*this, CollectBtn), &Model::OnBtnClicked);
    OnTap(MEMBER(*this, CloseBtn), &Model::OnCloseBtnClicked);
    Follow(MEMBER(*reward, ImagePath), MEMBER(*this, Image), true);
    Title->SetText(reward->Title);
    Msg->SetText(reward->Description);
    CollectBtn->Owner().SetActive(reward->ShowCollectButton);
    BtnText->SetText(reward->BtnText);
    // The adapter and the row list share one callback, as either may be ready first; a call that
    // comes too early returns at its guard.
    RewardElementListAdapter->InitAdapter({this, &RewardPopupView::OnUpdateLevelElementList});
    Follow(MEMBER(*reward, RewardElementVMList), &RewardPopupView::OnUpdateLevelElementList);
}

void RewardPopupView::OnUpdateLevelElementList() {
    auto reward = ViewModel();
    if (!reward || reward->RewardElementVMList.empty() || !RewardElementListAdapter->IsInitialised()) return;
    RewardElementListAdapter->SetItems(reward->RewardElementVMList);
    // A few stand in the middle; four are a little smaller, so that none is out of sight.
    auto& place = RewardElementListAdapter->GetRect();
    // Measured once: the width is overwritten below, and a later pass would take the fitted list
    // for the room.
    if (room_ == 0) room_ = place.Width();
    // With a room of 600, content of 720 gets scale 0.83 and width 720, which looks 600 wide.
    // Content of 1000 stops at 0.75 and gets width 800, again 600 on screen. Content of 400 keeps
    // scale 1 and its own width.
    float all = RewardElementListAdapter->ContentSize(), scale = std::clamp(room_ / all, 0.75f, 1.f);
    place.SetLocalScale(Vec3(scale));
    place.SetSizeWithAnchors(Axis::Horizontal, std::min(room_ / scale, all));
}
