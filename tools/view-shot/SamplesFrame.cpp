// The frame of the game and the player's own pages.
#include "screens/shell/SettingView.h"
#include "ui/view/UIViewController.h"
#include "view-shot/Samples.h"

void AddFrameSamples(ViewSampleMap& samples) {
    samples["SettingView"] = [] { Open<SettingView>(); };
    samples["SettingView.notifications"] = [] {
        Open<SettingView>([](SettingViewModel& settings) { settings.CreateNotificationPage(); });
    };
    samples["SettingView.languages"] = [] {
        Open<SettingView>([](SettingViewModel& settings) { settings.CreateLanguagePage(); });
    };
}
