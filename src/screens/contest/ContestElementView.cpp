/*
 * Fills one card of the hub from its view model, which holds either a contest or a career, and
 * keeps the card current while it is shown. SetItemData wires the bindings first, then draws the
 * contest or the career branch, and registers OnTick last. The tick refreshes the time left to
 * enter or the wait for the result, and when the time to enter runs out it goes back through
 * OnJoinChanged to relabel the buttons. A tap on either button goes to the view model, which
 * explains a lock or hands itself to the action set by its owner.
 */
#include "screens/contest/ContestElementView.h"

#include "core/util/ImageExtensions.h"
#include "data/ContestEntityInfo.h"
#include "data/MainUIAtlas.h"
#include "data/Product.h"
#include "engine/base/Text.h"
#include "game/GameManager.h"
#include "screens/contest/ContestViewModel.h"
#include "screens/contest/career/CareerElementView.h"
#include "services/ContestService.h"
#include "services/ServiceManager.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "ui/animation/Animations.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

static constexpr Vec2 MoodboardSize{650, 190};

// --- What the card knows

// A record alone doesn't say so: whoever reads about a contest has one.
bool ContestElementViewModel::IsJoined() const {
    // A career card has no contest to look up, so it comes out as not joined.
    auto entry = Contest ? UserDataService()->GetContestEntityInfo(Contest->ContestId) : nullptr;
    return entry && (entry->FeePaid || entry->submitted_count >= 1);
}

bool ContestElementViewModel::IsNewContest() const {
    if (!Contest || Status != ContestStatus::STARTED || Submitted || IsLocked || IsJoined()) return false;
    auto hub = GetParentViewModel<ContestViewModel>();
    // Without a hub as parent there is no record of what was read, and the card counts as new.
    return !hub || !hub->HasRead(Contest->ContestId);
}

void ContestElementViewModel::OnContestSelected() {
    // Career is dereferenced here, so IsLocked may only be set on a card that has one.
    if (IsLocked) return CareerElementViewModel::TellLocked(*Career);
    if (OnContestSelectedAction) OnContestSelectedAction(*this);
}

// --- The card

void ContestElementView::Describe(TypeBuilder<ContestElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(Image, RewardItem, RewardContainer, LoadingSpin, TimerContainer, NewContestContainer,
           ContestSubmittedConatiner, LockUI, Title, Description, Timer, ResultTimer, JoinText, BtnText2,
           ContestSubmittedText, CostTitle, Cost, ContestTypeIcon, CurrencyIcon, SelectBtn, Btn2, GrayEffect,
           TutorialBubble, FakeEnterBtn);
}

void ContestElementView::SetItemData(std::shared_ptr<ContestElementViewModel> itemData, int headerIndex,
                                     int itemIndex) {
    TreeElementView::SetItemData(itemData, headerIndex, itemIndex);
    // This method can run again on the same card. The old tick comes off before the null check, so
    // that an emptied card is left without one and a refilled card doesn't register twice.
    GameManager::Instance->RemoveOnGameTick({this, &ContestElementView::OnTick});
    if (!itemData) return;
    auto& card = *itemData;
    BindPicture(card);
    // IsJoined is computed, not stored, so its change has to be signalled by hand.
    // ContestInfoPanelViewModel::PayFee does that once the fee is paid.
    Follow(MEMBER(card, IsJoined), &ContestElementView::OnJoinChanged, true);
    for (auto& button : {MEMBER(*this, SelectBtn), MEMBER(*this, Btn2)}) {
        OnTap(button, &Model::OnContestSelected);
    }
    Follow(
        MEMBER(card, IsNewContest), [this](bool isNew) { NewContestContainer->SetActive(isNew); }, true);
    ContestSubmittedConatiner->SetActive(card.Submitted);
    ContestSubmittedText->SetText(GlobalNamingText().Submitted());
    BindHighlights(card);
    LockUI->SetActive(card.IsLocked);
    Btn2->SetNormalColor(card.IsLocked ? Btn2->DisabledColor() : Color::White);
    // The lock changes only the tint. The alpha is carried over, so a picture that is partly
    // transparent stays so.
    Image->SetColor((card.IsLocked ? Color{0.4f, 0.4f, 0.4f} : Color::White).WithAlpha(Image->Alpha()));
    GrayEffect->SetEnabled(card.Submitted || card.IsLocked);
    // A contest wins if there is one. Otherwise Career must be set, because ShowCareer
    // dereferences it.
    card.Contest ? ShowContest(card) : ShowCareer(card);
    // Has to follow the branch above, which decides whether ResultTimer is shown: the submitted
    // text gives way to the countdown.
    ContestSubmittedText->Owner().SetActive(!ResultTimer->Owner().ActiveSelf());
    GameManager::Instance->AddOnGameTick({this, &ContestElementView::OnTick});
}

void ContestElementView::BindPicture(ContestElementViewModel& card) {
    // The spinner stays until the binding calls back. The picture is then set to 650 by 190,
    // whatever size it had before.
    LoadingSpin->SetActive(true);
    RegisterBind(
        card.Bind(this, MEMBER(card, ImagePath), MEMBER(*this, Image)),
        [this] {
            Image->GetRect().SetSize(MoodboardSize);
            LoadingSpin->SetActive(false);
        },
        true);
}

void ContestElementView::BindHighlights(ContestElementViewModel& card) {
    Follow(
        MEMBER(card, Highlight),
        [this](bool on) {
            auto effects = UIEffectManager::Instance;
            on ? effects->Highlight(&RectOf(*SelectBtn), false) : effects->DisableHighlight(&RectOf(*SelectBtn));
        },
        true);
    Follow(MEMBER(card, ForceClick), &ContestElementView::ShowForceClick, true);
}

// Nothing but the card can be tapped, and a bubble says so.
void ContestElementView::ShowForceClick(bool on) {
    auto card = ViewModel();
    auto effects = UIEffectManager::Instance;
    if (on) {
        MaskParam mask{.withMask = true, .isUILayerOverlay = UIViewController::Instance()->IsUIOverlayLayer(Type())};
        // The mask belongs to the effect manager and may outlast the model. The raw pointer
        // doesn't keep the model alive, and WhileAlive guards the call.
        mask.highlightCallback = WhileAlive(card.get(), [card = card.get()] { card->OnContestSelected(); });
        mask.bgCallback = {this, &ContestElementView::ShowTutorialBubbleAgain};
        mask.words = &TutorialBubble->Owner();
        effects->Highlight(&RectOf(*SelectBtn), false, mask);
        TutorialBubble->SetText(GlobalNamingText().JoinNewChallengeBubble());
    } else {
        effects->DisableHighlight(&RectOf(*SelectBtn));
    }
    // The bubble is switched only on the career with id 2. Other cards get the text, but the
    // bubble stays as it was.
    if (card->Career && card->Career->CareerId == 2) TutorialBubble->SetActive(on, !on);
}

void ContestElementView::ShowTutorialBubbleAgain() {
    auto* animation = TutorialBubble->Owner().GetComponent<Common::ScaleAnimation>();
    if (animation && animation->Running()) animation->Play();
}

// A sent entry decides the label first: View when the contest is closed, Retry while it is open.
// Without one it is Continue for a joined card and Join for the rest.
void ContestElementView::OnJoinChanged() {
    auto card = ViewModel();
    auto& texts = GlobalNamingText();
    // A career never counts as closed here, so its Btn2 stays visible.
    bool closed = card->Contest && !card->Contest->TakesEntries();
    std::string text = card->IsJoined() ? texts.Continue() : texts.Join();
    if (card->Submitted) text = closed ? texts.View() : texts.Retry();
    JoinText->SetText(text);
    BtnText2->SetText(text);
    // Hidden only when entries are closed and none was sent, since there is then nothing to join
    // and nothing to view.
    Btn2->Owner().SetActive(card->Submitted || !closed);
}

void ContestElementView::ShowContest(const ContestElementViewModel& card) {
    auto& contest = *card.Contest;
    ShowTexts(contest.Title, contest.RichShowDescription(), contest.ContestTypeIcon());
    using Status = ContestElementViewModel::ContestStatus;
    bool submitted = card.Status == Status::SUBMITTED;
    ResultTimer->Owner().SetActive(submitted);
    // Hidden before ShowTimeLeft runs, because that method takes a visible container as a sign
    // that time was left a moment ago. A freshly filled card would otherwise inherit this from the
    // item before it.
    TimerContainer->SetActive(false);
    submitted ? ResultTimer->SetText(ServiceManager::Instance()->ContestService->ResultsIn(contest.ResultDate()))
              : ShowTimeLeft(card);
    auto reward = contest.RewardProduct();
    if (reward) RawImageBindAction().OnValueChanged(*RewardItem, reward->Thumbnail());
    RewardContainer->SetActive(reward != nullptr);
}

void ContestElementView::ShowCareer(const ContestElementViewModel& card) {
    ShowTexts(card.Career->Title(), card.Career->Description(), MainUIAtlas::CategoryDresses);
    // A submitted career whose result is no longer awaited gets no countdown.
    bool waits = card.Status == ContestElementViewModel::ContestStatus::SUBMITTED && card.Career->IsWaitingForResult();
    TimerContainer->SetActive(false);
    ResultTimer->Owner().SetActive(waits);
    if (waits)
        ResultTimer->SetText(
            ServiceManager::Instance()->ContestService->ResultsIn(card.Career->CareerInfo()->ResultDate));
    RewardContainer->SetActive(false);
}

// Fees are told in the contest's own panel.
void ContestElementView::ShowTexts(const std::string& title, const std::string& description, const std::string& icon) {
    Title->SetText(title);
    Description->SetText(description);
    CoreExtensions::ImageExtensions::SetSprite(*ContestTypeIcon, *AtlasManager::Instance->MainUIAtlas, icon);
    CostTitle->Owner().SetActive(false);
    CurrencyIcon->Owner().SetActive(false);
    CurrencyIcon->SetSprite(nullptr);
    Cost->SetText("");
}

// Of the time to enter. Once it is over there is nothing to join any more.
void ContestElementView::ShowTimeLeft(const ContestElementViewModel& card) {
    // OnTick also sends careers here as long as they aren't SUBMITTED, and they have no time to
    // enter.
    if (!card.Contest) return;
    auto contests = ServiceManager::Instance()->ContestService;
    bool upcoming = card.Status == ContestElementViewModel::ContestStatus::UPCOMING;
    std::string left =
        upcoming ? contests->GetStartSubmitTimeLeft(*card.Contest) : contests->GetEndSubmitTimeLeft(*card.Contest);
    bool wasOpen = TimerContainer->ActiveSelf();
    TimerContainer->SetActive(!left.empty());
    Timer->SetText(left);
    // A container still visible from the last call and a text that is now empty mark the moment
    // when time runs out. On later ticks the container is already hidden, so the buttons are
    // relabelled once.
    if (wasOpen && left.empty()) OnJoinChanged();
}

// Above an hour the text has no seconds, so it changes once a minute.
void ContestElementView::OnTick() {
    auto card = ViewModel();
    if (!card) return;
    if (card->Status != ContestElementViewModel::ContestStatus::SUBMITTED) return ShowTimeLeft(*card);
    DateTime date = card->Contest ? card->Contest->ResultDate() : card->Career->CareerInfo()->ResultDate;
    auto seconds = int64_t((date - TimeManager::Instance->CurrentTime()).TotalSeconds());
    // With 7265 seconds left the remainder is 5 and the text stays; at 7260 it is 0 and the text
    // is written. From 3600 down, and past the date, each tick writes it.
    if (seconds <= 3600 || seconds % 60 == 0)
        ResultTimer->SetText(ServiceManager::Instance()->ContestService->ResultsIn(date));
}

void ContestElementView::OnDestroyed() {
    // The card may be destroyed when the game manager is already gone, hence the test. A tick left
    // registered would still point at this card.
    if (GameManager::Instance) GameManager::Instance->RemoveOnGameTick({this, &ContestElementView::OnTick});
    TreeElementView::OnDestroyed();
}
