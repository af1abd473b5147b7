// One deal of a timed theme: its picture, the best pieces, the price and the time that is left. Arrows lead to the
// other themes, the info button to all deals of this one.
//
//   Open<DealInfoPopupView>([theme](auto& popup) { popup.Init(theme); });
#pragma once

#include "data/DataServices.h"
#include "data/Deal.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/store/DealInfoElementView.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"

class DealInfoPopupViewModel : public BaseViewModel {
public:
    using ThemePtr = std::shared_ptr<DB::DealTheme>;
    using ThemeList = DB::List<DB::DealTheme>;

    ThemeList DealThemeList;
    int CurrentDealThemeIndex = 0;
    int TargetDealIndex = 2;  // the theme's largest deal that still has something for her
    std::shared_ptr<DB::Deal> SelectedDeal;
    std::string ImagePath;
    std::vector<std::string> DealItemIcons;  // of the first five pieces
    std::vector<std::shared_ptr<DealInfoElementViewModel>> DealInfoVMList;

    void Init(ThemePtr dealTheme) { Init(ThemeList{std::move(dealTheme)}, 0); }
    // Themes without a deal are left out; without any theme the popup closes again.
    void Init(ThemeList dealThemeList, int index);
    ThemePtr CurrentDealTheme() const;
    void UpdateDealTheme();
    void MoveToPreviousDealTheme() { Move(1); }
    void MoveToNextDealTheme() { Move(-1); }
    void OnBuyBtnClicked();
    void OnInfoBtnClicked();
    void OnCloseBtnClicked();

private:
    void Move(int by);
    static int LargestToBuy(const DB::DealTheme& theme);
};

class DealInfoPopupView : public UIView<DealInfoPopupViewModel>, public IPopupView {
    DESCRIBED(DealInfoPopupView)
public:
    engine::Ref<engine::Button> CloseBtn, LeftBtn, RightBtn, DealBuyBtn, DealInfoBtn, DealImageBtn;
    engine::Ref<engine::Text> ThemeName, Title, RemainTime, DealCost, OwnedNote, ItemCountLabel, ItemTextLabel,
        TotalTextLabel, BestItemLabel;
    engine::Ref<engine::RawImage> Image;
    std::vector<engine::Ref<engine::RawImage>> Images;
    std::vector<engine::Ref<engine::SceneObject>> OwnedMarks;  // on those of them that she has already
    engine::Ref<::DealInfoElementListAdapter> DealInfoElementListAdapter;

    void FinishInit() override;
    void OnDestroyed() override;
    void OnTick();
    void OnUpdateDealInfoElementList();  // from any thread

private:
    void ShowDeal();
    void ShowPieces();
};
