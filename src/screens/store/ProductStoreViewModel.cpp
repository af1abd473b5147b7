#include "screens/store/ProductStoreViewModel.h"

#include "data/Category.h"
#include "data/Product.h"
#include "engine/base/Log.h"
#include "screens/steps/OtherScreens.h"
#include "screens/store/ProductPreviewView.h"
#include "services/AppDataService.h"
#include "services/DealService.h"
#include "services/ServiceManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using Kovrel::KVS::Ask::Catalogue;

void ProductStoreViewModel::Init() {
    CategoryVMList.clear();
    BrandVMList.clear();
    NewTabInfo = {"NewTabInfo", NumbersPerFetch};
    BrandTabInfo = {"BrandTabInfo", NumbersPerFetch};
    CategoryTabInfo = {"CategoryTabInfo", NumbersPerFetch};
    ProductVMList.clear();
    OnPropertyChanged(MEMBER(*this, ProductVMList));
}

ProductStoreTabInfo& ProductStoreViewModel::InfoOf(ProductStoreTab tab) {
    return tab == ProductStoreTab::NEW ? NewTabInfo : tab == ProductStoreTab::BRAND ? BrandTabInfo : CategoryTabInfo;
}

void ProductStoreViewModel::OnMainToggled(ProductStoreTab tab, bool isOn) {
    if (!isOn) return;
    if (!CurrentTabInfo.Name.empty()) InfoOf(CurrentMainTab) = CurrentTabInfo;
    CurrentMainTab = tab;
    CurrentTabInfo = InfoOf(tab);
    MakeIcons(tab);
    // Brands come first in their tab; their clothes once one was chosen.
    bool rebuild = tab != ProductStoreTab::BRAND || CurrentTabInfo.FilterList;
    if (!CurrentTabInfo.FilterList) CurrentTabInfo.FilterList.emplace();
    CurrentTabInfo.cur = 0;
    if (!rebuild) return;
    InitProductVMList();
    OnPropertyChanged(MEMBER(*this, ReloadProductList));
}

void ProductStoreViewModel::MakeIcons(ProductStoreTab tab) {
    auto add = [&](Icons& icons, const auto& rows, auto id,
                   void (ProductStoreViewModel::*onClick)(BasicIconElementViewModel&), auto picture) {
        if (!icons.empty()) return;
        for (auto& row : rows()) {
            auto icon = std::make_shared<BasicIconElementViewModel>();
            icon->Id = (*row).*id;
            icon->IconName = ((*row).*picture)();
            icon->ItemName = row->LocaleDisplayName();
            icon->OnBtnClicked = {this, onClick};
            icons.push_back(icon);
        }
    };
    using namespace Kovrel::KVS::DB;
    if (tab == ProductStoreTab::CATEGORY) {
        add(
            CategoryVMList, [] { return Catalogue()->GetCategory(0); }, &Category::CategoryId,
            &ProductStoreViewModel::OnCategorySelected, &Category::CategoryImagePath);
        OnPropertyChanged(MEMBER(*this, ReloadCategoryList));
    } else if (tab == ProductStoreTab::BRAND) {
        add(
            BrandVMList, [] { return Catalogue()->GetBrandList(); }, &Brand::BrandId,
            &ProductStoreViewModel::OnBrandSelected, &Brand::BrandImagePath);
        OnPropertyChanged(MEMBER(*this, ReloadBrandList));
    }
}

// --- Products

ProductStoreViewModel::ProductCells ProductStoreViewModel::CellsOf(const std::vector<ProductPtr>& products) {
    auto& deals = *ServiceManager::Instance()->DealService;
    const auto catalogue = Catalogue();
    const auto together = catalogue->AskTogether();
    ProductCells cells;
    for (auto& product : products) {
        bool gone = product->IsHidden || (product->IsUsageDealProduct() && !deals.IsOnOffer(*product));
        if (gone && !product->IsOwned()) continue;
        auto cell = std::make_shared<ProductStoreElementViewModel>();
        cell->SetProduct(product);
        cell->OnProductBtnClickedAction = {this, &ProductStoreViewModel::OnProductBtnClicked};
        cells.push_back(cell);
    }
    return cells;
}

// What she likes and what is new today, then everything else; each piece once.
void ProductStoreViewModel::InitProductVMList() {
    IsMax = false;
    auto terms = TermsOf(*CurrentTabInfo.FilterList);
    auto first = Catalogue()->GetBookmarkedProducts(terms);
    for (auto& product : Catalogue()->GetCurrentNewDailyProducts(terms)) {
        if (!product->HasBookmark()) first.push_back(product);
    }
    ProductVMList = CellsOf(first);
    productIds_ = Catalogue()->GetProductIds(terms);
    std::erase_if(productIds_, [&](int id) {
        return std::ranges::any_of(first, [id](auto& product) { return product->ProductId == id; });
    });
    OnPropertyChanged(MEMBER(*this, ProductVMList));
    FetchProductList();
}

// Nothing comes of a page that can't be read, or of which nothing may be shown; the grid then asks again.
ProductStoreViewModel::ProductCells ProductStoreViewModel::FetchProductList() {
    ProductCells page;
    auto& tab = CurrentTabInfo;
    if (IsMax || !tab.FilterList) return page;
    Guarded([&] {
        int count = int(productIds_.size()), from = std::min(tab.cur, count), to = std::min(from + tab.curMax, count);
        std::vector ids(productIds_.begin() + from, productIds_.begin() + to);
        page = CellsOf(Catalogue()->GetProductsByProductId(true, ids));
        IsMax = to == count;
        tab.curMax = NumbersPerFetch;
        tab.cur += NumbersPerFetch;
        ProductVMList.insert(ProductVMList.end(), page.begin(), page.end());
    });
    return page;
}

// --- Choices

void ProductStoreViewModel::ChooseOnly(FilterTag tag, int id) {
    CurrentTabInfo.FilterList = FilterElements{std::make_shared<FilterElementViewModel>(tag, id)};
    CurrentTabInfo.cur = 0;
    InitProductVMList();
}
void ProductStoreViewModel::OnBrandSelected(BasicIconElementViewModel& icon) {
    ChooseOnly(FilterTag::Brand, icon.Id);
    OnPropertyChanged(MEMBER(*this, UpdateBrandUI));
    OnPropertyChanged(MEMBER(*this, ReloadProductList));
}
void ProductStoreViewModel::OnCategorySelected(BasicIconElementViewModel& icon) {
    for (auto& one : CategoryVMList) {
        if (one->Selected) one->SetSelected(false);
    }
    icon.SetSelected(true);
    ChooseOnly(FilterTag::Category, icon.Id);
    OnPropertyChanged(MEMBER(*this, ReloadProductList));
}
void ProductStoreViewModel::ResetBrand() {
    CurrentTabInfo.FilterList.emplace();
    OnPropertyChanged(MEMBER(*this, ReloadBrandList));
}
int ProductStoreViewModel::ChosenBrand() const {
    if (!CurrentTabInfo.FilterList) return 0;
    for (auto& filter : *CurrentTabInfo.FilterList) {
        if (filter->Tag == FilterTag::Brand) return filter->Id;
    }
    return 0;
}

void ProductStoreViewModel::ShowDealUI(const DB::Product& product) {
    if (auto theme = product.DealTheme()) OpenDeals(theme);
}
void ProductStoreViewModel::OnProductBtnClicked(ShopProductViewModel& cell) {
    auto product = cell.Product();
    if (product->IsUsageDealProduct() && !product->IsOwned()) return ShowDealUI(*product);
    auto& inside = View->ChildViewList;
    if (std::any_of(inside.begin(), inside.end(), [](auto& view) { return view && !view->IsClosing(); })) return;
    Action<> refresh = WhileAlive(this, [this] { OnPropertyChanged(MEMBER(*this, RefreshProductList)); });
    // In its own layer, but it closes with the shop.
    UIViewController::Instance()->LoadView<ProductPreviewView, ProductPreviewViewModel>(
        [product, refresh](ProductPreviewView&, ProductPreviewViewModel& preview) {
            preview.Init(product, true, refresh);
            preview.OnClosed.Add(refresh);  // she may like it now
        },
        View);
}
