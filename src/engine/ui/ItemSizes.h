// The sizes of a long list's items, one after the other: where an item begins and which one lies at a place are found
// without walking the list, also when every item has a size of its own.
#pragma once

#include <vector>

namespace engine {

class ItemSizes {
public:
    void Reset(int count, float size);
    void Insert(int index, int count, float size);
    void Remove(int index, int count);
    void Set(int index, float size);
    void SetGap(float gap);  // between two items

    int Count() const { return int(sizes_.size()); }
    float operator[](int index) const { return sizes_[size_t(index)]; }
    // From the start of the first item. Index Count() gives the place where the next one would begin.
    double Start(int index) const;
    double Total() const;
    // The item at that place or in the gap before it; the first or the last one beyond the ends, -1 for an empty list.
    int At(double place) const;

private:
    void Build();
    std::vector<float> sizes_;
    std::vector<double> sums_;  // a binary indexed tree over sizes and gaps
    float gap_ = 0;
};

}  // namespace engine
