// One element of a list, a grid or a tree: a product, a letter, a line of a result. The screen's view-model makes them
// all at once; the views that show them come and go as the player scrolls.
#pragma once

#include "engine/base/Errors.h"
#include "ui/view/BaseViewModel.h"

class UICollectionViewModel : public BaseViewModel {
public:
    // The screen that owns the list; it says so when it makes the element.
    engine::Ref<BaseViewModel> ParentViewModel;
    template <class T>
    std::shared_ptr<T> GetParentViewModel() const;

    // Its place in the list, -1 before it was shown for the first time.
    int ItemIndex() const { return itemIndex_; }
    void SetItemIndex(int index) { itemIndex_ = index; }

private:
    int itemIndex_ = -1;
};

// The view-model as the class that it has to be here; none stays none, another class throws.
template <class T, class U>
std::shared_ptr<T> ExpectViewModel(const std::shared_ptr<U>& viewModel) {
    auto typed = std::dynamic_pointer_cast<T>(viewModel);
    if (viewModel && !typed) throw engine::InvalidOperationError("A list got a view-model of another kind.");
    return typed;
}

template <class T>
std::shared_ptr<T> UICollectionViewModel::GetParentViewModel() const {
    return ParentViewModel ? ExpectViewModel<T>(ParentViewModel->weak_from_this().lock()) : nullptr;
}
