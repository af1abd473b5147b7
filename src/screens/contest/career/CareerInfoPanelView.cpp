#include "screens/contest/career/CareerInfoPanelView.h"

#include "core/SoundManager.h"
#include "core/UIThreadDispatcher.h"
#include "data/LocalizationService.h"
#include "data/Product.h"
#include "engine/base/Text.h"
#include "screens/contest/result/ContestResultElementView.h"
#include "screens/steps/OtherScreens.h"
#include "screens/steps/RemoteMultiplier.h"
#include "screens/steps/RewardVideo.h"
#include "services/AppDataService.h"
#include "services/CareerService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/binding/ImageBindAction.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;

// --- What the panel knows

void CareerInfoPanelViewModel::Init(std::shared_ptr<DB::Career> career) {
    Career = std::move(career);
    auto selected = WhileAlive(this, [this](CareerRequirementElementViewModel& row) { OnRequirementSeleted(row); });
    CareerRequirementList = CareerRequirementElementViewModel::RowsOf(*Career, [&](auto& requirement) {
        return std::make_shared<CareerRequirementElementViewModel>(requirement, selected, false, false);
    });
    CareerHintList = CareerHintElementViewModel::RowsOf(*Career);
    ReadEntryRewards(Career->CareerInfo()->CompleteDate != DateTime());
    SetAdLoaded(RewardVideo::Prepare());
    AddPrizes();
    if (Career->CareerId == 2) {
        UserDataService()->LogFirstStat(StatisticsService::FirstStat::FIRST_LOCAL_CHALLENGE_SPEC_POPUP);
    }
}

// What is paid depends on the stars: three to five hundred coins for half of the score.
void CareerInfoPanelViewModel::AddPrizes() {
    using Tag = FirebaseRemoteConfigService::Tag;
    using Prize = ContestResultElementViewModel;
    float coins = RemoteMultiplier(Tag::CAREER_REWARD_COINS_MULTIPLE),
          gems = RemoteMultiplier(Tag::CAREER_REWARD_GEMS_MULTIPLE);
    CRVM.push_back(Prize::OfMoney("50%", CurrencyType::CURRENCY_COIN,
                                  Format("{0} - {1}", Multiplied(coins, 300), Multiplied(coins, 500))));
    CRVM.push_back(Prize::OfMoney("60%", CurrencyType::CURRENCY_GEM, std::to_string(Multiplied(gems, 25))));
    int id = Career->RewardProductId;
    auto reward = id > 0 ? ServiceManager::Instance()->AppDataService->GetProdcutByProdcutId(id) : nullptr;
    if (reward) CRVM.push_back(Prize::OfProduct("70%", *reward));
    OnPropertyChanged(MEMBER(*this, CRVM));
}

void CareerInfoPanelViewModel::OnStyleLookClicked() {
    if (std::exchange(entering_, true)) return;
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    if (Career->CareerInfo()->Status == CareerStatus::COMPLETED) {
        ServiceManager::Instance()->CareerService->RedoCareer(*Career);
    }
    auto self = std::static_pointer_cast<CareerInfoPanelViewModel>(shared_from_this());
    UIThreadDispatcher::EnqueueOnMainThread([self] {
        self->OnEnterCareer();
        UIEffectManager::Instance->Transition(false, false, [self] {
            self->entering_ = false;
            DressUpFor(self->Career, [self] { UIViewController::Instance()->CloseView(self, true); });
        });
    });
}

void CareerInfoPanelViewModel::OnWatcdAdBtnClicked() {
    if (!Career->ExtraScore) RewardVideo::Show(WhileAlive(this, [this] { OnAdWatched(); }));
}

void CareerInfoPanelViewModel::OnAdWatched() {
    Career->ExtraScore = true;
    OnPropertyChanged(MEMBER(*this, AdWatched));
    OnStyleLookClicked();
}

// --- The panel

void CareerInfoPanelView::Describe(TypeBuilder<CareerInfoPanelView>& type) {
    type.Base<UIView<CareerInfoPanelViewModel>>();
    FIELDS(Title, Description, EntryRewardTitle, PrizeTitle, HintTitle, EntryRewardCoinText, EntryRewardGemText,
           StyleLookText, WatchAdBtnText, CareerIcon, EntryRewardCoinContainer, EntryRewardGemContainer,
           EntryRewardsTitleContainer, EntryRewardsContainer, HintTitleGO, StyleLookBtn, CloseBtn, CloseBtn2,
           WatchAdBtn, StyleLookBtnRT, ContestRequirementListView, CareerHintListView, ContestResultElementListAdapter);
}

void CareerInfoPanelView::FinishInit() {
    UIView::FinishInit();
    auto panel = ViewModel();
    ShowTexts();
    ShowEntryRewards(*this, *panel,
                     {EntryRewardCoinContainer, EntryRewardGemContainer, EntryRewardsTitleContainer,
                      EntryRewardsContainer, EntryRewardCoinText, EntryRewardGemText});
    ImageBindAction().OnValueChanged(*CareerIcon, panel->Career->MoodboardIconPath());
    OnTap(MEMBER(*this, StyleLookBtn), &Model::OnStyleLookClicked);
    for (auto& button : {MEMBER(*this, CloseBtn), MEMBER(*this, CloseBtn2)}) {
        OnTap(button, &CareerInfoPanelView::OnCloseClicked);
    }
    InitLists();
    OnTap(MEMBER(*this, WatchAdBtn), &Model::OnWatcdAdBtnClicked);
    WatchAdBtn->Owner().SetActive(false);
    if (Kovrel::KVS::Ask::Player()->CompletedCareer() == 0) UIEffectManager::Instance->Highlight(StyleLookBtnRT, false);
}

void CareerInfoPanelView::ShowTexts() {
    auto& career = *ViewModel()->Career;
    auto& texts = GlobalNamingText();
    Title->SetText(career.Title());
    Description->SetText(career.Description());
    EntryRewardTitle->SetText(texts.RewardsOnEntry());
    PrizeTitle->SetText(texts.Prize());
    HintTitle->SetText(texts.Requirement());
    WatchAdBtnText->SetText(texts.CareerExtraScore());
    auto status = career.CareerInfo()->Status;
    bool again = status == CareerStatus::SUBMITED || status == CareerStatus::COMPLETED;
    StyleLookText->SetText(again ? texts.Retry() : texts.Join());
}

// Short lists stand whole in their panel.
static void ShowWhole(ListView& list, const char* row, size_t count) {
    auto* layout = list.GetComponent<LayoutElement>();
    if (layout) layout->SetPreferredHeight(list.FindTemplate(row)->Height() * float(count));
}

void CareerInfoPanelView::InitLists() {
    auto panel = ViewModel();
    ShowWhole(*ContestRequirementListView, "CareerRequirementElementView", panel->CareerRequirementList.size());
    ShowWhole(*CareerHintListView, "CareerHintElementView", panel->CareerHintList.size());
    requirements_.InitListView(*ContestRequirementListView, "CareerRequirementElementView",
                               panel->CareerRequirementList);
    Follow(
        MEMBER(*panel, RefreshRequirements),
        [this] {
            requirements_.SetNewItemList(ViewModel()->CareerRequirementList, false);
            requirements_.RefreshAllShownItem();
        },
        true);
    HintTitleGO->SetActive(!panel->CareerHintList.empty());
    hints_.InitListView(*CareerHintListView, "CareerHintElementView", panel->CareerHintList);
    ContestResultElementListAdapter->InitAdapter({this, &CareerInfoPanelView::ShowPrizes});
    Follow(MEMBER(*panel, CRVM), &CareerInfoPanelView::ShowPrizes);
}

void CareerInfoPanelView::ShowPrizes() {
    auto panel = ViewModel();
    if (!panel || panel->CRVM.empty() || !ContestResultElementListAdapter->IsInitialised()) return;
    ContestResultElementListAdapter->SetItems(panel->CRVM);
}

void CareerInfoPanelView::OnCloseClicked() {
    UIEffectManager::Instance->DisableHighlight(StyleLookBtnRT);
    UIViewController::Instance()->CloseView(ViewModel(), true);
}
