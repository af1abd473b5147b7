// A hint of a career: locked until the player pays for it or watches a video, and then there to read for good.
#pragma once

#include "data/Career.h"
#include "data/DataServices.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/list/UICollectionView.h"

class CareerHintElementViewModel : public UICollectionViewModel {
public:
    std::shared_ptr<DB::CareerHint> CareerHint;
    PROPERTY(AdLoaded, bool)       // a video was there when the row was made
    PROPERTY(HighlightHint, bool)  // the tutorial points at the price
    bool AdWatched() const { return CareerHint->IsUnlocked(); }

    explicit CareerHintElementViewModel(std::shared_ptr<DB::CareerHint> hint) { Init(std::move(hint)); }
    static std::vector<std::shared_ptr<CareerHintElementViewModel>> RowsOf(const DB::Career& career);
    void Init(std::shared_ptr<DB::CareerHint> careerHint);
    void OnBuyBtnClicked();
    void OnWatcdAdBtnClicked();
    void OnAdWatched();  // unlocks it, whatever paid for it
};

class CareerHintElementView : public UICollectionView<CareerHintElementViewModel> {
    DESCRIBED(CareerHintElementView)
public:
    engine::Ref<engine::Text> HintTitle, UnlockText, HintText, WatchText, CostText;
    engine::Ref<engine::SceneObject> UnlockObject, ButtonContainer;
    engine::Ref<engine::Button> BuyBtn, WatchBtn;
    engine::Ref<engine::Image> CostImage;

    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<CareerHintElementViewModel> itemData, int itemIndex) override;
    void ApplyBindings();

private:
    void Refresh();
};
