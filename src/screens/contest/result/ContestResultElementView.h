// One line of a prize list: the score that it takes, what it pays, and a tick once it was reached.
#pragma once

#include "data/CurrencyType.h"
#include "data/DataServices.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/binding/ImageBindAction.h"
#include "ui/list/ElementListAdapter.h"

class ContestResultElementViewModel : public UICollectionViewModel {
public:
    std::string Title;     // "50%"
    std::string IconPath;  // a sprite of the main atlas or the path of a picture
    std::string Message;   // "300 Coins"
    bool IsMetReq = false;
    std::string Score;   // the result screen's form of the title
    std::string Amount;  // free

    // A line that pays money, with the amount as it is read, and one that pays a piece.
    static std::shared_ptr<ContestResultElementViewModel> OfMoney(const std::string& title, CurrencyType currency,
                                                                  const std::string& amount);
    static std::shared_ptr<ContestResultElementViewModel> OfProduct(const std::string& title,
                                                                    const DB::Product& product);

    void Init() {}
    void OnBtnClicked() {}
};

class ContestResultElementView : public UICollectionView<ContestResultElementViewModel> {
    DESCRIBED(ContestResultElementView)
public:
    engine::Ref<engine::Text> Title;
    engine::Ref<engine::Image> Icon;
    engine::Ref<engine::Text> Message;
    engine::Ref<engine::Button> Btn;
    engine::Ref<engine::Image> Tick;  // may be none

    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<ContestResultElementViewModel> itemData, int itemIndex) override;

private:
    void ApplyBindings();
    ImageBindAction picture_;
};

class ContestResultElementListAdapter
    : public ElementListAdapter<ContestResultElementView, ContestResultElementViewModel> {};
