// The home feed asks for more in time, and never for the same twice.

#include "data/Contest.h"
#include "screens/contest/result/HomeContestResultElementView.h"
#include "screens/shell/HomeElementListAdapter.h"
#include "screens/shell/HomeView.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "support/GameScene.h"
#include "ui/view/LoadingView.h"

using namespace engine;

namespace {

struct Home : GameScene {
    using Elements = HomeViewModel::Elements;
    Ref<HomeView> view;
    std::vector<std::function<void(Elements)>> asked;

    Home() {
        HomeViewModel::HomeList.clear();
        HomeElementViewModel::EntityList = {};
        Open<HomeView>();
        view = UIViewController::Instance()->GetView<HomeView>();
        view->HomeListAdapter->initialised +=
            [this] { view->HomeListAdapter->FetchMore = [this](auto callBack) { asked.push_back(callBack); }; };
    }
    // With two looks in each.
    static Elements Contests(int first, int count) {
        Elements elements;
        for (int id = first; id < first + count; ++id) {
            elements.push_back(std::make_shared<HomeElementViewModel>());
            elements.back()->Contest = std::make_shared<DB::Contest>();
            elements.back()->Contest->ContestId = id;
            elements.back()->Contest->Title = "Contest " + std::to_string(id);
            HomeElementViewModel::Pages pages;
            for (const char* name : {"nullah", "Mila"}) {
                pages.push_back(std::make_shared<HomeContestResultElementViewModel>());
                pages.back()->Entity = std::make_shared<ContestEntityInfo>();
                pages.back()->Entity->user_name = name;
                pages.back()->Entity->rank = std::to_string(pages.size());
            }
            HomeElementViewModel::EntityList.Set(id, pages);
        }
        return elements;
    }
    HomeElementView& Row(int index) { return *view->HomeListAdapter->GetIfVisible(index)->HomeElementView; }
};

}  // namespace

TEST_F(Home, FetchesAheadOneRequestAtATime) {
    Frames(5);
    ASSERT_EQ(asked.size(), 1u);
    asked[0](Contests(1, 5));
    Frames(3);
    ASSERT_EQ(asked.size(), 2u);  // fewer than five lie below
    asked[1](Contests(6, 5));
    Frames(3);
    EXPECT_EQ(asked.size(), 2u);
    view->HomeListAdapter->ScrollTo(6);
    Frames(3);
    ASSERT_EQ(asked.size(), 3u);
    asked[2]({});
    Frames(5);
    EXPECT_EQ(asked.size(), 3u);  // that was all
    EXPECT_EQ(view->HomeListAdapter->Data.Count(), 10);
}

TEST_F(Home, WithoutANetworkThePlayerCanTryAgain) {
    Frames(5);
    view->ViewModel()->CloseLoadingIcon();  // nobody has answered
    Frames(25);                             // a tick
    ASSERT_TRUE(view->EmptyContainer->ActiveSelf());
    view->RetryBtn->Click();
    Frames(3);
    EXPECT_FALSE(view->EmptyContainer->ActiveSelf());
    ASSERT_EQ(asked.size(), 2u);
    asked[1](Contests(1, 2));
    asked[0](Contests(1, 2));  // after all
    EXPECT_EQ(view->HomeListAdapter->Data.Count(), 2);
    UIViewController::Instance()->CloseView(*view->ViewModel());
    Frames(5);
    EXPECT_FALSE(UIViewController::Instance()->GetView<LoadingView>());
}

TEST_F(Home, ARowFollowsItsPagerAndExplainsItselfOnce) {
    Frames(2);
    asked.at(0)(Contests(1, 2));
    Frames(3);
    HomeElementView& row = Row(0);
    EXPECT_EQ(row.ContestName->GetText(), "Contest 1");
    EXPECT_EQ(row.UserName->GetText(), "nullah");
    EXPECT_TRUE(row.BubbleText->IsActive());
    row.HomeElementListAdapter->ScrollToPage(1, 0);
    Frames(2);
    EXPECT_EQ(row.UserName->GetText(), "Mila");
    // The next page only looks in from the side.
    row.HomeElementListAdapter->ScrollToPage(0, 0);
    Frames(2);
    row.HomeElementListAdapter->ScrollTo(0, 0, 0.3f);
    Frames(2);
    ASSERT_TRUE(row.HomeElementListAdapter->IsPage(1));
    EXPECT_EQ(row.UserName->GetText(), "nullah");
    view->ReloadHomeList();
    view->HomeListAdapter->SetItems(Contests(1, 2));
    Frames(40);  // it goes with a tick
    EXPECT_FALSE(Row(0).BubbleText->IsActive());
}
