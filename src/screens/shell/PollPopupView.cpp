#include "screens/shell/PollPopupView.h"

#include "core/util/ImageExtensions.h"
#include "data/Currency.h"
#include "data/MainUIAtlas.h"
#include "data/Product.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "screens/steps/OtherScreens.h"
#include "services/AppDataService.h"
#include "services/PolljoyService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;
using enum CurrencyType;

static std::string RewardKind(const InBoxPoll& poll) {
    return ToLower(Trim(poll.VirtualCurrency));
}
static CurrencyType RewardCurrency(const std::string& kind) {
    return kind == "coin"     ? CURRENCY_COIN
           : kind == "gem"    ? CURRENCY_GEM
           : kind == "ticket" ? CURRENCY_TICKET
                              : CURRENCY_NONE;
}

void PollPopupViewModel::Init(std::shared_ptr<::InBoxObject> inBoxObject) {
    InBoxObject = std::move(inBoxObject);
    const InBoxPoll& poll = *InBoxObject->Poll;
    if (poll.ChoiceImageUrl.size() >= 2) {
        PollType = PollType::Image;
    } else if (poll.Choices.size() >= 2) {
        PollType = PollType::Text;
    } else if (poll.IsGift()) {
        PollType = PollType::Reward;
    } else {
        Log::Warning("Poll type error");
    }
}

void PollPopupViewModel::OnBtnClicked() {
    if (std::exchange(answered_, true)) return;
    const InBoxPoll& poll = *InBoxObject->Poll;
    Log::Line("Send: " + selectedText_);
    if (PollType == PollType::Image) selectedText_ = selectedText_.substr(selectedText_.rfind('/') + 1);
    if (PollType == PollType::Reward) selectedText_ = std::to_string(poll.VirtualAmount);
    Log::Line("Send(edited): " + selectedText_);
    if (UserDataService()->SetPollDone(poll.PollId)) {
        RewardPoll(poll);
        ServiceManager::Instance()->PolljoyService->SendPollResponse(poll.PollToken, selectedText_);
    }
    UserDataService()->RemoveInBoxObject(InBoxObject, true);
    UIViewController::Instance()->CloseView(*this);
}

void PollPopupViewModel::OnCloseClicked() {
    UIViewController::Instance()->CloseView(*this);
}

void PollPopupViewModel::RewardPoll(const InBoxPoll& poll) {
    std::string kind = RewardKind(poll);
    if (CurrencyType currency = RewardCurrency(kind); currency != CURRENCY_NONE) {
        GiveCurrency(currency, poll.VirtualAmount, TransactionPlace::POLL);
    } else if (kind == "prod") {
        GiveProduct(poll.VirtualAmount);
    }
}

void PollPopupView::Describe(TypeBuilder<PollPopupView>& type) {
    type.Base<UIView<PollPopupViewModel>>().Marker<IPopupView>();
    FIELDS(ImageTypeContainer, TextTypeContainer, RewardTypeContainer, ImageTypeTitleText, TextTypeTitleText,
           RewardTypeTitleText, ImageTypeBtnText, TextTypeBtnText, RewardTypeBtnText, RewardTypeAmountText,
           ImageTypeConfirmBtn, TextTypeConfirmBtn, RewardTypeConfirmBtn, CloseBtn, ImageTypeSelectedImage,
           RewardRawImage, RewardImage, ImageTypeSelectButtonList, TextTypeSelectButtonList);
}

void PollPopupView::FinishInit() {
    UIView::FinishInit();
    auto model = ViewModel();
    const InBoxPoll& poll = *model->InBoxObject->Poll;
    OnTap(MEMBER(*this, CloseBtn), &Model::OnCloseClicked);
    auto confirm = [this] { ViewModel()->OnBtnClicked(); };
    OnTap(MEMBER(*this, ImageTypeConfirmBtn), confirm);
    OnTap(MEMBER(*this, TextTypeConfirmBtn), confirm);
    OnTap(MEMBER(*this, RewardTypeConfirmBtn), confirm);
    ImageTypeContainer->SetActive(model->PollType == PollType::Image);
    TextTypeContainer->SetActive(model->PollType == PollType::Text);
    RewardTypeContainer->SetActive(model->PollType == PollType::Reward);
    // They come with the first choice.
    ImageTypeConfirmBtn->Owner().SetActive(false);
    TextTypeConfirmBtn->Owner().SetActive(false);

    ImageTypeTitleText->SetText(poll.PollText);
    ImageTypeBtnText->SetText(poll.SubmitButtonText);
    for (size_t i = 0; i < ImageTypeSelectButtonList.size(); ++i) {
        auto& button = *ImageTypeSelectButtonList[i];
        button.Owner().SetActive(i < poll.ChoiceImageUrl.size());
        if (i >= poll.ChoiceImageUrl.size()) continue;
        button.Init("", poll.ChoiceImageUrl[i], {this, &PollPopupView::OnImageBtnSelected});
    }
    TextTypeTitleText->SetText(poll.PollText);
    TextTypeBtnText->SetText(poll.SubmitButtonText);
    for (size_t i = 0; i < TextTypeSelectButtonList.size(); ++i) {
        auto& button = *TextTypeSelectButtonList[i];
        button.Owner().SetActive(i < poll.Choices.size());
        if (i >= poll.Choices.size()) continue;
        button.Init(poll.Choices[i], "", {this, &PollPopupView::OnTextBtnSelected});
    }
    ShowReward(poll);
}

void PollPopupView::ShowReward(const InBoxPoll& poll) {
    const std::string& answer = poll.Choices.empty() ? poll.SubmitButtonText : poll.Choices[0];
    RewardTypeBtnText->SetText(answer.empty() ? GlobalNamingText().Collect() : answer);
    RewardTypeTitleText->SetText(poll.PollText);
    std::string kind = RewardKind(poll);
    CurrencyType currency = RewardCurrency(kind);
    auto product = kind == "prod"
                       ? ServiceManager::Instance()->AppDataService->GetProdcutByProdcutId(poll.VirtualAmount)
                       : nullptr;
    std::string picture = !poll.ChoiceImageUrl.empty() ? poll.ChoiceImageUrl[0]
                          : product                    ? product->Thumbnail()
                                                       : poll.PollRewardImageUrl;
    bool drawn = currency != CURRENCY_NONE && poll.ChoiceImageUrl.empty();
    RewardImage->Owner().SetActive(drawn);
    RewardRawImage->Owner().SetActive(!drawn);
    RewardTypeAmountText->Owner().SetActive(currency != CURRENCY_NONE);
    RewardTypeAmountText->SetText(std::to_string(poll.VirtualAmount));
    if (drawn) {
        CoreExtensions::ImageExtensions::SetSprite(*RewardImage, *AtlasManager::Instance->MainUIAtlas,
                                                   CurrencyTool::GetCurrencyIconDetail(currency));
    } else {
        RawImageBindAction().OnValueChanged(*RewardRawImage, picture);
    }
}

static int ChooseOnly(const std::vector<Ref<SelectButton>>& buttons, SelectButton& chosen) {
    int index = -1;
    for (size_t i = 0; i < buttons.size(); ++i) {
        bool isChosen = buttons[i].Get() == &chosen;
        buttons[i]->Set(isChosen);
        if (isChosen) index = int(i);
    }
    return index;
}

// The answer is the picture's address, so that it counts even before the picture is there.
void PollPopupView::OnImageBtnSelected(SelectButton& sb) {
    auto model = ViewModel();
    ImageTypeConfirmBtn->Owner().SetActive(true);
    const std::string& address =
        model->InBoxObject->Poll->ChoiceImageUrl.at(size_t(ChooseOnly(ImageTypeSelectButtonList, sb)));
    Log::Line("Selected: " + address);
    RawImageBindAction().OnValueChanged(*ImageTypeSelectedImage, address);
    model->OnSelect(address);
}

void PollPopupView::OnTextBtnSelected(SelectButton& sb) {
    auto model = ViewModel();
    TextTypeConfirmBtn->Owner().SetActive(true);
    ChooseOnly(TextTypeSelectButtonList, sb);
    Log::Line("Selected: " + sb.Text->GetText());
    model->OnSelect(sb.Text->GetText());
}
