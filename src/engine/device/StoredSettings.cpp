/*
 * Keeps named values in memory and mirrors them to settings.json in the player's folder. The
 * getters and setters reach the values through TheStore, which loads the file at first use and
 * again when the folder is another one. Setters go through Change, which edits the map, marks it
 * changed and posts one Save for all the changes made until it runs.
 */
#include "engine/device/StoredSettings.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"
#include "engine/run/Threads.h"

namespace engine {

namespace {

struct Store {
    std::string path;
    ValueMap values;
    bool changed = false;
    bool posted = false;  // and will be written in a moment
};

void Write(Store& store) {
    Files::Write(store.path, WriteJson(store.values, JsonStyle::Indented));
    // Cleared after the write, so that a write that throws leaves the store marked and a later
    // Save tries again.
    store.changed = false;
}

// The file of the player's folder; another folder has other settings.
Store& TheStore() {
    static Store store;
    std::string path = Files::Join(Device::PlayerFolder(), "settings.json");
    if (store.path == path) return store;
    // The store still has its old path here, so waiting changes go to the folder they were made
    // for.
    if (store.changed) Guarded([&] { Write(store); });
    store = {path, {}};
    Guarded([&] {
        if (!Files::Exists(path)) return;
        Value read = ReadJsonFile(path);
        // A file whose top level is no map leaves the store empty, and the fallbacks count.
        if (read.Map()) store.values = std::move(*read.Map());
    });
    return store;
}

void Change(const std::function<void(ValueMap&)>& change) {
    Store& store = TheStore();
    change(store.values);
    // Set even when the map stayed the same, as after Delete of an unknown name; that costs one
    // write.
    store.changed = true;
    // While a save is posted, further changes just join it.
    if (std::exchange(store.posted, true)) return;
    PostToMain([] {
        TheStore().posted = false;  // without room now, the next change tries again
        StoredSettings::Save();
    });
}

}  // namespace

int StoredSettings::GetInt(std::string_view key, int fallback) {
    const Value* value = TheStore().values.Find(key);
    // The fallback serves twice: for a missing name and for a value that can't become a number.
    return value ? int(value->ToInt(fallback)) : fallback;
}
float StoredSettings::GetFloat(std::string_view key, float fallback) {
    const Value* value = TheStore().values.Find(key);
    return value ? float(value->ToNumber(fallback)) : fallback;
}
std::string StoredSettings::GetText(std::string_view key, std::string_view fallback) {
    const Value* value = TheStore().values.Find(key);
    return value ? value->ToText() : std::string(fallback);
}
void StoredSettings::SetInt(std::string_view key, int value) {
    Change([&](ValueMap& values) { values.Set(std::string(key), value); });
}
void StoredSettings::SetFloat(std::string_view key, float value) {
    Change([&](ValueMap& values) { values.Set(std::string(key), value); });
}
void StoredSettings::SetText(std::string_view key, std::string_view value) {
    Change([&](ValueMap& values) { values.Set(std::string(key), value); });
}
bool StoredSettings::Has(std::string_view key) {
    return TheStore().values.Contains(key);
}
void StoredSettings::Delete(std::string_view key) {
    Change([&](ValueMap& values) { values.Remove(key); });
}
void StoredSettings::DeleteAll() {
    Change([](ValueMap& values) { values.clear(); });
}

void StoredSettings::Save() {
    Store& store = TheStore();
    if (store.changed) Write(store);
}

}  // namespace engine
