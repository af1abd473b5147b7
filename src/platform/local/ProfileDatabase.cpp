// Profiles as files below the player's cloud folder. One worker writes them; of several texts for the same file it only
// writes the last. What can't be written waits, and is tried again.
#include "platform/ProfileDatabase.h"

#include <atomic>
#include <condition_variable>
#include <mutex>

#include "engine/base/Log.h"
#include "engine/base/OrderedMap.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"
#include "engine/run/Threads.h"
#include "engine/run/Tween.h"
#include "platform/local/LocalCloud.h"

using namespace engine;

namespace {

class LocalProfileDatabase : public ProfileDatabase {
public:
    Task<std::string> Read(const std::string& path) override {
        return Run([this, file = FileOf(path)] { return Now(file); });
    }
    void Write(const std::string& path, std::string json) override { Put(FileOf(path), std::move(json)); }
    void Update(const std::string& path, const std::string& child, const Value& value, bool join) override {
        const std::string file = FileOf(path), text = Now(file);
        Value document = text.empty() ? Value(ValueMap()) : ParseJson(text);
        Value& place = (*document.Map())[child];
        if (join && place.Map() && value.Map()) {
            for (auto& [name, one] : *value.Map()) place.Map()->Set(name, one);
        } else {
            place = value;
        }
        Put(file, WriteJson(document));
    }
    void Remove(const std::string& path) override { Put(FileOf(path), ""); }
    bool Flush() override {
        std::unique_lock hold(lock_);
        Begin();
        idle_.wait(hold, [this] { return !working_; });
        return waiting_.empty();
    }
    void KeepCopy(const std::string& path) override {
        RunOnPool([file = FileOf(path), copy = CopyOf(FileOf(path))] {
            // The profile itself needs what little room there may be.
            Guarded([&] {
                if (Files::HasRoom(Files::Folder(file), Files::Size(file) + Spare)) Files::Copy(file, copy);
            });
        });
    }
    Task<std::string> ReadCopy(const std::string& path) override {
        return Run([copy = CopyOf(FileOf(path))] { return Files::Exists(copy) ? Files::ReadText(copy) : ""; });
    }

private:
    static constexpr float TryAgainAfter = 3;    // seconds
    static constexpr int64_t Spare = 64 * 1024;  // what folders and the disk's own lists take

    static std::string FileOf(const std::string& path) { return LocalCloud("Database/" + path + ".json"); }
    static std::string CopyOf(const std::string& file) { return file + ".last"; }

    std::string Now(const std::string& file) {
        std::lock_guard hold(lock_);
        if (auto* waiting = waiting_.Find(file)) return *waiting;
        return Files::Exists(file) ? Files::ReadText(file) : "";
    }
    void Put(const std::string& file, std::string text) {
        std::lock_guard hold(lock_);
        waiting_.Set(file, std::move(text));
        Begin();
    }
    void Begin() {
        if (!waiting_.empty() && !std::exchange(working_, true)) RunOnPool([this] { WriteAll(); });
    }
    void WriteAll() {
        std::unique_lock hold(lock_);
        bool stored = true;
        while (stored && !waiting_.empty()) {
            auto [file, text] = *waiting_.begin();
            hold.unlock();
            stored = Guarded([&] {
                if (!text.empty()) return Files::Write(file, text);
                Files::Delete(file);
                Files::Delete(CopyOf(file));
            });
            if (!stored) TryAgain(!Files::HasRoom(Files::Folder(file), int64_t(text.size()) + Spare));
            hold.lock();
            // A newer text may have come in the meantime.
            if (auto* now = waiting_.Find(file); stored && now && *now == text) waiting_.Remove(file);
        }
        if (stored) outOfRoom_ = false;
        working_ = false;
        idle_.notify_all();
    }
    void TryAgain(bool noRoom) {
        bool tell = noRoom && !outOfRoom_.exchange(true);
        PostToMain([this, tell] {
            if (tell) OutOfRoom();
            retry_.Kill();
            retry_ = Tween::Run(
                TryAgainAfter, [] {}, [](float) {});
            retry_.OnComplete([this] {
                std::lock_guard hold(lock_);
                Begin();
            });
        });
    }

    std::mutex lock_;
    std::condition_variable idle_;
    OrderedMap<std::string, std::string> waiting_;  // texts by file; "" deletes it
    bool working_ = false;
    std::atomic<bool> outOfRoom_ = false;
    Tween retry_;
};

}  // namespace

std::shared_ptr<ProfileDatabase> ProfileDatabase::Default() {
    static auto database = std::make_shared<LocalProfileDatabase>();
    return database;
}
