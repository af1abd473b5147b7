// The cloud's database of players' profiles: one JSON document at each path, "users/abc/abcdef".
#pragma once

#include <memory>
#include <string>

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
    // Waits until everything is written.
    virtual void Flush() = 0;
};
