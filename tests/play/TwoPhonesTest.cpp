// She has a phone and a tablet, and the game open on both. Each is a process of its own; they share her account, the
// shop and the servers. Whatever she does where, and on whatever line, nothing that she paid for is lost.

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <random>

#include "data/Career.h"
#include "engine/base/Errors.h"
#include "engine/file/Json.h"
#include "platform/local/LocalAppStore.h"
#include "play/KnownPlayer.h"
#include "screens/shell/DailyBonusView.h"
#include "screens/store/IAPElementView.h"
#include "services/AppDataService.h"
#include "services/ContestService.h"
#include "services/IAPService.h"
#include "support/FullDisk.h"

using namespace engine;
using namespace Kovrel::KVS;

namespace {

constexpr const char* Told = "PLAYS_FOR_A_TEST";  // "socket port folder"

// One of them. It runs the same test, whose fixture there does what it is told.
class Device {
public:
    Device(const std::string& folder, int port) {
        int ends[2];
        socketpair(AF_UNIX, SOCK_SEQPACKET, 0, ends);
        fcntl(ends[0], F_SETFD, FD_CLOEXEC);
        line_ = ends[0];
        std::string told = Format("{0}={1} {2} {3}", Told, ends[1], port, folder);
        std::vector<char*> settings{told.data()};
        for (char** one = environ; *one; ++one) settings.push_back(*one);
        settings.push_back(nullptr);
        auto& test = *testing::UnitTest::GetInstance()->current_test_info();
        std::string name = Format("--gtest_filter={0}.{1}", test.test_suite_name(), test.name());
        char* words[] = {const_cast<char*>("device"), name.data(), nullptr};
        EXPECT_EQ(posix_spawn(&process_, "/proc/self/exe", nullptr, nullptr, words, settings.data()), 0);
        close(ends[1]);
    }
    ~Device() {
        kill(process_, SIGKILL);
        waitpid(process_, nullptr, 0);
        close(line_);
    }
    // What she does there; until it is done.
    std::string Do(const std::string& wish) {
        Ask(wish);
        return Answer();
    }
    void Ask(const std::string& wish) {
        if (!std::exchange(open_, true)) Answer();
        send(line_, wish.data(), wish.size(), MSG_NOSIGNAL);
    }
    std::string Answer() {
        char text[1000];
        ssize_t size = recv(line_, text, sizeof(text), 0);
        return size > 0 ? std::string(text, size_t(size)) : "gone";
    }

private:
    pid_t process_ = 0;
    int line_ = -1;
    bool open_ = false;
};

struct TwoPhones : KnownPlayer {
    void SetUp() override {
        const char* told = getenv(Told);
        if (!told) return;
        auto words = Split(told, " ");
        port = std::stoi(words[1]);
        phone = words[2];
        server.reset();
        Follow(std::stoi(words[0]));
        _exit(0);
    }
    void Follow(int line) {
        Begin();
        auto answer = [&](const std::string& text) { send(line, text.data(), text.size(), MSG_NOSIGNAL); };
        answer(Do("come in"));
        char wish[100];
        while (ssize_t size = recv(line, wish, sizeof(wish), MSG_DONTWAIT)) {
            if (size > 0) {
                answer(Do({wish, size_t(size)}));
            } else {
                Loop::Step(0.1);
                usleep(10'000);
            }
        }
    }
    std::string Do(const std::string& wish) {
        const std::map<std::string, std::function<void()>> ways{
            {"come in", [this] { ComeIn(); }},
            {"take", [this] { Take(); }},
            {"save", [] { Player().Save(); }},
            {"pay", Pay},
            {"exchange", Exchange},
            {"enter", [this] { EnterContest(); }},
            {"gift", [] { std::make_shared<DailyBonusViewModel>()->OnCollectBtnClicked(); }},
            {"full", [this] { disk.emplace(); }},
            {"room", [this] { disk.reset(); }},
            {"put away", [] { Loop::Pause(true); }},
            {"pick up", [] { Loop::Pause(false); }},
            {"sleep", [] {
                 Loop::Pause(true);
                 Loop::Step(24 * 3600);
                 Loop::Pause(false);
             }}};
        try {
            auto way = ways.find(wish);
            way == ways.end() ? Play(wish) : way->second();
            Play("wait 2");
            return Purse();
        } catch (const std::exception& e) {
            return e.what();
        }
    }
    // Without a line it says so, and she tries again.
    void ComeIn() {
        for (int i = 0; i < 20 && !Sees("HUDView"); ++i)
            Play(Sees("PopupView/YesBtn") ? "tap PopupView/YesBtn" : "wait 2");
        Play("until HUDView");
        Listen();
    }
    // In her hand. Whatever she does saves: so one that the other has overtaken notices, and goes on from there.
    void Take() {
        ScriptPlayer::Tap({1, 1});
        if (Sees("HUDView")) Player().Save();
        Play("wait 3");
        ComeIn();
    }
    static void Pay() {
        LocalAppStore::AskPlayer = nullptr;
        auto packs = Ask::Catalogue()->GetIAPList();
        auto gems = std::ranges::find_if(packs, [](auto& one) { return one->Gain == 115; });
        ServiceManager::Instance()->IAPService->Purchase((*gems)->IAPObject(), nullptr, nullptr);
    }
    static void Exchange() {
        IAPElementViewModel offer;
        offer.Convertion = Ask::Catalogue()->GetConvertionList().front();
        offer.OnBtnClicked();
    }
    void EnterContest() {
        if (Files::Exists(ProjectPath::PersistentDataPath() + "/profiles-offline")) return;
        std::shared_ptr<DB::Contest> next;
        Await([&](auto done) {
            ServiceManager::Instance()->ContestService->GetActiveContest([&, done](auto open) {
                for (auto& contest : open) {
                    if (!next && !Player().GetContestEntityInfo(contest->ContestId)) next = contest;
                }
                done();
            });
        });
        if (!next) return;
        auto entry = next->ContestEntityInfo();
        entry->FeePaid = true;
        Player().UpdateContestEntityInfo(entry);
        SendIn(next);
    }

    std::string FolderOf(const std::string& name) {
        std::string own = folder.File(name);
        if (!Files::FolderExists(own)) {
            Files::CreateFolders(own);
            std::filesystem::create_symlink(folder.File("player/Cloud"), own + "/Cloud");
        }
        return own;
    }
    std::shared_ptr<UserData> Stored() const {
        auto profile = std::make_shared<UserData>(id);
        profile->TakeJson(
            Files::ReadText(folder.File(Format("player/Cloud/Database/users/{0}/{1}.json", id.substr(0, 3), id))));
        return profile;
    }
    // The profile has what the shop was paid for and what the contest server took, and the money fits.
    void CheckBooks() const {
        auto profile = Stored();
        std::multiset<std::string> paid, bought;
        auto read = [&](const char* file, const char* none) {
            return Files::Exists(folder.File(file)) ? Files::ReadText(folder.File(file)) : none;
        };
        for (auto& line : Split(read("player/Cloud/payments.log", ""), "\n", true))
            paid.insert(line.substr(line.find(' ') + 1));
        for (auto& pack : profile->IAPObjectList) {
            bought.insert(pack->EarlierReceipts.begin(), pack->EarlierReceipts.end());
            bought.insert(pack->Receipt);
        }
        EXPECT_EQ(bought, paid);
        EXPECT_EQ(read("player/Cloud/purchases.json", "{}"), "{}");
        std::set<int64_t> taken, known;
        Value entries = ParseJson(read("server/entries.json", R"({"Entries": []})"));
        for (auto& one : *entries.Map()->At("Entries").List()) taken.insert(one.Map()->At("ContestId").ToInt());
        for (auto& one : profile->ContestEntityInfoList) {
            if (one->submitted_count > 0) known.insert(one->contest_id);
        }
        EXPECT_EQ(known, taken);
        int gifts = profile->CollectDailyBonusCount - before->CollectDailyBonusCount;
        int gems = before->Gem + 115 * int(bought.size()) + 2 * gifts, exchanged = (gems - profile->Gem) / 10;
        EXPECT_EQ(profile->Gem, gems - 10 * exchanged);
        EXPECT_EQ(profile->Coin, before->Coin + 500 * exchanged + 100 * gifts + 50 * int(known.size()));
    }

    std::string id;
    std::shared_ptr<UserData> before;
    std::optional<FullDisk> disk;
};

}  // namespace

// What she does on one isn't undone by the other, which has the game open.
TEST_F(TwoPhones, TheLastOneCounts) {
    Know(5);
    SendIn(Ask::Careers()->GetCareer(6));
    id = Player().UserData->UserId;
    End();
    before = Stored();
    Device tablet(FolderOf("tablet"), port), phone(FolderOf("phone"), port);
    const std::string noLine = folder.File("tablet/profiles-offline");
    const struct {
        const char *name, *before;
        std::function<void()> after;
    } cases[] = {{"She takes the gift of the day there", "wait 1", [&] { tablet.Do("gift"); }},
                 {"A result falls due there", "wait 1", [&] { tablet.Do("wait 300"); }},
                 {"She picks it up where there is no line", "put away", [&] {
                      Files::Write(noLine, std::string_view());
                      tablet.Do("pick up");
                      tablet.Do("gift");
                      Files::Delete(noLine);
                      tablet.Do("wait 10");
                  }}};
    for (auto& one : cases) {
        SCOPED_TRACE(one.name);
        tablet.Do("take");
        tablet.Do(one.before);
        phone.Do("take");
        phone.Do("pay");
        std::string purse = phone.Do("enter");
        one.after();
        CheckBooks();
        EXPECT_EQ(tablet.Do("take"), purse);
    }
    // What the judges took from one without room takes part.
    for (auto wish : {"take", "full", "take", "enter"}) tablet.Do(wish);
    phone.Do("take");
    for (auto wish : {"room", "wait 10", "take"}) tablet.Do(wish);
    CheckBooks();
    // While nobody touches them, neither takes it from the other.
    tablet.Do("wait 5");
    int session = Stored()->Session;
    for (int i = 0; i < 2; ++i) phone.Do("save"), tablet.Do("save");
    EXPECT_EQ(Stored()->Session, session);
}

namespace {

struct Evenings : TwoPhones {
    static int Number(const char* variable, int otherwise) {
        const char* set = getenv(variable);
        return set ? std::stoi(set) : otherwise;
    }
    bool OneIn(unsigned chances) { return random() % chances == 0; }
    std::string NoLine(size_t at) { return FolderOf(at ? "phone" : "tablet") + "/profiles-offline"; }
    void Start(size_t at) {
        devices[at] = nullptr;
        devices[at] = std::make_unique<Device>(FolderOf(at ? "phone" : "tablet"), port);
    }
    const char* Wish(size_t at) {
        constexpr const char* Wishes[] = {"pay",  "pay",      "exchange", "enter",  "gift",
                                          "take", "put away", "pick up",  "wait 60"};
        const char* wish = Wishes[random() % std::size(Wishes)];
        way += Format(" {0} {1},", at ? "phone" : "tablet", wish);
        return wish;
    }
    void DoSomething() {
        const size_t at = random() % 2, other = 1 - at;
        if (!devices[at]) Start(at);
        Device& device = *devices[at];
        if (OneIn(10)) {
            way += " both start,";
            for (auto& one : devices) one = nullptr;
            Start(0), Start(1);
        } else if (OneIn(10)) {
            way += at ? " phone's line," : " tablet's line,";
            if (!Files::Delete(NoLine(at))) Files::Write(NoLine(at), std::string_view());
        } else if (OneIn(10)) {
            device.Do("take");
            device.Ask(Wish(at));
            usleep(useconds_t(random() % 1'000'000));
            way += at ? " phone killed," : " tablet killed,";
            devices[at] = nullptr;
        } else if (devices[other] && OneIn(2)) {
            way += " at once";
            device.Ask(Wish(at));
            devices[other]->Ask(Wish(other));
            device.Answer(), devices[other]->Answer();
        } else {
            device.Do("pick up");
            device.Do("take");
            device.Do(Wish(at));
        }
    }
    // All is stored and told in the end, and whoever plays next has everything.
    void Close() {
        const size_t at = random() % 2;
        if (!devices[at]) Start(at);
        Files::Delete(NoLine(0)), Files::Delete(NoLine(1));
        for (auto& one : devices) {
            if (one) one->Do("pick up"), one->Do("wait 10");
        }
        devices[at]->Do("take");
        Start(at);
        std::string purse = devices[at]->Do("wait 5");
        CheckBooks();
        EXPECT_EQ(devices[1 - at] ? devices[1 - at]->Do("take") : purse, purse);
    }

    std::mt19937 random{unsigned(Number("SEED", 1))};
    std::unique_ptr<Device> devices[2];  // the tablet and the phone
    std::string way;
};

}  // namespace

// In turns and at once; now and then one has no line, or the game is killed there. SEED=7 plays others, EVENINGS=20
// more of them.
TEST_F(Evenings, TheBooksBalance) {
    Know(5);
    id = Player().UserData->UserId;
    End();
    before = Stored();
    for (int evening = 1; evening <= Number("EVENINGS", 1) && !HasFailure(); ++evening) {
        server->Control(R"({"HoursAhead": )" + std::to_string(24 * evening) + "}");
        for (auto& one : devices) {
            if (one) one->Do("sleep");
        }
        way.clear();
        for (int i = 0; i < 8; ++i) DoSomething();
        SCOPED_TRACE(Format("evening {0}:{1}", evening, way));
        Close();
    }
}
