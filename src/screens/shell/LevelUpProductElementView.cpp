#include "screens/shell/LevelUpProductElementView.h"

#include "data/Product.h"

using namespace engine;

LevelUpProductElementViewModel::List LevelUpProductElementViewModel::CardsOf(const DB::List<DB::Product>& products) {
    List cards;
    for (auto& product : products) {
        if (product->IsOwned()) continue;  // the looks of others are sold at any level
        cards.push_back(std::make_shared<LevelUpProductElementViewModel>());
        cards.back()->Product = product;
    }
    return cards;
}

void LevelUpProductElementView::Describe(TypeBuilder<LevelUpProductElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(Btn, Icon, Name, LoadingIcon);
}

void LevelUpProductElementView::Init() {
    UICollectionView::Init();
    ThumbnailBind.OnRawImageLoaded = [this](engine::RawImage&) { LoadingIcon->SetActive(false); };
}

void LevelUpProductElementView::SetItemData(std::shared_ptr<LevelUpProductElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    if (!itemData) return;
    Name->SetText(itemData->Product->LocaleName());
    OnTap(MEMBER(*this, Btn), &Model::OnBtnClicked);
    LoadingIcon->SetActive(true);
    ThumbnailBind.OnUnRegister(*Icon);
    ThumbnailBind.OnValueChanged(*Icon, itemData->Product->Thumbnail());
}

void LevelUpProductElementListAdapter::ShowAll(LevelUpProductElementViewModel::List cards,
                                               std::function<LevelUpProductElementViewModel::List()> fetchMore) {
    if (cards.empty()) return;
    Parameters.preFetchedItemsCount = Parameters.totalCapacity = int(cards.size());
    FetchMore = std::move(fetchMore);
    if (IsInitialised()) SetItems(std::move(cards));
}
