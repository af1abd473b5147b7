// A programme of poses for the older avatar: a list of lists, of which one pair of face and body is taken by chance
// each time it is a list's turn. It goes round for ever.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Value.h"

namespace Kovrel::CharacterSystem {

struct AnimationSet {
    int FaceAnimationId = 0, BodyAnimationId = 0;
};
using AnimationSetList = std::vector<AnimationSet>;

// Rows of a catalogue that hold a programme or an animation.
struct IAnimationSetSequence {
    virtual ~IAnimationSetSequence() = default;
    int AppLibraryAnimationSetId = 0;
    std::string JsonData;
};
struct IAnimation {
    virtual ~IAnimation() = default;
    int AppLibraryAnimationId = 0;
};

class AnimationSetSequence : public std::vector<AnimationSetList> {
public:
    class AnimationSetSequenceEnumerator {
    public:
        explicit AnimationSetSequenceEnumerator(const AnimationSetSequence& sequence)
            : sequence_(std::make_shared<AnimationSetSequence>(sequence)) {}
        const AnimationSet& Current() const { return current_; }
        const AnimationSetList* CurrentAnimationSetList() const { return list_; }
        bool MoveNext();  // false when there is nothing to show
        void Reset();
        void Dispose();

    private:
        std::shared_ptr<const AnimationSetSequence> sequence_;  // its own: a player outlives the programme's owner
        int index_ = -1;
        AnimationSet current_;
        const AnimationSetList* list_ = nullptr;
    };

    AnimationSetSequence() = default;
    explicit AnimationSetSequence(const IAnimationSetSequence& asset) { ApplyJsonData(asset.JsonData); }
    explicit AnimationSetSequence(const engine::ValueList& lists) { ApplyData(lists); }

    // [[[3.0, 11.0], [3.0, 12.0]], [[4.0, 20.0]]]: ids are written with a fraction. Throws FormatError; the lists
    // before the mistake stay.
    void ApplyJsonData(const std::string& jsondata);
    void ApplyData(const engine::ValueList& lists);
    std::vector<int> GetAllAnimationIds() const;  // each once
    AnimationSetSequenceEnumerator GetEnumerator() const { return AnimationSetSequenceEnumerator(*this); }
};

}  // namespace Kovrel::CharacterSystem
