// The dress-up screen without its view: which products it shows, when a look is complete, and how it leads a new
// player.

#include <set>

#include "character/CharacterManager.h"
#include "data/Category.h"
#include "engine/base/Text.h"
#include "screens/dressup/DressupElementViewModel.h"
#include "screens/dressup/DressupViewModel.h"
#include "screens/dressup/PhotoFormat.h"
#include "services/AppDataService.h"
#include "services/CareerService.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "support/GameScene.h"
#include "ui/widget/BasicIconElementView.h"

using namespace Kovrel::KVS;
using DB::Category;
using Stat = StatisticsService::FirstStat;
using enum DressupMainTab;
using enum SubProductTab;

namespace {

struct DressupModel : GameScene {
    std::shared_ptr<DressupViewModel> dressup = std::make_shared<DressupViewModel>();
    UserDataService& player = *ServiceManager::Instance()->UserDataService;

    DressupModel() {
        // The view's toggles, which answer inside the announcement.
        auto& model = *dressup;
        model.RegisterBind(model.Bind(&model, MEMBER(model, SelectMainTab),
                                      [&](DressupMainTab tab) { model.OnMainToggled(tab, true); }),
                           false);
        model.RegisterBind(model.Bind(&model, MEMBER(model, SelectSubProductTab),
                                      [&](SubProductTab tab) { model.OnSubProductToggle(tab, true); }),
                           false);
    }
    static FilterElements Of(FilterTag tag, int id) {
        return {std::make_shared<FilterElementViewModel>(tag, id, "chosen")};
    }
    static int IdOf(const std::shared_ptr<DressupElementViewModel>& cell) { return cell->Product()->ProductId; }
    void Choose(int categoryId) { dressup->OnFilterApplied(Of(FilterTag::Category, categoryId), ProductTab); }
    // All that the player sees who scrolls to the end.
    std::vector<int> Shown() {
        while (!dressup->FetchProductList().empty()) {
        }
        std::vector<int> ids;
        for (auto& cell : dressup->ProductVMList) ids.push_back(IdOf(cell));
        return ids;
    }
};

}  // namespace

TEST_F(DressupModel, PagesShowEachProductOnceWhateverThePlayerMarks) {
    auto catalogue = Ask::Catalogue();
    player.UserData->UserLevel = 60;
    std::set<int> expected;
    for (auto& product : catalogue->GetProdcutByCategoryId(Category::TopsId)) {
        if (!product->IsHidden && !product->IsUsageDealProduct()) expected.insert(product->ProductId);
    }
    ASSERT_GT(expected.size(), 30u);
    int marked = *expected.rbegin();
    player.ToggleBookmark(marked);
    player.ToggleBookmark(catalogue->GetProdcutByCategoryId(Category::DressesId).front()->ProductId);
    Choose(Category::TopsId);
    EXPECT_EQ(dressup->ProductTitle, "chosen");
    EXPECT_EQ(IdOf(dressup->ProductVMList.front()), marked);
    EXPECT_EQ(dressup->ProductVMList.front()->ParentViewModel.Get(), dressup.get());
    EXPECT_EQ(dressup->GridCapacity(), dressup->MaxProductsCount + 1);
    EXPECT_LE(dressup->ProductVMList.size(), 25u);
    player.ToggleBookmark(IdOf(dressup->ProductVMList[3]));
    player.ToggleBookmark(IdOf(dressup->ProductVMList[4]));
    auto shown = Shown();
    EXPECT_EQ(std::set(shown.begin(), shown.end()), expected);
    EXPECT_EQ(shown.size(), expected.size());
    EXPECT_LE(int(shown.size()), dressup->GridCapacity());

    // A hidden one is there for who owns it.
    auto all = catalogue->GetProdcutByCategoryId(Category::TopsId);
    auto hidden =
        std::find_if(all.begin(), all.end(), [](auto& one) { return one->IsHidden && !one->IsUsageDealProduct(); });
    ASSERT_NE(hidden, all.end());
    player.AddToOwnedItem({(*hidden)->ProductId});
    Choose(Category::TopsId);
    shown = Shown();
    EXPECT_EQ(std::count(shown.begin(), shown.end(), (*hidden)->ProductId), 1);
}

TEST_F(DressupModel, ATabComesBackAsItWasLeft) {
    dressup->OnMainToggled(ProductTab, true);
    EXPECT_EQ(dressup->SelectSubProductTab, SubTabCategory);
    EXPECT_EQ(dressup->CategoryHeaderVMList.size(), 1u);
    dressup->OnFilterApplied(Of(FilterTag::Category, Category::Lips), None);  // belongs to the look
    EXPECT_EQ(dressup->CurrentMainTab, LookTab);
    EXPECT_EQ(dressup->CategoryHeaderVMList.size(), 2u);
    auto lips = Shown();
    ASSERT_FALSE(lips.empty());
    dressup->SetSelectMainTab(PoseTab);
    EXPECT_EQ(dressup->SelectSubProductTab, SubTabCategory);
    dressup->OnMainToggled(LookTab, false);
    EXPECT_EQ(dressup->CurrentMainTab, PoseTab);
    dressup->SetSelectMainTab(LookTab);
    EXPECT_EQ(dressup->SelectSubProductTab, SubTabDressupObject);
    EXPECT_EQ(Shown(), lips);
    dressup->SetSelectSubProductTab(SubTabCategory);
    dressup->SetSelectMainTab(ProductTab);
    dressup->SetSelectMainTab(LookTab);
    EXPECT_EQ(dressup->SelectSubProductTab, SubTabCategory);

    auto two = Of(FilterTag::Category, Category::ShoesId);
    two.push_back(Of(FilterTag::Brand, 1).front());
    dressup->OnFilterApplied(two, None);
    EXPECT_EQ(dressup->CurrentMainTab, ProductTab);
    EXPECT_EQ(dressup->ProductTitle, "*");
    dressup->SetSelectSubProductTab(SubTabCategory);
    dressup->SetSelectSubProductTab(SubTabDressupObject);  // all there is
    EXPECT_EQ(dressup->ProductTitle, "All pieces");
    dressup->OnFilterApplied(Of(FilterTag::Category, Category::PoseId), None);
    EXPECT_EQ(dressup->CurrentMainTab, PoseTab);
}

TEST_F(DressupModel, ACareerMayBringItsOwnClothes) {
    auto dresses = Ask::Catalogue()->GetProdcutByCategoryId(Category::DressesId);
    auto shoes = Ask::Catalogue()->GetProdcutByCategoryId(Category::ShoesId);
    player.UserData->UserLevel = 60;
    auto career = std::make_shared<DB::Career>();
    career->CareerId = 9;
    career->PresetCategoryString = R"(["1","5"])";
    career->PresetProductString = engine::Format("[\"{0}\",\"{1}\"]", dresses[0]->ProductId, shoes[0]->ProductId);
    dressup->Career = career;
    dressup->OnMainToggled(ProductTab, true);
    ASSERT_EQ(dressup->CategoryHeaderVMList.size(), 1u);  // no brands
    auto icons = dressup->CategoryHeaderVMList[0]->Items;
    ASSERT_EQ(icons.size(), 2u);
    icons[0]->OnButtonClicked();
    EXPECT_EQ(Shown(), std::vector{icons[0]->Id == Category::DressesId ? dresses[0]->ProductId : shoes[0]->ProductId});
    dressup->SetSelectMainTab(PoseTab);
    dressup->SetSelectMainTab(ProductTab);
    EXPECT_EQ(dressup->ProductTitle, icons[0]->ItemName);
}

TEST_F(DressupModel, TheSecondCareerWalksPastEveryButton) {
    DressupViewModel& d = *dressup;
    d.Career = Ask::Careers()->GetCareer(1);
    d.CheckAndEnableTutorial();
    EXPECT_FALSE(d.ClickReviewBubble);
    d.Career = Ask::Careers()->GetCareer(2);
    struct {
        const char* stat;
        const bool& shown;
    } steps[] = {
        {Stat::First_Time_Check_Requirement_Bubble, d.ClickReviewBubble},
        {Stat::Second_Challenge_1st_Requirement_Met, d.HighlightDressupList},
        {Stat::Second_Time_Check_Requirement_Bubble, d.ClickReviewBubble},
        {Stat::Second_Challenge_2nd_Requirement_Met, d.HighlightDressupList},
        {Stat::Check_Equipped_Item_Clicked, d.ShowEquippedItemBubble},
        {Stat::Take_Off_Item_Clicked, d.ShowTakeOffItemBubble},
        {Stat::Undo_Clicked, d.ShowUndoBubble},
        {Stat::Finish_Equip_And_Undo, d.HighlightEquippedBackButton},
    };
    auto shownNow = [&] {
        return d.ClickReviewBubble + d.HighlightDressupList + d.ShowEquippedItemBubble + d.ShowTakeOffItemBubble +
               d.ShowUndoBubble + d.HighlightEquippedBackButton + d.ShowZoomBubble + d.ShowRotationTutorial;
    };
    for (auto& step : steps) {
        d.OnDragX(60);  // too early
        d.CheckAndEnableTutorial();
        EXPECT_TRUE(step.shown) << step.stat;
        EXPECT_EQ(shownNow(), 1) << step.stat;
        player.LogFirstStat(step.stat);
    }
    d.CheckAndEnableTutorial();
    std::set<std::string> texts;
    for (int zoom = 0; zoom < 3; ++zoom) {
        EXPECT_TRUE(d.ShowZoomBubble);
        texts.insert(d.ZoomBubbleText);
        d.OnZoomFinished(true);
        EXPECT_TRUE(texts.contains(d.ZoomBubbleText));
        d.OnZoomFinished(false);
    }
    EXPECT_EQ(texts.size(), 3u);
    EXPECT_TRUE(d.ShowRotationTutorial && !d.ShowZoomBubble);
    d.OnDragX(-20);
    EXPECT_TRUE(d.ShowRotationTutorial);
    d.OnDragX(30);
    EXPECT_TRUE(d.ClickReviewBubble);
    EXPECT_EQ(shownNow(), 1);
    player.LogFirstStat(Stat::Continue_Other_Requirement);
    d.CheckAndEnableTutorial();
    EXPECT_EQ(shownNow(), 0);
}

TEST_F(DressupModel, TheCountIsThatOfTheLatestLook) {
    auto& her = *CharacterManager::Instance;
    player.LogFirstStat("Popup_Tutorial");
    dressup->InitCareer(Ask::Careers()->GetCareer(1));
    int checks = 0;
    dressup->RegisterBind(dressup->Bind(dressup.get(), MEMBER(*dressup, IsAllRequirementMet), [&](bool) { ++checks; }),
                          false);
    ASSERT_TRUE(Until([&] { return checks == 1; }));
    EXPECT_EQ(dressup->TotalRequirements, 4);
    EXPECT_EQ(dressup->RequirementMet, 0);
    EXPECT_FALSE(dressup->ShowProductTabFilterBtn);

    auto dress = Ask::Catalogue()->GetProdcutByCategoryId(Category::DressesId).front();
    auto wear = [&] {
        bool worn = false;
        her.WearProduct(dress, [&] { worn = true; });
        ASSERT_TRUE(Until([&] { return worn; }));
        dressup->UpdateElement();
    };
    wear();
    EXPECT_EQ(dressup->UnownedProductCount, 1);
    ASSERT_TRUE(Until([&] { return checks == 2; }));
    EXPECT_EQ(dressup->RequirementMet, 1);
    EXPECT_TRUE(dressup->HighlightBack);
    wear(), wear(), wear();  // off, on, off
    ASSERT_TRUE(Until([&] { return dressup->RequirementMet == 0; }));
    Frames(20);
    EXPECT_EQ(dressup->RequirementMet, 0);
    wear();
    dressup->Close();
    EXPECT_FALSE(her.IsEquipped(dress));  // it wasn't bought
}

TEST(PhotoFormat, IsUprightForContestsAndSquareForTheProfile) {
    struct {
        int width, height;
        engine::Rect area, texture;
    } entries[] = {{1080, 1921, {0, 0, 1080, 1920}, {0, 0, 1080, 1920}},
                   {1440, 2560, {0, 0, 1440, 2560}, {0, 0, 1152, 2048}}};
    for (auto& entry : entries) {
        auto format = PhotoFormat::OfEntry(entry.width, entry.height);
        EXPECT_EQ(format.captureArea, entry.area);
        EXPECT_EQ(format.textureSize, entry.texture);
    }
    EXPECT_EQ(PhotoFormat::OfProfile(1080, 1921).textureSize, (engine::Rect{0, 0, 512, 512}));
}
