/*
 * Keeps the paging state of a list: Restart sets the count that the next fetch is measured
 * against.
 */
#include "ui/list/ListHandler.h"

using namespace engine;

void ListHandler::Start(ListView& listView, std::string templateName) {
    listView_ = &listView;
    templateName_ = std::move(templateName);
    isInited_ = true;
}
void ListHandler::Restart(size_t dataCount) {
    isFetchedMaxData_ = false;
    lastTotalDataCount_ = dataCount;
}
void ListHandler::Fetched(size_t dataCount) {
    // A fetch that leaves the count as it was, say 40 and again 40, ends fetching until Restart.
    isFetchedMaxData_ = dataCount == lastTotalDataCount_;
    lastTotalDataCount_ = dataCount;
}

// The third item from the end has come well into sight.
bool ListHandler::NeedsMore() const {
    if (isFetchedMaxData_) return false;
    ListItem* item = listView_->GetShown(listView_->ItemCount() - 3);
    return item && listView_->ItemCorner(*item, ListView::Corner::BottomLeft).y + listView_->ViewportLength() >= 100;
}
