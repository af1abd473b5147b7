// A piece of clothing that a level unlocks, in the grids of the level popups.
#pragma once

#include "data/DataServices.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/list/PagedGridAdapter.h"

class LevelUpProductElementViewModel : public UICollectionViewModel {
public:
    using List = std::vector<std::shared_ptr<LevelUpProductElementViewModel>>;

    std::shared_ptr<DB::Product> Product;

    void Init() {}
    void OnBtnClicked() {}
    static List CardsOf(const DB::List<DB::Product>& products);
};

class LevelUpProductElementView : public UICollectionView<LevelUpProductElementViewModel> {
    DESCRIBED(LevelUpProductElementView)
public:
    engine::Ref<engine::Button> Btn;
    engine::Ref<engine::RawImage> Icon;
    engine::Ref<engine::Text> Name;
    engine::Ref<engine::SceneObject> LoadingIcon;
    RawImageBindAction ThumbnailBind;

    void Init() override;
    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<LevelUpProductElementViewModel> itemData, int itemIndex) override;
};

class LevelUpProductElementListAdapter
    : public PagedGridAdapter<LevelUpProductElementView, LevelUpProductElementViewModel> {
public:
    // All cards at once: there are no further pages.
    void ShowAll(LevelUpProductElementViewModel::List cards,
                 std::function<LevelUpProductElementViewModel::List()> fetchMore);
};
