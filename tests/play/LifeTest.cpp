// One player's life against the game's own servers: what she buys, wears, wins and answers, and that all of it goes
// with her to a new phone.

#include "character/CharacterManager.h"
#include "data/Category.h"
#include "data/Level.h"
#include "engine/base/Errors.h"
#include "platform/local/LocalAppStore.h"
#include "play/PlayedGame.h"
#include "screens/contest/result/ContestResultView.h"
#include "screens/contest/submit/AskForSubmitPopupView.h"
#include "screens/shell/InBoxElementView.h"
#include "screens/store/ProductPreviewView.h"
#include "services/AppDataService.h"
#include "services/CareerService.h"
#include "services/ContestService.h"
#include "services/DealService.h"
#include "services/FirebaseDatabaseService.h"
#include "services/IAPService.h"
#include "services/LevelService.h"
#include "services/PolljoyService.h"
#include "support/SmallDisk.h"

using namespace engine;
using namespace Kovrel::KVS;

namespace {

struct Life : PlayedGame {
    UserData& Profile() { return *Ask::Player()->UserData; }
    void StartGame() {
        Begin();
        Play("until HUDView\nwait 1");
        LocalAppStore::AskPlayer = nullptr;  // she pays
    }
    void StopGame() {
        ServiceManager::Instance()->FirebaseDatabaseService->Flush();
        End();
    }
    template <class F>
    void Until(F&& done, int line = __builtin_LINE()) {
        for (int i = 0; i < 100 && !done(); ++i) Play("wait 0.3");
        if (!done()) throw Error(Format("Line {0} waited in vain", line));
    }
    // Opens a screen as another one would.
    template <class TView>
    std::shared_ptr<typename TView::Model> Show(std::function<void(typename TView::Model&)> prepare) {
        auto shown = std::make_shared<std::shared_ptr<typename TView::Model>>();
        Open<TView>([=](auto& model) {
            prepare(model);
            *shown = std::static_pointer_cast<typename TView::Model>(model.shared_from_this());
        });
        Until([&] { return *shown != nullptr; });
        Play("wait 1");
        return *shown;
    }
    std::shared_ptr<InBoxObject> Letter(const std::function<bool(const InBoxObject&)>& matches) {
        auto& letters = Profile().InBoxObjectList;
        auto found = std::find_if(letters.begin(), letters.end(), [&](auto& one) { return matches(*one); });
        return found == letters.end() ? nullptr : *found;
    }
    // What the result pays, and nothing when it is opened again.
    int Collect(const std::shared_ptr<InBoxObject>& result) {
        int before = Profile().Coin;
        auto screen = Show<ContestResultView>([&](auto& model) { model.Init(result); });
        screen->OnCollectBtnClicked();
        int paid = Profile().Coin - before;
        screen->OnCollectBtnClicked();
        EXPECT_EQ(Profile().Coin, before + paid);
        screen->OnCloseBtnClicked();
        return paid;
    }
};

}  // namespace

TEST_F(Life, GoesWithHerToANewPhone) {
    StartGame();
    EXPECT_EQ(Purse(), "2000 coins 50 gems 10 tickets");
    EXPECT_EQ(Profile().Session, 1);
    StopGame();  // the guided first session has tests of its own
    Files::Write(folder.File("player/Cloud/messages.json"),
                 std::string_view(R"([{"TYPE": "GIVE_AWAY", "TITLE": "For you", "COIN": "40"}])"));
    StartGame();

    // A dress, which is worth the second level.
    auto dresses = Ask::Catalogue()->GetProducts({{FilterTag::Category, 1}, {FilterTag::NotOwned, 0}});
    auto dress = *std::find_if(dresses.begin(), dresses.end(), [](auto& one) {
        return one->CurrencyType() == CurrencyType::CURRENCY_COIN && one->Amount >= 300 && one->Amount < 900;
    });
    auto preview = Show<ProductPreviewView>([&](auto& model) { model.Init(dress, false); });
    preview->OnBuyBtnClicked();
    preview->OnBuyBtnClicked();
    EXPECT_TRUE(dress->IsOwned());
    Until([&] { return Profile().Coin == 2000 - dress->Amount + 150; });
    EXPECT_EQ(Profile().UserLevel, 2);
    Await([&](auto done) { CharacterManager::Instance->WearProduct(dress, done); });
    CharacterManager::Instance->RemoveNotOwnedItems();
    auto wears = [&] { return std::ranges::count(Profile().EquippedProducts, dress->ProductId) == 1; };
    EXPECT_TRUE(wears());

    // A contest and a career, and her vote for others.
    auto photo = std::make_shared<Texture2D>(64, 80, TextureFormat::RGB24);
    auto contests = ServiceManager::Instance()->ContestService;
    std::shared_ptr<DB::Contest> contest, judged;
    contests->GetActiveContest([&](auto list) { contest = list.front(); });
    contests->GetContestListForVote([&](auto list) { judged = list.front(); });
    Until([&] { return contest && judged; });
    Show<AskForSubmitPopupView>([&](auto& model) { model.Init(contest, photo); })->OnYesBtnClicked();
    Until([&] { return contest->ContestEntityInfo()->submitted_count == 1; });
    auto career = Ask::Careers()->GetCareer(1);
    Show<AskForSubmitPopupView>([&](auto& model) { model.Init(career, photo); })->OnYesBtnClicked();
    EXPECT_EQ(career->CareerInfo()->Status, CareerStatus::SUBMITED);
    std::string voted;
    contests->GetVoteOptions(
        *judged,
        [&](auto left, auto right) {
            contests->ActionVote(
                judged->ContestId, left->recordId, right->recordId, [&](auto& reply) { voted = reply; }, false);
        },
        nullptr);
    Until([&] { return voted.find("winner") != std::string::npos; });
    StopGame();

    // Weeks later: results, a gift, a question, and the first deal.
    server->Control(R"({"HoursAhead": 500})");
    StartGame();
    auto ofContest = [&](auto& one) { return one.Contest && one.Contest->ContestId == contest->ContestId; };
    auto ofCareer = [](auto& one) { return one.CareerId == 1; };
    auto gift = [](auto& one) { return one.InBoxObjectType == InBoxObjectType::GIVE_AWAY; };
    auto poll = [](auto& one) { return one.Poll != nullptr; };
    Until([&] { return Letter(ofContest) && Letter(ofCareer) && Letter(gift) && Letter(poll); });
    EXPECT_GT(Collect(Letter(ofCareer)), 0);
    EXPECT_EQ(Ask::Careers()->GetCareer(2)->CareerInfo()->Status, CareerStatus::STARTED);
    Collect(Letter(ofContest));
    EXPECT_TRUE(Letter(ofContest)->IsRewarded);
    InBoxElementViewModel row;
    row.InBoxObject = Letter(gift);
    row.OnBtnClicked();
    EXPECT_TRUE(Letter(gift)->IsRead);
    std::string asked = Letter(poll)->Poll->PollId;
    ServiceManager::Instance()->PolljoyService->SendPollResponse(Letter(poll)->Poll->PollToken, "The shoes");
    std::string answers = folder.File("server/polls.json");
    Until([&] { return Files::Exists(answers) && Files::ReadText(answers).find(asked) != std::string::npos; });
    auto deals = ServiceManager::Instance()->DealService;
    Until([&] { return deals->LatestTheme() != nullptr; });
    auto deal = deals->LatestTheme()->DealList().front();
    bool paid = false;
    ServiceManager::Instance()->IAPService->Purchase(
        deal->IAPObject(), [&] { paid = true; }, nullptr);
    Until([&] { return paid; });
    EXPECT_TRUE(deal->IAPObject()->IsReceived);
    for (auto& piece : deal->DealProducts()) EXPECT_TRUE(piece->IsOwned());
    Play("wait 12");  // what is counted up on the screen

    // The same account on another phone.
    std::string purse = Purse();
    auto owned = Profile().OwenedProducts;
    StopGame();
    TakeNewPhone();
    StartGame();
    EXPECT_EQ(Purse(), purse);
    EXPECT_EQ(Profile().OwenedProducts, owned);
    EXPECT_EQ(Profile().UserLevel, 2);
    EXPECT_TRUE(wears());
    EXPECT_EQ(std::ranges::count(CharacterManager::Instance->GetEquippedItemIds(), dress->ProductId), 1);
    EXPECT_EQ(Collect(Letter(ofCareer)) + Collect(Letter(ofContest)), 0);
    StopGame();
}

namespace {

struct FullPhone : Life {
    void SetUp() override { SmallDisk::RunInOwnProcess(); }

    int Enter() {
        std::shared_ptr<DB::Contest> contest;
        ServiceManager::Instance()->ContestService->GetActiveContest([&](auto list) {
            for (auto& one : list) {
                if (!contest && one->ContestEntityInfo()->submitted_count == 0) contest = one;
            }
        });
        Until([&] { return contest != nullptr; });
        auto photo = std::make_shared<Texture2D>(64, 80, TextureFormat::RGB24);
        Show<AskForSubmitPopupView>([&](auto& model) { model.Init(contest, photo); })->OnYesBtnClicked();
        Until([&] { return contest->ContestEntityInfo()->submitted_count == 1; });
        return contest->ContestId;
    }
    std::shared_ptr<InBoxObject> ResultOf(int contestId) {
        auto of = [&](auto& one) { return one.Contest && one.Contest->ContestId == contestId; };
        Until([&] { return Letter(of) != nullptr; });
        return Letter(of);
    }
    // In a new place, so that nothing is known but what lies on the disks.
    void StartAnew() {
        std::string before = std::exchange(phone, "disk/" + std::to_string(++starts_));
        std::filesystem::rename(folder.File(before), folder.File(phone));
        StartGame();
    }
    bool IsStored() {
        const std::string& id = Profile().UserId;
        return Files::ReadText(folder.File(Format("cloud/Database/users/{0}/{1}.json", id.substr(0, 3), id))) ==
               Profile().ToJson();
    }

private:
    int starts_ = 0;
};

}  // namespace

// A new day on a full phone: she collects a prize, buys gems and enters a contest. Once there is room again the books
// agree with shop and server, whether or not anything could be stored meanwhile.
TEST_F(FullPhone, LosesNothing) {
    constexpr int Plenty = -1;
    const struct {
        int data, cloud;  // kilobytes that are left
        bool roomAgain;   // while she plays
    } cases[] = {{0, 0, true}, {0, 0, false}, {32, 32, false}, {0, Plenty, false}, {Plenty, 16, false}};
    SmallDisk data(folder.File("disk")), cloud(folder.File("cloud"));
    phone = "disk/0";
    Files::CreateFolders(folder.File(phone));
    std::filesystem::create_symlink(folder.File("cloud"), folder.File("disk/0/Cloud"));
    StartGame();
    Profile().UserLevel = 20;  // far from the next gift
    Profile().UserXP = ServiceManager::Instance()->LevelService->GetLevel(20)->TotalXp;
    int entered = Enter(), hours = 0;
    StopGame();
    for (auto& one : cases) {
        SCOPED_TRACE(Format("{0} KB for data, {1} KB for the cloud, {2}", one.data, one.cloud, one.roomAgain));
        server->Control(R"({"HoursAhead": )" + std::to_string(hours += 500) + "}");
        if (one.data != Plenty) data.Leave(one.data);
        if (one.cloud != Plenty) cloud.Leave(one.cloud);
        StartAnew();
        if (one.cloud == 0) Play("until PopupView\ntap PopupView/YesBtn\nwait 1");  // "No Room Left"
        int coins = Profile().Coin, gems = Profile().Gem;
        auto result = ResultOf(entered);
        int prize = Collect(result);
        auto garment = result->Contest->RewardProduct();
        bool won = garment && garment->IsOwned();
        auto pack = Ask::Catalogue()->GetIAPList().front();
        bool answered = false;
        auto answer = [&] { answered = true; };
        ServiceManager::Instance()->IAPService->Purchase(pack->IAPObject(), answer, answer);
        Until([&] { return answered; });
        int bought = Profile().Gem - gems;
        int next = Enter();
        if (one.roomAgain) {
            data.Clear(), cloud.Clear();
            Until([&] { return IsStored(); });
        }
        int coinsForEntry = Profile().Coin - coins - prize, gemsForEntry = Profile().Gem - gems - bought;
        StopGame();
        data.Clear(), cloud.Clear();
        StartAnew();
        Play("wait 3");
        result = ResultOf(entered);
        Collect(result);
        auto entry = Player().GetContestEntityInfo(next);  // comes with what it pays, or not at all
        EXPECT_EQ(Profile().Coin, coins + prize + (entry ? coinsForEntry : 0));
        EXPECT_EQ(Profile().Gem, gems + bought + (entry ? gemsForEntry : 0));
        EXPECT_EQ(garment && garment->IsOwned(), won);
        std::string shop = folder.File("cloud/purchases.json");
        EXPECT_TRUE(!Files::Exists(shop) || Files::ReadText(shop) == "{}");
        EXPECT_TRUE(entry || !(one.roomAgain || one.cloud == Plenty));
        entered = entry ? next : Enter();
        StopGame();
    }
}
