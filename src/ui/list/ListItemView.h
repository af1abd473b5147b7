// What a list shows at one of its places: a full view, which is used again and again for other elements.
// Concrete ones derive from UICollectionView.
#pragma once

#include "engine/ui/ListView.h"
#include "ui/list/UICollectionViewModel.h"
#include "ui/view/UIView.h"

class ListItemView : public UIView<BaseViewModel>, public engine::ListItem {
    DESCRIBED(ListItemView)  // templates of rows refer to it
public:
    int VMIndex = -1;  // of the element that it shows

    using BaseView::Close;
    void Close() override { Close(nullptr, false); }

protected:
    std::shared_ptr<BaseViewModel> MakeViewModel() const override;
    // Lets go of the element shown before, then shows this one.
    void Retarget(const std::shared_ptr<UICollectionViewModel>& itemData, int itemIndex);

private:
    bool isInited_ = false;
};
