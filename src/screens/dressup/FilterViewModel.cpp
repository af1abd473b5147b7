/*
 * Keeps the player's choice as ticks on the rows, as the list selected_ and as chips in
 * SelectedElementList. Init must come first, since the rows' ticks and the chips are built from
 * the criteria it stores. Later a changed tick goes through UpdateFilterViewModel, which renews
 * selected_ and then the chip, while a tapped chip is turned into a click on its row. Apply hands
 * selected_ to the callback in FilterInfo and closes the panel; Reset takes the choice back row by
 * row.
 */
#include "screens/dressup/FilterViewModel.h"

#include "core/SoundManager.h"
#include "data/Career.h"
#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "screens/dressup/FilterElementHeaderView.h"
#include "services/AppDataService.h"
#include "services/ServiceManager.h"
#include "ui/view/UIViewController.h"

using namespace engine;

// Kind and id say which criterion it is; names may be the same in two groups.
static auto SameCriterion(const auto& vm) {
    // Tag and id are copied into the predicate, so it doesn't depend on vm while the searched list
    // changes. Both must agree: brand 5 and colour 5 are different criteria.
    return [tag = vm.Tag, id = vm.Id](const auto& other) { return other->Tag == tag && other->Id == id; };
}

void FilterViewModel::Init(::FilterInfo info) {
    FilterInfo = std::move(info);
    // Emptied before the rows are built, because ticked rows add themselves to it. FilterInfo is
    // already in place by then, as IsChosen, the category group and the chips read it.
    selected_.clear();
    InitFilterList();
    InitSelectedList();
}

std::string FilterViewModel::GetTagDisplayName(FilterTag tag) const {
    const auto& texts = GlobalNamingText();
    switch (tag) {
        case FilterTag::Category:
            return texts.Category();
        case FilterTag::Brand:
            return texts.Brand();
        case FilterTag::Color:
            return texts.Color();
        case FilterTag::Feature:
            return texts.Feature();
        case FilterTag::Owned:
            return texts.Owned();
        case FilterTag::NotOwned:
            return texts.Shop();
        default:
            return "undefined";
    }
}

bool FilterViewModel::IsChosen(FilterTag tag, int id) const {
    // A category or brand asked for by id counts as chosen even if SelectedFilterList is empty:
    // with CategoryId 3, category 3 starts ticked. Without id > 0, a row with id 0 would match a
    // CategoryId or BrandId of 0.
    bool isAsked = id > 0 && ((tag == FilterTag::Category && id == FilterInfo.CategoryId) ||
                              (tag == FilterTag::Brand && id == FilterInfo.BrandId));
    return isAsked || std::any_of(FilterInfo.SelectedFilterList.begin(), FilterInfo.SelectedFilterList.end(),
                                  [&](const auto& one) {
                                      // What the player owns has no ids.
                                      bool anyId = tag == FilterTag::Owned || tag == FilterTag::NotOwned;
                                      return one->Tag == tag && (anyId || one->Id == id);
                                  });
}

// One group while it is filled.
class FilterViewModel::Group {
public:
    // The header joins the panel's list at once, so groups stand in the order in which they are
    // constructed, even when no row follows. Panel and group share the header, so rows added later
    // show up in both.
    Group(FilterViewModel& panel, FilterTag tag, std::string title) : panel_(panel) {
        header_->Tag = tag;
        header_->DisplayName = std::move(title);
        panel._FilterHeaderList.push_back(header_);
    }
    FilterElementViewModel& Add(FilterTag tag, int id, std::string name) {
        auto row = std::make_shared<FilterElementViewModel>(tag, id, std::move(name));
        row->ParentViewModel = &panel_;
        row->IsSelected = panel_.IsChosen(tag, id);
        // Rows ticked from the start enter selected_ in list order; those ticked later are
        // appended as they come.
        if (row->IsSelected) panel_.selected_.push_back(row);
        header_->AddChild(row);
        // Handed back so that the caller can add an icon or a colour.
        return *row;
    }

private:
    FilterViewModel& panel_;
    std::shared_ptr<FilterElementHeaderViewModel> header_ = std::make_shared<FilterElementHeaderViewModel>();
};

// In the order of the names in the data sheets, which is the same in every language.
template <class T>
static std::vector<std::shared_ptr<T>> InOrder(std::vector<std::shared_ptr<T>> rows) {
    // Rows with equal names keep the order of the catalogue, since the sort is stable. The vector
    // came in by value, so the caller's own list isn't rearranged.
    std::stable_sort(rows.begin(), rows.end(),
                     [](const auto& a, const auto& b) { return a->DisplayName < b->DisplayName; });
    return rows;
}

void FilterViewModel::InitFilterList() {
    auto& catalogue = *ServiceManager::Instance()->AppDataService;
    _FilterHeaderList.clear();
    Group owned(*this, FilterTag::Owned, GlobalNamingText().OwnedFilterTitle());
    // Both rows have id 0, because IsChosen goes by the tag alone for them.
    for (FilterTag tag : {FilterTag::Owned, FilterTag::NotOwned}) owned.Add(tag, 0, GetTagDisplayName(tag));

    Group categories(*this, FilterTag::Category, GetTagDisplayName(FilterTag::Category));
    // A career that is about some categories offers no others.
    const auto preset =
        FilterInfo.Career ? FilterInfo.Career->PresetCategory() : std::vector<std::shared_ptr<DB::Category>>();
    auto isOffered = [&](int id) {
        // No career, or a career without preset categories, lets everything through. With presets
        // 2 and 7, only those two are kept from the UI group.
        return preset.empty() ||
               std::any_of(preset.begin(), preset.end(), [id](auto& one) { return one->CategoryId == id; });
    };
    // Categories stay in the catalogue's order, unlike the groups below, which go through InOrder.
    for (auto& category : catalogue.GetCategory(FilterInfo.CategoryUIGroup)) {
        if (!isOffered(category->CategoryId)) continue;
        categories.Add(FilterTag::Category, category->CategoryId, category->LocaleDisplayName()).IconPath =
            category->CategoryImagePath();
    }
    Group brands(*this, FilterTag::Brand, GetTagDisplayName(FilterTag::Brand));
    for (auto& brand : InOrder(catalogue.GetBrandList()))
        brands.Add(FilterTag::Brand, brand->BrandId, brand->LocaleDisplayName());
    Group colors(*this, FilterTag::Color, GetTagDisplayName(FilterTag::Color));
    for (auto& color : InOrder(catalogue.GetColorTagList())) {
        auto& row = colors.Add(FilterTag::Color, color->ColorTagId, color->LocaleDisplayName());
        row.IconPath = color->ImagePath();
        // A picture wins over the plain colour, which is set only where ImagePath is empty.
        if (row.IconPath.empty()) row.Color = color->Color();
    }
    Group features(*this, FilterTag::Feature, GetTagDisplayName(FilterTag::Feature));
    for (auto& feature : InOrder(catalogue.GetFeatureTagList())) {
        features.Add(FilterTag::Feature, feature->FeatureTagId, feature->LocaleDisplayName()).IconPath =
            feature->FeatureTagThumbnail();
    }
    // Comes last, when the headers have all their rows. A new handler is made each time, so a
    // pointer taken from an earlier one doesn't see these groups.
    FilterTreeListDataHandler = std::make_shared<TreeListDataHandler>();
    FilterTreeListDataHandler->Init(_FilterHeaderList, false);
}

// --- The chips

std::shared_ptr<FilterSelectedElementViewModel> FilterViewModel::MakeChip(const FilterElementViewModel& vm) {
    // The chip copies tag and id and keeps no pointer to the row, which is why a tap on it has to
    // search selected_ again.
    auto chip = std::make_shared<FilterSelectedElementViewModel>();
    chip->DisplayName = vm.DisplayName;
    chip->Tag = vm.Tag;
    chip->Id = vm.Id;
    chip->OnClicked = {this, &FilterViewModel::OnSelectedFilterClicked};
    return chip;
}

void FilterViewModel::InitSelectedList() {
    SelectedElementList.clear();
    for (auto& criterion : FilterInfo.SelectedFilterList) SelectedElementList.push_back(MakeChip(*criterion));
}

void FilterViewModel::UpdateFilterSeleted(const FilterElementViewModel& vm, bool remove) {
    auto chip = std::find_if(SelectedElementList.begin(), SelectedElementList.end(), SameCriterion(vm));
    // Nothing to do when a chip to be removed isn't there, or one to be added already is. This
    // makes repeated calls harmless: neither a second chip nor a second signal comes of them.
    if (remove == (chip == SelectedElementList.end())) return;
    if (remove) {
        // The index is taken before erase makes the iterator invalid, and the signal follows the
        // erasure. Taking B from A, B, C tells index 1 while the list already reads A, C, so
        // listeners must apply the index to their own former state.
        RemoveSelectedFilterIndex = int(chip - SelectedElementList.begin());
        SelectedElementList.erase(chip);
        OnPropertyChanged(MEMBER(*this, RemoveSelectedFilterIndex));
    } else {
        AddSelectedFilter = MakeChip(vm);
        SelectedElementList.push_back(AddSelectedFilter);
        OnPropertyChanged(MEMBER(*this, AddSelectedFilter));
    }
}

void FilterViewModel::OnSelectedFilterClicked(FilterSelectedElementViewModel& vm) {
    auto row = std::find_if(selected_.begin(), selected_.end(), SameCriterion(vm));
    // The click may lead back to UpdateFilterViewModel, which erases the row from selected_. The
    // temporary shared_ptr is a copy that keeps the row alive until the call ends. A chip without
    // a ticked row does nothing.
    if (row != selected_.end()) std::shared_ptr(*row)->OnSelectBtnClicked();
}

// --- The rows

void FilterViewModel::UpdateFilterViewModel(TreeElementViewModel& tvm, int, int) {
    // Only rows may be passed in: for a header the cast to a reference throws std::bad_cast, and
    // it does so outside Guarded.
    auto& row = dynamic_cast<FilterElementViewModel&>(tvm);
    Guarded([&] {
        // Removed first in either case, so a row can't be listed twice; one ticked again moves to
        // the end.
        std::erase_if(selected_, SameCriterion(row));
        if (row.IsSelected) {
            selected_.push_back(std::static_pointer_cast<FilterElementViewModel>(row.shared_from_this()));
        }
        UpdateFilterSeleted(row, !row.IsSelected);
    });
}

void FilterViewModel::Apply() {
    std::string chosen;
    for (auto& row : selected_) {
        if (row->IsSelected) {
            chosen += row->DisplayName + "\n";
        } else {
            Log::Line(row->DisplayName + " not supposed in selectedList");
        }
    }
    Log::Line(chosen);
    // The callback gets its own copy of the list, though the row objects in it are shared with the
    // panel. Closing comes after it, as the last use of this panel.
    FilterInfo.OnApply(FilterElements(selected_), DressupMainTab::None);
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    UIViewController::Instance()->CloseView(*this);
}

void FilterViewModel::Reset() {
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    // selected_ is already empty while the loop runs over the old rows. Should clearing a tick
    // lead back to UpdateFilterViewModel, it changes the member and not the list being walked, and
    // finds the chip gone already.
    for (auto& row : std::exchange(selected_, {})) {
        UpdateFilterSeleted(*row, true);
        row->IsSelected = false;
    }
    OnPropertyChanged(MEMBER(*this, ReloadFilterShownItem));
}
