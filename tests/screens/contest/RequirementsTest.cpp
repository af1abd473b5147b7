// What a look has to show: the rows, and what the panels do with them.

#include "data/Category.h"
#include "data/Deal.h"
#include "engine/scene/Template.h"
#include "screens/contest/ContestInfoPanelView.h"
#include "screens/contest/ContestScreen.h"
#include "screens/contest/career/CareerDetailPanelView.h"
#include "screens/contest/career/CareerHintElementView.h"
#include "screens/contest/submit/ContestDetailPanelView.h"
#include "screens/dressup/FilterElementViewModel.h"
#include "screens/steps/WornProducts.h"
#include "screens/store/DealInfoPopupView.h"
#include "screens/store/NotEnoughCurrencyPopupView.h"
#include "services/AppDataService.h"
#include "services/CareerService.h"
#include "services/ContestService.h"

using namespace engine;
using DB::ContestRequirement;
using DB::Product;

namespace {

struct Requirements : ContestScreen {
    using Row = ContestRequirementElementViewModel;
    static std::shared_ptr<ContestRequirement> Wanted(int quantity = 1) {
        auto requirement = std::make_shared<ContestRequirement>();
        requirement->Quantity = quantity;
        return requirement;
    }
    // A product that nobody owns.
    static std::shared_ptr<Product> Piece(int id, int price, const char* currency) {
        auto product = std::make_shared<Product>();
        product->ProductId = id;
        product->Amount = price;
        product->CurrencyTypeString = currency;
        return product;
    }
    void Balance(int coins, int gems, int tickets = 0) {
        auto& profile = *Player()->UserData;
        profile.Coin = coins, profile.Gem = gems, profile.Ticket = tickets;
    }
    std::vector<CurrencyType> Missing() {
        std::vector<CurrencyType> types;
        auto popup = UIViewController::Instance()->GetView<NotEnoughCurrencyPopupView>();
        if (!popup) return types;
        for (auto& one : popup->ViewModel()->CurrencyList) types.push_back(one.CurrencyType);
        return types;
    }
};

constexpr auto Coins = CurrencyType::CURRENCY_COIN, Gems = CurrencyType::CURRENCY_GEM,
               Tickets = CurrencyType::CURRENCY_TICKET;

}  // namespace

TEST_F(Requirements, ARowShowsTheFirstThingAskedForAndFindsAllOfThem) {
    struct Case {
        const char* name;
        std::function<void(ContestRequirement&)> ask;
        std::string icon;  // part of it
        bool grey, swatch;
        std::vector<FilterTag> filters;
    };
    const Case cases[] = {
        {"nothing", [](auto&) {}, "", false, false, {}},
        {"an award", [](auto& r) { r.isaward = 1; }, "challenges", false, false, {}},
        {"a group that is gone",
         [](auto& r) { r.MetaOrId = 6, r.MetaId = 0; },
         "MetaCategory/",
         true,
         false,
         {FilterTag::MetaCategory}},
        {"a category or another",
         [](auto& r) { r.CatSubId = 5, r.CatSubOrId = 1; },
         "Category/",
         true,
         false,
         {FilterTag::Category, FilterTag::Category}},
        {"a brand and a colour",
         [](auto& r) { r.BrandId = 1, r.ColorId = 5; },
         "Brand/",
         false,
         false,
         {FilterTag::Brand, FilterTag::Color}},
        {"a colour", [](auto& r) { r.ColorId = 5; }, "", false, true, {FilterTag::Color}},
        {"white", [](auto& r) { r.ColorId = 8; }, "color_white_tag", false, false, {FilterTag::Color}},
        {"many colours", [](auto& r) { r.ColorId = 13; }, "multi_color", false, false, {FilterTag::Color}},
        {"a deal's colour",
         [](auto& r) { r.DealId = 1, r.ColorId = 5; },
         "",
         false,
         false,
         {FilterTag::Deal, FilterTag::Color}},
        {"a feature that nobody knows", [](auto& r) { r.FeatureId = 9999; }, "", false, false, {}},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.name);
        auto requirement = Wanted();
        one.ask(*requirement);
        Row row(requirement, nullptr, false);
        EXPECT_NE(row.IconPath.find(one.icon), std::string::npos) << row.IconPath;
        EXPECT_EQ(row.IconPath.empty(), one.icon.empty());
        EXPECT_EQ(row.GreyImage, one.grey);
        EXPECT_EQ(row.Color != Row::NoColor, one.swatch);
        std::vector<FilterTag> tags;
        for (auto& filter : row.FilterList) tags.push_back(filter->Tag);
        EXPECT_EQ(tags, one.filters);
    }
}

TEST_F(Requirements, TheWayInStaysUnderTheFingerWhenTheyArrive) {
    Open<ContestInfoPanelView>([this](ContestInfoPanelViewModel& panel) { panel.Init(contest, false); });
    auto view = UIViewController::Instance()->GetView<ContestInfoPanelView>();
    Frames(20);
    Vec2 before = view->StyleLookBtn->GetRect().ScreenRect().Center();
    view->ViewModel()->OnRequirements({Wanted(), Wanted(), Wanted()});
    Frames(2);
    EXPECT_LT(glm::distance(view->StyleLookBtn->GetRect().ScreenRect().Center(), before), 1);
    EXPECT_EQ(view->ContestRequirementListView->ShownCount(), 3);
}

TEST_F(Requirements, NothingIsSentInBeforeTheServerHasSaidWhatIsAsked) {
    Say("actionGetContestRequirements", "<html>Log in</html>");  // a hotel's network answers for it
    Open<ContestInfoPanelView>([this](ContestInfoPanelViewModel& panel) { panel.Init(contest, false); });
    auto info = UIViewController::Instance()->GetView<ContestInfoPanelView>();
    ASSERT_TRUE(Until([&] { return Calls("actionGetContestRequirements") > 0 && !BackgroundWork::Any(); }));
    Frames(2);
    EXPECT_TRUE(info->ViewModel()->ContestRequirementList.empty());
    Open<ContestDetailPanelView>(
        [this](ContestDetailPanelViewModel& panel) { panel.Init(contest, DetailState::PreSubmit, nullptr); });
    auto view = UIViewController::Instance()->GetView<ContestDetailPanelView>();
    auto panel = view->ViewModel();
    panel->NotOwnedItem.clear();
    ASSERT_TRUE(Until([&] { return Calls("actionGetContestRequirements") > 1 && !BackgroundWork::Any(); }));
    Frames(2);
    EXPECT_FALSE(view->SubmitBtn->Owner().ActiveSelf());

    panel->OnRequirements({Wanted(99)});
    EXPECT_FALSE(view->SubmitBtn->Owner().ActiveSelf());
    EXPECT_EQ(panel->ContestRequirementList.at(0)->FulfillStr.substr(1), "/99");
    panel->OnRequirements({});  // asks for nothing
    EXPECT_TRUE(view->SubmitBtn->Owner().ActiveSelf());
    panel->NotOwnedItem = {Piece(-1, 10, "Coins")};
    panel->OnRequirements({});
    EXPECT_FALSE(view->SubmitBtn->Owner().ActiveSelf());
    EXPECT_TRUE(view->BuyItemContainer->ActiveSelf());
}

TEST_F(Requirements, TheRestOfALookIsBoughtWholeOrNotAtAll) {
    const WornProducts::List look = {Piece(900001, 300, "Coins"), Piece(900002, 20, "Gems")};
    Balance(500, 10);
    EXPECT_FALSE(WornProducts::Buy(look));
    EXPECT_EQ(Player()->UserData->Coin, 500);
    EXPECT_FALSE(Player()->Owns(900001));
    EXPECT_EQ(Missing(), std::vector<CurrencyType>{Gems});

    Balance(300, 20);
    EXPECT_TRUE(WornProducts::Buy(look));
    EXPECT_EQ(Player()->UserData->Coin + Player()->UserData->Gem, 0);
    EXPECT_TRUE(Player()->Owns(900001) && Player()->Owns(900002));
}

TEST_F(Requirements, AFeeIsPaidOnceAndOnlyWhole) {
    contest->ReqCoin = 100, contest->ReqTicket = 1;
    auto panel = [] { return UIViewController::Instance()->GetView<ContestInfoPanelView>(); };
    Open<ContestInfoPanelView>([this](ContestInfoPanelViewModel& model) { model.Init(contest, false); });
    Frames(2);
    for (int tickets : {0, 5}) {
        Balance(50, 0, tickets);
        panel()->ViewModel()->OnStyleLookClicked();
        ASSERT_TRUE(Until([&] { return !Missing().empty(); }));
        EXPECT_EQ(Missing(), (tickets ? std::vector{Coins} : std::vector{Coins, Tickets}));
        EXPECT_EQ(Player()->UserData->Coin, 50);
        EXPECT_EQ(Player()->UserData->Ticket, tickets);
        EXPECT_FALSE(Player()->GetContestEntityInfo(200)->FeePaid);
        // Closing the popup leads back to the contest.
        UIViewController::Instance()->GetView<NotEnoughCurrencyPopupView>()->ViewModel()->OnCloseBtnClicked();
        ASSERT_TRUE(Until([&] { return panel() && Missing().empty(); }));
    }
    Balance(1000, 0, 5);
    auto model = panel()->ViewModel();
    model->OnStyleLookClicked();
    model->OnStyleLookClicked();
    EXPECT_EQ(Player()->UserData->Coin, 900);
    EXPECT_EQ(Player()->UserData->Ticket, 4);
    EXPECT_TRUE(Player()->GetContestEntityInfo(200)->FeePaid);
}

TEST_F(Requirements, AHintThatIsPaidCanBeRead) {
    auto hint = CareerHintElementViewModel::RowsOf(*Kovrel::KVS::Ask::Careers()->GetCareer(1)).at(0);
    Balance(hint->CareerHint->Cost + 5, 0);
    auto& row = *Template::Open("views/CareerHintElementView.xml")
                     .Create(&UIViewController::Instance()->UICamera().GetTransform())
                     ->GetComponent<CareerHintElementView>();
    row.SetItemData(hint, 0);
    row.BuyBtn->Click();
    EXPECT_EQ(row.HintText->GetText(), hint->CareerHint->HintMessage());
    EXPECT_EQ(Player()->UserData->Coin, 5);
    EXPECT_TRUE(hint->CareerHint->IsUnlocked());
}

TEST_F(Requirements, APieceOfADealLeadsToItsDeal) {
    auto catalogue = Kovrel::KVS::Ask::Catalogue();
    auto review = std::make_shared<CareerDetailPanelViewModel>();
    review->Init(Kovrel::KVS::Ask::Careers()->GetCareer(1), DetailState::PreSubmit);
    review->NotOwnedItem = {catalogue->GetProdcutByProdcutId(catalogue->GetDealContentIdList(1).front()->ProductId),
                            Piece(900001, 300, "Coins")};
    EXPECT_EQ(WornProducts::PriceOf(review->NotOwnedItem).Coin, 0);  // the button sells nothing for coins
    review->OnBuyBtnClicked();
    EXPECT_TRUE(Until([] { return bool(UIViewController::Instance()->GetView<DealInfoPopupView>()); }));
}

TEST_F(Requirements, AStoryFadesOutWhereItGoesOn) {
    Open<CareerDetailPanelView>([](CareerDetailPanelViewModel& panel) {
        panel.Init(Kovrel::KVS::Ask::Careers()->GetCareer(1), DetailState::PreSubmit);
    });
    Frames(3);
    auto view = UIViewController::Instance()->GetView<CareerDetailPanelView>();
    EXPECT_FALSE(view->More->ActiveSelf());
    std::string story;
    for (int line = 0; line < 60; ++line) story += "And then?\n";
    view->Description->SetText(story);
    view->ViewModel()->Review();
    Frames(3);
    EXPECT_TRUE(view->More->ActiveSelf());
    view->DescriptionRoom->GetComponent<ScrollRect>()->SetVerticalPosition(0);
    Frames(3);
    EXPECT_FALSE(view->More->ActiveSelf());
}
