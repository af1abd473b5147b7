/*
 * Fills one row of the reward list from its view-model. A row with a product shows the thumbnail
 * and localized name; one without shows a currency sprite and the bare amount. Because a row can
 * be filled again with another element, each filling sets both pictures and the loading sign anew.
 */
#include "screens/shell/RewardElementView.h"

#include "core/util/ImageExtensions.h"
#include "data/Currency.h"
#include "data/Product.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

std::string RewardElementViewModel::CurrencySpriteName() const {
    return CurrencyTool::GetCurrencyIconDetail(CurrencyType);
}

void RewardElementView::Describe(TypeBuilder<RewardElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(Btn, RawIcon, Icon, Name, LoadingIcon);
}

void RewardElementView::Init() {
    UICollectionView::Init();
    // Ends the wait that SetItemData starts for a product: the sign stays on until the thumbnail
    // has loaded.
    ThumbnailBind.OnRawImageLoaded = [this](engine::RawImage&) { LoadingIcon->SetActive(false); };
}

void RewardElementView::SetItemData(std::shared_ptr<RewardElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    if (!itemData) return;
    OnTap(MEMBER(*this, Btn), &Model::OnBtnClicked);
    // Done for both kinds, before the branch, so that a row turning from a product into a currency
    // lets go of its thumbnail binding too.
    ThumbnailBind.OnUnRegister(*RawIcon);
    bool isProduct = itemData->Product != nullptr;
    // The picture of the other kind may be left from an earlier element.
    RawIcon->Owner().SetActive(isProduct);
    Icon->Owner().SetActive(!isProduct);
    LoadingIcon->SetActive(isProduct);
    if (isProduct) {
        Name->SetText(itemData->Product->LocaleName());
        ThumbnailBind.OnValueChanged(*RawIcon, itemData->Product->Thumbnail());
    } else {
        CoreExtensions::ImageExtensions::SetSprite(*Icon, *AtlasManager::Instance->MainUIAtlas,
                                                   itemData->CurrencySpriteName());
        Name->SetText(std::to_string(itemData->Amount));
    }
}
