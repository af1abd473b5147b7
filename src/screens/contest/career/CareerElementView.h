// The careers of the contest hub, one below the other: what each is about, and whether it is open, next or done.
#pragma once

#include "data/Career.h"
#include "data/CareerInfo.h"
#include "data/DataServices.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/list/ElementListAdapter.h"

class CareerElementViewModel : public UICollectionViewModel {
public:
    std::shared_ptr<DB::Career> Career;
    CareerStatus Status = CareerStatus::LOCK;  // as the row shows it
    std::function<void(CareerElementViewModel&)> OnSelected;
    PROPERTY(Highlight, bool)
    std::string ImagePath() const { return Career->MoodboardPath(); }

    explicit CareerElementViewModel(std::shared_ptr<DB::Career> career);
    void Init() {}
    void UpdateStatus();
    void OnCareerSelected();
    // Says what opens it.
    static void TellLocked(const DB::Career& career);

private:
    bool IsFirstStep() const;  // the career that a new player begins with
};

class CareerElementView : public UICollectionView<CareerElementViewModel> {
    DESCRIBED(CareerElementView)
public:
    engine::Ref<engine::Text> IdText, Title, Description, BtnText, BtnText2;
    engine::Ref<engine::RawImage> Image;
    engine::Ref<engine::Button> SelectBtn, Btn, Btn2;
    engine::Ref<engine::Image> BtnImage;
    engine::Ref<engine::SceneObject> FinishContainer;
    engine::Ref<engine::RectTransform> HightlightRect;
    engine::Ref<engine::GrayEffect> UIEffect;

    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<CareerElementViewModel> itemData, int itemIndex) override;
    void ApplyBindings(CareerElementViewModel& itemData);

private:
    void UpdateUIByStatus();
    void ShowHighlight(bool on);
};

using CareerElementViewHolder = ElementViewHolder<CareerElementView>;
class CareerElementListAdapter : public ElementListAdapter<CareerElementView, CareerElementViewModel> {};
