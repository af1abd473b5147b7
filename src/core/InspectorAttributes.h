// What an editor for scenes and data assets may want to know about a field: captions, limits, choices. The game itself
// never looks at them.
#pragma once

#include <cstdint>
#include <limits>
#include <string>
#include <vector>

#include "engine/base/Math.h"

// The structs from here on carry what their constructors are given. Apart from the change of units
// in PreviewTextureAttribute and the test of the limit in LabelSearchAttribute, nothing is
// computed or checked, so sensible values are up to whoever writes them.
struct HeaderAttribute {
    explicit HeaderAttribute(std::string header, std::string text = {}) : headerText(header), text(text) {}
    std::string headerText, text;
};
struct PopupAttribute {
    explicit PopupAttribute(std::vector<std::string> values) : list(std::move(values)) {}
    std::vector<std::string> list;
};
struct PreviewTextureAttribute {
    // One second is 10,000,000 ticks, so the default of 600 seconds becomes 6,000,000,000. That is
    // too large for 32 bits, which is why the seconds are widened before the multiplication.
    explicit PreviewTextureAttribute(int seconds = 600) : expire(int64_t(seconds) * 10'000'000) {}
    int64_t expire;  // in ticks of 100 nanoseconds
    engine::Rect lastPosition;
};
// Has no data: being attached to a field is the whole message. The other empty structs below work
// in the same way.
struct DynamicRangeAttribute {};
struct EnumFlagAttribute {
    explicit EnumFlagAttribute(std::string name = {}) : enumName(std::move(name)) {}
    std::string enumName;
};
struct EnumLabelAttribute {
    explicit EnumLabelAttribute(std::string text) : label(std::move(text)) {}
    std::string label;
};
struct SceneNameAttribute {
    explicit SceneNameAttribute(bool onlyEnabled = true) : enableOnly(onlyEnabled) {}
    bool enableOnly;
    int selectedValue = 0;
};
struct SelectableLabelAttribute {
    explicit SelectableLabelAttribute(std::string label) : text(std::move(label)) {}
    std::string text;
};
struct ShowOnlyAttribute {};
struct CompactAttribute {};
struct PasswordAttribute {
    PasswordAttribute() = default;
    // The type of the second argument picks the constructor: (4, false) is a minimum of 4 without
    // a mask and without an upper limit, while (4, 12) is a length from 4 to 12 with the mask on.
    // A number in place of the flag therefore becomes the maximum.
    PasswordAttribute(int least, bool masked) : useMask(masked), minLength(least) {}
    PasswordAttribute(int least, int most, bool masked = true) : useMask(masked), minLength(least), maxLength(most) {}
    char mask = '*';
    bool useMask = true;
    int minLength = 0, maxLength = std::numeric_limits<int>::max();
};
struct RXDividerAttribute {
    explicit RXDividerAttribute(std::string header = {}, std::string subtitle = {})
        : header(std::move(header)), subtitle(std::move(subtitle)) {}
    std::string header, subtitle;
};
struct ReadOnlyAttribute {};
// Methods that an editor calls when the field changes.
struct ObserveAttribute {
    explicit ObserveAttribute(std::vector<std::string> names) : callbackNames(std::move(names)) {}
    std::vector<std::string> callbackNames;
};
struct RegexAttribute {
    // The pattern is kept as plain text and not compiled here, so a malformed one isn't noticed at
    // this point.
    RegexAttribute(std::string pattern, std::string help) : pattern(std::move(pattern)), helpMessage(std::move(help)) {}
    std::string pattern, helpMessage;
};
struct IntRangeAttribute {
    IntRangeAttribute(int least, int most) : min(least), max(most) {}
    int min, max;
};
struct LabelSearchAttribute {
    enum class Direction { ASC = 0, DESC };
    explicit LabelSearchAttribute(std::string name, Direction order = Direction::ASC)
        : labelName(std::move(name)), direction(order) {}
    // Direction is a scoped enum and doesn't turn into an int by itself, so the two constructors
    // can't be mistaken for each other.
    LabelSearchAttribute(std::string name, int most, Direction order = Direction::ASC)
        : LabelSearchAttribute(std::move(name), order) {
        // A negative number means no limit: -1 leaves the largest int in place, while 0 is kept as
        // a limit of 0 and 20 as 20.
        if (most >= 0) limit = most;
    }
    std::string labelName;
    int limit = std::numeric_limits<int>::max();
    Direction direction;
    bool search = true, init = false, canPrintLabelName = false, foldout = false;
};
