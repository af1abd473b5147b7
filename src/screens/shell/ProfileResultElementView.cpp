#include "screens/shell/ProfileResultElementView.h"

#include "core/util/ImageExtensions.h"
#include "core/util/ScalarExtensions.h"
#include "data/Career.h"
#include "data/LocalizationService.h"
#include "data/MainUIAtlas.h"
#include "engine/base/Text.h"
#include "engine/gpu/Texture.h"
#include "game/GameManager.h"
#include "screens/contest/career/CareerImagePpopupView.h"
#include "screens/contest/result/ContestImagePpopupView.h"
#include "screens/shell/InBoxElementView.h"
#include "screens/steps/CareerPicture.h"
#include "services/CareerService.h"
#include "services/ContestService.h"
#include "services/ServiceManager.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "ui/binding/ImageBindAction.h"
#include "ui/binding/PictureLoad.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

void ProfileResultElementView::Describe(TypeBuilder<ProfileResultElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(LoadingSpin, Image, ContestTypeIcon, AspectRatioFitter, Rank, ContestName, Btn);
}

void ProfileResultElementViewModel::OnBtnClicked() {
    auto& letters = UserDataService()->UserData->InBoxObjectList;
    auto result = std::ranges::find_if(letters, [this](auto& letter) {
        if (letter->InBoxObjectType != InBoxObjectType::CHALLENGE_RESULT || letter->IsRewarded) return false;
        return CareerInfo ? letter->CareerId == CareerInfo->CareerId
                          : letter->ContestEntityInfo && ContestInfo &&
                                letter->ContestEntityInfo->contest_id == ContestInfo->contest_id;
    });
    if (result != letters.end()) {
        InBoxElementViewModel row;
        row.InBoxObject = *result;
        row.ParentViewModel = ParentViewModel;
        return row.OnBtnClicked();
    }
    if (ContestInfo) {
        Open<ContestImagePpopupView>([info = ContestInfo](ContestImagePpopupViewModel& popup) { popup.Init(info); });
    } else if (CareerInfo) {
        Open<CareerImagePpopupView>([info = CareerInfo](CareerImagePpopupViewModel& popup) { popup.Init(info); });
    }
}

static bool HasRank(const ContestEntityInfo& entry) {
    return !entry.rank.empty() && entry.rank != "0";
}

void ProfileResultElementView::SetItemData(std::shared_ptr<ProfileResultElementViewModel> itemData, int itemIndex) {
    GameManager::Instance->RemoveOnGameTick({this, &ProfileResultElementView::ShowResult});
    UICollectionView::SetItemData(itemData, itemIndex);
    if (!itemData) return;
    if (itemData->ContestInfo) {
        ShowContest(*itemData->ContestInfo);
    } else if (itemData->CareerInfo) {
        ShowCareer(itemData->CareerInfo);
    }
    ShowResult();
    OnTap(MEMBER(*this, Btn), &Model::OnBtnClicked);
    GameManager::Instance->AddOnGameTick({this, &ProfileResultElementView::ShowResult});
}

void ProfileResultElementView::OnDestroyed() {
    if (GameManager::Instance) GameManager::Instance->RemoveOnGameTick({this, &ProfileResultElementView::ShowResult});
    UICollectionView::OnDestroyed();
}

void ProfileResultElementView::ShowContest(const ContestEntityInfo& entry) {
    CoreExtensions::ImageExtensions::SetSprite(
        *ContestTypeIcon, *AtlasManager::Instance->MainUIAtlas,
        entry.IsMakeupContest() ? MainUIAtlas::CategoryLips : MainUIAtlas::CategoryDresses);
    ContestName->SetText(entry.contest_name);
    ShowPicture(entry.image_path);
}

void ProfileResultElementView::ShowCareer(const std::shared_ptr<CareerInfo>& entry) {
    PictureLoad::Cancel(*Image);
    Image->SetAlpha(0);
    LoadingSpin->SetActive(true);
    CareerPicture::Find(entry, WhileAlive(this, [this, entry](const std::string& path) {
                            if (ViewModel() && ViewModel()->CareerInfo == entry) ShowPicture(path);
                        }));
    CoreExtensions::ImageExtensions::SetSprite(*ContestTypeIcon, *AtlasManager::Instance->MainUIAtlas,
                                               MainUIAtlas::CategoryDresses);
    auto career = ServiceManager::Instance()->CareerService->GetCareer(entry->CareerId);
    if (career) ContestName->SetText(career->Title());
}

void ProfileResultElementView::ShowPicture(const std::string& path) {
    LoadingSpin->SetActive(!path.empty());
    ImageBindAction picture;
    picture.OnImageLoaded = WhileAlive(this, [this](engine::Image& image) {
        Vec2 size = image.NativeSize();
        if (size.y > 0) AspectRatioFitter->SetAspectRatio(size.x / size.y);
        LoadingSpin->SetActive(false);
    });
    picture.OnValueChanged(*Image, path);
}

static std::string ResultOf(const ContestEntityInfo& entry) {
    auto& texts = Kovrel::KVS::Ask::Texts()->GlobalNamingText;
    if (HasRank(entry)) {
        int rank = CoreExtensions::StringExtensions::IntParseFast(entry.rank);
        return Format("{0} {1}%", texts.Score(), ContestService::GetScore(rank, entry.total_user_count, 50));
    }
    if (entry.vote_ends_date == DateTime()) return texts.CareerResultMsg();
    return ServiceManager::Instance()->ContestService->ResultsIn(entry.vote_ends_date);
}
static std::string ResultOf(const CareerInfo& entry) {
    auto& texts = Kovrel::KVS::Ask::Texts()->GlobalNamingText;
    if (entry.HasResult()) return Format("{0} {1}%", texts.Score(), int(RoundHalfToEven(entry.Score)));
    return entry.ResultDate > TimeManager::Instance->CurrentTime()
               ? ServiceManager::Instance()->ContestService->ResultsIn(entry.ResultDate)
               : texts.CareerResultMsg();
}

void ProfileResultElementView::ShowResult() {
    auto model = ViewModel();
    if (!model) return;
    if (model->ContestInfo) Rank->SetText(ResultOf(*model->ContestInfo));
    if (model->CareerInfo) Rank->SetText(ResultOf(*model->CareerInfo));
}
