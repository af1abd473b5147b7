/*
 * Turns the letters of the player's profile into rows and keeps the list on screen in step with
 * them. UpdateInBoxList rebuilds all rows and then sends a notice, on which the view hands them to
 * the list and shows the empty container if there are none.
 */
#include "screens/shell/InboxView.h"

#include <algorithm>

#include "screens/shell/HUDView.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

using namespace engine;

void InboxViewModel::UpdateInBoxList() {
    InBoxVMList.clear();
    for (auto& letter : UserDataService()->UserData->InBoxObjectList) {
        auto row = std::make_shared<InBoxElementViewModel>();
        row->InBoxObject = letter;
        // OpenLetter needs the parent to tie a contest result to the inbox view.
        row->ParentViewModel = this;
        row->Init();
        InBoxVMList.push_back(std::move(row));
    }
    // The rows run opposite to the profile: letters stored as 1, 2, 3 are shown as 3, 2, 1. The
    // notice follows only afterwards, because the view reads InBoxVMList directly.
    std::reverse(InBoxVMList.begin(), InBoxVMList.end());
    OnPropertyChanged(MEMBER(*this, ReloadInBoxList));
}

void InboxView::Describe(TypeBuilder<InboxView>& type) {
    type.Base<UIView<InboxViewModel>>().Marker<ISingletonView>();
    FIELDS(TitleText, InBoxList, DBV, EmptyContainer, JoinBtn, JoinText);
}

void InboxView::FinishInit() {
    UIView::FinishInit();
    StayBetweenBars();
    TitleText->SetText(GlobalNamingText().Inbox());
    DBV->Owner().SetActive(false);
    JoinText->SetText(GlobalNamingText().JoinNewChallengeBubble());
    OnTap(MEMBER(*this, JoinBtn), [] {
        if (auto hud = UIViewController::Instance()->GetView<HUDView>()) {
            // Switches the HUD's toggle instead of opening the contests here. Without a HUD the
            // tap does nothing.
            hud->EnterChallengeToggle->SetIsOn(true);
        }
    });
    InitInbox();
}

void InboxView::InitInbox() {
    auto inbox = ViewModel();
    // The list is set up before the two Follow calls, whose handlers rely on it.
    letters_.InitListView(*InBoxList, "InBoxElementView", inbox->InBoxVMList);
    Follow(MEMBER(*inbox, ReloadInBoxList), [this] {
        letters_.SetNewItemList(ViewModel()->InBoxVMList, false);
        letters_.RefreshAllShownItem();
        EmptyContainer->SetActive(ViewModel()->InBoxVMList.empty());
    });
    auto& profile = *ServiceManager::Instance()->UserDataService->UserData;
    Follow(MEMBER(profile, InBoxObjectList), &InboxView::UpdateInBox, true);
}
