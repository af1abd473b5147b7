/*
 * Leads the player through the first games by showing one hint at a time and framing the
 * categories to visit. Progress lives in the player's first-time statistics: Finish logs one and
 * CheckAndEnableTutorial then walks the table of steps to find the next hint. Zooming, dragging
 * and met requirements report here and finish their steps. The category frames work apart from
 * that table, from flags in this model that tell which way was taken and what was tried.
 */
#include "screens/dressup/DressupGuideViewModel.h"

#include "data/Career.h"
#include "data/Category.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"

using DB::Category;
using Stat = StatisticsService::FirstStat;

namespace {

using Guide = DressupGuideViewModel;
using Texts = GlobalNamingText;

// A step is over once its statistic is there.
struct GuideStep {
    const char* stat;
    // Read directly to see whether the hint is on; changes go through the setter beside it, so
    // that they can be announced.
    bool Guide::*shown;
    void (Guide::*show)(bool);
    // Given together with `words` or not at all: only this one is tested before both are used.
    std::string Guide::*text = nullptr;
    std::string (Texts::*words)() const = nullptr;
};
// Gives a flag and its setter in one go: SHOWS(ShowUndoBubble) becomes &Guide::ShowUndoBubble,
// &Guide::SetShowUndoBubble.
#define SHOWS(Name) &Guide::Name, &Guide::Set##Name
// The order of the rows is the order of the hints. Several rows share a flag, as the three zoom
// bubbles do, and differ only in statistic and text.
const GuideStep Steps[] = {
    {Stat::First_Time_Check_Requirement_Bubble, SHOWS(ClickReviewBubble), &Guide::ClickReviewBubbleText,
     &Texts::CheckRequirementBubble},
    {Stat::Second_Challenge_1st_Requirement_Met, SHOWS(HighlightDressupList)},
    {Stat::Second_Time_Check_Requirement_Bubble, SHOWS(ClickReviewBubble), &Guide::ClickReviewBubbleText,
     &Texts::CheckRequirementBubble},
    {Stat::Second_Challenge_2nd_Requirement_Met, SHOWS(HighlightDressupList)},
    {Stat::Check_Equipped_Item_Clicked, SHOWS(ShowEquippedItemBubble)},
    {Stat::Take_Off_Item_Clicked, SHOWS(ShowTakeOffItemBubble)},
    {Stat::Undo_Clicked, SHOWS(ShowUndoBubble)},
    {Stat::Finish_Equip_And_Undo, SHOWS(HighlightEquippedBackButton)},
    {Stat::Zoom_1_Checked, SHOWS(ShowZoomBubble), &Guide::ZoomBubbleText, &Texts::ZoomBubble1},
    {Stat::Zoom_2_Checked, SHOWS(ShowZoomBubble), &Guide::ZoomBubbleText, &Texts::ZoomBubble2},
    {Stat::Zoom_ALL_Checked, SHOWS(ShowZoomBubble), &Guide::ZoomBubbleText, &Texts::ZoomBubble3},
    {Stat::Rotation_Checked, SHOWS(ShowRotationTutorial)},
    {Stat::Continue_Other_Requirement, SHOWS(ClickReviewBubble), &Guide::ClickReviewBubbleText,
     &Texts::ContinueOtherRequirementBubble},
};

// A category that the first games lead to: where it is found, and what the player has done about it.
struct GuideCategory {
    int id;
    // Null means that HighlightNextCategory passes the category over.
    bool Guide::*reached;  // the way to it was taken; the dresses are framed by the first popup
    bool Guide::*tried;
    bool Guide::*framed;
    void (Guide::*frame)(bool);
};
const GuideCategory Categories[] = {
    {Category::DressesId, nullptr, &Guide::TutorialDressCatClicked, SHOWS(HighlightDressCategory)},
    {Category::ShoesId, &Guide::TutorialBackClicked, &Guide::TutorialShoeCatClicked, SHOWS(HighlightShoeCategory)},
    {Category::HairStyles, &Guide::TutorialLookClicked, &Guide::TutorialHairCatClicked, SHOWS(HighlightHairCategory)},
    {Category::PoseId, &Guide::TutorialPoseClicked, &Guide::TutorialPoseCatClicked, SHOWS(HighlightPoseCategory)},
};
#undef SHOWS

// Compared with the summed length of all drags, whichever way they went.
constexpr float TurnedEnough = 50;

}  // namespace

bool DressupGuideViewModel::InGuidedCareer() const {
    return Career && Career->CareerId == 2;
}
bool DressupGuideViewModel::Done(const std::string& firstStat) const {
    return UserDataService()->ContainFirstStat(firstStat);
}
// Finishing a step twice changes nothing. The statistic is logged before the check, which would
// otherwise find the same step still open.
void DressupGuideViewModel::Finish(const std::string& firstStat) {
    if (Done(firstStat)) return;
    UserDataService()->LogFirstStat(firstStat);
    CheckAndEnableTutorial();
}

// Hides the hints of finished steps until it meets the first open one, shows that and stops. After
// Zoom_1_Checked, its row switches the zoom bubble off and the next row switches it on again with
// the second text. Outside the guided career no step counts as open, so the loop runs through and
// switches off whatever is still shown.
void DressupGuideViewModel::CheckAndEnableTutorial() {
    if (!Career) return;
    for (const GuideStep& step : Steps) {
        if (InGuidedCareer() && !Done(step.stat)) {
            // The text is set before the bubble is shown, so that whoever hears of the bubble
            // finds the right words.
            if (step.text) this->*step.text = (GlobalNamingText().*step.words)();
            return (this->*step.show)(true);
        }
        if (this->*step.shown) (this->*step.show)(false);
    }
}

void DressupGuideViewModel::OnZoomFinished(bool init) {
    if (!InGuidedCareer() || init) return;
    for (const char* stat : {Stat::Zoom_1_Checked, Stat::Zoom_2_Checked, Stat::Zoom_ALL_Checked}) {
        // Finishes one step and returns, so three zooms are needed for the three bubbles.
        if (!Done(stat)) return Finish(stat);
    }
}

void DressupGuideViewModel::OnDragX(float x) {
    if (!InGuidedCareer() || !Done(Stat::Finish_Equip_And_Undo) || Done(Stat::Rotation_Checked)) return;
    // Distances add up without their sign: 20 to one side and 30 back make 50, which is enough.
    DragXSum += std::abs(x);
    if (DragXSum >= TurnedEnough) Finish(Stat::Rotation_Checked);
}

void DressupGuideViewModel::OnCategoryTried(int categoryId) {
    for (const GuideCategory& category : Categories) {
        if (category.id != categoryId) continue;
        this->*category.tried = true;
        this->*category.framed = false;  // unannounced: the icons are about to go
    }
}

void DressupGuideViewModel::HighlightNextCategory() {
    if (Done(Stat::TUTORIAL_DONE)) return;
    for (const GuideCategory& category : Categories) {
        // The pointer itself is tested before the flag behind it, as the dresses have none. More
        // than one category can be framed in the same call.
        if (category.reached && this->*category.reached && !(this->*category.tried)) (this->*category.frame)(true);
    }
}

// Acts on a count of exactly 1, 2 or 3. The frames around the tabs and the back button depend on
// the tutorial's own statistics and flags, while the steps are finished only in the guided career.
void DressupGuideViewModel::OnRequirementsMet(int count) {
    if (count == 1) {
        if (!Done(Stat::TUTORIAL_DONE) && !TutorialBackClicked) SetHighlightBack(true);
        if (InGuidedCareer()) Finish(Stat::Second_Challenge_1st_Requirement_Met);
    } else if (count == 2) {
        if (!Done(Stat::TUTORIAL_MAKEUP_CLICKED)) SetHightLightLookTab(true);
        if (InGuidedCareer()) Finish(Stat::Second_Challenge_2nd_Requirement_Met);
    } else if (count == 3) {
        if (!Done(Stat::TUTORIAL_POSE_CLICKED)) SetHighlightPoseTab(true);
    }
}
