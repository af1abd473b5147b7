// Profiles as files below the player's cloud folder, which several phones of hers may share. One worker writes them; of
// several changes of the same file it writes what they come to. What can't be written waits, and is tried again. With a
// file "profiles-offline" beside that folder this phone has no line to them.
#include "platform/ProfileDatabase.h"

#include <atomic>
#include <condition_variable>
#include <mutex>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Content.h"
#include "engine/file/Files.h"
#include "engine/file/HeldFile.h"
#include "engine/file/Json.h"
#include "engine/run/Threads.h"
#include "engine/run/Tween.h"
#include "platform/local/LocalCloud.h"

using namespace engine;

namespace {

class LocalProfileDatabase : public ProfileDatabase {
public:
    Task<std::string> Read(const std::string& path) override {
        return Run([this, path] {
            std::string text = Now(FileOf(path));
            return text.empty() ? OfRival(path.substr(path.rfind('/') + 1)) : text;
        });
    }
    Task<std::string> Open(const std::string& path) override {
        return Run([this, file = FileOf(path)] {
            while (true) {
                // What still waits was done before another phone played, or is hers. Later nobody could tell.
                std::unique_lock hold(lock_);
                TakeTurn(hold);
                hold.unlock();
                WriteAll();
                std::string text = Now(file);
                const int64_t session = SessionOf(TryParseJson(text));
                hold.lock();
                // What waits goes on from the session that is stored.
                if (!waiting_.Contains(file)) sessions_[file] = std::max<int64_t>(session, 0);
                if (session < 1) return text;
                TakeTurn(hold);
                auto counted =
                    Add(file, [&](Change& change) { change.children.Set("Session", std::to_string(session + 1)); });
                hold.unlock();
                WriteAll();
                if (counted.IsDone() && counted.Result() != Outcome::Stored) continue;  // another phone was faster
                // Without room it waits like any other change, and keeps no other phone out until it is stored.
                hold.lock();
                if (auto* change = waiting_.Find(file); change && !change->base) change->base = Stored(file);
                hold.unlock();
                return Now(file);
            }
        });
    }
    Task<Outcome> Write(const std::string& path, std::string json) override {
        return Put(FileOf(path), [&](Change& change) {
            change.text = std::move(json);
            change.children.clear();
        });
    }
    Task<Outcome> Update(const std::string& path, Children children) override {
        return Put(FileOf(path), [&](Change& change) {
            for (auto& [name, json] : children) change.children.Set(name, std::move(json));
        });
    }
    void Remove(const std::string& path) override { Write(path, ""); }
    void Flush() override {
        std::unique_lock hold(lock_);
        Begin();
        idle_.wait(hold, [this] { return !working_; });
    }
    void KeepCopy(const std::string& path) override {
        RunOnPool([file = FileOf(path), copy = CopyOf(FileOf(path))] {
            // The profile itself needs what little room there may be.
            Guarded([&] {
                if (!Files::Exists(file)) return;  // a rival's
                if (Files::HasRoom(Files::Folder(file), Files::Size(file) + Spare)) Files::Copy(file, copy);
            });
        });
    }
    Task<std::string> ReadCopy(const std::string& path) override {
        return Run([copy = CopyOf(FileOf(path))] { return Stored(copy); });
    }

private:
    static constexpr float TryAgainAfter = 3;    // seconds
    static constexpr int64_t Spare = 64 * 1024;  // what folders and the disk's own lists take

    static std::string FileOf(const std::string& path) { return LocalCloud("Database/" + path + ".json"); }
    static std::string CopyOf(const std::string& file) { return file + ".last"; }
    // Those who take part in the local server's contests play on no phone.
    static std::string OfRival(std::string_view id) {
        const Value players = ReadJsonFile(Content::File("server/players.json"));
        for (const Value& player : *players.List()) {
            if (player.Map()->At("Id").ToText() == id) return WriteJson(player.Map()->At("Profile"));
        }
        return "";
    }

    // All that was asked of a document since it was written last.
    struct Change {
        std::optional<std::string> text;  // the whole one; "" deletes it
        Children children;                // on top of that, or of what is stored
        std::optional<std::string> base;  // the only document that may be changed, if set
        int calls = 0;
        TaskSource<Outcome> done;

        // Makes the stored text the new one, unless that can't be. `known` is the session that this phone has opened or
        // stored last, if any.
        Outcome On(std::string& stored, std::optional<int64_t>& known) const {
            const auto before = TryParseJson(stored);
            if (base && stored != *base) {
                known = SessionOf(before) - 1;  // also for what comes later
                return Outcome::Overtaken;
            }
            if (text == "") {
                if (known && SessionOf(before) > *known) return Outcome::Overtaken;
                return stored.clear(), Outcome::Stored;
            }
            Value document = text ? ParseJson(*text) : before && before->Map() ? *before : ValueMap();
            for (auto& [name, json] : children) {
                size_t slash = name.find('/');
                Value& child = (*document.Map())[name.substr(0, slash)];
                slash == name.npos ? void(child = ParseJson(json))
                                   : SetRecord(child, std::stoul(name.substr(slash + 1)), ParseJson(json));
            }
            const int64_t session = SessionOf(document), last = known.value_or(session);
            if (SessionOf(before) > last) return Outcome::Overtaken;
            if (SessionOf(before) < last && !text) return Outcome::Missing;
            stored = WriteJson(document);
            known = session;
            return Outcome::Stored;
        }
        static void SetRecord(Value& list, size_t at, Value record) {
            if (!list.List()) list = ValueList();
            ValueList& records = *list.List();
            records.resize(std::max(records.size(), at + 1));
            records[at] = std::move(record);
            while (!records.empty() && records.back().IsNone()) records.pop_back();
        }
    };
    // -1: none.
    static int64_t SessionOf(const std::optional<Value>& document) {
        const Value* session = document && document->Map() ? document->Map()->Find("Session") : nullptr;
        return session ? session->ToInt() : -1;
    }

    static std::string Stored(const std::string& file) {
        if (Files::Exists(ProjectPath::PersistentDataPath() + "/profiles-offline")) throw IoError("There is no line");
        return Files::Exists(file) ? Files::ReadText(file) : "";
    }
    std::string Now(const std::string& file) {
        std::unique_lock hold(lock_);
        auto waiting = waiting_.Contains(file) ? std::optional(waiting_.At(file)) : std::nullopt;
        auto known = sessions_[file];
        hold.unlock();
        std::string text = Stored(file);
        if (waiting) waiting->On(text, known);
        return text;
    }
    template <class F>
    Task<Outcome> Add(const std::string& file, F&& add) {
        Change& change = waiting_[file];
        add(change);
        ++change.calls;
        return change.done.Task();
    }
    template <class F>
    Task<Outcome> Put(const std::string& file, F&& add) {
        std::lock_guard hold(lock_);
        auto outcome = Add(file, add);
        Begin();
        return outcome;
    }
    void Begin() {
        if (!waiting_.empty() && !std::exchange(working_, true)) RunOnPool([this] { WriteAll(); });
    }
    void TakeTurn(std::unique_lock<std::mutex>& hold) {
        idle_.wait(hold, [this] { return !std::exchange(working_, true); });
    }
    void WriteAll() {
        std::unique_lock hold(lock_);
        bool tried = true;
        while (tried && !waiting_.empty()) {
            auto [file, change] = *waiting_.begin();
            auto known = sessions_[file];
            hold.unlock();
            std::string text;
            auto outcome = Outcome::Stored;
            tried = Guarded([&] { outcome = Apply(file, change, known, text); });
            if (!tried) TryAgain(!Files::HasRoom(Files::Folder(file), int64_t(text.size()) + Spare));
            hold.lock();
            if (tried) sessions_[file] = known;
            // More may have come in the meantime.
            if (auto* now = waiting_.Find(file); tried && now) {
                if (outcome == Outcome::Stored) now->base.reset();
                if (now->calls != change.calls) continue;
                waiting_.Remove(file);
                change.done.Complete(outcome);
            }
        }
        if (tried) outOfRoom_ = false;
        working_ = false;
        idle_.notify_all();
    }
    // Nobody else changes it between the look at its Session and the new text.
    static Outcome Apply(const std::string& file, const Change& change, std::optional<int64_t>& known,
                         std::string& text) {
        HeldFile hold(file + ".lock", true);
        text = Stored(file);
        Outcome outcome = change.On(text, known);
        if (outcome != Outcome::Stored) return outcome;
        if (!text.empty()) return Files::Write(file, text), outcome;
        Files::Delete(file);
        Files::Delete(CopyOf(file));
        return outcome;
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
    OrderedMap<std::string, Change> waiting_;                   // by file
    OrderedMap<std::string, std::optional<int64_t>> sessions_;  // that this phone has opened or stored last
    bool working_ = false;
    std::atomic<bool> outOfRoom_ = false;
    Tween retry_;
};

}  // namespace

std::shared_ptr<ProfileDatabase> ProfileDatabase::Default() {
    static auto database = std::make_shared<LocalProfileDatabase>();
    return database;
}
