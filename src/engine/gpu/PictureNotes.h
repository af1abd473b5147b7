// All that a picture is made of, written down while it is drawn. Two pictures with the same notes look the same, so the
// second needn't be drawn. Only the sources of this folder include this header.
#pragma once

#include <cmath>
#include <cstdint>
#include <vector>

namespace engine {

class PictureNotes {
public:
    // For what a picture, a shape or a layer holds from now on: nothing has held the same before.
    static uint64_t NewContents() { return ++lastContents_; }

    void Clear() {
        passing_ = 0;
        marks_.clear();
        numbers_.clear();
    }
    template <class... T>
    void Mark(T... what) {
        (marks_.push_back(uint64_t(what)), ...);
    }
    void Numbers(const float* first, size_t count) { numbers_.insert(numbers_.end(), first, first + count); }

    // For a target that comes and goes within the picture: which of them it is says all about it.
    uint64_t Passing() { return ~passing_++; }

    // A figure that stands still trembles by less than anybody can see.
    bool LooksLike(const PictureNotes& other) const {
        constexpr float Seen = 1e-5f;
        if (marks_ != other.marks_ || numbers_.size() != other.numbers_.size()) return false;
        bool same = true;
        for (size_t i = 0; i < numbers_.size(); ++i) same &= std::abs(numbers_[i] - other.numbers_[i]) <= Seen;
        return same;
    }

private:
    static inline uint64_t lastContents_ = 0;
    uint64_t passing_ = 0;
    std::vector<uint64_t> marks_;
    std::vector<float> numbers_;
};

}  // namespace engine
