// Profiles as files below the player's cloud folder. One worker writes them; of several texts for the same file it only
// writes the last.
#include "platform/ProfileDatabase.h"

#include <condition_variable>
#include <mutex>

#include "engine/base/Log.h"
#include "engine/base/OrderedMap.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"
#include "engine/run/Threads.h"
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
    void Flush() override {
        std::unique_lock hold(lock_);
        idle_.wait(hold, [this] { return !working_; });
    }

private:
    static std::string FileOf(const std::string& path) { return LocalCloud("Database/" + path + ".json"); }

    std::string Now(const std::string& file) {
        std::lock_guard hold(lock_);
        if (auto* waiting = waiting_.Find(file)) return *waiting;
        return Files::Exists(file) ? Files::ReadText(file) : "";
    }
    void Put(const std::string& file, std::string text) {
        std::lock_guard hold(lock_);
        waiting_.Set(file, std::move(text));
        if (!std::exchange(working_, true)) RunOnPool([this] { WriteAll(); });
    }
    void WriteAll() {
        std::unique_lock hold(lock_);
        while (!waiting_.empty()) {
            auto [file, text] = *waiting_.begin();
            hold.unlock();
            try {
                text.empty() ? void(Files::Delete(file)) : Files::Write(file, text);
            } catch (const std::exception& e) {  // a full disk; the next change writes everything again
                Log::Error(std::string("The profile can't be written: ") + e.what());
            }
            hold.lock();
            // A newer text may have come in the meantime.
            if (auto* now = waiting_.Find(file); now && *now == text) waiting_.Remove(file);
        }
        working_ = false;
        idle_.notify_all();
    }

    std::mutex lock_;
    std::condition_variable idle_;
    OrderedMap<std::string, std::string> waiting_;  // texts by file; "" deletes it
    bool working_ = false;
};

}  // namespace

std::shared_ptr<ProfileDatabase> ProfileDatabase::Default() {
    static auto database = std::make_shared<LocalProfileDatabase>();
    return database;
}
