// The cloud's database of players' profiles: one JSON document at each path, "users/abc/abcdef".
//
// A player has several phones, and each start of the game counts her document's Session up. So one rule holds for every
// change, whoever makes it and whenever it gets through: what a later session has stored is never replaced.
#pragma once

#include <memory>
#include <string>

#include "engine/base/Action.h"
#include "engine/base/OrderedMap.h"
#include "engine/run/Task.h"

class ProfileDatabase {
public:
    static std::shared_ptr<ProfileDatabase> Default();

    virtual ~ProfileDatabase() = default;
    // The document's text; "" where there is none. What was written before is there.
    virtual engine::Task<std::string> Read(const std::string& path) = 0;
    // The same for who begins to play. Counts the Session of a document that has one up before it is read, so that no
    // other phone can change it after that.
    virtual engine::Task<std::string> Open(const std::string& path) = 0;

    enum class Outcome {
        Stored,
        Overtaken,  // a later session has stored the document, and it stays
        Missing     // the document whose children should be changed is gone, or another one
    };
    // Changes of one path take effect in the order of their calls, and all of them before the game has ended. The task
    // ends once that is settled.
    virtual engine::Task<Outcome> Write(const std::string& path, std::string json) = 0;
    // Some children of the document as JSON, all of them or none, and "Session" among them. "InBoxObjectList/12" is one
    // record of a list; the last ones of it go with "null".
    using Children = engine::OrderedMap<std::string, std::string>;
    virtual engine::Task<Outcome> Update(const std::string& path, Children children) = 0;
    virtual void Remove(const std::string& path) = 0;
    // Waits until nothing can be done at once any more. What could not be written is kept, and tried again every few
    // seconds and with each Flush.
    virtual void Flush() = 0;
    // On the main thread, when that begins because there is no room left.
    engine::Event<> OutOfRoom;

    // A document that was read well stays beside what is written later, for the day when that can't be read.
    virtual void KeepCopy(const std::string& path) = 0;
    virtual engine::Task<std::string> ReadCopy(const std::string& path) = 0;  // "" without one
};
