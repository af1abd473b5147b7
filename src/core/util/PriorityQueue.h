// The smallest element first. Pushing and popping may come from several threads.
#pragma once

#include <algorithm>
#include <mutex>
#include <vector>

#include "engine/base/Errors.h"

namespace CoreExtensions::Collections {

// Keeps its elements as a binary heap in a vector, so the smallest is at the front while the rest
// are only partly ordered. Push and Pop take the lock; Empty, First and Contains read without it.
// T needs `<` for the order and `==` for Contains.
template <class T>
class PriorityQueue {
public:
    bool Empty() const { return items_.empty(); }
    // The reference holds only until the next Push or Pop, which may move the elements.
    const T& First() const {
        if (items_.empty()) throw engine::OutOfRangeError("The queue is empty", "index");
        return items_.front();
    }
    bool Contains(const T& item) const { return std::find(items_.begin(), items_.end(), item) != items_.end(); }
    void Push(T item) {
        std::lock_guard hold(lock_);
        items_.push_back(std::move(item));
        std::push_heap(items_.begin(), items_.end(), Later);
    }
    T Pop() {
        std::lock_guard hold(lock_);
        // Called for its exception: pop_heap and back must not run on an empty vector.
        First();
        std::pop_heap(items_.begin(), items_.end(), Later);
        T first = std::move(items_.back());
        items_.pop_back();
        return first;
    }

private:
    // The standard heap functions put the largest in front, so the comparison is turned round.
    static bool Later(const T& a, const T& b) { return b < a; }
    std::vector<T> items_;
    std::mutex lock_;
};

}  // namespace CoreExtensions::Collections
