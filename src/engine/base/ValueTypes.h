// How members of each C++ type meet a Value. Included by Types.h; a type of your own joins in by specialising Convert.
#pragma once

#include <algorithm>
#include <array>
#include <limits>
#include <span>

#include "engine/base/DateTime.h"
#include "engine/base/Math.h"
#include "engine/base/Types.h"

namespace engine {

// All members of a described record as a map, and back: unknown keys are ignored, missing keys keep what is there,
// names match without regard to case. Members marked for JSON follow their marks.
Value RecordToValue(const TypeInfo& type, const void* record);
bool RecordFromValue(const TypeInfo& type, void* record, const Value& value);

// Events, actions and anything else without a way to travel: described for wiring by name, never read or written.
template <class M>
struct Convert {
    static Value To(const M&) { return {}; }
    // False tells the caller that the value didn't fit. The specialisations below that convert
    // into a temporary first leave the member as it was in that case; those for Vec2 to Vec4,
    // Rect, Color and records hand the member itself to another function.
    static bool From(M&, const Value&) { return false; }
};

// A type counts as described in either of two ways: it has a nested type named Described, or a
// static Describe that takes a TypeBuilder for it.
template <class M>
concept DescribedRecord = requires {
    typename M::Described;
}
|| requires(TypeBuilder<M>& type) {
    M::Describe(type);
};

struct EnumName {
    int64_t value;
    std::string_view name;
};
namespace detail {
// The compiler writes an enumerator into a function's full name: "... V = Ease::OutQuad]", or "(Ease)7" for a value
// that has no name.
template <class E, E V>
constexpr std::string_view EnumeratorName() {
    // For "... V = Ease::OutQuad]" the text is cut to "Ease::OutQuad" and then, after the last
    // colon, to "OutQuad". For an unscoped enumerator without a colon, rfind gives npos, and npos
    // + 1 is 0, so the whole text stays. The views point into the function's name, which lives as
    // long as the program.
    std::string_view text = __PRETTY_FUNCTION__;
    text.remove_prefix(text.find("V = ") + 4);
    text = text.substr(0, text.find_first_of(";]"));
    return text.front() == '(' ? std::string_view() : text.substr(text.rfind(':') + 1);
}
template <class E>
constexpr auto EnumeratorNames() {
    // Index 0 stands for the value -1 and index 128 for 127, hence 129 instantiations for each
    // enumeration. Values outside that range aren't seen here.
    constexpr auto all = []<size_t... I>(std::index_sequence<I...>) {
        return std::array{EnumName{int64_t(I) - 1, EnumeratorName<E, static_cast<E>(int64_t(I) - 1)>()}...};
    }
    (std::make_index_sequence<129>());
    // The size of an array must be a constant, so the named values are counted first and copied in
    // a second pass. They stay in ascending order of value.
    std::array<EnumName, std::ranges::count_if(all, [](auto& one) { return !one.name.empty(); })> named{};
    std::ranges::copy_if(all, named.begin(), [](auto& one) { return !one.name.empty(); });
    return named;
}
}  // namespace detail

// The names of an enumeration's values from -1 to 127, for texts, templates and logs. One with other values lists its
// names itself: template <> inline constexpr auto EnumNames<Layer> = std::to_array<EnumName>({{32768, "Head"}, ...});
template <class E>
inline constexpr auto EnumNames = detail::EnumeratorNames<E>();
// A set of flags is written as a list, "Head, UpperBody": template <> inline constexpr bool IsFlagSet<Layers> = true;
template <class E>
inline constexpr bool IsFlagSet = false;

// The name, or the number as text; the names of a flag set are those of its parts, when they make up all of it.
std::string EnumToText(int64_t value, std::span<const EnumName> names, bool flags = false);
// Names (exact) or a number.
std::optional<int64_t> EnumFromText(std::string_view text, std::span<const EnumName> names, bool flags = false);
template <class E>
std::string EnumText(E value) {
    return EnumToText(int64_t(value), EnumNames<E>, IsFlagSet<E>);
}

// Colours that files may name in place of "#RRGGBB"; a name that is given again changes its colour.
void NameColor(std::string name, const Color& color);
const Color* FindColor(std::string_view name);

namespace detail {
// An empty result means that the value can't be read as that type; the From functions below pass
// this on as false and the Value conversions as their fallback.
std::optional<int64_t> ValueAsInt(const Value& value);
std::optional<double> ValueAsFloat(const Value& value);
std::optional<bool> ValueAsFlag(const Value& value);
std::optional<std::string> ValueAsText(const Value& value);
bool NumbersFromValue(const Value& value, float* numbers, size_t least, size_t most);
bool ColorFromValue(const Value& value, Color& color);
}  // namespace detail

template <>
struct Convert<Value> {
    static Value To(const Value& member) { return member; }
    static bool From(Value& member, const Value& value) { return member = value, true; }
};
template <>
struct Convert<bool> {
    static Value To(bool member) { return member; }
    static bool From(bool& member, const Value& value) {
        auto flag = detail::ValueAsFlag(value);
        if (flag) member = *flag;
        return flag.has_value();
    }
};
// A number outside the range of M is refused instead of wrapped: 300 for a uint8_t returns false
// and leaves the member alone, where a plain cast would store 44.
template <class M>
requires(std::is_integral_v<M> && !std::is_same_v<M, bool>) struct Convert<M> {
    static Value To(M member) { return member; }
    static bool From(M& member, const Value& value) {
        auto number = detail::ValueAsInt(value);
        if (!number || !std::in_range<M>(*number)) return false;
        member = M(*number);
        return true;
    }
};
template <class M>
requires std::is_floating_point_v<M>
struct Convert<M> {
    // A float goes through the Value constructor that seeks its short decimal form, so 0.1f
    // travels as 0.1 and still narrows back to the same float.
    static Value To(M member) { return member; }
    static bool From(M& member, const Value& value) {
        auto number = detail::ValueAsFloat(value);
        if (number) member = M(*number);
        return number.has_value();
    }
};
// Enumerations travel as numbers but are read from names as well. A number is taken over without a
// check that an enumerator has that value.
template <class M>
requires std::is_enum_v<M>
struct Convert<M> {
    static Value To(M member) { return int64_t(member); }
    static bool From(M& member, const Value& value) {
        auto number =
            value.Text() ? EnumFromText(*value.Text(), EnumNames<M>, IsFlagSet<M>) : detail::ValueAsInt(value);
        if (number) member = M(*number);
        return number.has_value();
    }
};
template <>
struct Convert<std::string> {
    static Value To(const std::string& member) { return member; }
    static bool From(std::string& member, const Value& value) {
        auto text = detail::ValueAsText(value);
        if (text) member = std::move(*text);
        return text.has_value();
    }
};
template <>
struct Convert<DateTime> {
    // Dates travel as ISO text, and only text is read back: a number or an unreadable text returns
    // false and keeps the old date.
    static Value To(const DateTime& member) { return member.ToIso(); }
    static bool From(DateTime& member, const Value& value) {
        auto date = value.Text() ? DateTime::TryParse(*value.Text()) : std::nullopt;
        if (date) member = *date;
        return date.has_value();
    }
};
template <class M>
struct Convert<std::optional<M>> {
    static Value To(const std::optional<M>& member) { return member ? Convert<M>::To(*member) : Value(); }
    static bool From(std::optional<M>& member, const Value& value) {
        // None empties the optional and counts as success, so the conversion of M never sees it.
        // Any other value is converted aside first, and a failure leaves the old content.
        if (value.IsNone()) return member.reset(), true;
        M typed{};
        if (!Convert<M>::From(typed, value)) return false;
        member = std::move(typed);
        return true;
    }
};
template <class M>
struct Convert<std::vector<M>> {
    static Value To(const std::vector<M>& member) {
        ValueList list;
        list.reserve(member.size());
        for (const auto& item : member) list.push_back(Convert<M>::To(item));
        return list;
    }
    static bool From(std::vector<M>& member, const Value& value) {
        // A list that was stored whole with Value::Of is copied without converting its items. This
        // has to come before the test for List(), since such a value is of kind Object.
        if (auto* same = value.As<std::vector<M>>()) return member = *same, true;
        if (value.IsNone()) return member.clear(), true;
        if (!value.List()) return false;
        // Items are gathered aside, so one bad item makes the whole conversion fail without
        // leaving a half-filled member.
        std::vector<M> items;
        items.reserve(value.List()->size());
        for (const Value& one : *value.List()) {
            M item{};
            if (!Convert<M>::From(item, one)) return false;
            items.push_back(std::move(item));
        }
        member = std::move(items);
        return true;
    }
};
template <class K, class M>
struct Convert<OrderedMap<K, M>> {
    static Value To(const OrderedMap<K, M>& member) {
        ValueMap map;
        // Map keys are always texts on the way, so the key 7 becomes "7" and From has to read it
        // back from that text.
        for (const auto& [key, item] : member) map.Set(Convert<K>::To(key).ToText(), Convert<M>::To(item));
        return map;
    }
    static bool From(OrderedMap<K, M>& member, const Value& value) {
        if (value.IsNone()) return member.clear(), true;
        if (!value.Map()) return false;
        // As with lists, one unreadable key or item rejects the whole map and the member keeps its
        // former content.
        OrderedMap<K, M> items;
        for (const auto& [name, one] : *value.Map()) {
            K key{};
            M item{};
            if (!Convert<K>::From(key, name) || !Convert<M>::From(item, one)) return false;
            items.Set(key, std::move(item));
        }
        member = std::move(items);
        return true;
    }
};
// Records by value or shared travel as maps; a shared one also as itself.
template <class M>
requires(DescribedRecord<M> && !std::is_base_of_v<Object, M>) struct Convert<M> {
    static Value To(const M& member) { return RecordToValue(TypeOf<M>(), &member); }
    static bool From(M& member, const Value& value) { return RecordFromValue(TypeOf<M>(), &member, value); }
};
template <class M>
struct Convert<std::shared_ptr<M>> {
    // A null pointer becomes none. A described record is written out as a map and so loses its
    // identity; anything else travels as the shared pointer itself, which keeps the object alive.
    static Value To(const std::shared_ptr<M>& member) {
        if (!member) return {};
        if constexpr (DescribedRecord<M> && !std::is_base_of_v<Object, M>) {
            return RecordToValue(TypeOf<M>(), member.get());
        } else {
            return Value::Of(member);
        }
    }
    // The order matters: none empties the member, the same pointer type is shared rather than
    // copied, and only then is the value read as a name or a map. A type with ByName is decided by
    // the name alone and never reaches the record branch.
    static bool From(std::shared_ptr<M>& member, const Value& value) {
        if (value.IsNone()) return member.reset(), true;
        if (auto* same = value.As<std::shared_ptr<M>>()) return member = *same, true;
        if constexpr (requires { M::ByName(std::string_view()); }) {  // sprites, fonts: files name them
            auto found = value.Text() ? M::ByName(*value.Text()) : nullptr;
            if (!found) return false;
            member = std::move(found);
            return true;
        }
        if constexpr (DescribedRecord<M> && std::is_default_constructible_v<M> && !std::is_base_of_v<Object, M>) {
            // A fresh record is filled instead of the present one, so other owners of the old
            // record see no change and a failure keeps it. Keys that are missing in the map
            // therefore keep the defaults of M, not the old content.
            auto record = std::make_shared<M>();
            if (!RecordFromValue(TypeOf<M>(), record.get(), value)) return false;
            member = std::move(record);
            return true;
        }
        return false;
    }
};
template <class M>
struct Convert<Ref<M>> {
    // An empty reference is sent as none rather than as an object holding an empty Ref, so that a
    // receiver has one case to test for.
    static Value To(const Ref<M>& member) { return member ? Value::Of(member) : Value(); }
    static bool From(Ref<M>& member, const Value& value) {
        if (value.IsNone()) return member = nullptr, true;
        if (auto* same = value.As<Ref<M>>()) return member = *same, true;
        if constexpr (requires(Object * object) { dynamic_cast<M*>(object); }) {
            // A reference of a scene or template file arrives as the plain object it names.
            if (auto* object = value.As<Ref<Object>>()) {
                // The cast checks the real type of the object. When it is no M, or the reference
                // is empty, the member stays as it was and false is returned.
                M* typed = dynamic_cast<M*>(object->Get());
                if (typed) member = typed;
                return typed != nullptr;
            }
        }
        return false;
    }
};
template <>
struct Convert<Vec2> {
    static Value To(const Vec2& v) { return ValueList{v.x, v.y}; }
    // The address of x is used as the start of an array, so the components must be floats that lie
    // side by side in this order. The same holds for Vec3, Vec4 and Rect below.
    static bool From(Vec2& v, const Value& value) { return detail::NumbersFromValue(value, &v.x, 2, 2); }
};
template <>
struct Convert<Vec3> {
    static Value To(const Vec3& v) { return ValueList{v.x, v.y, v.z}; }
    // The lower limit is 2, not 3, so that a pair of numbers is enough for a Vec3.
    static bool From(Vec3& v, const Value& value) { return detail::NumbersFromValue(value, &v.x, 2, 3); }
};
template <>
struct Convert<Vec4> {
    static Value To(const Vec4& v) { return ValueList{v.x, v.y, v.z, v.w}; }
    static bool From(Vec4& v, const Value& value) { return detail::NumbersFromValue(value, &v.x, 4, 4); }
};
template <>
struct Convert<Rect> {
    static Value To(const Rect& r) { return ValueList{r.x, r.y, r.width, r.height}; }
    static bool From(Rect& r, const Value& value) { return detail::NumbersFromValue(value, &r.x, 4, 4); }
};
template <>
struct Convert<Color> {
    static Value To(const Color& c) { return ValueList{c.r, c.g, c.b, c.a}; }
    static bool From(Color& c, const Value& value) { return detail::ColorFromValue(value, c); }
};
using RefMap = std::function<Object*(Object*)>;
namespace detail {
// Finds the references inside a member, so that they can be moved from one set of objects to
// another. Any decides whether ValueTypeOf sets a remap function at all; a type without a
// specialisation below counts as holding none.
template <class M>
struct RefsIn {
    static constexpr bool Any = false;
};
template <class M>
struct RefsIn<Ref<M>> {
    static constexpr bool Any = true;
    static void Remap(Ref<M>& member, const RefMap& map) {
        if constexpr (requires(M * m, Object * object) {
                          static_cast<Object*>(m);
                          dynamic_cast<M*>(object);
                      }) {
            // Empty references are skipped and never reach the map. If the map returns null or an
            // object that is no M, the reference ends up empty.
            if (M* target = member.Get()) member = dynamic_cast<M*>(map(target));
        }
    }
};
template <class M>
struct RefsIn<std::vector<M>> {
    static constexpr bool Any = RefsIn<M>::Any;
    static void Remap(std::vector<M>& member, const RefMap& map) {
        for (M& item : member) RefsIn<M>::Remap(item, map);
    }
};
// What a record holds is known only from its description at run time, so Any is true for each of
// them, even one without references. Nested records and lists are reached through the remap
// function of the member's own value type, which is null when there is nothing to do.
template <class M>
requires(DescribedRecord<M> && !std::is_base_of_v<Object, M>) struct RefsIn<M> {
    static constexpr bool Any = true;
    static void Remap(M& member, const RefMap& map) {
        TypeOf<M>().Each(&member, [&](const MemberInfo& info, void* owner) {
            if (info.address && info.valueType->remap) info.valueType->remap(info.address(owner), map);
        });
    }
};
template <class M>
struct PointOf {
    static void Into(ValueType&) {}
};
// Lets code that knows only a void pointer aim a Ref<M> at an object: target names the wanted type
// and point does the checked assignment. An object of another type, or null, returns false and
// leaves the reference alone, so point can't be used to clear one.
template <class M>
struct PointOf<Ref<M>> {
    static void Into(ValueType& type) {
        if constexpr (requires(Object * object) { dynamic_cast<M*>(object); }) {
            type.target = &typeid(M);
            type.point = [](void* ref, Object* object) {
                M* typed = dynamic_cast<M*>(object);
                if (typed) *static_cast<Ref<M>*>(ref) = typed;
                return typed != nullptr;
            };
        }
    }
};
template <class M>
struct ItemsOf {
    static void Into(ValueType&) {}
};
// std::vector<bool> is left out because its emplace_back gives no real element whose address could
// be taken.
template <class M>
requires(!std::is_same_v<M, bool> && std::is_default_constructible_v<M>) struct ItemsOf<std::vector<M>> {
    static void Into(ValueType& type) {
        // Held as a function and not called here, so the value type of the items is built only
        // when someone asks for it.
        type.items = [] { return &ValueTypeOf<M>(); };
        // Adds a default item and returns its address for the caller to fill. The next append may
        // move the items, so that address must be used before then.
        type.append = [](void* list) -> void* { return &static_cast<std::vector<M>*>(list)->emplace_back(); };
    }
};
template <class M>
struct WireOf {
    // Null marks a member that is no event; ValueTypeOf copies it into the table as it is.
    static constexpr void (*Wire)(void*, const Action<const Value&>&) = nullptr;
};
template <class... Args>
struct WireOf<Event<Args...>> {
    static void Wire(void* member, const Action<const Value&>& listener) {
        // The listener is captured by copy, since the wired function outlives this call and the
        // reference passed to it.
        static_cast<Event<Args...>*>(member)->AddWired([listener](Args... args) {
            // Only an event with exactly one argument passes it on: Event<int> raised with 5 gives
            // the listener the Value 5. With none or several, the listener is called with an empty
            // Value.
            if constexpr (sizeof...(Args) == 1) {
                listener(Convert<std::decay_t<Args>...>::To(args...));
            } else {
                ((void)args, ...);
                listener(Value());
            }
        });
    }
};
}  // namespace detail

// Builds the table of functions through which members of this type are handled as void pointers.
// It is made once, on first use, and keeps its address, so pointers to it may be stored. The
// functions cast without a check: what they are given must really be a Plain.
template <class M>
const ValueType& ValueTypeOf() {
    using Plain = std::remove_const_t<M>;
    static const ValueType type = [] {
        // Filled by position, so this order has to follow the fields of ValueType. The steps below
        // add what the type is able to do.
        ValueType made{
            &typeid(Plain),
            [](const void* member) { return Convert<Plain>::To(*static_cast<const Plain*>(member)); },
            [](void* member, const Value& value) { return Convert<Plain>::From(*static_cast<Plain*>(member), value); },
            nullptr,
            nullptr,
            detail::WireOf<Plain>::Wire,
            std::is_enum_v<Plain>};
        // Without this test a type that can't be assigned, such as one holding a unique_ptr, would
        // not compile here.
        if constexpr (std::is_copy_assignable_v<Plain>) {
            made.copy = [](void* to, const void* from) { *static_cast<Plain*>(to) = *static_cast<const Plain*>(from); };
        }
        if constexpr (detail::RefsIn<Plain>::Any) {
            made.remap = [](void* member, const RefMap& map) {
                detail::RefsIn<Plain>::Remap(*static_cast<Plain*>(member), map);
            };
        }
        if constexpr (std::is_default_constructible_v<Plain>) {
            // The shared_ptr<void> remembers how to destroy a Plain, so the caller can drop it
            // without knowing the type.
            made.make = []() -> std::shared_ptr<void> { return std::make_shared<Plain>(); };
        }
        // Only the address of TypeOf is taken; building a value type thus doesn't build the
        // record's description.
        if constexpr (DescribedRecord<Plain> && !std::is_base_of_v<Object, Plain>) made.record = &TypeOf<Plain>;
        detail::PointOf<Plain>::Into(made);
        detail::ItemsOf<Plain>::Into(made);
        return made;
    }();
    return type;
}

}  // namespace engine
