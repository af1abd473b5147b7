/*
 * Runs the settings as one list whose rows are swapped for each page. The view-model builds rows
 * together with their click handlers, ShowPage stores them with the matching back action and
 * announces the change, and the view reloads the list, the title and the back button. Choosing a
 * language starts a load that holds the page until the game starts over; a failure or too long a
 * silence ends in a popup that offers another try.
 */
#include "screens/shell/SettingView.h"

#include "core/SoundManager.h"
#include "core/UIThreadDispatcher.h"
#include "data/Level.h"
#include "game/GameManager.h"
#include "screens/dressup/DressupView.h"
#include "screens/shell/HUDView.h"
#include "screens/steps/CataloguePopup.h"
#include "screens/store/IAPView.h"
#include "services/PhoneRoom.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using Kovrel::KVS::Localization::LocalizationService;

static constexpr int AnswerWithin = 12;  // ticks without a piece of the new texts

void SettingView::Describe(TypeBuilder<SettingView>& type) {
    type.Base<UIView<SettingViewModel>>();
    FIELDS(Title, BuildVersion, BackBtn, SettingList);
}

void SettingView::FinishInit() {
    UIView::FinishInit();
    auto model = ViewModel();
    BuildVersion->SetText(GameManager::Instance->BuildLabel());
    auto screens = UIViewController::Instance();
    auto hud = screens->GetView<HUDView>();
    // A missing HUD counts as visible navigation, while an open IAPView rules it out whatever the
    // HUD shows.
    bool seesNavigation = !screens->GetView<IAPView>() && (!hud || hud->BottomGroup->Owner().ActiveSelf());
    seesNavigation ? StayBetweenBars() : StayBelowTopBar();
    OnTap(MEMBER(*this, BackBtn), [this] {
        SoundManager::Instance()->Play(SoundTag::NormalButton);
        ViewModel()->OnBackBtnClicked();
    });
    settings_.InitListView(*SettingList, "SettingElementView", model->SettingElementVMList);
    // The announcement alone triggers the reload; the flag's value is not looked at.
    Follow(MEMBER(*model, ReloadSettingElementList), [this] {
        settings_.SetNewItemList(ViewModel()->SettingElementVMList, true);
        settings_.RefreshAllShownItem();
        UpdateUI();
    });
    UpdateUI();
}

void SettingView::UpdateUI() {
    // Without a back action there is nothing to go back to, and the button is hidden.
    BackBtn->Owner().SetActive(bool(ViewModel()->OnBackBtnClickedAction));
    Title->SetText(GlobalNamingText().Settings());
}

void SettingViewModel::OnViewShowing() {
    BaseViewModel::OnViewShowing();
    // Built at each showing, so the settings open on the main page and not on the sub-page left
    // last.
    CreateMainPage();
}

// An action that opens another page takes the place of itself.
void SettingViewModel::OnBackBtnClicked() {
    // The local copy lives until the call returns. Called straight from the member, the action
    // would be destroyed by ShowPage while still running.
    if (auto back = OnBackBtnClickedAction) back();
}

// Rows and back action are both stored before the announcement, because the view's handler reads
// both.
void SettingViewModel::ShowPage(std::vector<Element> rows, Action<> back) {
    OnBackBtnClickedAction = std::move(back);
    SettingElementVMList = std::move(rows);
    OnPropertyChanged(MEMBER(*this, ReloadSettingElementList));
}

void SettingViewModel::CreateMainPage() {
    ShowPage({CreateSoundEffectElement(), CreateLangaugeElement(), CreateNotificationElement()},
             [this] { UIViewController::Instance()->CloseView(*this); });
}
void SettingViewModel::CreateLanguagePage() {
    std::vector<Element> rows;
    for (auto& language : LocalizationService::SupportLanguages()) {
        rows.push_back(CreateLangaugeSelectionElement(language.SystemLanguage));
    }
    ShowPage(std::move(rows), {this, &SettingViewModel::CreateMainPage});
}
void SettingViewModel::CreateNotificationPage() {
    auto& texts = GlobalNamingText();
    ShowPage({CreateStoredToggle(texts.NotificationNewChallengeSetting(), NOTIFICATION_START_CHALLENGE),
              CreateStoredToggle(texts.NotificationVotingSetting(), NOTIFICATION_VOTE_CHALLENGE),
              CreateStoredToggle(texts.NotificationResultSetting(), NOTIFICATION_RESULT_CHALLENGE)},
             {this, &SettingViewModel::CreateMainPage});
}

// The row flips IsOn first and calls OnToggleChanged afterwards, so the callback sees the new
// state: a tap on a row that is on sets it to off, and the callback then reads false.
SettingViewModel::Element SettingViewModel::CreateToggleElement(const std::string& title, bool isOn,
                                                                Action<SettingElementViewModel&> OnToggleChanged) {
    auto row = std::make_shared<SettingElementViewModel>();
    row->Title = title;
    row->ShowToggle = true;
    row->IsOn = isOn;
    row->OnClicked += [OnToggleChanged](SettingElementViewModel& clicked) {
        clicked.SetIsOn(!clicked.IsOn);
        OnToggleChanged(clicked);
    };
    return row;
}
// The key is captured as a bare pointer and has to outlive the row, as the class's string
// constants do.
SettingViewModel::Element SettingViewModel::CreateStoredToggle(const std::string& title, const char* key) {
    auto profile = UserDataService();
    return CreateToggleElement(title, profile->GetSetting(key),
                               [profile, key](SettingElementViewModel& row) { profile->SetSetting(key, row.IsOn); });
}
SettingViewModel::Element SettingViewModel::CreateSoundEffectElement() {
    auto row = CreateStoredToggle(GlobalNamingText().Sound(), SOUND_EFFECT);
    // Relies on handlers running in the order they were added: the one from CreateStoredToggle has
    // then already flipped and stored IsOn when it is read here.
    row->OnClicked += [](SettingElementViewModel& clicked) {
        // Set before the music is asked for, since the call below is made on switching off as well
        // as on.
        SoundManager::Instance()->CanPlaySound = clicked.IsOn;
        SoundManager::Instance()->PlayBackgroundMusic();
    };
    return row;
}

SettingViewModel::Element SettingViewModel::CreateLangaugeElement() {
    auto row = std::make_shared<SettingElementViewModel>();
    row->Title = GlobalNamingText().Language();
    row->Value = LocalizationService::SelectedLanguage().DisplayName;
    row->ShowEnterIcon = true;
    row->OnClicked += [this](SettingElementViewModel&) { CreateLanguagePage(); };
    return row;
}
SettingViewModel::Element SettingViewModel::CreateNotificationElement() {
    auto row = std::make_shared<SettingElementViewModel>();
    row->Title = GlobalNamingText().Notification();
    row->ShowEnterIcon = true;
    row->OnClicked += [this](SettingElementViewModel&) { CreateNotificationPage(); };
    return row;
}
SettingViewModel::Element SettingViewModel::CreateLangaugeSelectionElement(SystemLanguage systemLanguage) {
    auto& language = LocalizationService::GetLanguageInfo(systemLanguage);
    auto row = std::make_shared<SettingElementViewModel>();
    row->Title = language.DisplayName;
    row->ShowEnterIcon = true;
    // The handler captures its own copy of the language info, although the local name is a
    // reference.
    row->OnClicked += [this, language](SettingElementViewModel&) { ChangeLanguage(language); };
    return row;
}

// --- Another language

// As if she had left by the back button: her look waits for her.
static void StartOver() {
    auto screens = UIViewController::Instance();
    if (auto dressup = screens->GetView<DressupView>()) {
        // The look has to be kept while the view and its model are still there, before the closing
        // and the restart.
        dressup->ViewModel()->KeepLook();
        screens->CloseView(dressup->ViewModel(), true);
    }
    GameManager::Instance->Restart();
}

// The page is held until the texts are there: a game that starts over later would do so under the player's hands.
void SettingViewModel::ChangeLanguage(const LanguageInfo& language) {
    // A second tap during a load is ignored. The popup's retry gets through, because
    // OnLanguageLost ends the loading state first.
    if (IsLoading()) return;
    // Run for each piece of the new texts. It moves to the main thread and holds the page weakly,
    // so a page that is gone or no longer loading is left alone. Showing the icon again renews the
    // wait: a piece at tick 10 moves the limit from tick 12 to tick 22.
    auto news = [weak = std::weak_ptr(shared_from_this())](auto&&...) {
        UIThreadDispatcher::EnqueueOnMainThread([weak] {
            auto self = std::static_pointer_cast<SettingViewModel>(weak.lock());
            if (self && self->IsLoading()) self->ShowLoadingIcon();  // waits as long again
        });
    };
    // Serves both as the timeout's action and as the request's own failure callback, so silence
    // and an error end the same way.
    auto lost = WhileAlive(this, [this, language] { OnLanguageLost(language); });
    // Set before the icon is shown, as showing it begins the wait.
    SetLoadingTimeOut(AnswerWithin, lost);
    ShowLoadingIcon();
    GameManager::Instance->SetLanguageDB(language, news, StartOver, lost);
}

void SettingViewModel::OnLanguageLost(const LanguageInfo& language) {
    // After a timeout the request may still be under way, so it is given up before the page can be
    // used again.
    GameManager::Instance->ForgetLanguageDB();
    CloseLoadingIcon();
    // A full phone gets its own message in place of the network popup, and no retry is offered.
    if (PhoneRoom::IsFull()) return PhoneRoom::Tell();
    OpenCataloguePopup(PopupTag::PopupNetworkError, WhileAlive(this, [this, language] { ChangeLanguage(language); }),
                       PopupButtonInfo{GlobalNamingText().Cancel(), nullptr});
}

void SettingViewModel::Close() {
    // Leaving in the middle of a load gives the load up; otherwise the game could start over after
    // she has left the page. Asked before the base class closes.
    if (IsLoading()) GameManager::Instance->ForgetLanguageDB();
    BaseViewModel::Close();
}
