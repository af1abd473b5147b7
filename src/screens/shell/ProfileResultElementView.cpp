#include "screens/shell/ProfileResultElementView.h"

#include "core/util/ImageExtensions.h"
#include "core/util/ScalarExtensions.h"
#include "data/Career.h"
#include "data/MainUIAtlas.h"
#include "engine/base/Text.h"
#include "engine/gpu/Texture.h"
#include "game/GameManager.h"
#include "screens/contest/career/CareerImagePpopupView.h"
#include "screens/contest/result/ContestImagePpopupView.h"
#include "screens/steps/CareerPicture.h"
#include "services/CareerService.h"
#include "services/ContestService.h"
#include "services/ServiceManager.h"
#include "services/TimeManager.h"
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
    GameManager::Instance->RemoveOnGameTick({this, &ProfileResultElementView::OnTick});
    UICollectionView::SetItemData(itemData, itemIndex);
    career_ = nullptr;
    if (!itemData) return;
    if (itemData->ContestInfo) {
        ShowContest(*itemData->ContestInfo);
    } else if (itemData->CareerInfo) {
        ShowCareer(itemData->CareerInfo);
    }
    OnTap(MEMBER(*this, Btn), &Model::OnBtnClicked);
    GameManager::Instance->AddOnGameTick({this, &ProfileResultElementView::OnTick});
}

void ProfileResultElementView::OnDestroyed() {
    if (GameManager::Instance) GameManager::Instance->RemoveOnGameTick({this, &ProfileResultElementView::OnTick});
    UICollectionView::OnDestroyed();
}

void ProfileResultElementView::ShowContest(const ContestEntityInfo& entry) {
    auto& contests = *ServiceManager::Instance()->ContestService;
    if (HasRank(entry)) {
        int rank = CoreExtensions::StringExtensions::IntParseFast(entry.rank);
        Rank->SetText(
            Format("{0} {1}%", GlobalNamingText().Score(), ContestService::GetScore(rank, entry.total_user_count, 50)));
    } else if (entry.vote_ends_date != DateTime()) {
        Rank->SetText(Format(GlobalNamingText().TheSubmitResultReleaseDate(),
                             contests.GetVoteFinishTimeLeft(entry.vote_ends_date)));
    } else {
        Rank->SetText(GlobalNamingText().CareerResultMsg());
    }
    CoreExtensions::ImageExtensions::SetSprite(
        *ContestTypeIcon, *AtlasManager::Instance->MainUIAtlas,
        entry.IsMakeupContest() ? MainUIAtlas::CategoryLips : MainUIAtlas::CategoryDresses);
    ContestName->SetText(entry.contest_name);
    ShowPicture(entry.image_path);
}

void ProfileResultElementView::ShowCareer(const std::shared_ptr<CareerInfo>& entry) {
    const CareerInfo& info = *entry;
    PictureLoad::Cancel(*Image);
    Image->SetAlpha(0);
    LoadingSpin->SetActive(true);
    CareerPicture::Find(entry, WhileAlive(this, [this, entry](const std::string& path) {
                            if (ViewModel() && ViewModel()->CareerInfo == entry) ShowPicture(path);
                        }));
    CoreExtensions::ImageExtensions::SetSprite(*ContestTypeIcon, *AtlasManager::Instance->MainUIAtlas,
                                               MainUIAtlas::CategoryDresses);
    career_ = ServiceManager::Instance()->CareerService->GetCareer(info.CareerId);
    if (career_) ContestName->SetText(career_->Title());
    if (info.HasResult()) {
        Rank->SetText(Format("{0} {1}%", GlobalNamingText().Score(), int(RoundHalfToEven(info.Score))));
    } else if (info.Status == CareerStatus::SUBMITED) {
        TimeSpan left = info.ResultDate - TimeManager::Instance->CurrentTime();
        ShowTimeLeft(left > TimeSpan() ? UIViewController::GetTimeDisplay(left) : "");
    }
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

// "" once the time is over.
void ProfileResultElementView::ShowTimeLeft(const std::string& left) {
    auto& texts = GlobalNamingText();
    Rank->SetText(left.empty() ? texts.CareerResultMsg() : Format(texts.TheSubmitResultReleaseDate(), left));
}

void ProfileResultElementView::OnTick() {
    auto model = ViewModel();
    if (!model) return;
    if (auto& entry = model->ContestInfo) {
        if (HasRank(*entry) || entry->vote_ends_date == DateTime()) return;
        return ShowTimeLeft(ServiceManager::Instance()->ContestService->GetVoteFinishTimeLeft(entry->vote_ends_date));
    }
    if (!career_ || model->CareerInfo->Status != CareerStatus::SUBMITED) return;
    TimeSpan left = model->CareerInfo->ResultDate - TimeManager::Instance->CurrentTime();
    // By the minute, and in the last hour by the second.
    if (left.TotalSeconds() > 3600 && int64_t(left.TotalSeconds()) % 60 != 0) return;
    ShowTimeLeft(left > TimeSpan() ? UIViewController::GetTimeDisplay(left) : "");
}
