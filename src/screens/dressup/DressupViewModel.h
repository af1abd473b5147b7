// The dress-up screen: the player tries products of the catalogue on the avatar, for a contest, for a career, for the
// picture of the profile or just so. Whoever opens the screen says which, once, before it is shown:
//
//   Open<DressupView>([contest](DressupViewModel& dressup) { dressup.InitContest(contest); });
//
// The view binds to its members. Those marked as signals are never read: announcing them tells the view to act.
#pragma once

#include "data/Career.h"
#include "data/Contest.h"
#include "data/DataServices.h"
#include "screens/dressup/DressupGuideViewModel.h"
#include "screens/dressup/DressupTabTabInfo.h"
#include "screens/dressup/RequirementCounter.h"

class BasicHeaderViewModel;
class BasicIconElementViewModel;
class CareerDetailPanelViewModel;
class CareerRequirementElementViewModel;
class ContestDetailPanelViewModel;
class ContestRequirementElementViewModel;
class DressupBackgroundViewModel;
class DressupElementViewModel;
class DressupView;
class FilterViewModel;
class LookReviewViewModel;
class ProductPreviewViewModel;
class UserEquipmentViewModel;
struct CharacterLook;
struct PhotoFormat;
namespace engine {
class Texture2D;
}

class DressupViewModel : public DressupGuideViewModel {
public:
    using Product = DB::Product;
    template <class T>
    using List = std::vector<std::shared_ptr<T>>;
    using Cells = List<DressupElementViewModel>;
    using Icons = List<BasicIconElementViewModel>;

    // --- Entering. The career is the guide's.
    std::shared_ptr<DB::Contest> Contest;
    void InitContest(std::shared_ptr<DB::Contest> c);
    void InitCareer(std::shared_ptr<DB::Career> c);
    void InitProfileSnapShot();
    void Init();
    bool _Inited = false;                   // one of them has finished
    bool WearsEntryLook = false;            // before, what she wears isn't meant for this contest or career
    std::string dressupBackground() const;  // the picture behind her, "" for the usual one
    std::shared_ptr<::DressupBackgroundViewModel> DressupBackgroundViewModel;
    // For whoever leaves the screen before the look is sent in: it waits until she comes back.
    void KeepLook() const;
    // Keeps her look for the contest, takes off what isn't the player's, and closes all that belongs to the screen.
    void Close() override;

    // --- Main tabs, each with icons to choose by and a grid of products
    PROPERTY(SelectMainTab, DressupMainTab)       // the view turns its toggle on, which calls OnMainToggled
    PROPERTY(SelectSubProductTab, SubProductTab)  // and here OnSubProductToggle
    DressupMainTab CurrentMainTab = DressupMainTab::None;
    DressupTabTabInfo CurrentTabInfo, ProductTabInfo, LookTabInfo, PoseTabInfo;
    void OnMainToggled(DressupMainTab targetTab, bool isOn);
    void OnSubProductToggle(SubProductTab tag, bool isOn);

    // --- Icons: groups with a title each
    PROPERTY(CategoryHeaderVMList, List<BasicHeaderViewModel>)
    PROPERTY(CategoryVMList, Icons)
    PROPERTY(BrandVMList, Icons)
    PROPERTY(AccessoriesVMList, Icons)
    PROPERTY(BeautyVMList, Icons)
    bool ReloadCategoryList = false;  // signal: show CategoryHeaderVMList anew
    bool ReloadBrandList = false;     // signal, for others
    void SetBrandList(int itemContentType);
    void OnCategorySelected(BasicIconElementViewModel& vm);
    void OnBrandSelected(BasicIconElementViewModel& vm);

    // --- Products: the bookmarked ones first, then page after page of the rest
    PROPERTY(ProductVMList, Cells)
    PROPERTY(ProductTitle, std::string)  // the criterion's name; "*" for several, which ChosenNames() tells
    std::string ChosenNames() const;
    PROPERTY(MaxProductsCount, int)  // those of the pages
    int NumbersPerFetch = 24;
    bool ReloadProductList = false;   // signal: show ProductVMList anew, from its start
    bool ReFreshProductList = false;  // signal: draw the visible cells again
    PROPERTY(ShowDealWarning, bool)   // over an empty grid: its products belong to a deal
    std::string DealWarning;
    // All that the grid will hold: the pages and the bookmarked ones before them. Changes with MaxProductsCount.
    int GridCapacity() const;
    // The next page, and an empty one after the last.
    Cells FetchProductList();

    // --- Filters
    PROPERTY(ShowProductTabFilterBtn, bool)
    std::shared_ptr<::FilterViewModel> FilterViewModel;  // the panel, once it was open
    void OnFilterClicked();
    // Shows the products of these criteria, in the tab where they belong unless one is named.
    void OnFilterApplied(const FilterElements& filterList, DressupMainTab targetTab);
    // A row of the detail panels was picked: shows what meets it.
    void OnRequirementClicked(const ContestRequirementElementViewModel& crvm);
    void OnRequirementClicked(const CareerRequirementElementViewModel& crvm);
    PROPERTY(TrackingContestRequirement, std::shared_ptr<DB::ContestRequirement>)  // told over the grid that it led to
    bool IsTrackedRequirementMet() const;
    PROPERTY(TrackingCareerRequirement, std::shared_ptr<DB::CareerRequirement>)
    void OnPositionerMoved(float v);  // the side panels move: 1 or 0

    // --- What she wears
    PROPERTY(UnownedProductCount, int)                                   // worn, but not the player's
    bool ReloadUndoBtn = false, ReloadRedoBtn = false;                   // signals: ask the avatar's history again
    std::shared_ptr<::UserEquipmentViewModel> UserEquipmentViewModel;    // the panel of worn items, while it is open
    std::shared_ptr<::ProductPreviewViewModel> ProductPreviewViewModel;  // the last one that a cell has opened
    void OnWearingButtonClicked(DressupElementViewModel& vm);            // a cell has put its product on or off
    void OnUserEquipmentProductClicked(DressupElementViewModel& devm);   // and one of the panel of worn items
    void SetProductPreviewViewModel(std::shared_ptr<::ProductPreviewViewModel> vm);
    void UpdateElement();  // after every change of what she wears or of what the player owns
    void UndoBtnClicked();
    void RedoBtnClicked();
    void UserEquipmentClicked();  // opens the panel of worn items, or closes it
    void ShowWornItems();

    // --- Requirements of the contest or career
    bool ShowReviewBtn = false;
    int TotalRequirements = 0, RequirementMet = 0;
    PROPERTY(IsAllRequirementMet, bool)  // announced after every check
    void CheckRequirement();
    void OnReviewBtnClicked();
    bool CloseReview();         // false when it isn't open
    PROPERTY(IsReviewed, bool)  // its panel stands where the clothes were
    void OnDealBtnClicked();

    // --- Snapshots
    std::function<void()> OnBackBtnClicked;  // what the HUD's back button does here; none: it leaves the screen
    PROPERTY(IsExpanded, bool)               // the side panels are out
    PROPERTY(ShowSnapShotBtn, bool)          // the step of a contest's or career's photo
    bool ShowProfileSnapShotReadyBtn = false;
    PROPERTY(ShowProfileSnapShotBtn, bool)  // the step of the profile's photo
    void GotoContestSnapShot();
    void OnSnapShotBtnClicked();
    void OnProfileSnapShotReadyBtnClicked();
    void OnProfileSnapShotBtnClicked();

    DressupViewModel();

private:
    using Photo = std::shared_ptr<engine::Texture2D>;
    template <class T>
    static std::shared_ptr<T> Shared(T& model) {
        return std::static_pointer_cast<T>(model.shared_from_this());
    }

    void EnterContest();
    bool WearSavedLook(const std::vector<int>& ids);
    bool HasLookToKeep() const;
    void KeepInProfile() const;
    void WearDefaultLook();
    void Wear(const List<Product>& look);
    void OnEntryLookWorn();
    void ShowFirstWords();
    void ShowDealOfContest();
    void SetZoomLevel(int level);  // of the view
    bool closed_ = false;
    // What she stands there in when files of her saved look can't be had.
    std::shared_ptr<const CharacterLook> standIn_;

    DressupTabTabInfo* SavedInfo(DressupMainTab tab);
    void SetCategoryList(int uiGroup);
    Icons CategoryIcons(const List<DB::Category>& categories);
    List<DB::Category> Offered(List<DB::Category> categories) const;
    void PlaceIcons(const std::string& headerId, const std::string& title, const Icons& icons);

    void ShowProducts(FilterElements filterList);
    void InitProductVMList();
    std::shared_ptr<DB::ContestRequirement> asked_;  // while the list that meets it is being opened
    bool IsPreset(const FilterElementViewModel& criterion) const;
    FilterElements Chosen() const;
    void NameProducts();
    void AddPresetProducts();
    std::shared_ptr<DressupElementViewModel> NewCell(const std::shared_ptr<Product>& product);
    void CheckDealWarning();
    template <class Requirement>
    void ShowClothesFor(const Requirement& requirement, const FilterElements& filterList);
    static DressupMainTab TabOf(const FilterElements& filterList);
    std::vector<int> productIds_;  // of all pages, as they were when the list was made
    int pinnedCount_ = 0;          // bookmarked products before them

    void OnLookChanged();
    void CountUnowned();
    void ClosePreview();
    void ShowPanel();
    void RefreshWornItems();
    void LogWithContest(const char* firstStat);

    void OnContestCounted(int met);
    void OnCareerCounted(int met);
    void PlayRequirementSound();
    void ReviewForContest(ContestDetailPanelViewModel& panel);
    void ReviewForCareer(CareerDetailPanelViewModel& panel);
    void ClosePanels();
    std::weak_ptr<LookReviewViewModel> review_;
    RequirementCounter counter_;
    bool _IsFirst = true;  // no check has finished yet
    int lastMet = 0;       // of the check before
    bool isFirst = true;   // nothing was reviewed yet

    void ShowPhotoStep(bool DressupViewModel::*button, const Member& announced, bool shown);
    void TakePhoto(PhotoFormat (*format)(int, int), std::function<void(const Photo&)> onTaken);
    void OnTextureAnimationFinished(const Photo& photo);
    void OnContestSubmitedAction();
    void RefreshContestHub();
};
