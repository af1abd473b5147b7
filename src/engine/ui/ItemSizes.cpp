/*
 * Keeps the sizes of a row of items and answers where an item starts and which item lies at a
 * place, both in logarithmic time. sums_ is a binary indexed tree, counted from 1, over size plus
 * gap. Set adjusts it in place, while changes of the count or the gap build it anew.
 */
#include "engine/ui/ItemSizes.h"

#include "engine/base/Common.h"

namespace engine {

void ItemSizes::Reset(int count, float size) {
    sizes_.assign(size_t(std::max(0, count)), size);
    Build();
}
void ItemSizes::Insert(int index, int count, float size) {
    sizes_.insert(sizes_.begin() + index, size_t(count), size);
    Build();
}
void ItemSizes::Remove(int index, int count) {
    sizes_.erase(sizes_.begin() + index, sizes_.begin() + index + count);
    Build();
}
void ItemSizes::SetGap(float gap) {
    gap_ = gap;
    Build();
}
void ItemSizes::Build() {
    sums_.assign(sizes_.size() + 1, 0);
    for (size_t i = 1; i < sums_.size(); ++i) {
        sums_[i] += double(sizes_[i - 1]) + gap_;
        // Passing each finished sum to the next larger range builds the tree in one pass.
        size_t above = i + (i & -i);
        if (above < sums_.size()) sums_[above] += sums_[i];
    }
}
void ItemSizes::Set(int index, float size) {
    double change = double(size) - sizes_[size_t(index)];
    if (change == 0) return;
    sizes_[size_t(index)] = size;
    for (size_t i = size_t(index) + 1; i < sums_.size(); i += i & -i) sums_[i] += change;
}

double ItemSizes::Start(int index) const {
    double sum = 0;
    // Start(6) adds sums_[6], items 4 and 5, to sums_[4], items 0 to 3.
    for (size_t i = size_t(index); i > 0; i &= i - 1) sum += sums_[i];
    return sum;
}
double ItemSizes::Total() const {
    // No gap follows the last item.
    return sizes_.empty() ? 0 : Start(Count()) - gap_;
}
int ItemSizes::At(double place) const {
    size_t at = 0;
    for (size_t step = std::bit_floor(sizes_.size()); step > 0; step /= 2) {
        if (at + step >= sums_.size() || sums_[at + step] > place) continue;
        at += step;
        place -= sums_[at];
    }
    // A place past the end gives the last item, and an empty row gives -1.
    return std::min(int(at), Count() - 1);
}

}  // namespace engine
