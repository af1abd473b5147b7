// She has a phone and a tablet, and the game open on both. Each is a process of its own; they share her account, the
// shop and the servers. Whatever she does where, and on whatever line, nothing that she paid for is lost.

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include "data/Career.h"
#include "engine/base/Errors.h"
#include "engine/file/Json.h"
#include "platform/local/LocalAppStore.h"
#include "play/KnownPlayer.h"
#include "services/AppDataService.h"
#include "services/ContestService.h"
#include "services/IAPService.h"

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
        Answer();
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
    void Ask(const std::string& wish) { send(line_, wish.data(), wish.size(), MSG_NOSIGNAL); }
    std::string Answer() {
        char text[1000];
        ssize_t size = recv(line_, text, sizeof(text), 0);
        return size > 0 ? std::string(text, size_t(size)) : "gone";
    }

private:
    pid_t process_ = 0;
    int line_ = -1;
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
        Play("until HUDView");
        Listen();
        auto answer = [&](const std::string& text) { send(line, text.data(), text.size(), MSG_NOSIGNAL); };
        answer("open");
        char wish[100];
        while (ssize_t size = recv(line, wish, sizeof(wish), MSG_DONTWAIT)) {
            if (size < 0) {
                Loop::Step(0.1);
                usleep(10'000);
                continue;
            }
            try {
                answer(Do({wish, size_t(size)}));
            } catch (const std::exception& e) {
                answer(e.what());
            }
        }
    }
    std::string Do(const std::string& wish) {
        const std::map<std::string, std::function<void()>> ways{
            {"pay", Pay},
            {"enter", [this] { EnterContest(); }},
            {"take", [this] { Take(); }},
            {"put away", [] { Loop::Pause(true); }},
            {"pick up", [] { Loop::Pause(false); }},
            {"gift", [this] { Play("tap AddBtn\nwait 1\ntap DailyRewardsBtn\nwait 1\ntap CollectBtn\nwait 3"); }}};
        auto way = ways.find(wish);
        way == ways.end() ? Play(wish) : way->second();
        return Purse();
    }
    // In her hand. Whatever she does saves: so one that the other has overtaken notices, and goes on from there.
    void Take() {
        ScriptPlayer::Tap({1, 1});
        Player().Save();
        Play("wait 3\nuntil HUDView");
        Listen();
    }
    static void Pay() {
        LocalAppStore::AskPlayer = nullptr;
        auto packs = Ask::Catalogue()->GetIAPList();
        auto gems = std::ranges::find_if(packs, [](auto& one) { return one->Gain == 115; });
        Await([&](auto done) { ServiceManager::Instance()->IAPService->Purchase((*gems)->IAPObject(), done, done); });
    }
    void EnterContest() {
        std::shared_ptr<DB::Contest> next;
        Await([&](auto done) {
            ServiceManager::Instance()->ContestService->GetActiveContest([&, done](auto open) {
                for (auto& contest : open) {
                    if (!next && !Player().GetContestEntityInfo(contest->ContestId)) next = contest;
                }
                done();
            });
        });
        if (next) SendIn(next);
    }

    Device Open(const std::string& name) {
        std::string own = folder.File(name);
        if (!Files::FolderExists(own)) {
            Files::CreateFolders(own);
            std::filesystem::create_symlink(folder.File("player/Cloud"), own + "/Cloud");
        }
        return Device(own, port);
    }
    std::shared_ptr<UserData> Stored() const {
        auto profile = std::make_shared<UserData>(id);
        profile->TakeJson(
            Files::ReadText(folder.File(Format("player/Cloud/Database/users/{0}/{1}.json", id.substr(0, 3), id))));
        return profile;
    }
    // The profile has what the shop was paid for and what the contest server took.
    void CheckBooks(int paid) const {
        auto profile = Stored();
        int bought = 0;
        for (auto& pack : profile->IAPObjectList) bought += pack->BuyCount;
        EXPECT_EQ(bought, paid);
        EXPECT_EQ(Files::ReadText(folder.File("player/Cloud/purchases.json")), "{}");
        std::set<int64_t> taken, known;
        Value server = ReadJsonFile(folder.File("server/entries.json"));
        for (auto& one : *server.Map()->At("Entries").List()) taken.insert(one.Map()->At("ContestId").ToInt());
        for (auto& one : profile->ContestEntityInfoList) {
            if (one->submitted_count > 0) known.insert(one->contest_id);
        }
        EXPECT_EQ(known, taken);
    }

    std::string id;
};

}  // namespace

// What she does on one isn't undone by the other, which has the game open.
TEST_F(TwoPhones, TheLastOneCounts) {
    Know(5);
    SendIn(Ask::Careers()->GetCareer(6));
    id = Player().UserData->UserId;
    End();
    auto tablet = Open("tablet"), phone = Open("phone");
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
    int paid = 0;
    for (auto& one : cases) {
        SCOPED_TRACE(one.name);
        tablet.Do("take");
        tablet.Do(one.before);
        phone.Do("take");
        phone.Do("pay");
        std::string purse = phone.Do("enter");
        one.after();
        CheckBooks(++paid);
        EXPECT_EQ(tablet.Do("take"), purse);
    }
}
