// What the dress-up screen does around the look that she wears: after each change of it, the panels that tell about it,
// and the requirements that it meets.
#include "screens/dressup/DressupViewModel.h"
#include "character/CharacterManager.h"
#include "character/IEquipmentControllerExtensions.h"
#include "core/SoundManager.h"
#include "data/Category.h"
#include "data/Product.h"
#include "screens/dressup/DressupView.h"
#include "screens/dressup/FilterView.h"
#include "screens/dressup/UserEquipmentView.h"
#include "screens/store/ProductPreviewView.h"
#include "services/CareerService.h"
#include "services/ContestService.h"
#include "services/RequirementCheck.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "services/WornLook.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/BubbleAlertView.h"

using namespace Kovrel::KVS;
using Stat = StatisticsService::FirstStat;

void DressupViewModel::LogWithContest(const char* firstStat) {
    UserDataService()->LogFirstStat(firstStat, ServiceManager::Instance()->ContestService->GetCurrentContestParams());
}

// --- After each change

// She sees her curls go when she puts a hat on, or the hat for the curls.
static void TellWhatGaveWay(const DressupElementViewModel& cell, const std::string& message) {
    auto about = [](const DB::Product& product) {
        return product.CategoryId == Category::HairStyles || product.CategoryId == Category::Hats;
    };
    if (!cell.Product() || !about(*cell.Product())) return;
    for (auto& [piece, displacer] : CharacterManager::Instance->MainCharacter()->Look().Waiting) {
        if (displacer != cell.Product()->ProductId || piece->CategoryId == cell.Product()->CategoryId) continue;
        // A hat may wait since other hair than this.
        if (!about(*piece) || !IEquipmentControllerExtensions::IsItemConflictedFull(piece, cell.Product(), {}))
            continue;
        Open<BubbleAlertView>([&](BubbleAlertViewModel& alert) { alert.Init(message); });
    }
}

void DressupViewModel::OnWearingButtonClicked(DressupElementViewModel& cell) {
    TellWhatGaveWay(cell, GlobalNamingText().HairOrHat());
    RefreshWornItems();  // before the guide puts its bubble on one of them
    OnLookChanged();
}
void DressupViewModel::OnUserEquipmentProductClicked(DressupElementViewModel&) {
    OnLookChanged();
}
void DressupViewModel::OnLookChanged() {
    OnPropertyChanged(MEMBER(*this, ReloadUndoBtn));
    OnPropertyChanged(MEMBER(*this, ReloadRedoBtn));
    UpdateElement();
}

void DressupViewModel::UpdateElement() {
    CountUnowned();
    OnPropertyChanged(MEMBER(*this, ReFreshProductList));
    CheckRequirement();
    CheckAndEnableTutorial();
}

void DressupViewModel::CountUnowned() {
    using enum CharacterManager::ProductPart;
    SetUnownedProductCount(int(CharacterManager::Instance->GetEquippedAndNotOwnedItem(All).size()));
}

void DressupViewModel::UndoBtnClicked() {
    if (Done(Stat::Take_Off_Item_Clicked)) Finish(Stat::Undo_Clicked);
    if (CharacterManager& avatar = *CharacterManager::Instance; avatar.HasPreviousHistory()) {
        avatar.Undo();
        OnLookChanged();
    }
    ClosePreview();
    RefreshWornItems();
}

void DressupViewModel::RedoBtnClicked() {
    if (CharacterManager& avatar = *CharacterManager::Instance; avatar.HasNextHistory()) {
        avatar.Redo();
        OnLookChanged();
    }
    RefreshWornItems();
}

// --- Panels

void DressupViewModel::SetProductPreviewViewModel(std::shared_ptr<::ProductPreviewViewModel> vm) {
    UIEffectManager::Instance->DisableHighlight();
    LogWithContest(Stat::CHALLENGE_PREVIEW_ITEM);
    ProductPreviewViewModel = std::move(vm);
    // A video there lowers the price that its cell shows.
    ProductPreviewViewModel->OnClosed +=
        engine::WhileAlive(this, [this] { OnPropertyChanged(MEMBER(*this, ReFreshProductList)); });
}
void DressupViewModel::ClosePreview() {
    UIViewController::Instance()->CloseView(ProductPreviewViewModel, true);
}
// She may have folded it away.
void DressupViewModel::ShowPanel() {
    SetIsExpanded(true);
}
// All that lies over the grid.
void DressupViewModel::ClosePanels() {
    ClosePreview();
    UIViewController::Instance()->CloseView(FilterViewModel, true);
    UIViewController::Instance()->CloseView(std::exchange(UserEquipmentViewModel, nullptr), true);
}

void DressupViewModel::UserEquipmentClicked() {
    Finish(Stat::Check_Equipped_Item_Clicked);
    if (auto open = std::exchange(UserEquipmentViewModel, nullptr)) {
        UIViewController::Instance()->CloseView(open, true);
    } else {
        ShowWornItems();
    }
}
void DressupViewModel::ShowWornItems() {
    ShowPanel();
    UIViewController::Instance()->CloseView(FilterViewModel, true);  // it would lie over them
    if (UserEquipmentViewModel) return;
    ClosePreview();
    auto opened = [this](UserEquipmentView&, ::UserEquipmentViewModel& panel) {
        UserEquipmentViewModel = Shared(panel);
        panel.Init(this, {this, &DressupViewModel::OnUserEquipmentProductClicked});
        // Its closing takes a moment, in which the player may open the next one.
        panel.OnClosed += engine::WhileAlive(this, [this, closed = &panel] {
            if (UserEquipmentViewModel.get() == closed) UserEquipmentViewModel = nullptr;
        });
    };
    auto& view = dynamic_cast<DressupView&>(*View);
    UIViewController::Instance()->LoadView<UserEquipmentView, ::UserEquipmentViewModel>(opened, View,
                                                                                        view.RightPanelContainer);
}
// The panel stays open while the player steps back and forth.
void DressupViewModel::RefreshWornItems() {
    if (UserEquipmentViewModel) UserEquipmentViewModel->Refresh();
}

// --- Requirements

void DressupViewModel::CheckRequirement() {
    auto contests = ServiceManager::Instance()->ContestService;
    auto careers = ServiceManager::Instance()->CareerService;
    if (Contest) {
        auto known = [this, contests](const DB::List<DB::ContestRequirement>& requirements) {
            TotalRequirements = int(requirements.size());
            counter_.Count<DB::ContestRequirement>(
                requirements, WornLook::Products(false),
                [contests](auto& requirement, auto& look) {
                    return contests->IsAssetMeetRequirement(requirement, look);
                },
                engine::WhileAlive(this, [this](int met) { OnContestCounted(met); }));
        };
        // Without an answer nothing is known to be met; the next change of her look asks again.
        auto unknown = [this] { SetIsAllRequirementMet(false); };
        contests->GetContestRequirements(*Contest, engine::WhileAlive(this, known), engine::WhileAlive(this, unknown));
    } else if (Career) {
        auto& requirements = Career->CareerRequirementList();
        TotalRequirements = int(requirements.size());
        counter_.Count<DB::CareerRequirement>(
            requirements, WornLook::Products(Done(Stat::TUTORIAL_DONE)),
            [careers](auto& requirement, auto& look) { return careers->IsAssetMeetRequirement(requirement, look); },
            engine::WhileAlive(this, [this](int met) { OnCareerCounted(met); }));
    }
}

void DressupViewModel::OnContestCounted(int met) {
    if (met >= 1) LogWithContest(Stat::CHALLENGE_COMPLETE_REQUIREMENT);
    RequirementMet = met;
    IsAllRequirementMet = met >= TotalRequirements;
    if (IsAllRequirementMet) LogWithContest(Stat::CHALLENGE_COMPLETE_ALL_REQUIREMENT);
    PlayRequirementSound();
    OnPropertyChanged(MEMBER(*this, IsAllRequirementMet));
    OnPropertyChanged(MEMBER(*this, TrackingContestRequirement));
}

bool DressupViewModel::IsTrackedRequirementMet() const {
    DB::ContestRequirement asked = *TrackingContestRequirement;  // the counter may be at work on it
    return RequirementCheck::IsMet(asked, WornLook::Products(false), asked.NeedUnique);
}

void DressupViewModel::OnCareerCounted(int met) {
    RequirementMet = met;
    SetIsAllRequirementMet(met >= TotalRequirements);
    if (IsAllRequirementMet) {
        UserDataService()->LogFirstStat(Stat::TUTORIAL_COMPLETE_ALL_REQIREMENT);
        if (InGuidedCareer()) UserDataService()->LogFirstStat(Stat::FIRST_LOCAL_CHALLENGE_COMPLETE_ALL_REQIREMENT);
    }
    PlayRequirementSound();
    OnRequirementsMet(met);
}

// When one more is met. What she came with makes no sound.
void DressupViewModel::PlayRequirementSound() {
    if (RequirementMet > lastMet && !_IsFirst) {
        SoundManager::Instance()->Play(IsAllRequirementMet ? SoundTag::CheckedAllRequirements
                                                           : SoundTag::CheckedOneRequirement);
    }
    _IsFirst = false;
    lastMet = RequirementMet;
}

void DressupViewModel::OnDealBtnClicked() {
    ShowDealOfContest();
}
