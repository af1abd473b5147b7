// What the drivers of lists and of grids have in common: which list they fill, from which template, and whether the
// player has come so near to its end that more has to be fetched.
#pragma once

#include "engine/ui/ListView.h"

class ListHandler : public engine::Living {
public:
    bool IsInited() const { return isInited_; }
    // Asks for every item in sight again.
    void RefreshAllShownItem() { listView_->RefreshAllShown(); }

protected:
    ~ListHandler() = default;
    void Start(engine::ListView& listView, std::string templateName);
    // There are so many elements now.
    void Restart(size_t dataCount);
    void Fetched(size_t dataCount);
    bool NeedsMore() const;

    engine::Ref<engine::ListView> listView_;
    std::string templateName_;

private:
    size_t lastTotalDataCount_ = 0;
    bool isFetchedMaxData_ = false;  // the last fetch brought nothing new
    bool isInited_ = false;
};
