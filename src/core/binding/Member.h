// How bindings name a member of a view, a view-model, a service or a record: by its name, its type and the ways to read
// and write it. Written where it is used, as MEMBER(object, Name):
//
//   MEMBER(*this, Title)     the field Title, or the property Title() with SetTitle(...)
//
// A member never keeps its object alive; it reads as none, and writing does nothing, once the object is gone.
#pragma once

#include <typeindex>

#include "engine/base/Errors.h"
#include "engine/base/Types.h"

class INotifyPropertyBase;

// A member's name, kept once for the whole game: comparing and finding one costs as little as with a number.
class MemberName {
public:
    MemberName() = default;
    explicit MemberName(std::string_view text);  // on any thread: records are also read by workers
    const std::string& Text() const;
    friend bool operator==(MemberName a, MemberName b) = default;
    struct Hash {
        size_t operator()(MemberName name) const { return std::hash<const void*>()(name.text_); }
    };

private:
    const std::string* text_ = nullptr;
};

class Member {
public:
    // What is the same each time the same line names its member.
    struct Site {
        MemberName name;
        std::type_index type;  // of the control or object that a Ref or shared_ptr points to
        engine::Value (*get)(void* owner);
        bool (*set)(void* owner, const engine::Value& value);  // false: no fit; null when the member can only be read
    };

    Member() = default;
    template <class T>
    Member(const Site& site, T& owner) : site_(&site), owner_(&owner), living_(&owner) {
        if constexpr (std::is_convertible_v<T*, INotifyPropertyBase*>) notifier_ = &owner;
    }

    MemberName Name() const { return site_ ? site_->name : MemberName(); }
    // Whoever announces its changes; none when nobody does.
    INotifyPropertyBase* Notifier() const { return *this ? notifier_ : nullptr; }
    std::type_index Type() const { return site_ ? site_->type : typeid(void); }
    // Names a member of an object that still exists.
    explicit operator bool() const { return living_.Get() != nullptr; }

    // Numbers, flags and texts as such; anything else as a pointer to the member, good for the moment. See Held.
    engine::Value Get() const;
    // Throws InvalidOperationError when the member can only be read, FormatError when the value doesn't fit.
    void Set(const engine::Value& value) const;

private:
    const Site* site_ = nullptr;
    void* owner_ = nullptr;
    INotifyPropertyBase* notifier_ = nullptr;
    engine::Ref<const engine::Living> living_;
};

// A member whose type is known where it is written.
template <class M>
class MemberOf : public Member {
public:
    using Member::Member;
};

// The object of type M that came as a value, null when the value is something else.
template <class M>
const M* Held(const engine::Value& value) {
    if (auto* pointer = value.As<const M*>()) return *pointer;
    return value.As<M>();
}

namespace binding {
template <class M>
struct PointedTo {
    using Type = M;
};
template <class M>
struct PointedTo<engine::Ref<M>> {
    using Type = M;
};
template <class M>
struct PointedTo<std::shared_ptr<M>> {
    using Type = M;
};

template <class M>
inline constexpr bool IsPlain =
    std::is_arithmetic_v<M> || std::is_enum_v<M> || std::is_same_v<M, std::string> || std::is_same_v<M, engine::Value>;
template <class M>
inline constexpr bool IsPlain<std::optional<M>> = IsPlain<M>;

template <class M>
bool Take(M& member, const engine::Value& value) {
    if (value.IsNone()) return member = M(), true;
    if constexpr (IsPlain<M>) {
        return engine::Convert<M>::From(member, value);
    } else {
        const M* held = Held<M>(value);
        if (held) member = *held;
        return held != nullptr;
    }
}

// Calls `action` with the value in the member's own type.
template <class M, class F>
void WithTyped(const engine::Value& value, F& action) {
    if constexpr (!IsPlain<M>) {
        if (auto* held = Held<M>(value)) return void(action(*held));
    }
    M typed{};
    if (!Take(typed, value)) throw engine::FormatError("The value is of another type than the binding expects.");
    action(std::move(typed));
}

template <class T, class Get, class Set>
auto MakeMember(T& object, const char* name, Get, Set) {
    using Owner = std::remove_const_t<T>;
    using Read = decltype(Get()(std::declval<Owner&>()));
    using M = std::decay_t<Read>;
    static const Member::Site site = [name] {
        Member::Site made{MemberName(name), typeid(typename PointedTo<M>::Type), nullptr, nullptr};
        made.get = [](void* owner) -> engine::Value {
            Read member = Get()(*static_cast<Owner*>(owner));
            if constexpr (IsPlain<M>) {
                return engine::Convert<M>::To(member);
            } else if constexpr (std::is_reference_v<Read>) {
                return engine::Value::Of<const M*>(&member);
            } else {
                return engine::Value::Of<M>(std::move(member));
            }
        };
        if constexpr (decltype(Set()(std::declval<Owner&>(), std::declval<M&>()))::value) {
            made.set = [](void* owner, const engine::Value& value) {
                M typed{};
                if (!Take(typed, value)) return false;
                Set()(*static_cast<Owner*>(owner), typed);
                return true;
            };
        }
        return made;
    }();
    return MemberOf<M>(site, const_cast<Owner&>(object));
}
}  // namespace binding

#define MEMBER(object, Name)                                                                \
    ::binding::MakeMember(                                                                  \
        object, #Name,                                                                      \
        [](auto& owner) -> decltype(auto) {                                                 \
            if constexpr (requires { requires !std::is_void_v<decltype(owner.Name())>; }) { \
                return owner.Name();                                                        \
            } else {                                                                        \
                return (owner.Name);                                                        \
            }                                                                               \
        },                                                                                  \
        [](auto& owner, auto& value) {                                                      \
            if constexpr (requires { owner.Set##Name(std::move(value)); }) {                \
                owner.Set##Name(std::move(value));                                          \
                return std::true_type();                                                    \
            } else if constexpr (requires { owner.Name = std::move(value); }) {             \
                owner.Name = std::move(value);                                              \
                return std::true_type();                                                    \
            } else {                                                                        \
                return std::false_type();                                                   \
            }                                                                               \
        })
