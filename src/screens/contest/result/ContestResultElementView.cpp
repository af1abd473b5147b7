/*
 * Turns prizes into the rows of a list and shows such rows. Two factories make a row from a sum of
 * money or from a product, and the view copies the row into its widgets when the list hands it
 * over. The factories leave IsMetReq and Score to their caller, so a row counts as unmet until the
 * caller sets the flag.
 */
#include "screens/contest/result/ContestResultElementView.h"

#include "core/util/ImageExtensions.h"
#include "data/Currency.h"
#include "data/LocalizationService.h"
#include "data/MainUIAtlas.h"
#include "data/Product.h"

using namespace engine;

static constexpr float PictureWidth = 90;

std::shared_ptr<ContestResultElementViewModel> ContestResultElementViewModel::OfMoney(const std::string& title,
                                                                                      CurrencyType currency,
                                                                                      const std::string& amount) {
    auto row = std::make_shared<ContestResultElementViewModel>();
    row->Title = title;
    // A currency other than coins gets the gem picture.
    row->IconPath = currency == CurrencyType::CURRENCY_COIN ? MainUIAtlas::CoinsDetail : MainUIAtlas::GemsDetail;
    row->Message = CurrencyTool::AmountText(amount, currency);
    return row;
}
std::shared_ptr<ContestResultElementViewModel> ContestResultElementViewModel::OfProduct(const std::string& title,
                                                                                        const DB::Product& product) {
    auto row = std::make_shared<ContestResultElementViewModel>();
    row->Title = title;
    row->IconPath = product.Thumbnail();
    row->Message = product.LocaleName();
    return row;
}

void ContestResultElementView::Describe(TypeBuilder<ContestResultElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(Title, Icon, Message, Btn);
    OPTIONAL_FIELDS(Tick);
}

void ContestResultElementView::SetItemData(std::shared_ptr<ContestResultElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    // A null item still goes to the base class but leaves the widgets as they were, because
    // ApplyBindings reads the row without asking.
    if (itemData) ApplyBindings();
}

void ContestResultElementView::ApplyBindings() {
    auto row = ViewModel();
    Title->SetText(row->Title);
    // Set before the picture is asked for, so that the handler is in place even when the picture
    // is there at once.
    picture_.OnImageLoaded = [](Image& image) {
        CoreExtensions::ImageExtensions::SetNativeSize(image, CoreExtensions::ImageAnchor::WIDTH, PictureWidth);
    };
    picture_.OnValueChanged(*Icon, row->IconPath);
    Message->SetText(row->Message);
    if (Tick) Tick->Owner().SetActive(row->IsMetReq);
}
