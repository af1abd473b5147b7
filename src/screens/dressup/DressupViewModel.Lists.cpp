// The dress-up screen's tabs: icons of categories and brands, and the grid of products that they lead to.
#include "screens/dressup/DressupViewModel.h"
#include "data/LocalizationService.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "screens/dressup/DressupElementViewModel.h"
#include "screens/dressup/FilterView.h"
#include "screens/dressup/StageControls.h"
#include "screens/store/ProductPreviewView.h"
#include "services/AppDataService.h"
#include "services/DealService.h"
#include "services/ServiceManager.h"
#include "services/WornLook.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/BasicIconElementView.h"

using namespace Kovrel::KVS;
using DB::Category;

namespace {

// Turns a chosen main tab into icons, and a chosen icon or filter into a grid of products.
// OnMainToggled swaps CurrentTabInfo with the state kept for the tab and rebuilds its icons. Icons
// and the filter panel both end in ShowProducts, which stores the criteria and selects the product
// sub-tab. InitProductVMList then makes catalogue terms of the criteria, puts bookmarked products
// first and fetches the others page by page. The criteria and the read position belong to the tab,
// but the ids being paged through are shared by the tabs, so each new list starts reading from the
// beginning.
constexpr int ClothesMetaId = 1;

std::shared_ptr<FilterElementViewModel> Criterion(FilterTag tag, int id, std::string displayName) {
    return std::make_shared<FilterElementViewModel>(tag, id, std::move(displayName));
}

// Things of the face are chosen close to it.
bool IsWornOnFace(int categoryId) {
    // OnCategorySelected zooms in for these ids; a category that is missing here is shown at zoom
    // 0.
    static constexpr int Ids[] = {Category::MakeUpSetId, Category::LensColorId, Category::FaceShape,
                                  Category::Earrings,    Category::Blush,       Category::Eyeshadow,
                                  Category::Eyebrows,    Category::Lips,        Category::FacialFeatures,
                                  Category::FacialDeco,  Category::Eyelashes,   Category::Expression};
    return std::find(std::begin(Ids), std::end(Ids), categoryId) != std::end(Ids);
}

// What is hers always is; deal products as long as their deal runs.
bool IsOnShow(const DB::Product& product) {
    // Ownership is asked first, so an owned product shows even when it is hidden or its deal is
    // over. For other deal products the deal alone decides, and IsHidden isn't looked at.
    if (product.IsOwned()) return true;
    if (product.IsUsageDealProduct()) return ServiceManager::Instance()->DealService->IsOnOffer(product);
    return !product.IsHidden;
}

}  // namespace

// --- Main tabs

DressupTabTabInfo* DressupViewModel::SavedInfo(DressupMainTab tab) {
    // Points at the member itself, so OnMainToggled can read and write the kept state through it.
    // For a tab without one the result is null, and then nothing is saved or restored and the icon
    // lists stay as they are.
    switch (tab) {
        case DressupMainTab::ProductTab:
            return &ProductTabInfo;
        case DressupMainTab::LookTab:
            return &LookTabInfo;
        case DressupMainTab::PoseTab:
            return &PoseTabInfo;
        default:
            return nullptr;
    }
}

void DressupViewModel::OnMainToggled(DressupMainTab targetTab, bool isOn) {
    // A toggle going off does nothing; the state of the tab being left is saved when the next one
    // goes on.
    if (!isOn) return;
    // Has to happen before CurrentMainTab and CurrentTabInfo change, or the filters of the tab
    // being left would be lost.
    if (auto* left = SavedInfo(CurrentMainTab)) *left = CurrentTabInfo;
    CurrentMainTab = targetTab;
    if (auto* entered = SavedInfo(targetTab)) {
        CurrentTabInfo = *entered;
        SetCategoryList(int(targetTab));  // the catalogue groups categories and brands by these tabs
        SetBrandList(int(targetTab));
    }
    // A tab that was left with filters opens on its products again, one without them on its icons.
    SetSelectSubProductTab(CurrentTabInfo.FilterList.empty() ? SubProductTab::SubTabCategory
                                                             : SubProductTab::SubTabDressupObject);
}

void DressupViewModel::OnSubProductToggle(SubProductTab tag, bool isOn) {
    if (!isOn) return;
    // Set before the grid is built, because InitProductVMList reads the tracked requirement to
    // decide about starter clothes.
    SetTrackingContestRequirement(asked_);
    if (tag == SubProductTab::SubTabCategory) {
        // Going back to the icons drops the criteria, so the tab also opens on its icons when it
        // is next entered.
        CurrentTabInfo.FilterList.clear();
    } else {
        InitProductVMList();
    }
    OnPropertyChanged(MEMBER(*this, ReloadCategoryList));
    HighlightNextCategory();
}

// --- Icons

DressupViewModel::Icons DressupViewModel::CategoryIcons(const DB::List<DB::Category>& categories) {
    Icons icons;
    for (auto& category : categories) {
        auto icon = std::make_shared<BasicIconElementViewModel>();
        icon->Tag = FilterTag::Category;
        icon->Id = category->CategoryId;
        icon->IconName = category->CategoryImagePath();
        icon->ItemName = category->LocaleDisplayName();
        icon->OnBtnClicked = {this, &DressupViewModel::OnCategorySelected};
        icon->ParentViewModel = this;
        icons.push_back(icon);
    }
    return icons;
}

// A career may offer a choice of categories only.
DB::List<DB::Category> DressupViewModel::Offered(DB::List<DB::Category> categories) const {
    if (!Career || Career->PresetCategory().empty()) return categories;
    auto& preset = Career->PresetCategory();
    // Of categories 2, 3 and 5, a preset of 5 and 2 leaves 2 and 5: the preset only filters, and
    // the order stays that of the catalogue.
    std::erase_if(categories, [&](auto& category) {
        return std::none_of(preset.begin(), preset.end(),
                            [&](auto& offered) { return offered->CategoryId == category->CategoryId; });
    });
    return categories;
}

void DressupViewModel::SetCategoryList(int uiGroup) {
    auto catalogue = Ask::Catalogue();
    auto& texts = GlobalNamingText();
    // The look tab shows two groups, split by meta category; other tabs have a single one.
    if (uiGroup == int(DB::CategoryUITabGroupEnum::LOOK)) {
        auto icons = [&](int metaId) { return CategoryIcons(Offered(catalogue->GetCategoryByMetaCategoryId(metaId))); };
        SetAccessoriesVMList(icons(DB::MetaCategory::AccessoriesId));
        SetBeautyVMList(icons(DB::MetaCategory::BeautyId));
        // PlaceIcons touches only the group it is given, so the headers of the previous tab have
        // to go first. Otherwise "Category" would stay beside the two groups of the look tab.
        SetCategoryHeaderVMList({});
        PlaceIcons("Accessories", texts.Accessories(), AccessoriesVMList);
        PlaceIcons("Beauty", texts.Beauty(), BeautyVMList);
    } else {
        SetCategoryVMList(CategoryIcons(Offered(catalogue->GetCategory(uiGroup))));
        SetCategoryHeaderVMList({});
        PlaceIcons("Category", texts.Category(), CategoryVMList);
    }
}

// OnMainToggled calls this after SetCategoryList, which empties the headers; the other way round,
// a brand group would be wiped again. The icons get no name here, so OnBrandSelected looks it up.
void DressupViewModel::SetBrandList(int itemContentType) {
    Icons icons;
    for (auto& brand : Ask::Catalogue()->GetBrandListByItemContentType(itemContentType)) {
        auto icon = std::make_shared<BasicIconElementViewModel>();
        icon->Tag = FilterTag::Brand;
        icon->Id = brand->BrandId;
        icon->IconName = brand->BrandImagePath();
        icon->AdjustRatio = true;
        icon->OnBtnClicked = {this, &DressupViewModel::OnBrandSelected};
        icon->ParentViewModel = this;
        icons.push_back(icon);
    }
    SetBrandVMList(std::move(icons));
    if (Career && Career->PresetCategory().empty()) PlaceIcons("Brand", GlobalNamingText().Brand(), BrandVMList);
}

// In the group's own place, or behind the others; a group without icons isn't shown.
void DressupViewModel::PlaceIcons(const std::string& headerId, const std::string& title, const Icons& icons) {
    // The list is a copy, but its entries are shared pointers. New Items set through it reach the
    // header already in place, while an erased entry is gone only once the setter has received the
    // copy.
    auto headers = CategoryHeaderVMList;
    auto header = std::find_if(headers.begin(), headers.end(), [&](auto& one) { return one->Id == headerId; });
    if (icons.empty()) {
        std::erase_if(headers, [&](auto& one) { return one->Id == headerId; });
        return SetCategoryHeaderVMList(headers);
    }
    if (header != headers.end()) {
        (*header)->Items = icons;
        return;
    }
    auto added = std::make_shared<BasicHeaderViewModel>();
    added->Id = headerId;
    added->Title = title;
    added->Items = icons;
    CategoryHeaderVMList.push_back(added);
}

void DressupViewModel::OnCategorySelected(BasicIconElementViewModel& vm) {
    Ask::WarnDevelopers("OnCategorySelected: " + std::to_string(vm.Id));
    OnCategoryTried(vm.Id);
    const int zoom = IsWornOnFace(vm.Id) ? 2 : 0;
    // A view that doesn't offer StageControls simply gets no zoom, and one already at the wanted
    // level isn't set again.
    auto* stage = dynamic_cast<StageControls*>(View.Get());
    if (stage && stage->ZoomLevel() != zoom) stage->SetZoomLevel(zoom);
    ShowProducts({Criterion(FilterTag::Category, vm.Id, vm.ItemName)});
    Ask::WarnDevelopers("OnCategorySelected finish ");
}

void DressupViewModel::OnBrandSelected(BasicIconElementViewModel& vm) {
    // A brand that the catalogue doesn't find gets an empty name, which ChosenNames leaves out.
    auto brand = Ask::Catalogue()->GetBrandById(vm.Id);
    ShowProducts({Criterion(FilterTag::Brand, vm.Id, brand ? brand->LocaleDisplayName() : "")});
}

void DressupViewModel::ShowProducts(FilterElements filterList) {
    // The criteria must be in place before the product sub-tab is selected, since
    // InitProductVMList reads them when that sub-tab goes on.
    CurrentTabInfo.FilterList = std::move(filterList);
    SetSelectSubProductTab(SubProductTab::SubTabDressupObject);
}

// --- Products

void DressupViewModel::InitProductVMList() {
    const auto catalogue = Ask::Catalogue();
    const auto together = catalogue->AskTogether();
    // CheckDealWarning can only turn the warning on, so one left by an earlier list is cleared
    // here.
    SetShowDealWarning(false);
    // A position restored with the tab belongs to an earlier list of ids and would skip the start
    // of the new one.
    CurrentTabInfo.curMax = NumbersPerFetch;
    CurrentTabInfo.cur = 0;
    // Named before the presets join the list. With no criteria the title is that of all pieces;
    // afterwards, Chosen would fall back on the presets and the title would come from them.
    NameProducts();
    AddPresetProducts();
    // Taken after the presets are added, so that they are part of both queries below.
    auto terms = TermsOf(CurrentTabInfo.FilterList);
    // Starter clothes don't count in a contest: they aren't offered for what it asks for.
    const bool counts = !TrackingContestRequirement || TrackingContestRequirement->Quantity == -1;
    // With a tracked Quantity of 2 the starter ids are left out, with -1 they stay. The same test
    // is applied to bookmarked products and to the ids, so a starter piece can't slip in as a
    // pinned one.
    const std::vector<int> leftOut = counts ? std::vector<int>() : WornLook::DefaultIds();
    auto isLeftOut = [&](int id) { return std::ranges::count(leftOut, id) > 0; };
    Cells pinned;
    for (auto& product : catalogue->GetBookmarkedProducts(terms)) {
        if (IsOnShow(*product) && !isLeftOut(product->ProductId)) pinned.push_back(NewCell(product));
    }
    // Counted before the cells are moved into the grid; GridCapacity needs the number later.
    pinnedCount_ = int(pinned.size());
    productIds_ = catalogue->GetProductIds(terms);
    std::erase_if(productIds_, isLeftOut);
    SetMaxProductsCount(int(productIds_.size()));
    // The pinned cells replace the old grid and the first page is appended to them.
    // CheckDealWarning comes after both, because it asks whether the grid has stayed empty.
    SetProductVMList(std::move(pinned));
    FetchProductList();
    CheckDealWarning();
    OnPropertyChanged(MEMBER(*this, ReloadProductList));
}

bool DressupViewModel::IsPreset(const FilterElementViewModel& criterion) const {
    // Only the product id is compared, so a preset product counts as preset even if the player
    // picked it herself.
    if (!Career || criterion.Tag != FilterTag::SpecificItem) return false;
    auto& preset = Career->PresetProduct();
    return std::any_of(preset.begin(), preset.end(), [&](auto& one) { return one->ProductId == criterion.Id; });
}

// By the player; what the career has added doesn't count beside it.
FilterElements DressupViewModel::Chosen() const {
    FilterElements chosen = CurrentTabInfo.FilterList;
    std::erase_if(chosen, [&](auto& criterion) { return IsPreset(*criterion); });
    // If presets are all there is, they are returned after all, so the result is empty only when
    // the list itself is.
    return chosen.empty() ? CurrentTabInfo.FilterList : chosen;
}
std::string DressupViewModel::ChosenNames() const {
    // The pattern joins two parts at a time: for A, B and C it is first filled with A and B, then
    // with that result and C.
    const std::string list = LocalizationService()->GetGlobalNamingByTag("NameList");
    std::string names;
    for (auto& criterion : Chosen()) {
        std::string name = engine::KeepTogether(criterion->DisplayName);
        if (!name.empty()) names = names.empty() ? name : engine::Format(list, names, name);
    }
    return names;
}
void DressupViewModel::NameProducts() {
    FilterElements chosen = Chosen();
    SetProductTitle(chosen.empty()       ? GlobalNamingText().AllPieces()
                    : chosen.size() == 1 ? chosen.front()->DisplayName
                                         : "*");
}

// A career may come with its own products, and then shows no others.
void DressupViewModel::AddPresetProducts() {
    if (!Career) return;
    auto& list = CurrentTabInfo.FilterList;
    auto category = std::find_if(list.begin(), list.end(), [](auto& one) { return one->Tag == FilterTag::Category; });
    // 0 stands for no category in the list, and then presets of every category are added.
    int categoryId = category == list.end() ? 0 : (*category)->Id;
    // Earlier presets go first, so that a repeated call doesn't list them twice or keep those of
    // another category.
    std::erase_if(list, [&](auto& criterion) { return IsPreset(*criterion); });
    for (auto& product : Career->PresetProduct()) {
        // With category 5 chosen, a preset product of category 7 is skipped.
        if (categoryId != 0 && product->CategoryId != categoryId) continue;
        list.push_back(Criterion(FilterTag::SpecificItem, product->ProductId, product->LocaleName()));
    }
}

std::shared_ptr<DressupElementViewModel> DressupViewModel::NewCell(const std::shared_ptr<Product>& product) {
    auto cell = std::make_shared<DressupElementViewModel>();
    cell->ParentViewModel = this;
    cell->SetProduct(product);
    cell->OnWearBtnClicked = {this, &DressupViewModel::OnWearingButtonClicked};
    return cell;
}

int DressupViewModel::GridCapacity() const {
    // An upper bound rather than the number of cells: with 3 pinned and 40 ids it is 43, even if
    // some of the 40 turn out not to be on show.
    return MaxProductsCount + pinnedCount_;
}

// Pages of which nothing is on show are passed over, so that an empty one is the end.
DressupViewModel::Cells DressupViewModel::FetchProductList() {
    Cells page;
    DressupTabTabInfo& info = CurrentTabInfo;
    int count = int(productIds_.size());
    bool done = engine::Guarded([&] {
        const auto catalogue = Ask::Catalogue();
        const auto together = catalogue->AskTogether();
        // If a fetch took 20, 45 ids would be read as 0 to 19, 20 to 39 and 40 to 44; the position
        // then stands at 60, which ends the loop. Should none of the first 20 be on show, the same
        // call goes on to the next slice.
        while (page.empty() && info.cur < count) {
            auto from = productIds_.begin() + info.cur, to = from + std::min(info.curMax, count - info.cur);
            for (auto& product : catalogue->GetProductsByProductId(true, std::vector(from, to))) {
                if (!IsOnShow(*product)) continue;
                page.push_back(NewCell(product));
            }
            info.curMax = NumbersPerFetch;
            // Moves on only when the whole slice has become cells, so after a failure the next
            // call reads that slice again.
            info.cur += NumbersPerFetch;
        }
    });
    // Cells of a slice that failed halfway are dropped, and the grid stays as it was.
    if (!done) return {};
    ProductVMList.insert(ProductVMList.end(), page.begin(), page.end());
    return page;
}

// A contest that is about a deal can ask for products that only its buyers see.
void DressupViewModel::CheckDealWarning() {
    auto requirement = CurrentTabInfo.requirement;
    // Pinned cells count too: a single bookmarked product on show is enough to suppress the
    // warning.
    if (!Contest || !ProductVMList.empty() || Contest->TargetDealThemeId < 1 || !requirement) return;
    auto warn = [&](const std::shared_ptr<DB::Deal>& deal) {
        auto theme = deal ? deal->DealTheme() : nullptr;
        if (!theme) return;
        DealWarning = engine::Format(GlobalNamingText().NoDealItem(), theme->Title());
        SetShowDealWarning(true);
    };
    // Ids of 0 or less are skipped. If several deals qualify, the last one sets the text, and the
    // deal ids come after the product ids.
    for (int id : {requirement->ProductOrId, requirement->ProductId}) {
        auto product = id > 0 ? Ask::Catalogue()->GetProdcutByProdcutId(id) : nullptr;
        auto deal = product ? product->Deal() : nullptr;
        if (deal && deal->DealThemeId == Contest->TargetDealThemeId) warn(deal);
    }
    for (int id : {requirement->DealOrId, requirement->DealId}) {
        if (id > 0) warn(Ask::Catalogue()->GetDeal(id));
    }
}

// --- Filters

void DressupViewModel::OnFilterClicked() {
    auto opened = [this](FilterView&, ::FilterViewModel& panel) {
        // Kept so that OnPositionerMoved can move the panel and ClosePanels can close it.
        FilterViewModel = Shared(panel);
        FilterInfo info;
        info.CategoryUIGroup = int(CurrentMainTab);
        info.OnApply = {this, &DressupViewModel::OnFilterApplied};
        info.SelectedFilterList = CurrentTabInfo.FilterList;
        info.Career = Career;
        panel.Init(info);
    };
    UIViewController::Instance()->LoadView<FilterView, ::FilterViewModel>(opened, View, &View->GetTransform());
}

// The tab in which the first category that belongs to one is found.
DressupMainTab DressupViewModel::TabOf(const FilterElements& filterList) {
    // Criteria of other kinds and categories of other groups are passed over: a brand followed by
    // a beauty category gives the look tab. If nothing matches, it is the product tab.
    for (auto& criterion : filterList) {
        if (criterion->Tag != FilterTag::Category) continue;
        auto category = Ask::Catalogue()->GetCategoryById(criterion->Id);
        int meta = category ? category->MetaCategoryId : 0;
        if (meta == ClothesMetaId) return DressupMainTab::ProductTab;
        if (meta == DB::MetaCategory::BeautyId || meta == DB::MetaCategory::AccessoriesId)
            return DressupMainTab::LookTab;
        if (meta == DB::MetaCategory::PosesId) return DressupMainTab::PoseTab;
    }
    return DressupMainTab::ProductTab;
}

void DressupViewModel::OnFilterApplied(const FilterElements& filterList, DressupMainTab targetTab) {
    FilterElements chosen = filterList;  // the tab may change, and with it what the list belongs to
    if (targetTab == DressupMainTab::None) targetTab = TabOf(chosen);
    // Switching tabs puts the entered tab's kept state into CurrentTabInfo, so ShowProducts has to
    // come afterwards for the new criteria to replace the kept ones.
    if (targetTab != CurrentMainTab) SetSelectMainTab(targetTab);
    ShowProducts(std::move(chosen));
}

void DressupViewModel::OnPositionerMoved(float v) {
    // Either panel may be absent, so each is moved only if it is there.
    if (FilterViewModel) FilterViewModel->MovePanel(v);
    if (ProductPreviewViewModel) ProductPreviewViewModel->MovePanel(v);
}
