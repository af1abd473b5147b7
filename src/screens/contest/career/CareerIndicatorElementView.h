// The strip above the careers: a marker for each, which tells how far the player has come. A tap scrolls to the career.
#pragma once

#include "data/Career.h"
#include "data/CareerInfo.h"
#include "data/DataServices.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/list/ElementListAdapter.h"

class CareerIndicatorElementViewModel : public UICollectionViewModel {
public:
    std::shared_ptr<DB::Career> Career;
    std::shared_ptr<CareerInfo> Info;
    bool IsLocked;
    std::function<void(CareerIndicatorElementViewModel&)> OnCareerIndicatorElementClicked;

    explicit CareerIndicatorElementViewModel(std::shared_ptr<DB::Career> career)
        : Career(std::move(career)), Info(Career->CareerInfo()), IsLocked(Info->Status == CareerStatus::LOCK) {}
    void Init() {}
    void OnBtnClicked() {
        if (OnCareerIndicatorElementClicked) OnCareerIndicatorElementClicked(*this);
    }
};

class CareerIndicatorElementView : public UICollectionView<CareerIndicatorElementViewModel> {
    DESCRIBED(CareerIndicatorElementView)
public:
    engine::Ref<engine::Button> Btn;
    engine::Ref<engine::Text> Title;
    engine::Ref<engine::Image> Icon;
    engine::Color HightlightColor, LockColor;

    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<CareerIndicatorElementViewModel> itemData, int itemIndex) override;
    void ApplyBindings();
    void UpdateView();
};

using CareerIndicatorElementViewsHolder = ElementViewHolder<CareerIndicatorElementView>;
class CareerIndicatorElementListAdapter
    : public ElementListAdapter<CareerIndicatorElementView, CareerIndicatorElementViewModel> {};
