// The whole dress-up screen with its view, her stage and the contest's server: each way in, and the way out with a
// photo.

#include "character/CharacterManager.h"
#include "core/UserPreferenceService.h"
#include "data/Category.h"
#include "data/ContestEntityInfo.h"
#include "data/ContestLists.h"
#include "engine/run/Loop.h"
#include "screens/contest/ContestScreen.h"
#include "screens/contest/career/CareerDetailPanelView.h"
#include "screens/contest/submit/AskForSubmitPopupView.h"
#include "screens/contest/submit/ContestDetailPanelView.h"
#include "screens/dressup/DressupView.h"
#include "screens/dressup/UserEquipmentView.h"
#include "services/AppDataService.h"
#include "services/CareerService.h"
#include "services/ContestService.h"
#include "services/StatisticsService.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/BasicIconElementView.h"

using namespace Kovrel::KVS;
using DB::Category;
using Stat = StatisticsService::FirstStat;

namespace {

struct DressupScreen : ContestScreen {
    DressupScreen() { Player()->LogFirstStat("Popup_Tutorial"); }

    template <class View>
    static auto OpenOne() {
        return UIViewController::Instance()->GetView<View>();
    }
    static std::shared_ptr<DressupViewModel> Enter(std::function<void(DressupViewModel&)> mode) {
        Open<DressupView>(std::move(mode));
        auto dressup = OpenOne<DressupView>()->ViewModel();
        Frames(8);
        return dressup;
    }
    static std::shared_ptr<DB::Product> One(int category) {
        return Ask::Catalogue()->GetProdcutByCategoryId(category).front();
    }
    // Taps a product's cell, as far as the model is concerned.
    static void Wear(DressupViewModel& dressup, const std::shared_ptr<DB::Product>& product) {
        bool worn = false;
        CharacterManager::Instance->WearProduct(product, [&] { worn = true; });
        ASSERT_TRUE(Until([&] { return worn; }));
        DressupElementViewModel cell;
        dressup.OnWearingButtonClicked(cell);
    }
    // As the HUD does: the step takes its own way back away.
    static void GoBack(DressupViewModel& dressup) {
        auto back = dressup.OnBackBtnClicked;
        back();
    }
};

}  // namespace

TEST_F(DressupScreen, AContestIsEnteredLeftAndSentIn) {
    auto& statistics = *ServiceManager::Instance()->StatisticsService;
    auto& contests = *ServiceManager::Instance()->ContestService;
    auto dress = One(Category::DressesId);
    Player()->AddToOwnedItem({dress->ProductId});
    Say("actionGetContestRequirements", "<html>Log in</html>");
    auto dressup = Enter([&](auto& model) { model.InitContest(contest); });
    EXPECT_TRUE(Player()->GetContestEntityInfo(200));
    EXPECT_TRUE(contests.HasCurrentContest());
    // The server doesn't answer: nothing is known to be met.
    ASSERT_TRUE(Until([&] { return Calls("actionGetContestRequirements") > 0; }));
    Frames(20);
    EXPECT_FALSE(dressup->IsAllRequirementMet);
    EXPECT_FALSE(Player()->ContainFirstStat(Stat::CHALLENGE_COMPLETE_ALL_REQUIREMENT));

    Say("actionGetContestRequirements",
        R"([{"ContestRequirementId": 1, "ContestId": 200, "CatSubId": 1, "Quantity": 1},
            {"ContestRequirementId": 2, "ContestId": 200, "CatSubId": 5, "Quantity": 1}])");
    Wear(*dressup, dress);
    ASSERT_TRUE(Until([&] { return dressup->RequirementMet == 1; }));
    EXPECT_EQ(dressup->TotalRequirements, 2);
    // The way on is framed as long as the look is complete.
    auto shoes = Ask::Catalogue()->GetProdcutByCategoryId(Category::ShoesId).at(1);
    auto framed = [] { return UIEffectManager::Instance->IsHightlightTarget(*OpenOne<DressupView>()->ReviewBtn); };
    Wear(*dressup, shoes);
    EXPECT_TRUE(Until(framed));
    dressup->UserEquipmentClicked();
    Frames(5);
    for (auto& cell : dressup->UserEquipmentViewModel->ProductVMList) {
        if (cell->Product()->ProductId == shoes->ProductId) cell->OnWearButtonClicked();
    }
    EXPECT_TRUE(Until([&] { return !framed(); }));
    UIViewController::Instance()->CloseView(dressup->UserEquipmentViewModel, true);
    // The phone may end a game that waits in the background.
    auto kept = [] {
        return ServiceManager::Instance()->UserPreferenceService->GetList<int>("contest_200_temp_wearing");
    };
    EXPECT_TRUE(kept().empty());
    engine::Loop::Pause(true);
    engine::Loop::Pause(false);
    EXPECT_FALSE(kept().empty());
    UIViewController::Instance()->CloseView(dressup, true);
    Frames(40);
    ASSERT_FALSE(OpenOne<DressupView>());

    // She comes back as she left, and that isn't a new start.
    statistics.EventName = "";
    dressup = Enter([&](auto& model) { model.InitContest(contest); });
    EXPECT_NE(statistics.EventName, "startChallenge");
    ASSERT_TRUE(Until([&] { return dressup->RequirementMet == 1; }));
    EXPECT_TRUE(CharacterManager::Instance->IsEquipped(dress));
    dressup->GotoContestSnapShot();
    EXPECT_FALSE(dressup->IsExpanded);
    GoBack(*dressup);
    EXPECT_TRUE(dressup->IsExpanded && !dressup->ShowSnapShotBtn && !dressup->OnBackBtnClicked);
    EXPECT_FALSE(OpenOne<DressupView>()->UseNextBtn->Owner().ActiveSelf());  // nothing was taken back

    // The clothes make room for the review, and are back before it is gone: she may ask for the next one at once.
    // Folded away, they are back as well, and the buttons beside them as narrow as the review needs them.
    auto& panel = *OpenOne<DressupView>()->RightPanelLayoutGroupRect;
    Frames(40);
    OpenOne<DressupView>()->ExpandBtn->Click();
    Frames(40);
    EXPECT_GT(panel.OffsetMax().x, 0);
    dressup->OnReviewBtnClicked();
    Frames(40);
    EXPECT_EQ(panel.OffsetMax().x, 0);
    ASSERT_TRUE(Until([&] { return dressup->IsReviewed; }));
    EXPECT_TRUE(dressup->CloseReview());
    EXPECT_FALSE(dressup->IsReviewed);
    dressup->OnReviewBtnClicked();
    Frames(60);
    EXPECT_TRUE(dressup->IsReviewed);
    EXPECT_TRUE(dressup->CloseReview());
    Frames(60);

    dressup->GotoContestSnapShot();
    dressup->OnSnapShotBtnClicked();
    ASSERT_TRUE(Until([] { return bool(OpenOne<AskForSubmitPopupView>()); }));
    auto popup = OpenOne<AskForSubmitPopupView>()->ViewModel();
    ASSERT_TRUE(popup->Tex);
    EXPECT_NEAR(float(popup->Tex->Width()) / float(popup->Tex->Height()), 9 / 16.f, 0.01f);
    ContestLists::ActiveContestList = ContestLists::SubmittedContestList = {contest};
    popup->DoneSubmit();
    EXPECT_TRUE(ContestLists::ActiveContestList.empty() &&
                ContestLists::SubmittedContestList.empty());  // the hub asks anew
    Frames(40);
    EXPECT_FALSE(OpenOne<DressupView>());
    EXPECT_TRUE(Player()->ContainFirstStat(Stat::CHALLENGE_COMPLETE));
    EXPECT_FALSE(contests.HasCurrentContest());
}

// What a list is for stands above that list alone, and says when she has it.
TEST_F(DressupScreen, ARequirementStandsAboveItsOwnClothes) {
    Say("actionGetContestRequirements",
        R"([{"ContestRequirementId": 1, "ContestId": 200, "CatSubId": 5, "Quantity": 1}])");
    auto dressup = Enter([&](auto& model) { model.InitContest(contest); });
    ASSERT_TRUE(Until([&] { return dressup->TotalRequirements == 1; }));
    auto view = OpenOne<DressupView>();
    auto shown = [&] { return view->TrackingRequirementContainer->ActiveSelf(); };
    auto ticked = [&] { return view->TrackingTick->ActiveSelf(); };
    EXPECT_FALSE(shown());
    dressup->OnReviewBtnClicked();
    ASSERT_TRUE(Until([] { return bool(OpenOne<ContestDetailPanelView>()); }));
    OpenOne<ContestDetailPanelView>()->ViewModel()->ContestRequirementList.at(0)->OnTapped();
    EXPECT_TRUE(shown() && !ticked());
    for (auto& cell : dressup->ProductVMList) EXPECT_NE(cell->Product()->Name, "Daybreak Canvas Shoes");
    Wear(*dressup, Ask::Catalogue()->GetProdcutByCategoryId(Category::ShoesId).at(1));
    EXPECT_TRUE(Until(ticked));
    dressup->SetSelectMainTab(DressupMainTab::LookTab);
    EXPECT_FALSE(shown());
}

// What she wore here last time takes a moment to come. Before, there is nothing to keep; afterwards, nothing behind it.
TEST_F(DressupScreen, ASavedLookIsWhereItBegins) {
    auto& avatar = *CharacterManager::Instance;
    auto dress = One(Category::DressesId);
    Player()->AddToOwnedItem({dress->ProductId});
    ServiceManager::Instance()->UserPreferenceService->SetList("contest_200_temp_wearing",
                                                               std::vector{dress->ProductId, 3, 4, 7, 8});
    auto enter = [&](DressupViewModel& model) { model.InitContest(contest); };
    Open<DressupView>(enter);
    auto dressup = OpenOne<DressupView>()->ViewModel();
    ASSERT_FALSE(dressup->WearsEntryLook);
    dressup->KeepLook();
    UIViewController::Instance()->CloseView(dressup, true);
    Frames(40);
    EXPECT_FALSE(avatar.IsEquipped(dress));
    EXPECT_TRUE(Player()->GetContestEntityInfo(200)->PreEnter_equipment_meta.EquippedProducts.empty());

    dressup = Enter(enter);
    ASSERT_TRUE(Until([&] { return dressup->WearsEntryLook; }));
    EXPECT_TRUE(avatar.IsEquipped(dress));
    EXPECT_FALSE(avatar.HasPreviousHistory());

    // A piece that comes when other pieces are shown counts all the same.
    auto choose = [&](int category) {
        BasicIconElementViewModel icon;
        icon.Id = category;
        dressup->OnCategorySelected(icon);
        return OpenOne<DressupView>()->ZoomLevel();
    };
    EXPECT_EQ(choose(Category::Earrings), 2);
    auto cell = dressup->ProductVMList.at(2);
    ASSERT_FALSE(cell->IsOwned());
    cell->OnWearButtonClicked();
    cell = nullptr;
    EXPECT_EQ(choose(Category::ShoesId), 0);
    EXPECT_TRUE(Until([&] { return dressup->UnownedProductCount == 1; }));

    // Colours need no file: such a look is there before the screen is.
    UIViewController::Instance()->CloseView(dressup, true);
    Frames(40);
    Player()->GetContestEntityInfo(200)->PreEnter_equipment_meta.EquippedProducts = {One(Category::Lips)->ProductId};
    Enter(enter);
    auto& unowned = *OpenOne<DressupView>()->UnownedProductIndicator;
    EXPECT_EQ(unowned.Count, 1);
    Player()->AddToOwnedItem({One(Category::Lips)->ProductId});  // a deal brings it meanwhile
    EXPECT_EQ(unowned.Count, 0);
}

// Without a network starter clothes stand in for what isn't on the phone. They don't take its place for good.
TEST_F(DressupScreen, WhatCannotBeHadNowIsStillInHerLookLater) {
    auto dress = One(Category::DressesId), shoes = Ask::Catalogue()->GetProdcutByCategoryId(Category::ShoesId).at(1);
    Player()->AddToOwnedItem({dress->ProductId, shoes->ProductId});
    auto& own = Player()->UserData->EquippedProducts;
    own = {dress->ProductId};
    auto entry = contest->ContestEntityInfo();
    entry->PreEnter_equipment_meta.EquippedProducts = own;
    const std::string files = ProjectPath::SAVE_PATH() + "3DPackages", away = files + ".away";
    auto visit = [&](std::function<void(DressupViewModel&)> mode, const std::shared_ptr<DB::Product>& tapped) {
        engine::Files::Move(files, away);
        auto dressup = Enter(std::move(mode));
        ASSERT_TRUE(Until([&] { return dressup->WearsEntryLook; }));
        ASSERT_FALSE(CharacterManager::Instance->IsEquipped(dress));
        Wear(*dressup, tapped);
        engine::Loop::Pause(true);
        engine::Loop::Pause(false);
        UIViewController::Instance()->CloseView(dressup, true);
        Frames(40);
        engine::Files::Delete(files);
        engine::Files::Move(away, files);
    };
    auto keeps = [&](const std::vector<int>& look) { return std::ranges::count(look, dress->ProductId) > 0; };
    visit([](auto& model) { model.Init(); }, shoes);  // can't be had, either
    EXPECT_TRUE(keeps(own));
    visit([&](auto& model) { model.InitContest(contest); }, shoes);
    EXPECT_TRUE(keeps(Player()->GetContestEntityInfo(200)->PreEnter_equipment_meta.EquippedProducts));
    // What she chooses instead counts.
    visit([&](auto& model) { model.InitContest(contest); }, One(Category::Lips));
    EXPECT_FALSE(keeps(Player()->GetContestEntityInfo(200)->PreEnter_equipment_meta.EquippedProducts));
}

// What she puts on for a contest waits there from the photo on; everywhere else she wears what is her own.
TEST_F(DressupScreen, HerOwnLookStaysAsItWasThroughAContest) {
    auto& avatar = *CharacterManager::Instance;
    auto another = [](int category) { return Ask::Catalogue()->GetProdcutByCategoryId(category).at(1); };
    auto dress = another(Category::DressesId), shoes = another(Category::ShoesId), hair = another(Category::HairStyles);
    Player()->AddToOwnedItem({dress->ProductId, shoes->ProductId});
    auto leave = [](auto& dressup) {
        UIViewController::Instance()->CloseView(dressup, true);
        Frames(40);
    };
    auto style = [](auto& model) { model.Init(); };
    auto dressup = Enter(style);
    ASSERT_TRUE(Until([&] { return dressup->WearsEntryLook; }));
    Wear(*dressup, dress);
    Wear(*dressup, hair);
    engine::Loop::Pause(true);
    engine::Loop::Pause(false);
    const auto own = Player()->UserData->EquippedProducts;
    EXPECT_TRUE(std::ranges::count(own, dress->ProductId));
    EXPECT_FALSE(std::ranges::count(own, hair->ProductId));
    leave(dressup);

    dressup = Enter([&](auto& model) { model.InitContest(contest); });
    ASSERT_TRUE(Until([&] { return dressup->WearsEntryLook; }));
    EXPECT_FALSE(avatar.IsEquipped(dress));
    Wear(*dressup, shoes);
    dressup->GotoContestSnapShot();
    dressup->OnSnapShotBtnClicked();
    auto& kept = Player()->GetContestEntityInfo(200)->PreEnter_equipment_meta.EquippedProducts;
    EXPECT_TRUE(std::ranges::count(kept, shoes->ProductId));
    ASSERT_TRUE(Until([] { return bool(OpenOne<AskForSubmitPopupView>()); }));
    UIViewController::Instance()->CloseView(OpenOne<AskForSubmitPopupView>()->ViewModel(), true);
    leave(dressup);

    EXPECT_TRUE(UserDataService::UnorderedEqual(own, Player()->UserData->EquippedProducts));
    dressup = Enter(style);
    ASSERT_TRUE(Until([&] { return dressup->WearsEntryLook; }));
    EXPECT_TRUE(avatar.IsEquipped(dress) && !avatar.IsEquipped(shoes));
}

TEST_F(DressupScreen, TheGuidedCareerCanBeWalkedToItsEnd) {
    Player()->LogFirstStat(Stat::TUTORIAL_DONE);
    Player()->UserData->CompletedCareer = 1;
    auto career = Ask::Careers()->GetCareer(2);
    auto dressup = Enter([&](auto& model) { model.InitCareer(career); });
    DressupViewModel& d = *dressup;
    auto pickRow = [&](size_t row) {
        ASSERT_TRUE(d.ClickReviewBubble);
        d.OnReviewBtnClicked();
        ASSERT_TRUE(Until([] { return bool(OpenOne<CareerDetailPanelView>()); }));
        Frames(5);
        auto panel = OpenOne<CareerDetailPanelView>();
        panel->ViewModel()->CareerRequirementList.at(row)->OnTapped();
        ASSERT_FALSE(OpenOne<CareerDetailPanelView>());  // another one may open while it slides out
        ASSERT_TRUE(Until([&] { return !panel; }));
    };
    pickRow(0);
    ASSERT_TRUE(d.HighlightDressupList);
    ASSERT_FALSE(d.ProductVMList.empty());
    auto floral = d.ProductVMList.front()->Product();
    Wear(d, floral);
    ASSERT_TRUE(Until([&] { return d.RequirementMet >= 1; }));
    pickRow(1);
    ASSERT_FALSE(d.ProductVMList.empty());
    Wear(d, d.ProductVMList.front()->Product());
    ASSERT_TRUE(Until([&] { return d.ShowEquippedItemBubble; }));
    d.UserEquipmentClicked();
    ASSERT_TRUE(d.UserEquipmentViewModel && d.ShowTakeOffItemBubble);
    Frames(5);
    auto cell = d.UserEquipmentViewModel->ProductVMList.front();
    cell->OnWearButtonClicked();
    ASSERT_TRUE(Until([&] { return d.ShowUndoBubble; }));
    d.UndoBtnClicked();
    EXPECT_TRUE(CharacterManager::Instance->IsEquipped(cell->Product()));
    ASSERT_TRUE(d.HighlightEquippedBackButton);
    size_t worn = d.UserEquipmentViewModel->ProductVMList.size();
    d.UndoBtnClicked();
    EXPECT_LT(d.UserEquipmentViewModel->ProductVMList.size(), worn);
    d.RedoBtnClicked();
    d.OnZoomFinished(false);  // not yet its turn, but done is done
    dynamic_cast<UserEquipmentView&>(*d.UserEquipmentViewModel->View).BackBtn->Click();
    ASSERT_TRUE(Until([&] { return !d.UserEquipmentViewModel; }));
    ASSERT_TRUE(d.ShowZoomBubble);
    auto view = OpenOne<DressupView>();
    for (int tap = 0; tap < 2; ++tap) {
        view->ZoomBtn->Click();
        Frames(20);
    }
    ASSERT_TRUE(d.ShowRotationTutorial);
    d.OnDragX(80);
    ASSERT_TRUE(d.ClickReviewBubble);
    d.OnReviewBtnClicked();
    EXPECT_FALSE(d.ClickReviewBubble);
    EXPECT_TRUE(Player()->ContainFirstStat(Stat::Continue_Other_Requirement));
    Ask::Careers()->UpdateCareerInfo(*career, false, true);
    EXPECT_EQ(std::ranges::count(career->CareerInfo()->GetWearIdList(), floral->ProductId), 1);  // lent
}

TEST_F(DressupScreen, SheSeesEachThingThatSheWouldPayFor) {
    auto dressup = Enter([](auto& model) { model.InitProfileSnapShot(); });
    for (int category : {Category::PoseId, Category::Expression})
        Wear(*dressup, Ask::Catalogue()->GetProdcutByCategoryId(category).at(3));
    dressup->UserEquipmentClicked();
    auto& panel = *dressup->UserEquipmentViewModel;
    ASSERT_EQ(panel.ProductVMList.size(), 2u);
    Frames(5);
    auto& sum = *dynamic_cast<UserEquipmentView&>(*panel.View).CoinText;
    const std::string before = sum.GetText();
    Player()->AddDiscount(panel.ProductVMList.front()->Product()->ProductId);
    EXPECT_NE(sum.GetText(), before);
    for (auto& cell : panel.ProductVMList) cell->OnWearButtonClicked();
    EXPECT_TRUE(Until([&] { return panel.NotOwnedItem.empty(); }));
}

TEST_F(DressupScreen, ThePictureOfTheProfileShowsWhatThePlayerOwns) {
    auto dressup = Enter([](auto& model) { model.InitProfileSnapShot(); });
    EXPECT_EQ(OpenOne<DressupView>()->ZoomLevel(), 1);
    EXPECT_FALSE(dressup->ShowReviewBtn);
    auto dress = One(Category::DressesId);
    Wear(*dressup, dress);
    dressup->OnProfileSnapShotReadyBtnClicked();
    EXPECT_TRUE(dressup->UserEquipmentViewModel && !dressup->ShowProfileSnapShotBtn);
    Frames(5);
    dressup->UserEquipmentClicked();
    EXPECT_FALSE(dressup->UserEquipmentViewModel);
    dressup->UserEquipmentClicked();  // while the last one still slides out
    Frames(40);
    EXPECT_TRUE(dressup->UserEquipmentViewModel);
    Player()->AddToOwnedItem({dress->ProductId});  // a deal brings it meanwhile
    EXPECT_TRUE(dressup->UserEquipmentViewModel->NotOwnedItem.empty());
    dressup->UserEquipmentClicked();
    dressup->OnProfileSnapShotReadyBtnClicked();
    EXPECT_TRUE(dressup->ShowProfileSnapShotBtn);
    EXPECT_EQ(OpenOne<DressupView>()->ZoomLevel(), 2);
    GoBack(*dressup);
    EXPECT_EQ(OpenOne<DressupView>()->ZoomLevel(), 1);
}
