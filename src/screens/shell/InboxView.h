// The player's letters, the newest first: results, news, gifts and polls. The HUD opens it.
#pragma once

#include "engine/ui/ListView.h"
#include "screens/shell/DailyBonusView.h"
#include "screens/shell/InBoxElementView.h"
#include "ui/list/ListViewHandler.h"
#include "ui/view/ViewMarkers.h"

class InboxViewModel : public BaseViewModel {
public:
    std::vector<std::shared_ptr<InBoxElementViewModel>> InBoxVMList;
    bool ReloadInBoxList = false;  // its change says that the list is a new one

    void Init() { InBoxVMList.clear(); }
    void UpdateInBoxList();
    void OnBtnClicked() {}
};

class InboxView : public UIView<InboxViewModel>, public ISingletonView {
    DESCRIBED(InboxView)
public:
    engine::Ref<engine::Text> TitleText;
    engine::Ref<engine::ListView> InBoxList;
    engine::Ref<DailyBonusView> DBV;                  // hidden here
    engine::Ref<engine::SceneObject> EmptyContainer;  // letters come to those who take part
    engine::Ref<engine::Button> JoinBtn;
    engine::Ref<engine::Text> JoinText;

    void FinishInit() override;
    void UpdateInBox() { ViewModel()->UpdateInBoxList(); }

private:
    void InitInbox();
    ListViewHandler<InBoxElementView, InBoxElementViewModel> letters_;
};
