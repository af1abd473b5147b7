// A look of the top ten, large: who made it, the way to its products and to her profile.
#pragma once

#include "data/ContestEntityInfo.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "services/NetworkStatus.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/view/UIView.h"

class UserData;

class HomeContestResultPopupViewModel : public BaseViewModel {
public:
    std::shared_ptr<ContestEntityInfo> Entity;
    PROPERTY(EnableItemListBtn, bool)
    bool IsLoading_ = false;
    int retry = 0;
    inline static int ViewCount = 0;  // looks whose products were shown since the game started

    HomeContestResultPopupViewModel() { EnableItemListBtn = true; }
    void Init(std::shared_ptr<ContestEntityInfo> info);
    void OnViewShowing() override;
    void OnItemListBtnClicked();
    void OnViewProfileBtnClicked();
    void OnBgCloseBtnClicked();

private:
    bool KnowsItsProducts() const;
    void ShowProducts();
    static void OnProductsClosed();
    void OnProfileRead(NetworkStatus status, const std::shared_ptr<UserData>& data);
};

class HomeContestResultPopupView : public UIView<HomeContestResultPopupViewModel> {
    DESCRIBED(HomeContestResultPopupView)
public:
    engine::Ref<engine::Button> BgCloseBtn, ItemListBtn;
    engine::Ref<engine::Text> ItemListText;
    engine::Ref<engine::Button> ViewProfileBtn;
    engine::Ref<engine::Text> UserNameText, RankText;
    engine::Ref<engine::RawImage> ProfileImage;
    engine::Ref<engine::SceneObject> DefaultProfileImage;
    engine::Ref<engine::RawImage> ContestImage;
    std::shared_ptr<RawImageBindAction> ImageBind;

    void Init() override;
    void FinishInit() override;
    void OnDestroyed() override;
};
