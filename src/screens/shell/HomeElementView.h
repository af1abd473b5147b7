// One entry of the home feed: a finished contest with its winners to leaf through, a new deal or a new brand.
#pragma once

#include "data/Contest.h"
#include "data/DataServices.h"
#include "engine/base/OrderedMap.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/animation/AnimationProfile.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/list/UICollectionView.h"
#include "ui/widget/BubbleText.h"

class ContestEntityInfo;
class HomeContestResultElementViewModel;
class HomeElementListAdapter;

enum class HomeElementType { ContestResult = 0, NewBrand, NewDeal };

class HomeElementViewModel : public UICollectionViewModel {
public:
    using Pages = std::vector<std::shared_ptr<HomeContestResultElementViewModel>>;

    ::HomeElementType HomeElementType = ::HomeElementType::ContestResult;
    std::shared_ptr<DB::Contest> Contest;
    // The winners of each contest by its id, once they were fetched.
    inline static engine::OrderedMap<int, Pages> EntityList;
    bool UpdateEntity = false;  // its change says that the winners are there
    PROPERTY(ContestResultElementSize, engine::Vec2)
    bool Highlight = false;

    void GetTopTen();
    void OnContestResultElementSizeChanged(engine::Vec2 size) { SetContestResultElementSize(size); }
    void OnBtnClicked() {}

private:
    void KeepTopTen(const DB::List<ContestEntityInfo>& entities);
    static void MakeUpLook(ContestEntityInfo& entity);
};

class HomeElementView : public UICollectionView<HomeElementViewModel> {
    DESCRIBED(HomeElementView)
public:
    engine::Ref<engine::SceneObject> ContestResultContainer, NewDealContainer, NewBrandContainer,
        ContestPageIndicatorContainer, DefaultPlayerIcon;
    engine::Ref<engine::Image> ContestTypeIcon;
    engine::Ref<engine::Text> ContestName, ContestRank, StyleByText, UserName;
    engine::Ref<engine::RawImage> PlayerProfileIcon;
    engine::Ref<::BubbleText> BubbleText;
    engine::Ref<Common::AnimationProfile> AP;
    engine::Ref<::HomeElementListAdapter> HomeElementListAdapter;
    RawImageBindAction ImageBind;

    void Init() override;
    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<HomeElementViewModel> itemData, int itemIndex) override;
    void OnUpdateEntity();
    void OnSnapChanged(int index);
    void EndHint();  // the template calls it when the player has had time to read

private:
    void ApplyBindings();
    void ShowHint();
};
