#include "screens/shell/AskForSubmitProfileIconView.h"

#include "core/util/ImageExtensions.h"
#include "data/Career.h"
#include "data/FirstWords.h"
#include "engine/base/Log.h"
#include "game/GameManager.h"
#include "screens/dressup/DressupView.h"
#include "screens/shell/ProfileView.h"
#include "screens/steps/CataloguePopup.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/view/PopupView.h"
#include "ui/view/UIViewController.h"

using namespace engine;

static constexpr int AnswerWithin = 12;  // ticks of the game clock
static constexpr int Tries = 6;

void AskForSubmitProfileIconView::Describe(TypeBuilder<AskForSubmitProfileIconView>& type) {
    type.Base<UIView<AskForSubmitProfileIconViewModel>>();
    FIELDS(YesBtn, NoBtn, Title, YesText, NoText, Image);
}

void AskForSubmitProfileIconView::FinishInit() {
    UIView::FinishInit();
    OnTap(MEMBER(*this, YesBtn), &Model::OnYesBtnClicked);
    OnTap(MEMBER(*this, NoBtn), &Model::OnNoBtnClicked);
    auto& texts = GlobalNamingText();
    Title->SetText(FirstWords("Use this picture?"));
    YesText->SetText(texts.Yes());
    NoText->SetText(texts.No());
    auto& rect = engine::RectOf(*Image);
    float width = rect.Width();
    Image->SetTexture(ViewModel()->Tex);
    CoreExtensions::ImageExtensions::SetNativeSize(*Image, CoreExtensions::ImageAnchor::WIDTH, width);
    rect.SetAnchors(Vec2(0.5f), Vec2(0.5f));
}

void AskForSubmitProfileIconView::OnDestroyed() {
    if (Image) Image->SetTexture(nullptr);
    UIView::OnDestroyed();
}

void AskForSubmitProfileIconViewModel::Init(std::shared_ptr<DB::Career> career, std::shared_ptr<Texture2D> tex) {
    Career = std::move(career);
    Tex = std::move(tex);
}

void AskForSubmitProfileIconViewModel::OnViewShowing() {
    BaseViewModel::OnViewShowing();
    retry_ = 0;
    SetLoadingTimeOut(AnswerWithin, {this, &AskForSubmitProfileIconViewModel::OnNoAnswer});
}

void AskForSubmitProfileIconViewModel::OnYesBtnClicked() {
    if (IsLoading()) return;
    ShowLoadingIcon();
    // It counts also when the popup was dismissed meanwhile.
    UserDataService()->ActionSubmitProfilePicture(*Tex, [self = Shared()](bool success) { self->OnAnswer(success); });
}

void AskForSubmitProfileIconViewModel::OnNoBtnClicked() {
    if (CancelSumit) CancelSumit();
    UIViewController::Instance()->CloseView(Shared(), true);
}

// Several tries may be answered; the first success ends it.
void AskForSubmitProfileIconViewModel::OnAnswer(bool success) {
    if (isSent_) return;
    CloseLoadingIcon();
    if (!success) {
        Log::Line("ActionSubmitProfilePicture Callback fail");
        return OpenCataloguePopup(PopupTag::PopupNetworkError), void();
    }
    isSent_ = true;
    auto screens = UIViewController::Instance();
    screens->CloseView(Shared(), true);
    if (auto profile = screens->GetView<ProfileView>()) {
        profile->RefreshPlayerIcon();
        GameManager::Instance->UserDataService()->LogFirstStat(
            StatisticsService::FirstStat::FinishedProfileSnapshotTutorial);
        profile->ViewModel()->CheckTutorial();
    }
    if (auto dressup = screens->GetView<DressupView>()) screens->CloseView(dressup->ViewModel(), true);
}

void AskForSubmitProfileIconViewModel::OnNoAnswer() {
    CloseLoadingIcon();
    GameManager::Instance->ShowUnstableNetworkIcon();
    if (++retry_ < Tries) return OnYesBtnClicked();
    retry_ = 0;
    auto again = [weak = std::weak_ptr(Shared())] {
        if (auto self = weak.lock()) self->OnYesBtnClicked();
    };
    OpenCataloguePopup(PopupTag::PopupNetworkError, again, PopupButtonInfo{GlobalNamingText().Cancel(), nullptr});
}
