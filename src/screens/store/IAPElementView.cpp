/*
 * Draws one store offer and carries out its tap, for packs bought with money as well as for
 * exchanges between currencies. SetItemData prepares the parts that both kinds share and then
 * hands over to ShowConvertion or ShowPack. The tap takes the matching way in the model, to
 * Convert or to Buy.
 */
#include "screens/store/IAPElementView.h"

#include "data/LocalizationService.h"
#include "engine/base/Text.h"
#include "game/GameManager.h"
#include "screens/steps/OtherScreens.h"
#include "screens/store/PurchaseThanks.h"
#include "services/IAPManager.h"
#include "services/IAPService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

static constexpr float LargestPackScale = 1.1f;

std::string IAPElementViewModel::ImagePath() const {
    // A pack comes before a conversion, and with neither the path is empty.
    return IAP ? IAP->ImagePath() : Convertion ? Convertion->ImagePath() : "";
}
std::string IAPElementViewModel::Hightlight() const {
    return IAP ? IAP->Highlight : "";
}
std::shared_ptr<IAPObject> IAPElementViewModel::IAPObject() const {
    return IAP ? IAP->IAPObject() : nullptr;
}

void IAPElementViewModel::OnBtnClicked() {
    if (Convertion) return Convert();
    if (IAP) Buy();
}

// Both sides are in the same stored profile.
void IAPElementViewModel::Convert() {
    // The target amount is given only in the callback and only if the payment went through, so a
    // player who can't pay gets nothing. The callback shares ownership of the offer, so it stays
    // valid even if this model is gone by then.
    GameManager::Instance->SpendCurrency(
        Convertion->SourceTypeEnum(), Convertion->SourceAmount,
        [offer = Convertion](bool paid) {
            if (!paid) return;
            GiveCurrency(offer->TargetTypeEnum(), offer->TargetAmount, TransactionPlace::Convert);
        },
        TransactionPlace::Convert);
}
void IAPElementViewModel::Buy() {
    auto iap = IAPObject();
    // The purchase object is held by the callback, so the thanks don't need this model any more.
    ServiceManager::Instance()->IAPService->Purchase(
        iap, [iap] { ShowPurchase(*iap); }, nullptr);
}

void IAPElementView::Describe(TypeBuilder<IAPElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(Name, Description, BtnText, HightlightText, Btn, Icon, BtnIcon, RawIcon, HightlightContainer);
}

void IAPElementView::Init() {
    UICollectionView::Init();
    // The shine is optional; an icon without the component is left as it is.
    if (auto* shine = RawIcon->GetComponent<ShineEffect>()) shine->Play();
}

void IAPElementView::SetItemData(std::shared_ptr<IAPElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    if (!itemData) return;
    OnTap(MEMBER(*this, Btn), &Model::OnBtnClicked);
    // Both kinds of offer load their picture by path into RawIcon, so the sprite icon stays
    // hidden.
    Icon->Owner().SetActive(false);
    RawIcon->Owner().SetActive(true);
    RawImageBindAction().OnValueChanged(*RawIcon, itemData->ImagePath());
    bool largest = itemData->IAP && itemData->IAP->Sku.find("99.99") != std::string::npos;
    // The scale is set for every offer, also back to 1, so that a cell which showed the largest
    // pack before doesn't stay enlarged.
    RawIcon->GetTransform().SetLocalScale(Vec3(largest ? LargestPackScale : 1));
    // One of the two must be set, because without a conversion the pack is dereferenced unchecked.
    itemData->Convertion ? ShowConvertion(*itemData->Convertion) : ShowPack(*itemData->IAP);
}

void IAPElementView::ShowConvertion(const DB::Convertion& convertion) {
    Name->SetText(CurrencyTool::AmountText(std::to_string(convertion.TargetAmount), convertion.TargetTypeEnum()));
    BtnIcon->Owner().SetActive(true);
    // The button shows what the player pays, so its icon is that of the source currency, while the
    // name above shows the target.
    BtnIcon->SetSprite(AtlasManager::Instance->MainUIAtlas->GetSprite(convertion.SourceTypeEnumCurrencyIcon()));
    BtnText->SetText(std::to_string(convertion.SourceAmount));
    HightlightContainer->SetActive(false);
}

void IAPElementView::ShowPack(const DB::IAP& pack) {
    auto& texts = GlobalNamingText();
    Name->SetText(CurrencyTool::AmountText(std::to_string(pack.Gain), pack.CurrencyType()));
    // Case doesn't matter, and "great" is tested first, so a highlight with both words gets the
    // great value badge. Any other text gives no badge and hides its container.
    std::string badge = ContainsIgnoreCase(pack.Highlight, "great") ? texts.GreatValue()
                        : ContainsIgnoreCase(pack.Highlight, "pop") ? texts.Popular()
                                                                    : "";
    HightlightContainer->SetActive(!badge.empty());
    HightlightText->SetText(badge);
    Description->SetText(pack.Description + " " + (pack.Description.empty() ? "" : texts.Extra()));
    // The price is text here, so the currency icon that a conversion shows is switched off.
    BtnIcon->Owner().SetActive(false);
    BtnText->SetText(IAPManager::PriceText(pack.Sku, pack.Cost));
}
