// What stands beside the avatar while she is dressed: products, the icons to choose them by, the filter, and what she
// wears.
#include "character/CharacterManager.h"
#include "data/Product.h"
#include "engine/gpu/Graphics.h"
#include "engine/play/ScriptPlayer.h"
#include "engine/scene/Template.h"
#include "screens/dressup/DressupView.h"
#include "screens/dressup/FilterView.h"
#include "screens/dressup/UserEquipmentView.h"
#include "screens/store/NotEnoughCurrencyPopupView.h"
#include "services/AppDataService.h"
#include "services/UserDataService.h"
#include "support/GameScene.h"

using namespace engine;
using DB::Product;

namespace {

struct DressupPanels : GameScene {
    AppDataService& catalogue = *ServiceManager::Instance()->AppDataService;
    UserDataService& player = *ServiceManager::Instance()->UserDataService;

    static std::shared_ptr<FilterElementViewModel> Criterion(FilterTag tag, int id) {
        return std::make_shared<FilterElementViewModel>(tag, id, "chosen before");
    }
    // Its rows as the player sees them once she opens a group.
    static FilterElementViewModel& Row(FilterViewModel& panel, int group, int index) {
        auto header = panel.FilterTreeListDataHandler->GetItemDataByIndex(group);
        return dynamic_cast<FilterElementViewModel&>(*header->GetChild(index));
    }
    static std::string Chips(const FilterViewModel& panel) {
        std::string chips;
        for (auto& chip : panel.SelectedElementList)
            chips += std::to_string(int(chip->Tag)) + ":" + std::to_string(chip->Id) + " ";
        return chips;
    }
    std::shared_ptr<Product> Priced(int id, const char* currency, int amount) {
        auto product = std::make_shared<Product>();
        product->ProductId = id;
        product->CurrencyTypeString = currency;
        product->Amount = amount;
        return product;
    }
};

}  // namespace

TEST_F(DressupPanels, TheFilterHandsBackWhatIsTicked) {
    FilterElements applied;
    int times = 0;
    Open<FilterView>([&](FilterViewModel& panel) {
        FilterInfo info;
        info.CategoryUIGroup = 1;
        info.SelectedFilterList = {Criterion(FilterTag::SpecificItem, 7), Criterion(FilterTag::Brand, 3)};
        info.OnApply = [&](const FilterElements& chosen, DressupMainTab tab) {
            applied = chosen;
            ++times;
            EXPECT_EQ(tab, DressupMainTab::None);
        };
        panel.Init(info);
    });
    Frames(8);
    auto panel = UIViewController::Instance()->GetView<FilterView>()->ViewModel();
    EXPECT_EQ(Chips(*panel), "1:7 5:3 ");
    FilterElementViewModel &owned = Row(*panel, 0, 0), &category = Row(*panel, 1, 0);
    category.OnSelectBtnClicked();
    owned.OnSelectBtnClicked();
    category.OnSelectBtnClicked();
    category.OnSelectBtnClicked();
    EXPECT_EQ(Chips(*panel), "1:7 5:3 8:0 4:" + std::to_string(category.Id) + " ");
    // Only what has a row can be taken back by its chip.
    std::shared_ptr(panel->SelectedElementList[0])->OnBtnClicked();
    std::shared_ptr(panel->SelectedElementList[2])->OnBtnClicked();
    EXPECT_FALSE(owned.IsSelected);
    EXPECT_EQ(Chips(*panel), "1:7 5:3 4:" + std::to_string(category.Id) + " ");

    EXPECT_EQ(UIViewController::Instance()->GetView<FilterView>()->FilterSelectionListAdapter->Data().Count(), 3);

    // Two criteria of one name are two.
    Row(*panel, 3, 0).DisplayName = category.DisplayName;
    Row(*panel, 3, 0).OnSelectBtnClicked();
    panel->Apply();
    ASSERT_EQ(applied.size(), 3u);
    EXPECT_EQ(applied[0]->Id, 3);
    EXPECT_EQ(applied[1].get(), &category);
    EXPECT_EQ(applied[2]->Tag, FilterTag::Color);
    EXPECT_FALSE(UIViewController::Instance()->GetView<FilterView>());
    EXPECT_EQ(times, 1);
}

TEST_F(DressupPanels, TheFilterForgetsAllAtOnce) {
    Open<FilterView>([&](FilterViewModel& panel) {
        FilterInfo info;
        info.SelectedFilterList = {Criterion(FilterTag::SpecificItem, 7), Criterion(FilterTag::Brand, 3)};
        panel.Init(info);
    });
    Frames(8);
    auto view = UIViewController::Instance()->GetView<FilterView>();
    auto panel = view->ViewModel();
    FilterElementViewModel& ticked = Row(*panel, 0, 0);
    ticked.OnSelectBtnClicked();
    view->ResetBtn->Click();
    EXPECT_EQ(Chips(*panel), "1:7 ");
    EXPECT_FALSE(ticked.IsSelected);
    EXPECT_EQ(panel->FilterTreeListDataHandler->GetItemDataByIndex(0)->ChildCount(), 2);
    view->CloseBtn->Click();
    EXPECT_FALSE(UIViewController::Instance()->GetView<FilterView>());
}

// The handle of the panel below it moves both.
TEST_F(DressupPanels, TheFilterFoldsAwayAndComesBack) {
    Graphics::Resize(108, 192);
    player.LogFirstStat("Popup_Tutorial");
    Open<DressupView>([](DressupViewModel& dressup) { dressup.Init(); });
    Frames(8);
    auto dressup = UIViewController::Instance()->GetView<DressupView>()->ViewModel();
    dressup->OnFilterClicked();
    Frames(8);
    auto left = [&] {
        return RectOf(*dynamic_cast<FilterView&>(*dressup->FilterViewModel->View).ApplyBtn).ScreenRect().x;
    };
    const float open = left(), right = Canvas::ScreenSize().x;
    EXPECT_GT(open, right / 2);
    ScriptPlayer("tap DressupView/Handle/Icon", "folding").Run();
    Frames(15);
    EXPECT_GE(left(), right);
    ScriptPlayer("tap DressupView/Handle/Icon", "unfolding").Run();
    Frames(15);
    EXPECT_NEAR(left(), open, 1);
    ScriptPlayer("tap FilterView/ApplyBtn", "applying").Run();
    Frames(15);
    EXPECT_FALSE(dressup->FilterViewModel->View);
}

TEST(DressupCategories, EachGroupBeginsInARowOfItsOwn) {
    using Cell = BasicIconElementViewModel::CellType;
    auto kinds = [](std::vector<int> sizes, int perRow) {
        std::vector<std::shared_ptr<BasicHeaderViewModel>> groups;
        for (int size : sizes) {
            groups.push_back(std::make_shared<BasicHeaderViewModel>());
            for (int i = 0; i < size; ++i)
                groups.back()->Items.push_back(std::make_shared<BasicIconElementViewModel>());
        }
        std::string row;
        for (auto& cell : DressupCategoryListAdapter::Flatten(groups, perRow)) {
            row += cell->Type == Cell::VALID ? 'x' : cell->Type == Cell::FOR_ROW_COMPLETION ? '.' : '=';
        }
        return row;
    };
    EXPECT_EQ(kinds({5}, 4), "====xxxxx...");
    EXPECT_EQ(kinds({2, 0, 1}, 2), "==xx====x.");
    EXPECT_EQ(kinds({2}, 0), "xx");
}

TEST_F(DressupPanels, WhatSheWearsIsBoughtOnceAndAllOrNothing) {
    player.UserData->CompletedCareer = 1;
    struct Case {
        int coins, gems;
        int coinsAfter, gemsAfter;
    };
    for (auto [coins, gems, coinsAfter, gemsAfter] :
         {Case{400, 9, 50, 0}, Case{300, 9, 300, 9}, Case{400, 8, 400, 8}}) {
        player.UserData->Coin = coins, player.UserData->Gem = gems;
        player.UserData->OwenedProducts.clear();
        Open<UserEquipmentView>([&](UserEquipmentViewModel& panel) {
            panel.SetNotOwnedItem({Priced(901, "Coin", 100), Priced(902, "Gem", 9), Priced(903, "Coin", 250)});
        });
        Frames(4);
        auto view = UIViewController::Instance()->GetView<UserEquipmentView>();
        EXPECT_EQ(view->CoinText->GetText(), "350");
        auto all = view->ViewModel()->NotOwnedItem;
        view->ViewModel()->SetNotOwnedItem({all[0]});
        EXPECT_FALSE(view->GemContainer->ActiveSelf());
        view->ViewModel()->SetNotOwnedItem(all);
        Button& buy = *view->BuyBtn;
        buy.Click();
        buy.Click();  // while the panel is on its way out
        EXPECT_EQ(player.UserData->Coin, coinsAfter);
        EXPECT_EQ(player.UserData->Gem, gemsAfter);
        EXPECT_EQ(player.UserData->OwenedProducts.size(), coins == coinsAfter ? 0u : 3u);
        auto popup = UIViewController::Instance()->GetView<NotEnoughCurrencyPopupView>();
        EXPECT_EQ(bool(popup), coins == coinsAfter);
        if (popup) {
            EXPECT_EQ(popup->ViewModel()->CurrencyList.size(), 1u);
            UIViewController::Instance()->CloseView(popup->ViewModel(), true);
        }
        Frames(20);
    }
}

// A cell that was used before shows nothing of its former product, whenever a picture arrives.
TEST_F(DressupPanels, ACellShowsItsOwnProduct) {
    auto cell = [&](int order) {
        auto model = std::make_shared<DressupElementViewModel>();
        model->SetProduct(catalogue.GetProducts(order, 1, {{FilterTag::Category, 1}}).front());
        return model;
    };
    auto first = cell(0), second = cell(1), none = std::make_shared<DressupElementViewModel>();
    auto& root = UIViewController::Instance()->UICamera().GetTransform();
    auto& view =
        *Template::Open("views/widgets/DressupElementView.xml").Create(&root)->GetComponent<DressupElementView>();
    view.SetItemData(first, 0);
    view.SetItemData(second, 1);
    auto picture = [&] { return view.Icon->GetSprite() ? view.Icon->GetSprite()->name : ""; };
    for (int i = 0; i < 200 && picture().empty(); ++i) Frames(1);
    EXPECT_EQ(picture(), second->Thumbnail());
    EXPECT_FALSE(view.LoadingIcon->ActiveSelf());
    view.SetItemData(first, 0);
    view.SetItemData(none, 2);
    Frames(20);
    EXPECT_EQ(picture(), "");
    EXPECT_FALSE(view.BrandName->Owner().ActiveSelf());
    view.BookmarkBtn->Click();
    view.WearBtn->Click();
}

// Read-only cells and products whose deal is gone: nothing happens to her or to the screens.
TEST_F(DressupPanels, TapsOnACellThatMustNotDressHerOnlyReport) {
    auto model = std::make_shared<DressupElementViewModel>();
    int reports = 0;
    model->OnWearBtnClicked = [&](DressupElementViewModel&) { ++reports; };
    model->SetProduct(Priced(905, "Coin", 10));
    model->Product()->Usage = Product::UsageDealProduct;
    model->OnBuyButtonClicked();
    EXPECT_EQ(reports, 0);
    model->CanWearProduct = false;
    model->OnWearButtonClicked();
    model->OnBuyButtonClicked();
    EXPECT_EQ(reports, 2);
    EXPECT_FALSE(model->IsWearing());
}
