/*
 * Feeds the endless list and decides on each update whether more entries are needed. OnUpdate
 * sends at most one request at a time through FetchMore, and OnFetched appends the answer and lets
 * the next request go. InitAdapter must have supplied FetchMore before anything is asked for.
 */
#include "screens/shell/HomeListAdapter.h"

#include "core/util/Random.h"

using namespace engine;

void HomeListParam::Describe(TypeBuilder<HomeListParam>& type) {
    type.Base<ListParams>();
    FIELDS(preFetchedItemsCount, totalCapacity, randomSizesForNewItems, freezeContentEndEdgeOnCountChange,
           simulatedServerDelay);
}

void HomeListAdapter::InitAdapter(Action<> initAction, Fetch fetchAction) {
    FetchMore = std::move(fetchAction);
    // A list that is ready runs the action at once; otherwise it waits for the initialised event.
    if (IsInitialised()) {
        initAction();
    } else {
        initialised += std::move(initAction);
    }
}

void HomeListAdapter::InsertItems(const Elements& models) {
    Data.Append(models, Parameters.freezeContentEndEdgeOnCountChange);
}
void HomeListAdapter::UpdateCapacity(int newCapacity) {
    Parameters.totalCapacity = newCapacity;
    Data.Remove(newCapacity, Data.Count(), Parameters.freezeContentEndEdgeOnCountChange);
}

void HomeListAdapter::OnUpdate() {
    ListAdapter::OnUpdate();
    if (!IsInitialised() || fetching_ || loadedAll_ || !FetchMore) return;
    const HomeListParam& params = Parameters;
    // With 10 entries, the last one in sight at index 7 and 5 to prefetch, 10 - 8 = 2 lie below,
    // so more are asked for. A capacity of 10 would lower the target from 15 to 10 and stop that.
    // An empty list counts 0 below and asks for its first page.
    int shownEnd = VisibleItemsCount() ? VisibleItem(VisibleItemsCount() - 1)->itemIndex + 1 : 0;
    if (Data.Count() - shownEnd >= params.preFetchedItemsCount) return;
    int target = Data.Count() + params.preFetchedItemsCount;
    if (params.totalCapacity >= 0) target = std::min(target, params.totalCapacity);
    if (Data.Count() >= target) return;
    fetching_ = true;
    FetchMore(WhileAlive(this, [this, asked = ++asked_](Elements more) {
        // AskAgain can allow request 2 while request 1 is still out. The late answer then finds 1
        // != 2 and is ignored.
        if (asked == asked_) OnFetched(more);
    }));
}

void HomeListAdapter::OnFetched(const Elements& more) {
    Data.Append(more);
    loadedAll_ = more.empty();
    fetching_ = false;
}

void HomeListAdapter::UpdateViewsHolder(HomeElementViewsHolder& holder) {
    holder.HomeElementView->SetItemData(Data[holder.itemIndex], holder.itemIndex);
}

void HomeListAdapter::CollectItemSizes(int index, int count) {
    if (!Parameters.randomSizesForNewItems) return;
    for (int i = index; i < index + count; ++i)
        SetItemSize(i, ExpectedSize() * CoreExtensions::Random::Range(1 / 3.f, 3.f));
}
