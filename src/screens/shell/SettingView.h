// The settings: sound, language and what the phone may tell her of. One list whose pages take each other's place.
#pragma once

#include "data/LocalizationService.h"
#include "engine/device/Device.h"
#include "screens/shell/SettingElementView.h"
#include "ui/list/ListViewHandler.h"

struct BuildInfo;

// Owns the rows of the page on show and the way back from it. The page methods build a whole set
// of rows and pass it to ShowPage; the element methods merely return a row. Several rows keep a
// bare pointer to this view-model in their click handlers, so they must not be used once it is
// gone.
class SettingViewModel : public BaseViewModel {
public:
    using Element = std::shared_ptr<SettingElementViewModel>;

    // What the profile keeps the switches under.
    static constexpr const char *NOTIFICATION_START_CHALLENGE = "NOTIFICATION_START_CHALLENGE",
                                *NOTIFICATION_VOTE_CHALLENGE = "NOTIFICATION_VOTE_CHALLENGE",
                                *NOTIFICATION_RESULT_CHALLENGE = "NOTIFICATION_RESULT_CHALLENGE",
                                *SOUND_EFFECT = "SOUND_EFFECT";

    std::vector<Element> SettingElementVMList;  // of the page
    bool ReloadSettingElementList = false;      // announced when the page has changed
    // Replaced with each page: on the main page it closes the settings, on the language and
    // notification pages it leads back to the main one. Empty until the first page is built.
    engine::Action<> OnBackBtnClickedAction;

    void OnViewShowing() override;
    void Close() override;
    void OnBackBtnClicked();

    void CreateMainPage();
    void CreateLanguagePage();
    void CreateNotificationPage();
    Element CreateSoundEffectElement();
    Element CreateLangaugeElement();
    Element CreateNotificationElement();
    Element CreateLangaugeSelectionElement(engine::SystemLanguage systemLanguage);
    Element CreateToggleElement(const std::string& title, bool isOn,
                                engine::Action<SettingElementViewModel&> OnToggleChanged);

private:
    void ShowPage(std::vector<Element> rows, engine::Action<> back);
    // The switch starts from the profile's value under the key and writes back at each tap.
    Element CreateStoredToggle(const std::string& title, const char* key);
    using LanguageInfo = Kovrel::KVS::Localization::LanguageInfo;
    void ChangeLanguage(const LanguageInfo& language);
    void OnLanguageLost(const LanguageInfo& language);
};

// Keeps no settings of its own: at each announced change it takes the rows afresh from the
// view-model.
class SettingView : public UIView<SettingViewModel> {
    DESCRIBED(SettingView)
public:
    engine::Ref<engine::Text> Title, BuildVersion;
    engine::Ref<engine::Button> BackBtn;
    engine::Ref<engine::ListView> SettingList;

    void FinishInit() override;
    // Needed after each page change too, as the new page brings its own back action.
    void UpdateUI();

private:
    ListViewHandler<SettingElementView, SettingElementViewModel> settings_;
};
