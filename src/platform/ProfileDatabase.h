// The cloud's database of players' profiles: one JSON document at each path, "users/abc/abcdef".
#pragma once

#include <memory>
#include <string>

#include "engine/base/Action.h"
#include "engine/base/Value.h"
#include "engine/run/Task.h"

class ProfileDatabase {
public:
    static std::shared_ptr<ProfileDatabase> Default();

    virtual ~ProfileDatabase() = default;
    // The document's text; "" where there is none. What was written before is there.
    virtual engine::Task<std::string> Read(const std::string& path) = 0;
    // Changes of one path take effect in the order of their calls, and all of them before the game has ended.
    virtual void Write(const std::string& path, std::string json) = 0;
    // One child of the document: replaced, or with `join` only what the value names.
    virtual void Update(const std::string& path, const std::string& child, const engine::Value& value, bool join) = 0;
    virtual void Remove(const std::string& path) = 0;
    // Waits until everything is written. False when something could not be: it is kept, and tried again every few
    // seconds and with each Flush.
    virtual bool Flush() = 0;
    // On the main thread, when that begins because there is no room left.
    engine::Event<> OutOfRoom;

    // A document that was read well stays beside what is written later, for the day when that can't be read.
    virtual void KeepCopy(const std::string& path) = 0;
    virtual engine::Task<std::string> ReadCopy(const std::string& path) = 0;  // "" without one
};
