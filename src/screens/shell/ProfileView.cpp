#include "screens/shell/ProfileView.h"

#include "core/SoundManager.h"
#include "core/util/ToggleExtensions.h"
#include "engine/base/Text.h"
#include "engine/run/Tween.h"
#include "screens/dressup/DressupView.h"
#include "screens/shell/LevelInfoPopupView.h"
#include "services/LevelService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/animation/Animations.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/WideToggle.h"

using namespace engine;
using CoreExtensions::ToggleExtensions;
using Stat = StatisticsService::FirstStat;

static UserDataService& Profile() {
    return *ServiceManager::Instance()->UserDataService;
}

void ProfileView::Describe(TypeBuilder<ProfileView>& type) {
    type.Base<UIView<ProfileViewModel>>().Marker<ISingletonView>();
    FIELDS(ProfileToggle, InBoxToggle, ProfileResultToggle, ResultAllToggle, ResultFashionTogggle, ResultMakeupTogggle,
           ResultTop10Togggle, ProfileToggleText, InBoxText, ResultToggleText, NoEntriesText, StyleMyLookText, XP,
           LevelText, ProfileContainer, InBoxContainer, ProfileResultContainer, ProfileInfoList, InBoxList,
           ProfileResultList, InBoxIndicator, PlayerIcon, PlayerDefaultIcon, EditIconBtn, EditIconBtn2, EditNameBtn,
           EditNameBtn2, StyleLookBtn, LevelBtn, SnapShotBtnRT, EditNameBtnRT, SnapShotBubbleText, EditNameBubbleText,
           EditNameInputField, LevelBar);
}

void ProfileView::Init() {
    UIView::Init();
    if (!imageBind_) imageBind_ = std::make_shared<RawImageBindAction>();
}

void ProfileView::FinishInit() {
    UIView::FinishInit();
    StayBetweenBars();
    BindTabs();
    BindLists();
    BindButtons();
    bool knowsHerPage = Profile().ContainFirstStat(Stat::FinishedProfileEditNameTutorial);
    ToggleExtensions::Set(*ProfileToggle, !knowsHerPage, true);
    ToggleExtensions::Set(*ProfileResultToggle, knowsHerPage, true);
    firstMainToggleInit_ = false;
    EditNameInputField->onEndEdit += WhileAlive(this, [this](const std::string& text) { OnNameEdited(text); });
    RefreshPlayerIcon();
    ShowLevel();
    // She shops on the way to her picture. Not with `now`: a level that is announced is celebrated, and paid.
    auto& levels = *ServiceManager::Instance()->LevelService;
    Follow(MEMBER(levels, UserXP), &ProfileView::ShowLevel);
    Follow(MEMBER(levels, UserLevel), &ProfileView::ShowLevel);
    auto& texts = GlobalNamingText();
    ProfileToggleText->SetText(texts.Profile());
    InBoxText->SetText(texts.Inbox());
    ResultToggleText->SetText(texts.Results());
    StyleMyLookText->SetText(texts.StyleLook());
    BindTutorial();
}

void ProfileView::OnDestroyed() {
    if (imageBind_ && PlayerIcon) imageBind_->OnUnRegister(*PlayerIcon);
    UIView::OnDestroyed();
}

// --- Tabs

void ProfileView::BindTabs() {
    auto bind = [this](const auto& member, const Ref<Toggle>& toggle, ProfileToggleTag tag) {
        OnTap(member, [=, this] { OnMainToggleChanged(toggle, tag, toggle->IsOn()); });
    };
    bind(MEMBER(*this, ProfileToggle), ProfileToggle, ProfileToggleTag::ProfileToggle);
    bind(MEMBER(*this, InBoxToggle), InBoxToggle, ProfileToggleTag::InBoxToggle);
    bind(MEMBER(*this, ProfileResultToggle), ProfileResultToggle, ProfileToggleTag::ProfileResultToggle);
    auto filter = [this](const auto& member, const Ref<Toggle>& toggle, ProfileResultTag tag) {
        OnTap(member, [=, this] { OnResultToggleChanged(tag, toggle->IsOn()); });
    };
    filter(MEMBER(*this, ResultAllToggle), ResultAllToggle, ProfileResultTag::ALL);
    filter(MEMBER(*this, ResultFashionTogggle), ResultFashionTogggle, ProfileResultTag::Fashion);
    filter(MEMBER(*this, ResultMakeupTogggle), ResultMakeupTogggle, ProfileResultTag::Makeup);
    filter(MEMBER(*this, ResultTop10Togggle), ResultTop10Togggle, ProfileResultTag::Top10);
}

void ProfileView::OnMainToggleChanged(const Ref<Toggle>& toggle, ProfileToggleTag tag, bool isOn) {
    WideToggle::Show(*toggle, isOn, 0.5f);
    if (isOn && !firstMainToggleInit_) SoundManager::Instance()->Play(SoundTag::PageButton);
    ViewModel()->OnMainToggled(tag, isOn);
    switch (tag) {
        case ProfileToggleTag::ProfileToggle:
            ProfileContainer->SetActive(isOn);
            return EditNameInputField->SetText(Profile().UserData->DisplayName.value_or(""));
        case ProfileToggleTag::InBoxToggle:
            return InBoxContainer->SetActive(isOn);
        case ProfileToggleTag::ProfileResultToggle:
            return ProfileResultContainer->SetActive(isOn);
    }
}

void ProfileView::OnResultToggleChanged(ProfileResultTag tag, bool isOn) {
    if (isOn && !std::exchange(firstResultInit_, false)) SoundManager::Instance()->Play(SoundTag::PageButton);
    currentProfileResultTag_ = tag;
    ViewModel()->OnResultToggled(tag, isOn);
    if (results_.IsInited()) results_.JumpTo(0);
}

// --- Lists

void ProfileView::BindLists() {
    auto model = ViewModel();
    letters_.InitListView(*InBoxList, "InBoxElementView", model->InBoxVMList);
    Follow(MEMBER(*model, ReloadInBoxList), [this] {
        letters_.SetNewItemList(ViewModel()->InBoxVMList, false);
        letters_.RefreshAllShownItem();
    });
    InBoxIndicator->SetCanDisplayText(true);
    auto& player = *Profile().UserData;
    Follow(
        MEMBER(player, InBoxObjectList), [this] { UpdateInBox(); }, true);

    infos_.InitListView(*ProfileInfoList, "ProfileInfoElementView", model->ProfileInfoVMList);
    Follow(MEMBER(*model, ReloadProfileInfoList),
           [this] { infos_.SetNewItemList(ViewModel()->ProfileInfoVMList, false); });
    ProfileInfoList->vertical = false;

    results_.InitListView(*ProfileResultList, "ProfileResultElementViewGroup", model->ProfileResultVMList);
    Follow(MEMBER(*model, ReloadProfileResultVMList), [this] { ShowResults(); });
}

void ProfileView::UpdateInBox() {
    auto& letters = Profile().UserData->InBoxObjectList;
    InBoxIndicator->SetCount(int(std::ranges::count_if(letters, [](auto& letter) { return letter->HasNews(); })));
    ViewModel()->UpdateInBoxList();
}

void ProfileView::ShowResults() {
    auto& looks = ViewModel()->ProfileResultVMList;
    auto& texts = GlobalNamingText();
    if (looks.empty()) {
        bool fashion = currentProfileResultTag_ == ProfileResultTag::Fashion;
        bool makeup = currentProfileResultTag_ == ProfileResultTag::Makeup;
        NoEntriesText->SetText(fashion  ? texts.NoFashionChallengeEntries()
                               : makeup ? texts.NoMakeupChallengeEntries()
                                        : texts.NoChallengeEntries());
    }
    NoEntriesText->Owner().SetActive(looks.empty());
    results_.SetNewItemList(looks);
}

// --- Picture, name and level

void ProfileView::BindButtons() {
    OnTap(MEMBER(*this, EditNameBtn), &ProfileView::OnEditNameBtnClicked);
    OnTap(MEMBER(*this, EditNameBtn2), &ProfileView::OnEditNameBtnClicked);
    OnTap(MEMBER(*this, StyleLookBtn), [this] {
        SoundManager::Instance()->Play(SoundTag::NormalButton);
        ViewModel()->StyleMyLook();
    });
    OnTap(MEMBER(*this, EditIconBtn), &ProfileView::OnEditIconClicked);
    OnTap(MEMBER(*this, EditIconBtn2), &ProfileView::OnEditIconClicked);
    OnTap(MEMBER(*this, LevelBtn), [] {
        SoundManager::Instance()->Play(SoundTag::NormalButton);
        Open<LevelInfoPopupView>([](LevelInfoPopupViewModel& popup) {
            popup.Init(ServiceManager::Instance()->LevelService->CurrentLevel());
        });
    });
}

void ProfileView::RefreshPlayerIcon() {
    std::string icon = UserDataService::IconOf(*Profile().UserData);
    imageBind_->OnValueChanged(*PlayerIcon, icon, WhileAlive(this, [this, icon](auto&&...) {
        PlayerDefaultIcon->Owner().SetActive(icon.empty());
    }));
}

void ProfileView::OnEditNameBtnClicked() {
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    EditNameInputField->SetText("");
    EditNameInputField->Select();
}

void ProfileView::OnNameEdited(const std::string& text) {
    auto& profile = Profile();
    std::string name = EditNameInputField->WasCanceled() ? "" : Replace(text, " ", "");
    EditNameInputField->SetText(name.empty() ? profile.UserData->DisplayName.value_or("") : name);
    if (name.empty()) return;
    profile.LogFirstStat(Stat::FinishedProfileEditNameTutorial);
    ViewModel()->CheckTutorial();
    SoundManager::Instance()->Play(SoundTag::NameChanged);
    profile.SetDisplayName(name);
}

void ProfileView::OnEditIconClicked() {
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    auto model = ViewModel();
    model->SetHighlightProfileSnapshot(false);
    Open<DressupView>([weak = std::weak_ptr(model)](DressupViewModel& dressup) {
        dressup.InitProfileSnapShot();
        dressup.OnClosed += [weak] {
            if (auto profile = weak.lock()) profile->OnPictureStepLeft();
        };
    });
}

void ProfileView::ShowLevel() {
    auto& levels = *ServiceManager::Instance()->LevelService;
    auto& level = *levels.CurrentLevel();
    int xp = level.Reached(levels.UserXP());
    LevelBar->SetMaxValue(float(level.RequireXp));
    LevelBar->SetValue(float(xp));
    XP->SetText(Format("{0} / {1}", xp, level.RequireXp));
    LevelText->SetText(std::to_string(level.LevelId));
}

// --- The first steps

void ProfileView::BindTutorial() {
    auto model = ViewModel();
    Follow(
        MEMBER(*model, HighlightProfileSnapshot),
        [this](bool on) {
            ShowHint(on, !ViewModel()->HasTriedPicture(), *SnapShotBubbleText, SnapShotBtnRT,
                     GlobalNamingText().ProfileSnapshotBubble(), &ProfileView::OnEditIconClicked);
        },
        true);
    Follow(
        MEMBER(*model, HighlightProfileEditName),
        [this](bool on) {
            ShowHint(on, true, *EditNameBubbleText, EditNameBtnRT, GlobalNamingText().ProfileEditNameBubble(),
                     &ProfileView::OnEditNameBtnClicked);
        },
        true);
}

// A forced one leaves nothing else to touch: a tap beside the control lets the bubble jump once more. Afterwards the
// ring is enough, as the bubble lies over what she wants to read.
void ProfileView::ShowHint(bool on, bool forced, BubbleText& bubble, const Ref<engine::RectTransform>& target,
                           const std::string& text, void (ProfileView::*onTapped)()) {
    bubble.SetActive(on && forced, true);
    if (!on) return UIEffectManager::Instance->DisableHighlight(target);
    if (!forced) return UIEffectManager::Instance->Highlight(target, false);
    bubble.SetText(text);
    MaskParam mask;
    mask.withMask = true;
    mask.isUILayerOverlay = UIViewController::Instance()->IsUIOverlayLayer(TypeOf<ProfileView>());
    mask.highlightCallback = {this, onTapped};
    mask.bgCallback = [bubble = Ref(&bubble)] {
        if (!bubble) return;
        if (auto* jump = bubble->GetComponent<Common::ScaleAnimation>()) jump->Play();
    };
    UIEffectManager::Instance->Highlight(target, false, mask);
}
