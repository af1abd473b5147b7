#include "screens/dressup/DressupViewModel.h"

#include "character/CharacterManager.h"
#include "core/UserPreferenceService.h"
#include "data/ContestEntityInfo.h"
#include "engine/base/Text.h"
#include "screens/contest/submit/LookReviewViewModel.h"
#include "screens/dressup/DressupBackgroundView.h"
#include "screens/dressup/FilterView.h"
#include "screens/dressup/StageControls.h"
#include "screens/steps/CataloguePopup.h"
#include "screens/steps/DealThemeLink.h"
#include "screens/steps/OtherScreens.h"
#include "screens/store/ProductPreviewView.h"
#include "services/AppDataService.h"
#include "services/ContestService.h"
#include "services/DealService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/view/PopupView.h"
#include "ui/view/UIViewController.h"

using namespace Kovrel::KVS;
using Stat = StatisticsService::FirstStat;

DressupViewModel::DressupViewModel() {
    SelectSubProductTab = SubProductTab::SubTabCategory;
    SelectMainTab = DressupMainTab::ProductTab;
    ShowProductTabFilterBtn = IsExpanded = true;
}

// --- Entering

void DressupViewModel::InitContest(std::shared_ptr<DB::Contest> c) {
    Contest = std::move(c);
    Init();
}

void DressupViewModel::InitCareer(std::shared_ptr<DB::Career> c) {
    Career = std::move(c);
    CheckAndEnableTutorial();
    Init();
}

void DressupViewModel::InitProfileSnapShot() {
    ShowProfileSnapShotReadyBtn = true;
    SetZoomLevel(1);
    Init();
}

std::string DressupViewModel::dressupBackground() const {
    return Contest ? Contest->FashionPath() : Career ? Career->FashionPath() : "";
}

static std::vector<int> KeptLook(const char* key, int id) {
    return ServiceManager::Instance()->UserPreferenceService->GetList<int>(engine::Format(key, id));
}

void DressupViewModel::Init() {
    SetCategoryHeaderVMList({});
    ProductTabInfo = {"ProductTabInfo"};
    LookTabInfo = {"LookTabInfo"};
    PoseTabInfo = {"PoseTabInfo"};
    SetProductVMList({});
    Open<DressupBackgroundView>([this](::DressupBackgroundViewModel& backdrop) {
        DressupBackgroundViewModel = Shared(backdrop);
        backdrop.ImagePath = dressupBackground();
    });
    CharacterManager::Instance->ShowCharacter(true);
    ShowReviewBtn = Contest || Career;
    bool cameBack = false;
    if (Contest) {
        EnterContest();
    } else if (Career) {
        // The profile also knows what she put on with another phone.
        auto& unfinished = Career->CareerInfo()->UnfinishedLook;
        cameBack =
            WearSavedLook(unfinished.empty() ? KeptLook("career_{0}_temp_wearing", Career->CareerId) : unfinished);
    } else {
        WearSavedLook(UserDataService()->UserData->EquippedProducts);
    }
    // The first careers are played without filters, until the player comes back to them.
    if (Career && !cameBack && (Career->CareerId == 1 || Career->CareerId == 2)) SetShowProductTabFilterBtn(false);
    _Inited = true;
}

void DressupViewModel::EnterContest() {
    auto contests = ServiceManager::Instance()->ContestService;
    auto entry = Contest->ContestEntityInfo();
    contests->SetCurrenctContest(entry);
    SetZoomLevel(Contest->OptionalZoomLevel);
    if (auto& worn = entry->PreEnter_equipment_meta.EquippedProducts; !worn.empty()) {
        return Wear(CharacterManager::Instance->SavedLook(worn));
    }
    const UserData& player = *UserDataService()->UserData;
    engine::ValueMap balances{
        {"coinsEntryPrice", player.Coin}, {"gemsEntryPrice", player.Gem}, {"ticketEntryPrice", player.Ticket}};
    ServiceManager::Instance()->StatisticsService->LogEvent("startChallenge",
                                                            contests->GetCurrentContestParams(balances));
    WearSavedLook(KeptLook("contest_{0}_temp_wearing", Contest->ContestId));
    ShowDealOfContest();
}

// Where the player left off, or else what every player begins with. False when there was none.
bool DressupViewModel::WearSavedLook(const std::vector<int>& ids) {
    if (ids.empty()) {
        WearDefaultLook();
        return false;
    }
    CharacterManager& avatar = *CharacterManager::Instance;
    auto look = avatar.SavedLook(ids);
    const CharacterLook saved = CharacterLook::Of(look);
    if (!saved.Expression) look.push_back(avatar.DefaultExpression());
    if (!saved.Pose) look.push_back(avatar.DefaultPose());
    std::erase(look, nullptr);
    Wear(look);
    return true;
}

void DressupViewModel::WearDefaultLook() {
    CharacterManager::Instance->WearDefaultItems(nullptr, engine::WhileAlive(this, [this] { OnEntryLookWorn(); }));
}

void DressupViewModel::Wear(const DB::List<Product>& look) {
    CharacterManager::Instance->WearProduct(
        look, engine::WhileAlive(this, [this, look] {
            CharacterManager& avatar = *CharacterManager::Instance;
            if (!std::ranges::all_of(look, [&](auto& piece) { return avatar.IsEquipped(piece); }))
                standIn_ = std::make_shared<CharacterLook>(avatar.MainCharacter()->Look());
            OnEntryLookWorn();
        }));
}

void DressupViewModel::OnEntryLookWorn() {
    if (closed_) return;
    WearsEntryLook = true;
    // Nobody can go back behind it.
    CharacterManager::Instance->MainCharacter()->InitCharacterProductHistory();
    OnPropertyChanged(MEMBER(*this, ReloadUndoBtn));
    OnPropertyChanged(MEMBER(*this, ReloadRedoBtn));
    OnPropertyChanged(MEMBER(*this, ReFreshProductList));  // a quick finger has opened lists before it came
    RefreshWornItems();
    CheckRequirement();
    if (Career && !Done(PopupTag::PopupTutorial)) {
        UserDataService()->LogFirstStat(PopupTag::PopupTutorial);
        ShowFirstWords();
    }
    CountUnowned();
}

// The first time that she is dressed for a job, the player is told how, and where to begin.
void DressupViewModel::ShowFirstWords() {
    auto begin = engine::WhileAlive(this, [this] {
        SetHighlightDressCategory(true);
        UserDataService()->LogFirstStat(Stat::TUTORIAL_SHOW_DIALOG);
    });
    if (!OpenCataloguePopup(PopupTag::PopupTutorial, begin)) begin();
}

// A contest can be about the clothes of a deal. The player sees it as long as it isn't bought; one that is over begins
// anew.
void DressupViewModel::ShowDealOfContest() {
    if (!Contest || Contest->TargetDealThemeId < 1) return;
    auto theme = DealThemeLink::Open(Contest->TargetDealThemeId);
    if (!theme) return;
    OpenDeals(theme);
}

void DressupViewModel::SetZoomLevel(int level) {
    if (auto* stage = dynamic_cast<StageControls*>(View.Get())) stage->SetZoomLevel(level);
}

// --- Leaving

// The saved one stays while it hasn't come, and also when starter clothes stand in for it and she changes nothing.
bool DressupViewModel::HasLookToKeep() const {
    return WearsEntryLook && !(standIn_ && standIn_->IsSame(CharacterManager::Instance->MainCharacter()->Look()));
}

void DressupViewModel::KeepLook() const {
    if (!HasLookToKeep()) return;
    KeepInProfile();
    auto keep = [worn = WornLook::AllIds()](const char* key, int id) {
        ServiceManager::Instance()->UserPreferenceService->SetList(engine::Format(key, id), worn);
    };
    if (Contest) return keep("contest_{0}_temp_wearing", Contest->ContestId);
    if (Career) keep("career_{0}_temp_wearing", Career->CareerId);
}

// A contest or a career has its own; what she wears everywhere else stays as it was.
void DressupViewModel::KeepInProfile() const {
    auto worn = WornLook::AllIds();
    if (Contest) {
        auto entry = Contest->ContestEntityInfo();
        entry->PreEnter_equipment_meta.EquippedProducts = std::move(worn);
        UserDataService()->UpdateContestEntityInfo(entry);
    } else if (Career) {
        auto info = Career->CareerInfo();
        info->UnfinishedLook = std::move(worn);
        UserDataService()->UpdateCareerInfo(info);
    } else {
        CharacterManager::Instance->KeepOwnLook();
    }
}

void DressupViewModel::Close() {
    if (std::exchange(closed_, true)) return;
    counter_.Forget();
    CharacterManager& avatar = *CharacterManager::Instance;
    if (HasLookToKeep()) KeepInProfile();
    avatar.RemoveNotOwnedItems(nullptr, UserDataService(), false);
    avatar.ShowCharacter(false);
    UIViewController::Instance()->CloseView(DressupBackgroundViewModel, true);
    UIViewController::Instance()->CloseView(review_.lock(), true);
    ClosePanels();
    if (UserDataService()->SubmittedChallengeCount() == 0) RefreshContestHub();
    BaseViewModel::Close();
}
