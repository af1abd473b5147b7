#include "view-shot/Samples.h"

#include "ui/FontManager.h"
#include "ui/view/LoadingView.h"
#include "ui/view/PopupView.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/BubbleAlertView.h"

static void ShowPopup(const char* title, const char* body, const char* icon, const char* yes, const char* no) {
    auto answer = [](const char* text) { return text ? std::optional(PopupButtonInfo{text, nullptr}) : std::nullopt; };
    Open<PopupView>([=](PopupViewModel& popup) { popup.Init(title, body, icon, answer(yes), answer(no)); });
}

static ViewSampleMap SharedSamples() {
    return {
        {"PopupView",
         [] {
             ShowPopup("Leave the contest?", "Your look stays in your wardrobe, but the judges won't see it.", "gems",
                       "Leave", "Stay");
         }},
        {"PopupView.short", [] { ShowPopup("Voted!", "Come back tomorrow.", "", "OK", nullptr); }},
        {"PopupView.long",
         [] {
             ShowPopup("The garden party has moved to the conservatory",
                       "It rains on our terrace. All looks that were sent in until now take part as they are; whoever "
                       "wants to add an umbrella may send in another one until midnight.\n\nThe judges have asked us "
                       "to say that wellingtons are welcome, too.",
                       "", "Choose an umbrella", "Keep my look");
         }},
        {"PopupView.chinese",
         [] {
             FontManager::SetLanguage(SystemLanguage::ChineseTraditional);
             ShowPopup("要離開比賽嗎？", "你的造型會留在衣櫃裡，但評審將看不到它。", "gems", "離開", "留下");
         }},
        {"BubbleAlertView",
         [] { Open<BubbleAlertView>([](BubbleAlertViewModel& alert) { alert.Init("\"submitChallenge\" sent"); }); }},
        {"LoadingView", [] { Open<LoadingView>(); }},
        {"NetworkUnstableView", [] { Open<NetworkUnstableView>(); }},
    };
}

const ViewSampleMap& ViewSamples() {
    static const ViewSampleMap samples = [] {
        ViewSampleMap all = SharedSamples();
        AddContestSamples(all);
        AddDressupSamples(all);
        AddCareerSamples(all);
        AddFrameSamples(all);
        AddHomeSamples(all);
        AddStageSamples(all);
        AddStoreSamples(all);
        return all;
    }();
    return samples;
}
