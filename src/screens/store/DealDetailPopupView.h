// The first three deals of a theme side by side in tabs, each with all of its pieces. Closing leads back to the theme.
#pragma once

#include "data/DataServices.h"
#include "data/Deal.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Toggle.h"
#include "screens/store/DealProductElementView.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"

enum class DealDetailTab { A = 0, B, C };

class DealDetailPopupViewModel : public BaseViewModel {
public:
    using ThemePtr = std::shared_ptr<DB::DealTheme>;
    using ThemeList = DB::List<DB::DealTheme>;
    using ProductCells = std::vector<std::shared_ptr<DealProductElementViewModel>>;

    ThemePtr DealTheme;
    int DealElementIndex = 0;
    std::shared_ptr<DB::Deal> CurrentDeal;  // of the chosen tab
    ProductCells DealProductVMList;
    ThemeList PreviousDealThemeList;  // of the popup that it came from, or none
    int PreviousDealThemeIndex = 0;

    void Init(ThemeList list, int themeListIndex, int dealListIndex);
    void Init(ThemePtr dealTheme, int index);
    void OnMainToggled(DealDetailTab tab, bool check);
    void UpdateDealTContents(int index);
    ProductCells FetchProductList() { return {}; }
    void OnBtnClicked();  // closes it
    void OnBuyBtnClicked();
    void OnProductBtnClickedAction(ShopProductViewModel&) {}

private:
    void Close_();
};

class DealDetailPopupView : public UIView<DealDetailPopupViewModel>, public IPopupView {
    DESCRIBED(DealDetailPopupView)
public:
    engine::Ref<engine::Toggle> ToggleA, ToggleB, ToggleC;
    engine::Ref<engine::Text> TitleA, TitleB, TitleC, Title, Description, CostLabel, OwnedNote;
    engine::Ref<::DealProductElementViewListAdapter> DealProductElementViewListAdapter;
    engine::Ref<engine::Button> BuyBtn, CloseBtn;

    void FinishInit() override;
    void OnCurrentDealChanged();
    void OnUpdateDPElementList();  // from any thread
    void OnMainToggleChanged(engine::Toggle& toggle, DealDetailTab tab, bool check);
};
