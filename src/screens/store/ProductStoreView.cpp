#include "screens/store/ProductStoreView.h"

#include "core/SoundManager.h"
#include "core/util/ToggleExtensions.h"
#include "data/Category.h"
#include "engine/base/Text.h"
#include "screens/store/TabMotion.h"
#include "services/AppDataService.h"
#include "services/DealService.h"
#include "services/ServiceManager.h"

using namespace engine;

void ProductStoreView::Describe(TypeBuilder<ProductStoreView>& type) {
    type.Base<UIView<ProductStoreViewModel>>().Marker<ISingletonView>();
    FIELDS(NewToggle, BrandToggle, CategoryToggle, NewArrivalsText, ByBrandText, ByCategoryText, ProductListContainer,
           BrandListContainer, BrandHeaderContainer, BrandHeaderView, BrandHeaderBackBtn, CategoryListContainer,
           CategoryElementListAdapter, BrandElementListAdapter, ProductStoreProductListAdapter, VerticalLayoutGroup,
           Panel);
}

void ProductStoreView::FinishInit() {
    UIView::FinishInit();
    StayBetweenBars();
    BindCategories();
    BindBrands();
    BindProducts();
    BindTab(NewToggle, ProductStoreTab::NEW);
    BindTab(BrandToggle, ProductStoreTab::BRAND);
    BindTab(CategoryToggle, ProductStoreTab::CATEGORY);
    auto back = [this] {
        ViewModel()->ResetBrand();
        UpdateBrandUI();
    };
    OnTap(MEMBER(*this, BrandHeaderBackBtn), back);
    CoreExtensions::ToggleExtensions::Set(*NewToggle, true, true);
    auto& texts = GlobalNamingText();
    NewArrivalsText->SetText(JoinWords({texts.New(), texts.Arrivals()}));
    ByCategoryText->SetText(JoinWords({texts.By(), ToLower(texts.Category())}));
    ByBrandText->SetText(JoinWords({texts.By(), ToLower(texts.Brand())}));
    auto& deals = *ServiceManager::Instance()->DealService;
    Follow(
        MEMBER(deals, ActiveDealThemeList), [this, &deals] { deals.CheckShowDealBanner(*Panel, 0); }, true);
}

void ProductStoreView::BindCategories() {
    ProductStoreViewModel& store = *ViewModel();
    auto reload = [this] {
        auto& icons = ViewModel()->CategoryVMList;
        if (!icons.empty() && CategoryElementListAdapter->IsInitialised()) CategoryElementListAdapter->SetItems(icons);
    };
    CategoryElementListAdapter->InitAdapter(WhileAlive(this, reload));
    Follow(MEMBER(store, ReloadCategoryList), reload);
}

void ProductStoreView::BindBrands() {
    ProductStoreViewModel& store = *ViewModel();
    Follow(MEMBER(store, UpdateBrandUI), [this] { UpdateBrandUI(); });
    auto& grid = *BrandElementListAdapter;
    grid.Parameters.preFetchedItemsCount = store.NumbersPerFetch;
    grid.InitAdapter(WhileAlive(this, [this] { BrandElementListAdapter->SetItems(ViewModel()->BrandVMList); }));
    auto reload = [this] {
        if (!BrandElementListAdapter->IsInitialised()) return;
        BrandElementListAdapter->ScrollTo(0);
        BrandElementListAdapter->SetItems(ViewModel()->BrandVMList);
    };
    Follow(MEMBER(store, ReloadBrandList), reload);
}

void ProductStoreView::BindProducts() {
    ProductStoreViewModel& store = *ViewModel();
    auto& grid = *ProductStoreProductListAdapter;
    grid.Parameters.preFetchedItemsCount = store.NumbersPerFetch;
    grid.FetchMore = [this] {
        auto model = ViewModel();
        return model ? model->FetchProductList() : ProductStoreViewModel::ProductCells();
    };
    grid.InitAdapter(
        WhileAlive(this, [this] { ProductStoreProductListAdapter->SetItems(ViewModel()->ProductVMList); }));
    auto reload = [this] {
        if (!ProductStoreProductListAdapter->IsInitialised()) return;
        ProductStoreProductListAdapter->ScrollTo(0);
        ProductStoreProductListAdapter->SetItems(ViewModel()->ProductVMList);
    };
    Follow(MEMBER(store, ReloadProductList), reload);
    auto refresh = [this] {
        auto& shown = *ProductStoreProductListAdapter;
        for (int i = 0; i < shown.VisibleCellsCount(); ++i) shown.GetVisibleCell(i)->View->ShowState();
    };
    Follow(MEMBER(store, RefreshProductList), refresh);
}

void ProductStoreView::BindTab(Ref<Toggle>& toggle, ProductStoreTab tab) {
    toggle->onValueChanged.Add(
        WhileAlive(this, [this, toggle, tab](bool isOn) { OnMainToggleChanged(*toggle, tab, isOn); }));
}

void ProductStoreView::OnMainToggleChanged(Toggle& toggle, ProductStoreTab tab, bool isOn) {
    for (auto& part : {CategoryListContainer, BrandHeaderContainer, ProductListContainer, BrandListContainer})
        part->SetActive(false);
    if (isOn && !std::exchange(init, false)) SoundManager::Instance()->Play(SoundTag::PageButton);
    TabMotion::Show(toggle, isOn, Ease::InOutQuad);
    ViewModel()->OnMainToggled(tab, isOn);
    if (tab == ProductStoreTab::CATEGORY) CategoryListContainer->SetActive(isOn);
    if (tab != ProductStoreTab::BRAND) {
        ProductListContainer->SetActive(isOn);
    } else if (isOn) {
        UpdateBrandUI();
    }
    VerticalLayoutGroup->SetEnabled(true);
}

// The brands to choose from, or the chosen one above its clothes.
bool ProductStoreView::UpdateBrandUI() {
    int brandId = ViewModel()->ChosenBrand();
    BrandListContainer->SetActive(brandId == 0);
    BrandHeaderContainer->SetActive(brandId != 0);
    ProductListContainer->SetActive(brandId != 0);
    if (brandId == 0) return false;
    auto icon = std::make_shared<BasicIconElementViewModel>();
    if (auto brand = Kovrel::KVS::Ask::Catalogue()->GetBrandById(brandId)) icon->IconName = brand->BrandImagePath();
    BrandHeaderView->SetItemData(icon, 0);
    return true;
}
