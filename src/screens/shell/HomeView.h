// The home screen: the looks that won the latest contests, without an end. The HUD opens it.
#pragma once

#include "data/DataServices.h"
#include "engine/ui/Button.h"
#include "screens/shell/HomeListAdapter.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"

class HomeViewModel : public BaseViewModel {
public:
    using Elements = std::vector<std::shared_ptr<HomeElementViewModel>>;
    // All that was loaded in this run of the game; the screen opens with it at once.
    inline static Elements HomeList;
    inline static int currentIndex = 0;  // of the next page on the server
    inline static bool HasNews = false;  // other contests have finished since: the next opening reads the list anew
    static constexpr int FetchContestCount = 5;
    bool ReloadHomeElementList = false;  // its change makes the view show the list anew

    void Init();
    void Close() override;
    void FetchContest(std::function<void(Elements)> callBack);
    void OnBtnClicked() {}

private:
    static void Append(const DB::List<DB::Contest>& contests);
};

class HomeView : public UIView<HomeViewModel>, public ISingletonView {
    DESCRIBED(HomeView)
public:
    engine::Ref<::HomeListAdapter> HomeListAdapter;
    engine::Ref<engine::SceneObject> EmptyContainer;  // while there is nothing to see
    engine::Ref<engine::Button> RetryBtn;
    engine::Ref<engine::Text> EmptyText, RetryText;

    void FinishInit() override;
    void OnGameUpdate() override;
    void ReloadHomeList();

private:
    void Retry();
};
