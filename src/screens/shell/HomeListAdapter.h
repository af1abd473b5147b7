// The list of the home feed. It asks for the next entries before the player reaches the end of those that are there.
#pragma once

#include "engine/ui/DataList.h"
#include "screens/shell/HomeElementView.h"

struct HomeListParam : engine::ListParams {
    DESCRIBED(HomeListParam)
    int preFetchedItemsCount = 0;         // so many entries shall lie below the last one in sight
    int totalCapacity = -1;               // the list never holds more; below 0: no limit
    bool randomSizesForNewItems = false;  // for trying the list out
    bool freezeContentEndEdgeOnCountChange = false;
    float simulatedServerDelay = 0;
};

struct HomeElementViewsHolder : engine::ViewsHolder {
    engine::Ref<::HomeElementView> HomeElementView;
    void CollectViews() override { HomeElementView = Root<::HomeElementView>(); }
};

class HomeListAdapter : public engine::ListAdapter<HomeListParam, HomeElementViewsHolder> {
public:
    using Elements = std::vector<std::shared_ptr<HomeElementViewModel>>;
    using Fetch = std::function<void(std::function<void(Elements)>)>;

    engine::DataList<std::shared_ptr<HomeElementViewModel>> Data{*this};
    Fetch FetchMore;
    engine::Event<> StartedFetching, EndedFetching;

    void InitAdapter(engine::Action<> initAction, Fetch fetchAction);
    void SetItems(Elements items) { Data.Reset(std::move(items)); }
    void InsertItems(const Elements& models);
    void UpdateCapacity(int newCapacity);
    // After an empty page, or while an answer is missing, nobody is asked any more, until this.
    void AskAgain() { loadedAll_ = fetching_ = false; }

    void OnUpdate() override;

protected:
    void UpdateViewsHolder(HomeElementViewsHolder& holder) override;
    void CollectItemSizes(int index, int count) override;

private:
    void OnFetched(const Elements& more);
    bool fetching_ = false, loadedAll_ = false;
    int asked_ = 0;  // so often; only the last answer counts
};
