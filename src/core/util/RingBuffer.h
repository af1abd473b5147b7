// A queue of fixed size. A full one refuses more; nothing is ever overwritten.
#pragma once

#include <span>
#include <vector>

#include "engine/base/Errors.h"

namespace CoreExtensions::Collections {

// Stores elements in a vector that is never resized, and tracks the oldest one and how many there
// are. The place to write follows from these two, so full and empty can't be confused. It has no
// lock of its own.
template <class T>
class RingBuffer {
public:
    explicit RingBuffer(int size) : objects_(size_t(size)) {}

    int AvailableToRead() const { return int(count_); }
    int AvailableToWrite() const { return int(objects_.size() - count_); }
    bool Empty() const { return count_ == 0; }
    bool Full() const { return count_ == objects_.size(); }

    void Write(T item) { Write(std::span<const T>(&item, 1)); }
    // All of them or none.
    void Write(std::span<const T> src) {
        // Comes before the size check, so even an empty span is refused when full. It also stops a
        // buffer of size 0 before the modulo below.
        if (Full()) throw engine::OutOfRangeError("Queue Full!");
        if (src.size() > objects_.size() - count_) throw engine::OutOfRangeError("Queue Almost Full!");
        // With 4 places, `read_` at 3 and 2 elements held, the next goes to (3 + 2) % 4 = 1.
        for (const T& one : src) objects_[(read_ + count_++) % objects_.size()] = one;
    }
    T Read() {
        // Needs a T that can be made without arguments.
        T item;
        Read(std::span<T>(&item, 1));
        return item;
    }
    void Read(std::span<T> dest) {
        if (Empty()) throw engine::OutOfRangeError("Queue Empty!");
        // Checked before anything is moved out, so a refused read leaves the queue as it was.
        if (dest.size() > count_) throw engine::OutOfRangeError("Queue Almost Empty!");
        for (T& one : dest) {
            one = std::move(objects_[read_]);
            read_ = (read_ + 1) % objects_.size();
            --count_;
        }
    }

private:
    std::vector<T> objects_;
    size_t read_ = 0, count_ = 0;
};

}  // namespace CoreExtensions::Collections
