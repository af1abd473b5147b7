// A contest that can be voted on, as a row of a list.
#pragma once

#include "data/Contest.h"
#include "data/DataServices.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/list/UICollectionView.h"

class VoteElementViewModel : public UICollectionViewModel {
public:
    using Clicked = engine::Action<VoteElementViewModel&>;

    std::shared_ptr<DB::Contest> Contest;
    Clicked OnVoteClicked;

    VoteElementViewModel(std::shared_ptr<DB::Contest> contest, Clicked onVoteClicked)
        : Contest(std::move(contest)), OnVoteClicked(std::move(onVoteClicked)) {}
};

class VoteElementView : public UICollectionView<VoteElementViewModel> {
    DESCRIBED(VoteElementView)
public:
    engine::Ref<engine::RawImage> ImageIcon;
    engine::Ref<engine::SceneObject> FinalRoundContainer, TimerContainer;
    engine::Ref<engine::Text> Title, Description, Timer, Cost, GetText, TicketText;
    engine::Ref<engine::Image> ContestTypeIcon;
    engine::Ref<engine::Button> VoteBtn;

    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<VoteElementViewModel> itemData, int itemIndex) override;

private:
    RawImageBindAction picture_;
};
