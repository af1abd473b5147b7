// One product in a grid: the player tries it on with a tap, buys it or marks it with a heart. The owner of the list
// makes one for each product and hears of every attempt to wear it.
#pragma once

#include "data/DataServices.h"
#include "ui/list/UICollectionViewModel.h"

namespace Kovrel::KVS::DB {
class Item;
class Product;
}  // namespace Kovrel::KVS::DB

class DressupElementViewModel : public UICollectionViewModel {
public:
    using ProductPtr = std::shared_ptr<DB::Product>;

    bool CanWearProduct = true;       // else taps only report
    bool CanHighlightProduct = true;  // what she wears is marked, and can be bought from its mark
    PROPERTY(ShowBubble, bool)        // the tutorial wants it taken off
    std::string BubbleText;
    engine::Action<DressupElementViewModel&> OnWearBtnClicked;  // after she has put it on or taken it off
    int64_t Progress = 0, Total = 0;                            // of its file, in bytes
    bool ShowProgressBar = false;
    engine::Action<DressupElementViewModel&> OnBookmarkBtnClickedAction;

    const ProductPtr& Product() const { return product_; }
    void SetProduct(ProductPtr product);
    // Of the product; none, empty and false without one.
    std::shared_ptr<DB::Item> Item() const;
    std::string Name() const;
    std::string Thumbnail() const;
    bool IsWearing() const;
    bool IsOwned() const;

    void OnWearButtonClicked();
    void OnBuyButtonClicked();
    void OnBookmarkButtonClicked();
    // The popup of the deal that the product is sold in.
    static void OpenDealOf(const DB::Product& product);

private:
    void PutOn();
    void OnProductWeared();
    std::function<void()> Reported();

    ProductPtr product_;
};
