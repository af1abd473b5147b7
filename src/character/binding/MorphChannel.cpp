#include "character/binding/MorphChannel.h"

#include <algorithm>

namespace Kovrel::Efa {

bool MorphChannel::IsValid() const {
    if (Targets.empty()) return false;
    if (Targets.size() == 1) return true;
    auto fits = [&](const MorphTarget& one) { return one.Vertices && int(one.Vertices->size()) == VertexCount(); };
    return TargetPercentages.size() == Targets.size() && std::all_of(Targets.begin(), Targets.end(), fits);
}

float MorphChannel::GetTargetPercentage(int which) const {
    bool known = which >= -1 && which <= TargetCount() - 2 && which + 1 < int(TargetPercentages.size());
    return known ? TargetPercentages[size_t(which + 1)] : 0;
}

}  // namespace Kovrel::Efa
