// The premium store: gems for money, coins and tickets for gems, and above and below them the deal of the day, the
// daily gift and the video that pays. The currencies of the HUD lead here.
//
//   Open<IAPView>();
#pragma once

#include "engine/ui/ScrollRect.h"
#include "screens/shell/AdRewardsView.h"
#include "screens/shell/DailyRewardsView.h"
#include "screens/store/DealBannerView.h"
#include "screens/store/IAPElementView.h"
#include "ui/animation/AnimationProfile.h"

class IAPViewModel : public BaseViewModel {
public:
    bool GiftFirst = false;  // she follows the bubble that says "Free"
    using Offers = std::vector<std::shared_ptr<IAPElementViewModel>>;

    IAPViewModel();
    int NumbersPerFetch = 12;
    Offers GemIAPElementList, CoinIAPElementList, TicketIAPElementList;
};

class IAPView : public UIView<IAPViewModel> {
    DESCRIBED(IAPView)
public:
    engine::Ref<engine::Text> Title, GemTitle, CoinTitle, TicketTitle, DailyRewardsTitle;
    engine::Ref<IAPElementListAdapter> GemIAPListAdapter, CoinIAPListAdapter, TicketIAPListAdapter;
    engine::Ref<engine::Button> BackBtn;
    engine::Ref<Common::AnimationProfile> AP;  // "Close"
    engine::Ref<::DealBannerView> DealBannerView;
    engine::Ref<engine::SceneObject> DailyRewardsContainer, AdRewardsContainer;
    engine::Ref<::DailyRewardsView> DailyRewardsView;
    engine::Ref<::AdRewardsView> AdRewardsView;
    engine::Ref<engine::ScrollRect> Scroll;

    void Init() override;
    void FinishInit() override;
    void Leave();
    void ShowGems();
    void ReloadGemIAPList();
    void ReloadCoinIAPList();
    void ReloadTicketIAPList();
    void CheckAdsRewardView();
    void CheckShowDealBanner();
    void CheckDailyRewardsView();
    void HighlightDailyRewards();
    void DisableHighlightDailyRewards();

private:
    using List = IAPViewModel::Offers IAPViewModel::*;
    void ShowList(engine::Ref<IAPElementListAdapter>& grid, List list, const MemberOf<IAPViewModel::Offers>& member);
    void Fill(IAPElementListAdapter& grid, List list);
};
