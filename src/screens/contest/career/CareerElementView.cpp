#include "screens/contest/career/CareerElementView.h"

#include "data/LocalizationService.h"
#include "data/MainUIAtlas.h"
#include "game/GameManager.h"
#include "screens/contest/career/CareerInfoPanelView.h"
#include "services/CareerService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/PopupView.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

CareerElementViewModel::CareerElementViewModel(std::shared_ptr<DB::Career> career) : Career(std::move(career)) {
    UpdateStatus();
    if (IsFirstStep()) SetHighlight(true);
}

bool CareerElementViewModel::IsFirstStep() const {
    return Career->CareerId == 1 && UserDataService()->CompletedCareer() == 0 && !Career->CareerInfo()->WasSentIn();
}

void CareerElementViewModel::UpdateStatus() {
    bool open = IsFirstStep() || (GameManager::Instance && GameManager::Instance->UnlockAllCareer);
    Status = open ? CareerStatus::READY : Career->CareerInfo()->Status;
}

void CareerElementViewModel::OnCareerSelected() {
    SetHighlight(false);
    if (Status == CareerStatus::LOCK) return TellLocked(*Career);
    if (OnSelected) OnSelected(*this);
    Open<CareerInfoPanelView>([career = Career](CareerInfoPanelViewModel& panel) { panel.Init(career); });
}

void CareerElementViewModel::TellLocked(const DB::Career& career) {
    auto& texts = Kovrel::KVS::Ask::Texts()->GlobalNamingText;
    auto before = ServiceManager::Instance()->CareerService->GetCareerBefore(career.CareerId);
    bool sent = !before || before->CareerInfo()->WasSentIn();
    std::string message = sent ? texts.CareerLockAlertMessage() : texts.CareerLockSendFirst();
    // It may have to wait for another popup.
    Open<PopupView>([title = texts.CareerLockAlertTitle(), message, okay = texts.Okay()](PopupViewModel& popup) {
        popup.Init(title, "\n" + message + "\n", MainUIAtlas::LockWhite, PopupButtonInfo{okay, nullptr}, {});
    });
}

void CareerElementView::Describe(TypeBuilder<CareerElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(IdText, Title, Description, BtnText, BtnText2, Image, SelectBtn, Btn, Btn2, BtnImage, FinishContainer,
           HightlightRect, UIEffect);
}

void CareerElementView::SetItemData(std::shared_ptr<CareerElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    if (itemData) ApplyBindings(*itemData);
}

void CareerElementView::ApplyBindings(CareerElementViewModel& row) {
    IdText->SetText(std::to_string(row.Career->CareerId));
    RegisterBind(
        row.Bind(this, MEMBER(row, ImagePath), MEMBER(*this, Image)),
        [this] {
            Image->GetRect().SetSize({650, 190});
        },
        true);
    for (auto member : {MEMBER(*this, SelectBtn), MEMBER(*this, Btn), MEMBER(*this, Btn2)}) {
        OnTap(member, &Model::OnCareerSelected);
    }
    Title->SetText(row.Career->Title());
    Description->SetText(row.Career->Description());
    UpdateUIByStatus();
    if (Kovrel::KVS::Ask::Player()->CompletedCareer() <= 1) ShowHighlight(row.Highlight);
    Follow(MEMBER(row, Highlight), &CareerElementView::ShowHighlight);
    GameManager& game = *GameManager::Instance;
    Follow(MEMBER(game, UnlockAllCareer), [this] {
        ViewModel()->UpdateStatus();
        UpdateUIByStatus();
    });
}

void CareerElementView::ShowHighlight(bool on) {
    auto effects = UIEffectManager::Instance;
    on ? effects->Highlight(HightlightRect, false) : effects->DisableHighlight(HightlightRect);
}

void CareerElementView::UpdateUIByStatus() {
    auto row = ViewModel();
    auto& colors = *AtlasManager::Instance;
    bool done = row->Status == CareerStatus::COMPLETED;
    UIEffect->SetEnabled(false);
    BtnImage->SetColor(row->Status == CareerStatus::LOCK ? colors.LightGrey : colors.PositiveColor);
    Btn->Owner().SetActive(!done);
    Btn2->Owner().SetActive(done);
    FinishContainer->SetActive(done);
    // As its panel says.
    bool again = done || row->Status == CareerStatus::SUBMITED;
    std::string text = again ? GlobalNamingText().Retry() : GlobalNamingText().Join();
    BtnText->SetText(text);
    BtnText2->SetText(text);
}
