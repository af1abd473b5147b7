/*
 * Shows one letter, opens the screen that fits its type, and lets the player delete it. It also
 * carries a step of the inbox tutorial: Init decides whether this letter is highlighted,
 * ShowHighlight scrolls to it and directs the player's tap there, and OnBtnClicked logs the
 * tutorial as finished. The letter object is shared with the profile, so marking it as read here
 * changes the profile's letter too.
 */
#include "screens/shell/InBoxElementView.h"

#include "core/util/ImageExtensions.h"
#include "data/Career.h"
#include "game/GameManager.h"
#include "screens/contest/result/ContestResultView.h"
#include "screens/shell/NewsletterPopupView.h"
#include "screens/shell/PollPopupView.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;
using Stat = StatisticsService::FirstStat;

void InBoxElementViewModel::Init() {
    auto career = InBoxObject->Career();
    auto player = UserDataService();
    // Only a letter of career 1 is highlighted, and only for a player who has the first stat but
    // not yet the second. A letter without a career is passed over.
    if (!career || career->CareerId != 1 || !player->ContainFirstStat(Stat::ASK_FOR_RESULT_NOTIFICATION) ||
        player->ContainFirstStat(Stat::FinishedInboxTutorial)) {
        return;
    }
    SetHighlight(true);
}

void InBoxElementViewModel::OnBtnClicked() {
    Highlight = false;
    // A tap on any letter finishes the tutorial, not just one on the highlighted letter. The HUD
    // reads the same stat and leads on to the contests.
    UserDataService()->LogFirstStat(Stat::FinishedInboxTutorial);
    // Marked before the letter opens, while the service is told after OpenLetter has returned.
    InBoxObject->IsRead = true;
    OpenLetter();
    UserDataService()->UpdateInBoxObject(InBoxObject, true);
}

void InBoxElementViewModel::OpenLetter() {
    // The callbacks below hold the letter itself and not this row, which the inbox replaces
    // whenever it rebuilds its list.
    auto letter = InBoxObject;
    switch (letter->InBoxObjectType) {
        case InBoxObjectType::NEWSLETTER:
            // A newsletter with a poll opens the poll. One without falls through to the popup it
            // shares with give-aways.
            if (letter->Poll) return Open<PollPopupView>([letter](PollPopupViewModel& popup) { popup.Init(letter); });
            [[fallthrough]];
        case InBoxObjectType::GIVE_AWAY:
            return Open<NewsletterPopupView>([letter](NewsletterPopupViewModel& popup) { popup.Init(letter); });
        case InBoxObjectType::CHALLENGE_RESULT:
            // It closes with the inbox.
            return UIViewController::Instance()->LoadView<ContestResultView, ContestResultViewModel>(
                [letter](ContestResultView&, ContestResultViewModel& result) { result.Init(letter); },
                ParentViewModel ? ParentViewModel->View : nullptr);
        // These types open nothing, but the tap has still marked them as read.
        case InBoxObjectType::DAILY_REWARD:
        case InBoxObjectType::NONE:
            return;
    }
}

void InBoxElementViewModel::OnDeleteClicked() {
    // Throwing away a letter with a poll also settles the poll.
    if (InBoxObject->Poll) UserDataService()->SetPollDone(InBoxObject->Poll->PollId);
    UserDataService()->RemoveInBoxObject(InBoxObject, true);
}

void InBoxElementView::Describe(TypeBuilder<InBoxElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(Btn, DelBtn, Icon, Title, Description, Content, Indicator, NonReadBG, ReadBG, ScrollView);
}

void InBoxElementView::Init() {
    UICollectionView::Init();
    Indicator->SetCanDisplayText(false);
}

void InBoxElementView::SetItemData(std::shared_ptr<InBoxElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    if (!itemData) return;
    // A reused row may still be swiped aside from its last letter. Only x goes back to 0; y and z
    // keep the values of the layout.
    Vec3 place = Content->LocalPosition();
    Content->SetLocalPosition({0, place.y, place.z});
    ApplyBindings();
}

void InBoxElementView::ApplyBindings() {
    auto row = ViewModel();
    const InBoxObject& letter = *row->InBoxObject;
    CoreExtensions::ImageExtensions::SetSprite(*Icon, *AtlasManager::Instance->MainUIAtlas, letter.TitleSprite);
    Title->SetText(letter.Title);
    Title->SetWrap(letter.ShortDescription.empty());  // then there is room
    auto& game = *GameManager::Instance;
    Description->SetText(letter.ShortDescription + (game.DebugMode && game.ShowDebugUI ? "\n" + letter.Id : ""));
    OnTap(MEMBER(*this, Btn), &Model::OnBtnClicked);
    OnTap(MEMBER(*this, DelBtn), &Model::OnDeleteClicked);
    Follow(MEMBER(*row, InBoxObject), &InBoxElementView::UpdateUI, true);
    Follow(MEMBER(*row, Highlight), &InBoxElementView::ShowHighlight, true);
}

// HasNews decides the whole look: with news the count is 1, the unread background shows and
// swiping is off, so the delete button can't be reached that way before the letter was read.
void InBoxElementView::UpdateUI() {
    bool hasNews = ViewModel()->InBoxObject->HasNews();
    Indicator->SetCount(hasNews ? 1 : 0);
    NonReadBG->SetActive(hasNews);
    ReadBG->SetActive(!hasNews);
    ScrollView->SetEnabled(!hasNews);
}

void InBoxElementView::ShowHighlight(bool on) {
    auto effects = UIEffectManager::Instance;
    if (!effects) return;
    engine::RectTransform& card = engine::RectOf(*Btn);
    // Both effects are taken back together. Without StopForceClick, taps would stay bound to this
    // card after its highlight is gone.
    if (!on) {
        effects->DisableHighlight(&card);
        return effects->StopForceClick(&card);
    }
    // Once only this letter reacts, nobody can bring it into sight any more.
    if (auto* list = Owner().GetComponentInParent<ListView>()) {
        // The list moves after two frames and the card is highlighted after four, so the scrolling
        // is asked for before taps are restricted. The list is checked again, as it may be gone by
        // then.
        GameManager::Instance->DelayFrame(2, [list = Ref(list), index = VMIndex] {
            if (list) list->MoveToIndex(index);
        });
    }
    GameManager::Instance->DelayFrame(4, WhileAlive(this, [this, row = ViewModel()] {
                                          // Within four frames the view may have been given
                                          // another letter, or this one may have lost its
                                          // highlight. Comparing with the row captured at the
                                          // start keeps the effects off the wrong card.
                                          if (ViewModel() != row || !row->Highlight || !UIEffectManager::Instance)
                                              return;
                                          UIEffectManager::Instance->Highlight(&engine::RectOf(*Btn), false);
                                          UIEffectManager::Instance->ForceClick(&engine::RectOf(*Btn), false);
                                      }));
}
