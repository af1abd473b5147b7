// The moment of a result: the look, then score, verdict, rank and prizes one after the other; the last prize collects
// them all. A second tab shows what she wore.
#pragma once

#include "engine/run/Tween.h"
#include "engine/ui/ListView.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "screens/contest/result/ContestResultViewModel.h"
#include "screens/dressup/DressupElementListAdapter.h"
#include "ui/binding/RawImageBindAction.h"

class ContestResultView : public UIView<ContestResultViewModel> {
    DESCRIBED(ContestResultView)
public:
    enum class ContestResultEnum { ResultTab = 0, ProductTab };

    engine::Ref<engine::Toggle> ProductToggle, ResultToggle;
    engine::Ref<engine::Text> Title;
    engine::Ref<engine::Text> Description;    // free for the template
    engine::Ref<engine::Slider> ProgressBar;  // free
    engine::Ref<engine::Button> CollectBtn;
    engine::Ref<engine::RawImage> Image;
    engine::Ref<engine::ListView> ListView;  // free
    engine::Ref<engine::Text> CollectText;
    std::vector<engine::Ref<engine::SceneObject>> RewardList;  // places for the prizes
    engine::Ref<engine::Text> Rank, ResultMsg, Score;
    engine::Ref<engine::Slider> Star;
    engine::Ref<engine::ScrollRect> ResultPanelSR;
    engine::Ref<engine::RectTransform> ResultPanelRT, ResultContent;
    engine::Ref<::DressupElementListAdapter> DressupElementListAdapter;
    engine::Ref<engine::SceneObject> ResultPage, ProductPage;  // what the tabs show

    void FinishInit() override;
    void OnUpdate() override;

    struct Verdict {
        std::string text;
        const char* sound;
    };

private:
    Verdict GetVerdict() const;
    void BindTabs();
    void CountUp(float seconds);
    void SetRewards(float animationDelay, bool playAnimation);
    engine::Tween FadeIn(engine::Graphic& graphic, float seconds, float delay);
    void ShowReward(size_t index, float seconds, float delay);
    void Collect();
    void ShowCollected();
    bool paidBefore_ = false;  // also when an earlier look brought the prizes
    void OnRewardSeen(size_t index, bool isMet);
    void SetProducts();
    void OnMainToggleChanged(engine::Toggle& toggle, ContestResultEnum tag, bool isOn);

    ImageBindAction prizePicture_;
    RawImageBindAction productPicture_;
};
