// A deal as a row: its first piece, its name and size, and its price, which leads to the deal.
#pragma once

#include "data/DataServices.h"
#include "data/Deal.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/list/ElementListAdapter.h"

class DealInfoElementViewModel : public UICollectionViewModel {
public:
    std::shared_ptr<DB::Deal> Deal;
    std::shared_ptr<DB::DealTheme> DT;
    void Init() {}
    void OnSelectBtnClicked();
};

class DealInfoElementView : public UICollectionView<DealInfoElementViewModel> {
    DESCRIBED(DealInfoElementView)
public:
    engine::Ref<engine::Text> Title, ItemCount, SelectBtnText, ProductIdText;
    engine::Ref<engine::Image> PreviewImage;
    engine::Ref<engine::Button> SelectBtn;

    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<DealInfoElementViewModel> itemData, int itemIndex) override;
};

using DealInfoElementViewHolder = ElementViewHolder<DealInfoElementView>;
class DealInfoElementListAdapter : public ElementListAdapter<DealInfoElementView, DealInfoElementViewModel> {};
