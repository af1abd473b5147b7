#include "screens/contest/result/HomeContestResultPopupView.h"

#include "core/SoundManager.h"
#include "core/util/ImageExtensions.h"
#include "data/Product.h"
#include "data/UserData.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "screens/contest/result/ContestWinnerProfileView.h"
#include "screens/steps/CataloguePopup.h"
#include "screens/steps/OtherScreens.h"
#include "screens/steps/RequestRetry.h"
#include "services/AppDataService.h"
#include "services/FirebaseAuthService.h"
#include "services/FirebaseDatabaseService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;

static constexpr int FirstContestWithProducts = 135;  // earlier entries name products of another catalogue

void HomeContestResultPopupViewModel::Init(std::shared_ptr<ContestEntityInfo> info) {
    Entity = std::move(info);
    if (!Entity || KnowsItsProducts()) return;
    Log::Line("Asset not defined");
    SetEnableItemListBtn(false);
}

bool HomeContestResultPopupViewModel::KnowsItsProducts() const {
    auto& ids = Entity->equipment_meta.EquippedProducts;
    auto catalogue = ServiceManager::Instance()->AppDataService;
    return Entity->contest_id >= FirstContestWithProducts && !ids.empty() &&
           std::all_of(ids.begin(), ids.end(), [&](int id) { return catalogue->GetProdcutByProdcutId(id) != nullptr; });
}

void HomeContestResultPopupViewModel::OnViewShowing() {
    BaseViewModel::OnViewShowing();
    RetryRequests(*this, retry, [this] { OnViewProfileBtnClicked(); }, {});
}

void HomeContestResultPopupViewModel::OnItemListBtnClicked() {
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    UIEffectManager::Instance->Transition(true, true, WhileAlive(this, [this] { ShowProducts(); }));
}

void HomeContestResultPopupViewModel::ShowProducts() {
    auto products =
        ServiceManager::Instance()->AppDataService->GetProductsByProductId(Entity->equipment_meta.EquippedProducts);
    PreviewLook(std::clamp(Entity->zoom_level, 0, 2), Entity->bg_path, products, &OnProductsClosed);
    OnBgCloseBtnClicked();
}

void HomeContestResultPopupViewModel::OnProductsClosed() {
    auto player = ServiceManager::Instance()->UserDataService;
    if (++ViewCount != 2 || player->ContainFirstStat(PopupTag::PopupFinishedTutorial)) return;
    player->LogFirstStat(PopupTag::PopupFinishedTutorial);
    SoundManager::Instance()->Play(SoundTag::TutorialComplete);
    OpenCataloguePopup(PopupTag::PopupFinishedTutorial);
}

void HomeContestResultPopupViewModel::OnViewProfileBtnClicked() {
    ShowLoadingIcon();
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    auto read = WhileAlive(
        this, [this](NetworkStatus status, const std::shared_ptr<UserData>& data) { OnProfileRead(status, data); });
    ServiceManager::Instance()->FirebaseAuthService->SignInAnonymouslyAsync(
        [read, userId = Entity->user_id](NetworkStatus status, auto&) mutable {
            if (status != NetworkStatus::SUCCESS) return read(status, nullptr);
            ServiceManager::Instance()->FirebaseDatabaseService->GetUserData(userId, read);
        });
}

void HomeContestResultPopupViewModel::OnProfileRead(NetworkStatus status, const std::shared_ptr<UserData>& data) {
    if (!View || !IsLoading()) return;  // the player has left, or was asked to try again
    CloseLoadingIcon();
    if (status != NetworkStatus::SUCCESS || !data) return;
    if (!data->DisplayName) data->DisplayName = Entity->user_name;  // who has no profile has a name all the same
    Open<ContestWinnerProfileView>([data](ContestWinnerProfileViewModel& profile) { profile.Init(data); });
}

void HomeContestResultPopupViewModel::OnBgCloseBtnClicked() {
    UIViewController::Instance()->CloseView(*this);
}

void HomeContestResultPopupView::Describe(TypeBuilder<HomeContestResultPopupView>& type) {
    type.Base<UIView<HomeContestResultPopupViewModel>>();
    FIELDS(BgCloseBtn, ItemListBtn, ItemListText, ViewProfileBtn, UserNameText, RankText, ContestImage);
    OPTIONAL_FIELDS(ProfileImage, DefaultProfileImage);
}

void HomeContestResultPopupView::Init() {
    UIView::Init();
    if (!ImageBind) ImageBind = std::make_shared<RawImageBindAction>();
}

void HomeContestResultPopupView::FinishInit() {
    UIView::FinishInit();
    auto model = ViewModel();
    OnTap(MEMBER(*this, BgCloseBtn), &Model::OnBgCloseBtnClicked);
    Follow(
        MEMBER(*model, EnableItemListBtn),
        [this](bool on) {
            ItemListBtn->SetInteractable(on);
            ItemListText->SetColor(on ? Color::Black : Color{0.5f, 0.5f, 0.5f, 1});
        },
        true);
    OnTap(MEMBER(*this, ItemListBtn), &Model::OnItemListBtnClicked);
    OnTap(MEMBER(*this, ViewProfileBtn), &Model::OnViewProfileBtnClicked);
    ItemListText->SetText(GlobalNamingText().ViewItems());
    ImageBind->OnRawImageLoaded = [](RawImage& image) {
        float width = image.GetRect().Width();
        image.GetRect().SetAnchors(Vec2(0.5f), Vec2(0.5f));
        CoreExtensions::ImageExtensions::SetNativeSize(image, CoreExtensions::ImageAnchor::WIDTH, width);
    };
    ImageBind->OnValueChanged(*ContestImage, model->Entity->image_path);
    UserNameText->SetText(model->Entity->user_name);
    RankText->SetText(Format("{0} {1}", GlobalNamingText().Rank(), model->Entity->rank));
}

void HomeContestResultPopupView::OnDestroyed() {
    for (auto& image : {ProfileImage, ContestImage}) {
        if (ImageBind && image) ImageBind->OnUnRegister(*image);
    }
    UIView::OnDestroyed();
}
