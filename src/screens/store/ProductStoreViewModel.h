// What the shop offers: new arrivals, the clothes of one brand, or those of one category. Each tab remembers what was
// chosen in it; the products come in pages.
#pragma once

#include "data/DataServices.h"
#include "screens/dressup/FilterElementViewModel.h"
#include "screens/store/ProductStoreElementView.h"
#include "ui/widget/BasicIconElementView.h"

enum class ProductStoreTab { NEW = 0, BRAND, CATEGORY };

// How far a tab has been read, and what it shows.
struct ProductStoreTabInfo {
    std::string Name;
    int curMax = 0;                            // rows of the next page
    int cur = 0;                               // rows that were asked for
    std::optional<FilterElements> FilterList;  // none until the tab was shown
};

class ProductStoreViewModel : public BaseViewModel {
public:
    using ProductPtr = std::shared_ptr<DB::Product>;
    using ProductCells = std::vector<std::shared_ptr<ProductStoreElementViewModel>>;
    using Icons = std::vector<std::shared_ptr<BasicIconElementViewModel>>;

    int NumbersPerFetch = 48;
    ProductStoreTabInfo NewTabInfo, BrandTabInfo, CategoryTabInfo, CurrentTabInfo;
    ProductStoreTab CurrentMainTab = ProductStoreTab::NEW;
    bool IsMax = false;  // there is no further page
    ProductCells ProductVMList;
    Icons CategoryVMList, BrandVMList;
    // Announced when their part of the screen has to be shown anew.
    bool ReloadCategoryList = false, ReloadBrandList = false, ReloadProductList = false, UpdateBrandUI = false,
         RefreshProductList = false;

    void Init();
    void OnMainToggled(ProductStoreTab tab, bool isOn);
    ProductCells FetchProductList();  // the next page
    void ResetBrand();
    int ChosenBrand() const;  // 0: none

    void OnBrandSelected(BasicIconElementViewModel& icon);
    void OnCategorySelected(BasicIconElementViewModel& icon);
    void OnProductBtnClicked(ShopProductViewModel& cell);

private:
    ProductStoreTabInfo& InfoOf(ProductStoreTab tab);
    void MakeIcons(ProductStoreTab tab);
    void ChooseOnly(FilterTag tag, int id);
    void InitProductVMList();
    static void ShowDealUI(const DB::Product& product);
    ProductCells CellsOf(const std::vector<ProductPtr>& products);

    std::vector<int> productIds_;  // of the shown list: she may like a piece or reach a level while she turns its pages
};
