// Leads a new player through the dress-up screen. In the first games it frames the categories and tabs to try next; the
// second career is a fixed walk past every button, one speech bubble after the other. What the player has done once is
// remembered in the profile, so the walk goes on where it was left. The dress-up screen is one of these.
#pragma once

#include "data/DataServices.h"
#include "ui/widget/CategoryHighlightViewModel.h"

class DressupGuideViewModel : public CategoryHighlightViewModel {
public:
    std::shared_ptr<DB::Career> Career;  // that she is dressed for, if any

    // --- The first games
    PROPERTY(HighlightPoseTab, bool)
    PROPERTY(HightLightLookTab, bool)
    PROPERTY(HighlightBack, bool)  // the grid's way back to the categories
    bool TutorialDressCatClicked = false, TutorialShoeCatClicked = false, TutorialHairCatClicked = false,
         TutorialPoseCatClicked = false;
    // Set by the view, when the player was there.
    bool TutorialBackClicked = false, TutorialLookClicked = false, TutorialPoseClicked = false;

    // --- The second career: bubbles and frames at the control of each step
    PROPERTY(ClickReviewBubble, bool)
    PROPERTY(HighlightDressupList, bool)
    PROPERTY(ShowEquippedItemBubble, bool)
    PROPERTY(ShowTakeOffItemBubble, bool)        // in the panel of worn items
    PROPERTY(HighlightEquippedBackButton, bool)  // there too
    PROPERTY(ShowUndoBubble, bool)
    PROPERTY(ShowRotationTutorial, bool)
    PROPERTY(ShowZoomBubble, bool)
    std::string ClickReviewBubbleText, ZoomBubbleText;
    float DragXSum = 0;  // how far she was turned in the step that asks for it

    // Shows the first step that the player hasn't done yet, and hides those that are done.
    void CheckAndEnableTutorial();
    // The view has finished a change of its zoom; `init` until the player has used the zoom button.
    void OnZoomFinished(bool init);
    // The player has turned her by so much, to either side.
    void OnDragX(float x);

protected:
    bool InGuidedCareer() const;
    bool Done(const std::string& firstStat) const;
    // Remembers it and goes on to the next step, unless it was done before.
    void Finish(const std::string& firstStat);
    // The player opens a category: its frame has done its work.
    void OnCategoryTried(int categoryId);
    // The icons are shown again: frames the category that comes next.
    void HighlightNextCategory();
    // So many requirements of the career are met.
    void OnRequirementsMet(int count);
};
