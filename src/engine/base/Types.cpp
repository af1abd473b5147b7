/*
 * Keeps the run-time table of described classes and reads and writes members, records, enums and
 * colours by name through Values. NewType finds or makes a bare entry, which TypeOf then fills
 * through a TypeBuilder. Lookups start at the class itself and climb to its bases, so an own
 * member hides one of the same name further up. Where an object is involved, its pointer is cast
 * at each step, because a member's functions expect the class that declares it. The conversions at
 * the end report a value that doesn't fit instead of guessing.
 */
#include "engine/base/Types.h"

#include <cxxabi.h>

#include "engine/base/Common.h"
#include "engine/base/Text.h"

namespace engine {

namespace {
// The lock guards these tables, not the entries in them. Entries live behind unique_ptr, so their
// addresses hold while the maps grow, and byName, order and every `base` can point at them.
struct Registry {
    std::mutex lock;
    std::unordered_map<std::type_index, std::unique_ptr<TypeInfo>> byIndex;
    std::unordered_map<std::string, TypeInfo*> byName;
    std::vector<const TypeInfo*> order;
};
Registry& TheRegistry() {
    // Built on first use, so it is there for whichever registration comes first.
    static Registry registry;
    return registry;
}
}  // namespace

std::string SmallFirst(std::string name) {
    name[0] = char(std::tolower(static_cast<unsigned char>(name[0])));
    return name;
}
std::string ReadableTypeName(const char* cppName) {
    int status = 0;
    char* text = abi::__cxa_demangle(cppName, nullptr, nullptr, &status);
    std::string readable = status == 0 && text ? text : cppName;
    // The demangler allocates its result with malloc, so it is released with free; null is fine
    // here.
    free(text);
    return readable;
}

TypeInfo& detail::NewType(const std::type_info& type) {
    Registry& registry = TheRegistry();
    // Held only while the entry is made. Describing happens after the return, since Base<B>()
    // comes back here for the base class and this mutex can't be locked twice by one thread.
    std::lock_guard hold(registry.lock);
    auto& entry = registry.byIndex[type];
    if (!entry) {
        entry = std::make_unique<TypeInfo>();
        entry->index = type;
        std::string full = Replace(ReadableTypeName(type.name()), "::", ".");
        if (full.starts_with("engine.")) full = full.substr(7);
        size_t arguments = full.find('<');
        // Only dots before the "<" count, so those inside template arguments don't cut the name:
        // "Kovrel.KVS.DB.Product" gives "Product", "UIView<a.B>" stays whole.
        size_t dot = full.substr(0, arguments).rfind('.');
        entry->name = dot == std::string::npos ? full : full.substr(dot + 1);
        entry->fullName = full;
        // emplace keeps the first entry when two classes share a short name; the later one is
        // still found by index.
        registry.byName.emplace(entry->name, entry.get());
        registry.order.push_back(entry.get());
    }
    return *entry;
}

const TypeInfo* TypeInfo::ByName(std::string_view name) {
    Registry& registry = TheRegistry();
    std::lock_guard hold(registry.lock);
    auto found = registry.byName.find(std::string(name));
    return found == registry.byName.end() ? nullptr : found->second;
}

const TypeInfo* TypeInfo::ByIndex(std::type_index index) {
    Registry& registry = TheRegistry();
    std::lock_guard hold(registry.lock);
    auto found = registry.byIndex.find(index);
    return found == registry.byIndex.end() ? nullptr : found->second.get();
}

// A copy, in the order in which entries were made. A class comes before a base that was first met
// in its description.
std::vector<const TypeInfo*> TypeInfo::All() {
    Registry& registry = TheRegistry();
    std::lock_guard hold(registry.lock);
    return registry.order;
}

const MemberInfo* TypeInfo::Find(std::string_view member) const {
    for (const TypeInfo* type = this; type; type = type->base) {
        for (const MemberInfo& one : type->members) {
            if (one.name == member) return &one;
        }
    }
    return nullptr;
}

void TypeInfo::Each(void* object, const std::function<void(const MemberInfo&, void*)>& visit) const {
    if (base) base->Each(toBase(object), visit);
    for (const MemberInfo& member : members) visit(member, object);
}

Value TypeInfo::Get(const void* object, std::string_view member) const {
    void* at = const_cast<void*>(object);
    // The cast must come before the step: toBase belongs to the class being left.
    for (const TypeInfo* type = this; type; at = type->base ? type->toBase(at) : at, type = type->base) {
        for (const MemberInfo& one : type->members) {
            if (one.name == member) return one.get(at);
        }
    }
    return {};
}

bool TypeInfo::Set(void* object, std::string_view member, const Value& value) const {
    void* at = object;
    for (const TypeInfo* type = this; type; at = type->base ? type->toBase(at) : at, type = type->base) {
        for (const MemberInfo& one : type->members) {
            // The nearest match decides. If it can only be read the answer is false, even when a
            // base has a writable member of that name.
            if (one.name == member) return one.set && one.set(at, value);
        }
    }
    return false;
}

bool TypeInfo::Call(void* object, std::string_view method, const Value& argument) const {
    void* at = object;
    for (const TypeInfo* type = this; type; at = type->base ? type->toBase(at) : at, type = type->base) {
        for (const MethodInfo& one : type->methods) {
            // True says only that the name was found. An argument that doesn't convert reaches the
            // method as a default-made value.
            if (one.name == method) return one.call(at, argument), true;
        }
    }
    return false;
}

bool TypeInfo::Is(std::type_index classOrMarker) const {
    for (const TypeInfo* type = this; type; type = type->base) {
        if (type->index == classOrMarker) return true;
        if (std::find(type->markers.begin(), type->markers.end(), classOrMarker) != type->markers.end()) return true;
    }
    return false;
}

Value RecordToValue(const TypeInfo& type, const void* record) {
    ValueMap map;
    size_t count = 0;
    // An upper bound for the reservation, as members marked leftOut are counted too.
    for (const TypeInfo* one = &type; one; one = one->base) count += one->members.size();
    map.Reserve(count);
    type.Each(const_cast<void*>(record), [&](const MemberInfo& member, void* owner) {
        if (member.marks.leftOut) return;
        map.Set(member.marks.jsonName.empty() ? member.name : member.marks.jsonName, member.get(owner));
    });
    return map;
}

// False only when the value is no map. A member without an entry, or with one that doesn't fit,
// keeps what it had, so defaults set beforehand survive.
bool RecordFromValue(const TypeInfo& type, void* record, const Value& value) {
    const ValueMap* map = value.Map();
    if (!map) return false;
    type.Each(record, [&](const MemberInfo& member, void* owner) {
        if (member.marks.leftOut || member.marks.writtenOnly || !member.set) return;
        const std::string& name = member.marks.jsonName.empty() ? member.name : member.marks.jsonName;
        const Value* found = map->Find(name);
        // The exact name wins; only without it does the first key that differs in case alone
        // count.
        for (auto at = map->begin(); !found && at != map->end(); ++at) {
            if (EqualsIgnoreCase(at->first, name)) found = &at->second;
        }
        if (found) member.set(owner, *found);
    });
    return true;
}

std::string EnumToText(int64_t value, std::span<const EnumName> names, bool flags) {
    for (const EnumName& one : names) {
        if (one.value == value) return std::string(one.name);
    }
    std::string list;
    int64_t rest = value;
    // The largest parts first, so that a named group stands for its members.
    for (size_t i = names.size(); flags && rest != 0 && i-- > 0;) {
        if (names[i].value == 0 || (rest & names[i].value) != names[i].value) continue;
        rest &= ~names[i].value;
        list = std::string(names[i].name) + (list.empty() ? "" : ", ") + list;
    }
    // Bits that no name covers turn the whole text into the plain number rather than a partial
    // list.
    return flags && rest == 0 && !list.empty() ? list : NumberText(value);
}

std::optional<int64_t> EnumFromText(std::string_view text, std::span<const EnumName> names, bool flags) {
    text = Trim(text);
    for (const EnumName& one : names) {
        if (one.name == text) return one.value;
    }
    if (!flags || text.find(',') == text.npos) return ReadInt(text);
    int64_t all = 0;
    for (const std::string& part : Split(text, ",")) {
        // Parts are read without flags, so each is one name or number: "A, C" with A=1 and C=4
        // gives 5. One unknown part fails the whole text.
        auto value = EnumFromText(part, names);
        if (!value) return std::nullopt;
        all |= *value;
    }
    return all;
}

static OrderedMap<std::string, Color>& NamedColors() {
    static OrderedMap<std::string, Color> colors;
    return colors;
}
void NameColor(std::string name, const Color& color) {
    NamedColors().Set(std::move(name), color);
}
const Color* FindColor(std::string_view name) {
    return NamedColors().Find(name);
}

namespace detail {

std::optional<int64_t> ValueAsInt(const Value& value) {
    if (auto* number = value.Int()) return *number;
    if (auto* flag = value.Flag()) return *flag ? 1 : 0;
    if (auto* number = value.Float()) {
        // The bound lies below 2^63 (about 9.22e18), so the cast can't overflow, and NaN fails the
        // comparison. 3.0 gives 3, 2.5 gives none.
        if (std::abs(*number) < 9e18 && *number == std::trunc(*number)) return int64_t(*number);
        return std::nullopt;
    }
    if (auto* text = value.Text()) return ReadInt(*text);
    return std::nullopt;
}

std::optional<double> ValueAsFloat(const Value& value) {
    if (auto* number = value.Float()) return *number;
    if (auto* number = value.Int()) return double(*number);
    if (auto* flag = value.Flag()) return *flag ? 1 : 0;
    if (auto* text = value.Text()) return ReadFloat(*text);
    return std::nullopt;
}

std::optional<bool> ValueAsFlag(const Value& value) {
    if (auto* flag = value.Flag()) return *flag;
    if (auto* number = value.Int()) return *number != 0;
    if (auto* number = value.Float()) return *number != 0;
    // Text is stricter than numbers: "2" gives none, while the number 2 is true.
    if (auto* text = value.Text()) {
        std::string_view word = Trim(*text);
        if (EqualsIgnoreCase(word, "true") || word == "1") return true;
        if (EqualsIgnoreCase(word, "false") || word == "0") return false;
    }
    return std::nullopt;
}

std::optional<std::string> ValueAsText(const Value& value) {
    if (auto* text = value.Text()) return *text;
    if (value.Int() || value.Float() || value.Flag()) return value.ToText();
    return std::nullopt;
}

// `most` must not exceed 4, the size of the buffer. The count isn't reported, so a caller that
// accepts fewer fills in defaults first.
bool NumbersFromValue(const Value& value, float* numbers, size_t least, size_t most) {
    std::vector<Value> items;
    if (auto* list = value.List()) {
        items = *list;
    } else if (auto* text = value.Text()) {
        // Commas count as blanks and empty parts are dropped, so "1, 2 3" is three numbers, and
        // "1,5" is two, not a fraction.
        for (auto& part : Split(Replace(*text, ",", " "), " ", true)) items.emplace_back(part);
    }
    if (items.size() < least || items.size() > most) return false;
    float read[4];
    for (size_t i = 0; i < items.size(); ++i) {
        auto number = ValueAsFloat(items[i]);
        if (!number) return false;
        read[i] = float(*number);
    }
    // Copied only once all have converted, so a failure leaves the caller's numbers untouched.
    std::copy(read, read + items.size(), numbers);
    return true;
}

bool ColorFromValue(const Value& value, Color& color) {
    if (auto* text = value.Text(); text && text->starts_with("#")) {
        if (text->size() != 7 && text->size() != 9) return false;
        uint32_t bits = 0;
        for (char c : text->substr(1)) {
            // Setting bit 32 turns "A" to "F" into small letters, so both cases are read.
            int digit = c >= '0' && c <= '9' ? c - '0' : (c | 32) >= 'a' && (c | 32) <= 'f' ? (c | 32) - 'a' + 10 : -1;
            if (digit < 0) return false;
            bits = bits << 4 | uint32_t(digit);
        }
        // Six digits mean full opacity: "#FF8000" becomes FF8000FF, that is 255, 128, 0, 255.
        if (text->size() == 7) bits = bits << 8 | 255;
        color = Color::Bytes(int(bits >> 24), int(bits >> 16 & 255), int(bits >> 8 & 255), int(bits & 255));
        return true;
    }
    if (const Color* named = value.Text() ? FindColor(*value.Text()) : nullptr) return color = *named, true;
    // With three numbers the fourth stays 1.
    float read[4] = {1, 1, 1, 1};
    if (!NumbersFromValue(value, read, 3, 4)) return false;
    color = Color(read[0], read[1], read[2], read[3]);
    return true;
}

}  // namespace detail
}  // namespace engine
