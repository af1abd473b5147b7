// Phones end games without a word. A child process stores preferences and replaces files as fast as it can until it is
// killed; then everything that it had finished must be there, and nothing may be half done.

#include <signal.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <random>

#include "core/PreferencesDB.h"
#include "engine/file/Files.h"
#include "support/Testing.h"

using engine::Files;
using Kovrel::IO::PreferencesDB;

namespace {

constexpr int Keys = 300, Documents = 8;

// Versions of one text: the one that was begun last, and the last one that was finished.
struct Versions {
    std::atomic<int> begun = 0, finished = 0;
};
// Shared by both processes, so that it outlives the child.
struct Progress {
    Versions keys[Keys], documents[Documents];
    std::atomic<int> writes = 0;
};

std::string Text(int which, int version, size_t most) {
    if (version == 0) return "";
    return std::to_string(version) + std::string(size_t(which * 7919 + version * 104729) % most, '.');
}
std::string KeyText(int key, int version) {
    return Text(key, version, 900);
}
std::string DocumentText(int document, int version) {
    return Text(document, version, 300000);
}
std::string Key(int key) {
    return "key" + std::to_string(key);
}

[[noreturn]] void WriteUntilKilled(const std::string& folder, Progress& progress, unsigned seed) {
    std::mt19937 random(seed);
    PreferencesDB store;
    store.OpenOrCreate(folder + "/userPref.db");
    for (int step = 0;; ++step) {
        int key = int(random() % Keys), document = int(random() % Documents);
        Versions& versions = step % 50 == 0 ? progress.documents[document] : progress.keys[key];
        int version = ++versions.begun;
        if (step % 50 == 0) {
            Files::Write(folder + "/" + std::to_string(document), DocumentText(document, version));
        } else {
            store.SetString(Key(key), KeyText(key, version));
        }
        versions.finished = version;
        ++progress.writes;
    }
}

void ExpectOldOrNew(Versions& versions, const std::string& found, std::string (*text)(int, int), int which) {
    if (found != text(which, versions.finished)) {
        ASSERT_EQ(found, text(which, versions.begun)) << which << " after " << versions.finished;
        versions.finished = versions.begun.load();
    }
    versions.begun = versions.finished.load();
}

TEST(KilledProcess, LeavesWholeFilesAndEveryStoredPreference) {
    TestFolder folder;
    void* shared = mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    ASSERT_NE(shared, MAP_FAILED);
    auto& progress = *new (shared) Progress();
    std::mt19937 random(std::random_device{}());
    for (unsigned round = 0; round < 40 && !HasFatalFailure(); ++round) {
        pid_t child = fork();
        if (child == 0) WriteUntilKilled(folder.Path().string(), progress, round);
        int enough = progress.writes + int(random() % 200);
        while (progress.writes < enough) usleep(50);
        usleep(useconds_t(random() % 500));  // in the middle of one
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);

        PreferencesDB store;
        store.OpenOrCreate(folder.File("userPref.db"));
        for (int i = 0; i < Keys; ++i) {
            ExpectOldOrNew(progress.keys[i], store.GetString(Key(i), "").value(), KeyText, i);
        }
        store.Close();
        for (int i = 0; i < Documents; ++i) {
            std::string file = folder.File(std::to_string(i));
            ExpectOldOrNew(progress.documents[i], Files::Exists(file) ? Files::ReadText(file) : "", DocumentText, i);
        }
    }
    EXPECT_FALSE(Files::Exists(folder.File("playerPrefs_crash.db")));  // nothing had to be repaired
    int stored = 0;
    for (Versions& versions : progress.keys) stored += versions.finished;
    EXPECT_GT(stored, 100);
    munmap(shared, sizeof(Progress));
}

}  // namespace
