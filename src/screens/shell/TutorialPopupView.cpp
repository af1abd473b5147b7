/*
 * Runs the tutorial popup from its list of pages to its closing. The model builds the pages each
 * time it is shown and announces them; the view hands them to the adapter as soon as that is
 * initialised. CurrentPage is changed by the next button, which scrolls the adapter, and by the
 * adapter itself when a page has turned. Reaching the third page unlocks the close button.
 */
#include "screens/shell/TutorialPopupView.h"

#include "core/SoundManager.h"
#include "game/GameManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

void TutorialPopupViewModel::OnViewShowing() {
    BaseViewModel::OnViewShowing();
    auto& texts = GlobalNamingText();
    TutorialItemList.clear();
    for (auto& text : {texts.Tutorialv01(), texts.Tutorialv02(), texts.Tutorialv03()}) {
        auto page = std::make_shared<TutorialElementViewModel>();
        // The size before the page is added gives its number: the first gets "1" and the film
        // "Images/2x/Others/Tutorialv1.m4v".
        page->Title = std::to_string(TutorialItemList.size() + 1);
        page->ImagePath = "Images/2x/Others/Tutorialv" + page->Title + ".m4v";
        page->Msg = text;
        page->ParentViewModel = this;
        page->OnVideoPlay = {this, &TutorialPopupViewModel::OnVideoPlay};
        TutorialItemList.push_back(std::move(page));
    }
    // Announced once, after the list is complete.
    OnPropertyChanged(MEMBER(*this, TutorialItemList));
}

void TutorialPopupViewModel::OnVideoPlay() {
    OnPropertyChanged(MEMBER(*this, IsVideoPlaying));
}

void TutorialPopupViewModel::OnNextClicked() {
    SoundManager::Instance()->Play(SoundTag::NormalButton, true);
    // With three pages the number goes from 0 to 1 and 2; the press that makes it 3 closes the
    // popup.
    if (++CurrentPage >= TotalPage()) OnCloseBtnClicked();
    OnPropertyChanged(MEMBER(*this, CurrentPage));
}

void TutorialPopupViewModel::OnCloseBtnClicked() {
    UserDataService()->LogFirstStat(StatisticsService::FirstStat::TUTORIAL_READ);
    UIViewController::Instance()->CloseView(*this);
}

void TutorialPopupView::Describe(TypeBuilder<TutorialPopupView>& type) {
    type.Base<UIView<TutorialPopupViewModel>>().Marker<IPopupView>();
    FIELDS(Btn, NextBtn, CloseImage, NextBtnImage, NextBtnText, TutorialListAdapter);
}

void TutorialPopupView::FinishInit() {
    UIView::FinishInit();
    auto model = ViewModel();
    OnTap(MEMBER(*this, Btn), [this] {
        if (canClose_) ViewModel()->OnCloseBtnClicked();
    });
    OnTap(MEMBER(*this, NextBtn), [this] {
        HideNextForAWhile();
        ViewModel()->OnNextClicked();
    });
    CloseImage->Owner().SetActive(false);
    Follow(MEMBER(*model, CurrentPage), [this](int page) { TutorialListAdapter->ScrollToPage(page); });
    TutorialListAdapter->InitAdapter({this, &TutorialPopupView::SetData});
    // The list can arrive before the adapter is ready; then the callback given to InitAdapter sets
    // it.
    Follow(MEMBER(*model, TutorialItemList), [this] {
        if (TutorialListAdapter->IsInitialised()) SetData();
    });
    HideNextForAWhile();
}

// Time to watch and read.
void TutorialPopupView::HideNextForAWhile() {
    NextBtn->Owner().SetActive(false);
    // Holds the button rather than the popup, which may be gone when the 4 seconds are over.
    GameManager::Instance->Delay(4, [button = NextBtn] {
        if (button) button->Owner().SetActive(true);
    });
}

void TutorialPopupView::SetData() {
    auto model = ViewModel();
    if (!model) return;
    TutorialListAdapter->OnPageChanged = [this](int page) { OnPageChanged(page); };
    TutorialListAdapter->SetItems(model->TutorialItemList);
}

void TutorialPopupView::OnPageChanged(int page) {
    // Set without OnPropertyChanged, so the page that has just turned isn't scrolled to again.
    if (auto model = ViewModel()) model->CurrentPage = page;
    // Pages count from 0, so 2 is the third film. Turning back afterwards doesn't lock the close
    // button.
    if (page != 2) return;
    canClose_ = true;
    CloseImage->Owner().SetActive(true);
    NextBtnText->SetColor(AtlasManager::Instance->NormalColor);
    NextBtnImage->SetColor(AtlasManager::Instance->PositiveColor);
}
