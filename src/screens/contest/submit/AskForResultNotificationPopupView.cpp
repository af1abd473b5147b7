#include "screens/contest/submit/AskForResultNotificationPopupView.h"

#include "core/SoundManager.h"
#include "screens/steps/OtherScreens.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

using namespace engine;

void AskForResultNotificationPopupViewModel::OnYesBtnClicked() {
    UserDataService()->SetSetting("NOTIFICATION_RESULT_CHALLENGE", true);
    OnNoBtnClicked();
}
void AskForResultNotificationPopupViewModel::OnNoBtnClicked() {
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    UIViewController::Instance()->CloseView(*this);
}

void AskForResultNotificationPopupViewModel::Close() {
    UserDataService()->LogFirstStat(StatisticsService::FirstStat::ASK_FOR_RESULT_NOTIFICATION);
    CheckInboxTutorial();
    BaseViewModel::Close();
}

void AskForResultNotificationPopupView::Describe(TypeBuilder<AskForResultNotificationPopupView>& type) {
    type.Base<UIView<AskForResultNotificationPopupViewModel>>().Marker<IPopupView>();
    FIELDS(YesBtn, NoBtn, Icon, Title, Msg, YesText, NoText);
}

void AskForResultNotificationPopupView::FinishInit() {
    UIView::FinishInit();
    auto model = ViewModel();
    OnTap(MEMBER(*this, YesBtn), &Model::OnYesBtnClicked);
    OnTap(MEMBER(*this, NoBtn), &Model::OnNoBtnClicked);
    Follow(MEMBER(*model, ImagePath), MEMBER(*this, Icon), true);
    Title->SetText(GlobalNamingText().ResultNotificationPopupTitle());
    Msg->SetText(GlobalNamingText().ResultNotificationPopupMsg());
    YesText->SetText(GlobalNamingText().Yes());
    NoText->SetText(GlobalNamingText().No());
}
