// One offer of the premium store: gems for money, or coins and tickets for gems.
#pragma once

#include "data/DataServices.h"
#include "data/Deal.h"
#include "data/ProfileRecords.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/list/PagedGridAdapter.h"

class IAPElementViewModel : public UICollectionViewModel {
public:
    // One of the two.
    std::shared_ptr<DB::IAP> IAP;
    std::shared_ptr<DB::Convertion> Convertion;

    std::string ImagePath() const;
    std::string Hightlight() const;  // "great" or "pop" in it is a badge
    std::shared_ptr<::IAPObject> IAPObject() const;
    void OnBtnClicked();

private:
    void Convert();
    void Buy();
};

class IAPElementView : public UICollectionView<IAPElementViewModel> {
    DESCRIBED(IAPElementView)
public:
    engine::Ref<engine::Text> Name, Description, BtnText, HightlightText;
    engine::Ref<engine::Button> Btn;
    engine::Ref<engine::Image> Icon, BtnIcon;
    engine::Ref<engine::RawImage> RawIcon;
    engine::Ref<engine::SceneObject> HightlightContainer;

    void Init() override;
    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<IAPElementViewModel> itemData, int itemIndex) override;

private:
    void ShowConvertion(const DB::Convertion& convertion);
    void ShowPack(const DB::IAP& pack);
};

using MyGridIAPItemViewsHolder = ElementCellHolder<IAPElementView>;
class IAPElementListAdapter : public PagedGridAdapter<IAPElementView, IAPElementViewModel> {};
