#include "screens/shell/HUDView.h"

#include "core/ProjectPath.h"
#include "core/SoundManager.h"
#include "core/UserPreferenceService.h"
#include "core/util/ToggleExtensions.h"
#include "engine/base/Text.h"
#include "engine/run/Tween.h"
#include "game/GameManager.h"
#include "screens/contest/result/ContestResultView.h"
#include "screens/contest/vote/VoteSelectionView.h"
#include "screens/dressup/DressupView.h"
#include "screens/shell/HomeView.h"
#include "screens/shell/LevelInfoPopupView.h"
#include "screens/shell/LevelUpView.h"
#include "screens/shell/SettingView.h"
#include "screens/steps/OtherScreens.h"
#include "screens/store/DealInfoPopupView.h"
#include "screens/store/IAPView.h"
#include "screens/store/ProductPreviewView.h"
#include "services/ContestService.h"
#include "services/DealService.h"
#include "services/IAPManager.h"
#include "services/InBoxService.h"
#include "services/LevelService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/SpawnPool.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/BubbleAlertView.h"
#include "ui/widget/WideToggle.h"

using namespace engine;

static const std::string Experience = "HUDExperience";
static const std::string ReadResults = "challenge_top_ten_read_list";

void HUDView::Describe(TypeBuilder<HUDView>& type) {
    type.Base<UIView<HUDViewModel>>().Marker<IHUDView>();
    FIELDS(TopGroup, BottomGroup, Coin, Gem, Ticket, LevelText, CoinBtn, GemBtn, TicketBtn, AddBtn, LevelBtn, DealBtn,
           SettingBtn, BackBtn, LevelBar, LevelBubble, InboxBubble, DailyRewardsBubble, ChallengeResultToggle,
           EnterChallengeToggle, ProfileToggle, ShopToggle, InboxToggle, DealIndicator, ChallengeResultIndicator,
           EnterChallengeIndicator, InBoxIndicator, CurrencyContainer, StoreTop);
}

void HUDView::Init() {
    UIView::Init();
    UIViewController::Instance()->SetTopBottomOffSet(TopGroup->Height(), BottomGroup->Height());
    BindWallet();
    BindToggles();
    BindLevel();
    BindDeals();
    BackBtn->Owner().SetActive(false);
    FollowScreens();
    BindProfile();
}

void HUDView::FinishInit() {
    auto game = GameManager::Instance;
    game->RemoveOnGameTick({this, &HUDView::OnTick});
    UIView::FinishInit();
    auto model = ViewModel();
    if (!game->UserDataService()->IsFirstSession()) {
        CoreExtensions::ToggleExtensions::Set(*EnterChallengeToggle, true, true);
    }
    // Around the toggle itself the frame would reach over the edge of the screen.
    auto highlight = [](Toggle& toggle, bool on) {
        auto& effects = *UIEffectManager::Instance;
        auto* pill = &RectOf(*toggle.graphic);
        on ? effects.Highlight(pill, false) : effects.DisableHighlight(pill);
    };
    Follow(
        MEMBER(*model, HighlightInbox), [=, this](bool on) { highlight(*InboxToggle, on); }, true);
    Follow(
        MEMBER(*model, HighlightContest),
        [=, this](bool on) {
            if (!on || !EnterChallengeToggle->IsOn()) highlight(*EnterChallengeToggle, on);
        },
        true);
    SoundManager::Instance()->PlayBackgroundMusic();
    if (!isUpdatingXP_) CelebrateLevels();
    game->AddOnGameTick({this, &HUDView::OnTick});
}

void HUDView::OnDestroyed() {
    if (GameManager::Instance) GameManager::Instance->RemoveOnGameTick({this, &HUDView::OnTick});
    UIView::OnDestroyed();
}

// --- The wallet

void HUDView::BindWallet() {
    auto model = ViewModel();
    Follow(MEMBER(*model, Coin), MEMBER(*this, Coin), true);
    Follow(MEMBER(*model, Gem), MEMBER(*this, Gem), true);
    Follow(MEMBER(*model, Ticket), MEMBER(*this, Ticket), true);
    showsEvents_ = GameManager::Instance->DebugMode;
    if (showsEvents_) {
        auto& statistics = *ServiceManager::Instance()->StatisticsService;
        Follow(MEMBER(statistics, EventName), [this](const std::string& name) { eventSentList_.push_back(name); });
    }
    auto openStore = [] {
        SoundManager::Instance()->Play(SoundTag::CurrencyBar);
        Open<IAPView>();
    };
    OnTap(MEMBER(*this, CoinBtn), openStore);
    OnTap(MEMBER(*this, GemBtn), openStore);
    OnTap(MEMBER(*this, TicketBtn), openStore);
    OnTap(MEMBER(*this, AddBtn), [] {
        SoundManager::Instance()->Play(SoundTag::CurrencyBar);
        Open<IAPView>([](IAPViewModel& store) { store.GiftFirst = true; });
    });
    OnTap(MEMBER(*this, SettingBtn), [] {
        SoundManager::Instance()->Play(SoundTag::NormalButton);
        // Over all that leaves this bar free: the premium store and the reviews lie among the popups.
        auto screens = UIViewController::Instance();
        screens->LoadView<SettingView, SettingViewModel>(nullptr, nullptr, &screens->PopupCamera().GetTransform());
    });
    OnTap(MEMBER(*this, BackBtn), [this] {
        // The settings and the premium store lie over the screen that the button belongs to.
        auto screens = UIViewController::Instance();
        if (screens->GetView<SettingView>()) return screens->CloseAllView<SettingView>();
        if (auto store = screens->GetView<IAPView>()) return store->Leave();
        if (!backBtnAction_) return;
        SoundManager::Instance()->Play(SoundTag::NormalButton);
        auto action = backBtnAction_;  // it may clear itself
        action();
    });
}

engine::RectTransform* HUDView::PlaceOf(CurrencyType type) const {
    const Ref<Button>* place = type == CurrencyType::CURRENCY_COIN     ? &CoinBtn
                               : type == CurrencyType::CURRENCY_GEM    ? &GemBtn
                               : type == CurrencyType::CURRENCY_TICKET ? &TicketBtn
                                                                       : nullptr;
    return place && (*place)->Owner().Active() ? &(*place)->GetRect() : nullptr;
}

void HUDView::OnTick() {
    auto profile = GameManager::Instance->UserDataService();
    if (profile->HasDailyBonus() && canShowDailyRewardBubble_) {
        if (profile->SubmittedChallengeCount() <= 4 || showDailyRewardBubble_) return;
        DailyRewardsBubble->SetText(GlobalNamingText().Free());
        DailyRewardsBubble->SetActive(true, true);
        showDailyRewardBubble_ = true;
    } else if (std::exchange(showDailyRewardBubble_, false)) {
        DailyRewardsBubble->SetActive(false, true);
    }
}

// One name a tick, so that each can be read.
void HUDView::OnGameUpdate() {
    UIView::OnGameUpdate();
    if (!showsEvents_ || eventSentList_.empty()) return;
    std::string name = eventSentList_.front();
    eventSentList_.erase(eventSentList_.begin());
    auto& root = UIViewController::Instance()->GetParentLayerRoot(TypeOf<BubbleAlertView>());
    SceneObject& alert = SpawnPool::Instance->Spawn(
        "BubbleAlertView", &root, ProjectPath::PathCombine(ProjectPath::UIVIEW_PREFAB_PATH, "BubbleAlertView"));
    alert.SetActive(true);
    alert.GetTransform().SetLocalScale(Vec3(1));
    alert.name = "BubbleAlertView";
    alert.GetComponent<BubbleAlertView>()->ViewModel()->Msg = Format("\"{0}\" sent", name);
}

// --- The way to the main screens

void HUDView::BindToggles() {
    auto bind = [this](const auto& member, const Ref<Toggle>& toggle, MainToggleTag tag) {
        OnTap(member, [=, this] { OnMainToggleChanged(toggle, tag, toggle->IsOn()); });
        toggle->onTappedAgain += [] { UIViewController::Instance()->CloseAllView<SettingView>(); };
    };
    bind(MEMBER(*this, ChallengeResultToggle), ChallengeResultToggle, MainToggleTag::ChallengeResultToggle);
    bind(MEMBER(*this, EnterChallengeToggle), EnterChallengeToggle, MainToggleTag::EnterChallengeToggle);
    bind(MEMBER(*this, ProfileToggle), ProfileToggle, MainToggleTag::ProfileToggle);
    bind(MEMBER(*this, ShopToggle), ShopToggle, MainToggleTag::ShopToggle);
    bind(MEMBER(*this, InboxToggle), InboxToggle, MainToggleTag::InboxToggle);
}

void HUDView::OnMainToggleChanged(const Ref<Toggle>& toggle, MainToggleTag tag, bool isOn) {
    UIEffectManager::Instance->DisableHighlight();
    if (isOn && tag == lastToggle_) return WideToggle::FinishAll();
    WideToggle::Show(*toggle, isOn, 0.3f);
    if (!isOn) return;
    UIViewController::Instance()->CloseAllView<SettingView>();
    SoundManager::Instance()->Play(SoundTag::NavigationButton, false);
    lastToggle_ = tag;
    ViewModel()->OnToggle(tag, true);
    if (tag == MainToggleTag::ChallengeResultToggle && ChallengeResultIndicator->Count > 0) {
        ChallengeResultIndicator->SetCount(0);
    }
    if (tag == MainToggleTag::InboxToggle && InboxBubble->IsActive()) {
        InboxBubble->SetActive(false, true);
        UIEffectManager::Instance->DisableHighlight(&RectOf(*toggle));
    }
}

// --- The back button, which belongs to the screen on top

void HUDView::ShowBack(Action<> action) {
    backBtnAction_ = std::move(action);
    BackBtn->Owner().SetActive(true);
}
// Its neighbour takes its place a moment later: who taps twice in a hurry means the button, not what comes after it.
void HUDView::HideBack() {
    backBtnAction_ = nullptr;
    GameManager::Instance->Delay(0.5f, WhileAlive(this, [this] {
                                     // The store that lies above has no other way out.
                                     if (!backBtnAction_ && !UIViewController::Instance()->GetView<IAPView>())
                                         BackBtn->Owner().SetActive(false);
                                 }));
}

void HUDView::FollowScreens() {
    auto screens = UIViewController::Instance();
    auto follow = [this, screens]<class TView>(std::type_identity<TView>, auto onOpen, auto onClose) {
        UIViewController::ViewAction opened = WhileAlive(this, onOpen);
        UIViewController::ViewAction closed = WhileAlive(this, [this, onClose](BaseView*) {
            canShowDailyRewardBubble_ = true;
            onClose();
        });
        screens->RegisterOnViewOpenCloseAction<TView>(opened, closed);
        OnViewClosed += [=](BaseView*) { screens->UnRegisterOnViewOpenCloseAction<TView>(opened, closed); };
    };
    follow(
        std::type_identity<IAPView>(),
        [this](BaseView*) {
            canShowDailyRewardBubble_ = false;
            StoreTop->SetActive(true);
        },
        [this] {
            StoreTop->SetActive(false);
            if (!backBtnAction_) HideBack();
        });
    follow(
        std::type_identity<DressupView>(), [this](BaseView* view) { OnDressupOpened(view); },
        [this] { OnDressupClosed(); });
    follow(
        std::type_identity<ProductPreviewView>(),
        [this](BaseView* preview) {
            preview_ = preview;
            canShowDailyRewardBubble_ = false;
            BottomGroup->Owner().SetActive(false);
            ShowBack({this, &HUDView::LeavePreview});
        },
        [this] {
            HideBack();
            BottomGroup->Owner().SetActive(true);
            if (auto dressup = UIViewController::Instance()->GetView<DressupView>()) OnDressupOpened(dressup.Get());
            if (result_) ShowBack({this, &HUDView::LeaveResult});
        });
    follow(
        std::type_identity<VoteSelectionView>(),
        [this](BaseView* vote) {
            ShowBack([model = vote->ViewModel()] { UIViewController::Instance()->CloseView(model, true); });
        },
        [this] { HideBack(); });
    follow(
        std::type_identity<ContestResultView>(),
        [this](BaseView* result) {
            canShowDailyRewardBubble_ = false;
            result_ = result;
            ShowBack({this, &HUDView::LeaveResult});
        },
        [this] {
            result_ = nullptr;
            HideBack();
        });
}

void HUDView::OnDressupOpened(BaseView* view) {
    auto dressup = std::dynamic_pointer_cast<DressupViewModel>(view->ViewModel());
    if (!dressup) return;
    BottomGroup->Owner().SetActive(false);
    UIViewController::Instance()->CloseAllView<SettingView>();  // opened while the curtain fell
    // The first looks are finished and sent in; who only tries things on has no other way out.
    bool sendsLook = dressup->Contest || dressup->Career;
    if (sendsLook && GameManager::Instance->UserDataService()->SubmittedChallengeCount() < 2) return;
    canShowDailyRewardBubble_ = false;
    ShowBack({this, &HUDView::LeaveDressup});
}
void HUDView::OnDressupClosed() {
    UpdateChallengeResultIndicatorUI();
    HideBack();
    BottomGroup->Owner().SetActive(true);
    for (auto& action : std::exchange(onDressupCloseAction_, {})) action();
}

// The look waits for her until she comes back to the same contest or career.
void HUDView::LeaveDressup() {
    auto dressup = UIViewController::Instance()->GetView<DressupView>();
    auto model = dressup ? dressup->ViewModel() : nullptr;
    if (!model || model->CloseReview()) return;
    if (auto back = model->OnBackBtnClicked) return back();  // it may take itself away
    model->KeepLook();
    UIEffectManager::Instance->Transition(false, false,
                                          [model] { UIViewController::Instance()->CloseView(model, true); });
}

void HUDView::LeavePreview() {
    auto model = std::dynamic_pointer_cast<ProductPreviewViewModel>(preview_ ? preview_->ViewModel() : nullptr);
    if (!model) return;
    if (model->ProductList.size() > 1 && model->SelectedProduct) {
        model->SelectedProduct = nullptr;
        return model->OnPropertyChanged(MEMBER(*model, SelectedProduct));
    }
    UIViewController::Instance()->CloseView(model, true);
}

void HUDView::LeaveResult() {
    if (result_) UIViewController::Instance()->CloseView(result_->ViewModel(), true);
    if (GameManager::Instance->UserDataService()->CompletedCareer() <= 0) return;
    IAPManager::Instance->SetOnInitAction(WhileAlive(this, [this] { OfferFirstDeal(); }));
}

void HUDView::OfferFirstDeal() {
    if (hasShownFirstDeal_) return;
    auto& deals = *ServiceManager::Instance()->DealService;
    for (auto& theme : deals.ActiveDealThemeList) {
        auto state = theme->DealThemeObject();
        if (!state || state->IsPurchased || state->HasRead) continue;
        if (state->DealThemeId == 1) {
            state->EndDate = TimeManager::Instance->CurrentTime() + TimeSpan::FromHours(theme->Duration);
        }
        hasShownFirstDeal_ = state->HasRead = true;
        deals.UpdateDealThemeObject(*theme);
        return OpenDeals(theme);
    }
}

// --- Level and experience

void HUDView::BindLevel() {
    OnTap(MEMBER(*this, LevelBtn), [] {
        Open<LevelInfoPopupView>([](LevelInfoPopupViewModel& popup) {
            popup.Init(ServiceManager::Instance()->LevelService->CurrentLevel());
        });
    });
    auto& levels = *ServiceManager::Instance()->LevelService;
    levels.CatchUp();  // the game may have ended before the bar was full
    oldXP_ = levels.CurrentLevel()->Reached(levels.UserXP());
    for (int id : GameManager::Instance->UserDataService()->UserData->UnpaidLevels) {
        if (auto level = levels.GetLevel(id)) levelsReached_.push_back(level);
    }
    Follow(
        MEMBER(levels, UserLevel), [this] { OnLevelChanged(); }, true);
    Follow(MEMBER(levels, UserXP), [this] { OnXPChanged(); });
}

// The bar fills first. Two levels in a row are two rewards.
void HUDView::OnLevelChanged() {
    if (!isUpdatingXP_) return UpdateLevelUI();
    levelsReached_.push_back(ServiceManager::Instance()->LevelService->CurrentLevel());
}

void HUDView::UpdateLevelUI() {
    auto& levels = *ServiceManager::Instance()->LevelService;
    DrawLevel();
    if (std::exchange(hasDrawnLevel_, true)) CelebrateLevel(levels.CurrentLevel());
}

void HUDView::DrawLevel() {
    auto& levels = *ServiceManager::Instance()->LevelService;
    auto level = levels.CurrentLevel();
    LevelText->SetText(Format("Lv.{0}", level->LevelId));
    LevelBar->SetMaxValue(float(level->RequireXp));
    LevelBar->SetValue(float(level->Reached(levels.UserXP())));
    ShowXP(LevelBar->GetValue(), level->RequireXp);
}

// Nobody is torn away from a career's look.
void HUDView::CelebrateLevel(const Level& level) {
    auto celebrate = [level] { Open<LevelUpView>([level](LevelUpViewModel& popup) { popup.Init(level); }); };
    auto dressup = UIViewController::Instance()->GetView<DressupView>();
    if (dressup && dressup->ViewModel()->Career) {
        onDressupCloseAction_.emplace_back(celebrate);
    } else {
        celebrate();
    }
}

void HUDView::ShowXP(float xp, int required) {
    LevelBubble->SetText(Format("<b><color=#21A092FF>{0}</color></b> /{1}", int(xp), required));
}

// Of changes in quick succession the last one counts, and goes on from where the bar is.
void HUDView::OnXPChanged() {
    auto& levels = *ServiceManager::Instance()->LevelService;
    auto level = levels.CurrentLevel();
    int required = level->RequireXp, target = level->Reached(levels.UserXP());
    isUpdatingXP_ = true;
    LevelBar->SetMaxValue(float(required));
    LevelBubble->SetActive(true, true);
    Tween::KillAll(Experience);
    Tween::To([bar = LevelBar] { return bar->GetValue(); }, [bar = LevelBar](float value) { bar->SetValue(value); },
              float(target), 1)
        .Id(Experience)
        .Target(this);
    Tween::To([this] { return float(oldXP_); },
              [this, required](float xp) {
                  oldXP_ = int(xp);
                  ShowXP(xp, required);
              },
              float(target), 1)
        .Id(Experience)
        .Target(this)
        .OnComplete([this] { OnXPShown(); });
}

void HUDView::OnXPShown() {
    auto& levels = *ServiceManager::Instance()->LevelService;
    levels.CatchUp();
    oldXP_ = levels.CurrentLevel()->Reached(levels.UserXP());
    isUpdatingXP_ = false;
    CelebrateLevels();
}

void HUDView::CelebrateLevels() {
    auto reached = std::exchange(levelsReached_, {});
    if (reached.empty()) return;
    DrawLevel();
    for (auto& level : reached) CelebrateLevel(level);
}

// --- Badges and deals

void HUDView::UpdateEnterChallengeIndicatorUI(int newCount) {
    EnterChallengeIndicator->SetCount(newCount);
}

void HUDView::UpdateChallengeResultIndicatorUI() {
    auto services = ServiceManager::Instance();
    if (services->UserDataService->SubmittedCareerCount() <= 4) return ChallengeResultIndicator->SetCount(0);
    // The feed is asking for the same page, and a second request would end the first.
    if (auto feed = UIViewController::Instance()->GetView<HomeView>(); feed && feed->ViewModel()->IsLoading()) return;
    GameManager::Instance->Log("UpdateChallengeResultIndicatorUI()");
    services->ContestService->ActionGetFinishedContestList(
        0, 5, WhileAlive(this, [this](const ContestService::List<ContestService::Contest>& finished) {
            auto preferences = ServiceManager::Instance()->UserPreferenceService;
            auto read = preferences->GetList<int>(ReadResults);
            size_t before = read.size();
            for (auto& contest : finished) {
                if (std::ranges::find(read, contest->ContestId) == read.end()) read.push_back(contest->ContestId);
            }
            ShowNewResults(int(read.size() - before));
            if (read.size() > before) preferences->SetList(ReadResults, read);
        }));
}

// What the dot announces is in the feed, also when the player is looking at it.
void HUDView::ShowNewResults(int count) {
    if (count > 0) HomeViewModel::HasNews = true;
    auto feed = count > 0 ? UIViewController::Instance()->GetView<HomeView>() : nullptr;
    ChallengeResultIndicator->SetCount(feed ? 0 : count);
    if (!feed) return;
    UIViewController::Instance()->CloseView(feed->ViewModel(), true);
    ViewModel()->OnToggle(MainToggleTag::ChallengeResultToggle, true);
}

void HUDView::BindProfile() {
    ChallengeResultIndicator->SetCanDisplayText(false);
    EnterChallengeIndicator->SetCanDisplayText(false);
    UpdateChallengeResultIndicatorUI();
    InBoxIndicator->SetCanDisplayText(true);
    auto service = GameManager::Instance->UserDataService();
    auto& profile = *service->UserData;
    Follow(
        MEMBER(profile, InBoxObjectList),
        [this, service] {
            // A newcomer is called to her inbox by her first result.
            auto& letters = service->UserData->InBoxObjectList;
            bool called = service->SubmittedChallengeCount() > 2 || std::ranges::any_of(letters, [](auto& letter) {
                              return letter->InBoxObjectType == InBoxObjectType::CHALLENGE_RESULT;
                          });
            auto news = std::ranges::count_if(letters, [](auto& letter) { return letter->HasNews(); });
            InBoxIndicator->SetCount(called ? int(news) : 0);
        },
        true);
    Follow(
        MEMBER(*service, SubmittedChallengeCount), [this] { OnEntryCountChanged(); }, true);
}

void HUDView::OnEntryCountChanged() {
    auto services = ServiceManager::Instance();
    int entries = services->UserDataService->SubmittedChallengeCount();
    if (std::exchange(entries_, entries) == entries) return;  // told again, for a screen that has just opened
    if (entries == 1 && !EnterChallengeToggle->IsOn()) {
        Action<> toContests =
            WhileAlive(this, [this] { CoreExtensions::ToggleExtensions::Set(*EnterChallengeToggle, true, true); });
        // Toggles that are put away wouldn't turn each other off.
        BottomGroup->Owner().ActiveSelf() ? toContests() : void(onDressupCloseAction_.push_back(toContests));
    }
    auto level = services->LevelService->CurrentLevel();
    if (entries == 2 && level->LevelId <= 1) services->LevelService->AddXP(level->RequireXp);
    CurrencyContainer->SetActive(entries > 0);
    services->InBoxService->GetInBoxList();
    ViewModel()->CheckInboxTutorial();
}

void HUDView::BindDeals() {
    auto& deals = *ServiceManager::Instance()->DealService;
    Follow(
        MEMBER(deals, ActiveDealThemeList), [this] { UpdateDealUI(); }, true);
    OnTap(MEMBER(*this, DealBtn), [this] {
        LogDealEvent(StatisticsService::DealFunnel::DealButtonClick);
        Open<DealInfoPopupView>([](DealInfoPopupViewModel& popup) {
            popup.Init(ServiceManager::Instance()->DealService->ActiveDealThemeList, 0);
        });
    });
}

void HUDView::UpdateDealUI() {
    auto services = ServiceManager::Instance();
    SceneObject& button = DealBtn->Owner();
    if (services->UserDataService->SubmittedChallengeCount() == 0) return button.SetActive(false);
    bool canBuy = false, isNew = false;
    for (auto& theme : services->DealService->ActiveDealThemeList) {
        auto state = theme->DealThemeObject();
        canBuy |= state && !state->IsPurchased;
        isNew |= state && !state->HasRead;
    }
    if (canBuy) LogDealEvent(StatisticsService::DealFunnel::DealButtonShow);
    button.SetActive(canBuy);
    DealIndicator->Owner().SetActive(isNew);
}

void HUDView::LogDealEvent(const char* event) {
    auto services = ServiceManager::Instance();
    auto latest = services->DealService->LatestTheme();
    if (!latest || latest->DealList().empty()) return;
    services->StatisticsService->LogEvent(
        event, services->DealService->GetLatestDealParams(latest->DealList().front()->DealId));
}
