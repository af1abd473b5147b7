// The review of a look before its snapshot: it offers to buy what the player doesn't own, and leads on. Contests and
// careers have their own kinds of it, with what each asks for.
#pragma once

#include "screens/contest/submit/DetailState.h"
#include "screens/steps/WornProducts.h"
#include "ui/view/BaseViewModel.h"

class DressupViewModel;

class LookReviewViewModel : public BaseViewModel {
public:
    using Product = WornProducts::Product;

    ::DetailState DetailState = ::DetailState::PreDressup;
    engine::Ref<::DressupViewModel> DressupViewModel;     // the screen that it belongs to
    WornProducts::List NotOwnedItem;                      // worn, but not the player's
    bool RefreshRequirements = false, PlayClose = false;  // announced

    // Looks at what she wears. Before it is paid for or photographed the panel looks again: what has changed meanwhile
    // is shown, and nothing else happens.
    virtual void Review();
    virtual void OnSubmitBtnClicked();  // on to the snapshot
    virtual void OnNoBtnClicked();      // shows what she wears
    virtual void OnBuyBtnClicked();
    // The panel slides out. It doesn't count as open any more: the player may already ask for the next one.
    void AnimClose();
    void Close() override;
    bool ContainsDealProduct() const { return WornProducts::DealProduct(NotOwnedItem) != nullptr; }
    static void ShowDealUI(const Product& product);

private:
    // She wears what was reviewed, and nothing was bought since.
    bool IsUpToDate();
    std::vector<int> worn_, owned_;
    bool slidesOut_ = false, told_ = false;
};
