#include "character/AnimationSetSequence.h"

#include "core/util/Random.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Json.h"

using namespace engine;

namespace Kovrel::CharacterSystem {

static int ReadAnimationId(const ValueList& set, size_t position) {
    static constexpr const char* Kinds[] = {"none", "flag", "int", "float", "text", "object", "list", "map"};
    const Value none, &id = position < set.size() ? set[position] : none;
    const auto number = id.Float() ? ReadInt(id.ToText()) : std::nullopt;
    if (number && *number == int32_t(*number)) return int(*number);
    throw FormatError(Format("Invalid data format, int animation id expected, position {0} is [{1} of type {2}]",
                             position, id.ToText(), Kinds[size_t(id.GetKind())]));
}

void AnimationSetSequence::ApplyJsonData(const std::string& jsondata) {
    const Value parsed = ParseJson(jsondata);
    if (!parsed.List()) throw FormatError("Invalid data format, not a list!");
    ApplyData(*parsed.List());
}

void AnimationSetSequence::ApplyData(const ValueList& lists) {
    for (auto& entry : lists) {
        if (!entry.List()) throw FormatError("Invalid data format, not a list!");
        AnimationSetList sets;
        for (auto& element : *entry.List()) {
            const ValueList* set = element.List();
            if (!set) throw FormatError("Invalid data format, element is not a list!");
            if (set->empty() || set->size() > 2) {
                throw FormatError(Format("Invalid data format, element count out of range, count = {0}!", set->size()));
            }
            const int face = ReadAnimationId(*set, 0);
            sets.push_back({face, ReadAnimationId(*set, 1)});
        }
        push_back(std::move(sets));
    }
}

std::vector<int> AnimationSetSequence::GetAllAnimationIds() const {
    std::vector<int> ids;
    for (auto& list : *this) {
        for (auto& set : list) {
            for (int id : {set.FaceAnimationId, set.BodyAnimationId}) {
                if (std::ranges::find(ids, id) == ids.end()) ids.push_back(id);
            }
        }
    }
    return ids;
}

bool AnimationSetSequence::AnimationSetSequenceEnumerator::MoveNext() {
    // A list without sets has nothing to pick and is passed over.
    for (size_t tries = sequence_ ? sequence_->size() : 0; tries > 0; --tries) {
        index_ = (index_ + 1) % int(sequence_->size());
        list_ = &(*sequence_)[size_t(index_)];
        if (list_->empty()) continue;
        current_ = (*list_)[size_t(CoreExtensions::Random::Range(0, int(list_->size())))];
        return true;
    }
    return false;
}
void AnimationSetSequence::AnimationSetSequenceEnumerator::Reset() {
    index_ = -1;
    list_ = nullptr;
}
void AnimationSetSequence::AnimationSetSequenceEnumerator::Dispose() {
    list_ = nullptr;
    sequence_ = nullptr;
}

}  // namespace Kovrel::CharacterSystem
