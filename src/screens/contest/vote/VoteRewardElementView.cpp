#include "screens/contest/vote/VoteRewardElementView.h"

#include "core/util/ImageExtensions.h"
#include "engine/base/Text.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

std::string VoteRewardElementViewModel::CurrencySpriteName() const {
    return CurrencyTool::GetCurrencyIconDetail(CurrencyType);
}
void VoteRewardElementViewModel::Init(::CurrencyType currencyType, int amount) {
    CurrencyType = currencyType;
    Amount = amount;
}

void VoteRewardElementView::Describe(TypeBuilder<VoteRewardElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(Icon, RawIcon, Name, LoadingIcon, Btn);
}

void VoteRewardElementView::Init() {
    UICollectionView::Init();
    if (ThumbnailBind) return;
    ThumbnailBind = std::make_shared<RawImageBindAction>();
    ThumbnailBind->OnRawImageLoaded = WhileAlive(this, [this](RawImage&) { LoadingIcon->SetActive(false); });
}

void VoteRewardElementView::SetItemData(std::shared_ptr<VoteRewardElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    if (itemData) ApplyBindings();
}

void VoteRewardElementView::ApplyBindings() {
    auto reward = ViewModel();
    OnTap(MEMBER(*this, Btn), &Model::OnBtnClicked);
    ThumbnailBind->OnUnRegister(*RawIcon);
    Icon->SetEnabled(!reward->Product);
    reward->Product ? SetProductBinding() : SetCurrencyBindings();
}

void VoteRewardElementView::SetProductBinding() {
    auto& product = *ViewModel()->Product;
    Name->SetText(product.LocaleName());
    LoadingIcon->SetActive(true);
    ThumbnailBind->OnValueChanged(*RawIcon, product.Thumbnail());
}

void VoteRewardElementView::SetCurrencyBindings() {
    auto reward = ViewModel();
    LoadingIcon->SetActive(false);
    RawIcon->SetAlpha(0);
    CoreExtensions::ImageExtensions::SetSprite(*Icon, *AtlasManager::Instance->MainUIAtlas,
                                               reward->CurrencySpriteName());
    Name->SetText(NumberText(int64_t(reward->Amount)));
}
