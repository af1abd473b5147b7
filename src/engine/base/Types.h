// One description for each class, written once beside it, serves everything that needs names at run time: view
// templates, scene files, bindings, database columns, JSON records and logs.
//
//   class PopupView : public UIView<PopupViewModel>, public IPopupView {
//       DESCRIBED(PopupView)
//   public:
//       Ref<Text> Title, Body;
//   };
//
//   void PopupView::Describe(TypeBuilder<PopupView>& type) {                       // in the source file
//       type.Base<UIView<PopupViewModel>>().Marker<IPopupView>();
//       FIELDS(Title, Body);
//   }
//
// RegisterTypes<PopupView>() makes the class known by its name; each folder has one function that registers its
// classes, called explicitly at start (never by static constructors, which a linker may drop). A struct that only has
// members is described the same way; members without marks are enough for JSON and templates.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <typeinfo>
#include <vector>

#include "engine/base/Action.h"
#include "engine/base/Ref.h"
#include "engine/base/Value.h"

namespace engine {

class TypeInfo;
template <class T>
class TypeBuilder;
template <class T>
const TypeInfo& TypeOf();

// How values of one C++ type are read and written where only a Value is at hand. `toValue` and `fromValue` work on the
// address of the member; `fromValue` returns false, and changes nothing, when the value doesn't fit.
struct ValueType {
    const std::type_info* type;
    Value (*toValue)(const void* member);
    bool (*fromValue)(void* member, const Value& value);
    // Copies a member to another object of the class; null where the type can't be copied (events).
    void (*copy)(void* to, const void* from);
    // Replaces each Ref inside the member by what `map` gives for it; null where there is none.
    void (*remap)(void* member, const std::function<Object*(Object*)>& map);
    // Adds a listener that stays for the object's life; null for all but events.
    void (*wire)(void* member, const Action<const Value&>& listener);
    bool isEnum = false;

    // For readers of files, which build a value once and give it to many objects.
    std::shared_ptr<void> (*make)() = nullptr;           // an empty one; null where there is no such thing
    const std::type_info* target = nullptr;              // of a Ref: the class that it names
    bool (*point)(void* ref, Object* object) = nullptr;  // of a Ref: false when the object isn't of that class
    const ValueType* (*items)() = nullptr;               // of a list
    void* (*append)(void* list) = nullptr;               // of a list: a new last item
    const TypeInfo& (*record)() = nullptr;               // of a described record
};
template <class M>
const ValueType& ValueTypeOf();

// Marks of a member that only some readers look at. Free to use for any described class.
struct MemberMarks {
    std::string jsonName;      // the name in JSON in place of the member's
    std::string column;        // the name in the database; members without one are no columns
    bool leftOut = false;      // never in JSON
    bool writtenOnly = false;  // written to JSON or the database, never read
    // Of a view's reference: no node of its name is needed, or only with a value for that other member.
    bool optional = false;
    std::string_view neededWith;
    bool key = false;  // the table's key
    bool autoIncrement = false;
    bool indexed = false;
    bool unique = false;  // the index takes each value once
    std::string index;    // columns that name the same index share it; empty: an index of its own
    int maxLength = 140;
    std::string collation;
};

struct MemberInfo {
    std::string name;
    const ValueType* valueType = nullptr;
    void* (*address)(void* object) = nullptr;                   // null for a property with behaviour
    Value (*get)(const void* object) = nullptr;                 // never null
    bool (*set)(void* object, const Value&) = nullptr;          // null when it can only be read
    void (*assign)(void* object, const void* typed) = nullptr;  // as set, from a value of the member's own type
    MemberMarks marks;
};

// An operation that templates, clips and messages call by its name.
struct MethodInfo {
    std::string name;
    void (*call)(void* object, const Value& argument) = nullptr;
};

class TypeInfo {
public:
    std::string name;      // "PopupView"
    std::string fullName;  // "Kovrel.KVS.DB.Product"; the same as `name` outside the named namespaces
    std::string table;     // the database table of a row class; empty: named like the class
    std::type_index index{typeid(void)};
    const TypeInfo* base = nullptr;
    void* (*toBase)(void*) = nullptr;      // from an object of this class to its base
    std::vector<std::type_index> markers;  // interfaces, also those of the bases
    std::vector<MemberInfo> members;       // own members in the order of the description
    std::vector<MethodInfo> methods;
    std::function<std::unique_ptr<Object>()> create;  // none for classes that no file creates

    // A member of this class or of a base. Reading and writing take an object of the class that declares it, so go
    // through Get and Set, which find the way.
    const MemberInfo* Find(std::string_view member) const;
    // Every member, those of the bases first, with the object cast to the class that declares it.
    void Each(void* object, const std::function<void(const MemberInfo&, void* owner)>& visit) const;
    Value Get(const void* object, std::string_view member) const;         // none when there is no such member
    bool Set(void* object, std::string_view member, const Value&) const;  // false: no such member, or no fit
    // Calls an operation of this class or of a base; false when there is none of the name.
    bool Call(void* object, std::string_view method, const Value& argument = {}) const;
    bool Is(std::type_index classOrMarker) const;
    template <class T>
    bool Is() const {
        return Is(std::type_index(typeid(T)));
    }

    // Any described or registered class by its short name; null when unknown.
    static const TypeInfo* ByName(std::string_view name);
    static const TypeInfo* ByIndex(std::type_index index);
    static std::vector<const TypeInfo*> All();
};

// "Kovrel::KVS::DB::Product" from the compiler's form of the name.
std::string ReadableTypeName(const char* cppName);
std::string SmallFirst(std::string name);  // "spacing" for "Spacing"

namespace detail {
// The entry of a class, made on first use; its names come from the C++ name.
TypeInfo& NewType(const std::type_info& type);
template <class T, class C, class R>
void CallWithValue(T* object, R (C::*method)(), const Value&) {
    (object->*method)();
}
template <class T, class C, class R, class A>
void CallWithValue(T* object, R (C::*method)(A), const Value& argument) {
    std::decay_t<A> typed{};
    ValueTypeOf<std::decay_t<A>>().fromValue(&typed, argument);
    (object->*method)(std::move(typed));
}
template <class P>
struct MemberPointer;
template <class C, class M>
struct MemberPointer<M C::*> {
    using Class = C;
    using Type = M;
};
}  // namespace detail

template <class T>
class TypeBuilder {
public:
    using Class = T;
    explicit TypeBuilder(TypeInfo& info) : info_(info) {}

    template <class B>
    TypeBuilder& Base() {
        info_.base = &TypeOf<B>();
        info_.toBase = [](void* object) -> void* { return static_cast<B*>(static_cast<T*>(object)); };
        return *this;
    }
    template <class I>
    TypeBuilder& Marker() {
        info_.markers.push_back(typeid(I));
        return *this;
    }
    TypeBuilder& FullName(std::string fullName) {
        info_.fullName = std::move(fullName);
        return *this;
    }
    TypeBuilder& Table(std::string table) {
        info_.table = std::move(table);
        return *this;
    }
    template <auto Pointer>
    TypeBuilder& Field(std::string_view name, MemberMarks marks = {}) {
        using M = typename detail::MemberPointer<decltype(Pointer)>::Type;
        MemberInfo member;
        member.name = name;
        member.valueType = &ValueTypeOf<M>();
        member.address = [](void* object) -> void* {
            return const_cast<std::remove_const_t<M>*>(&(static_cast<T*>(object)->*Pointer));
        };
        member.get = [](const void* object) {
            return ValueTypeOf<M>().toValue(&(static_cast<const T*>(object)->*Pointer));
        };
        if constexpr (!std::is_const_v<M>) {
            member.set = [](void* object, const Value& value) {
                return ValueTypeOf<M>().fromValue(&(static_cast<T*>(object)->*Pointer), value);
            };
            if constexpr (std::is_copy_assignable_v<M>) {
                member.assign = [](void* object, const void* typed) {
                    static_cast<T*>(object)->*Pointer = *static_cast<const M*>(typed);
                };
            }
        }
        member.marks = std::move(marks);
        info_.members.push_back(std::move(member));
        return *this;
    }
    // A property with behaviour: Property<&UserData::Coin, &UserData::SetCoin>("Coin").
    template <auto Getter, auto Setter = nullptr>
    TypeBuilder& Property(std::string_view name, MemberMarks marks = {}) {
        using M = std::decay_t<decltype((std::declval<T&>().*Getter)())>;
        MemberInfo member;
        member.name = name;
        member.valueType = &ValueTypeOf<M>();
        member.get = [](const void* object) {
            M value = (const_cast<T*>(static_cast<const T*>(object))->*Getter)();
            return ValueTypeOf<M>().toValue(&value);
        };
        if constexpr (!std::is_same_v<decltype(Setter), std::nullptr_t>) {
            member.set = [](void* object, const Value& value) {
                M typed{};
                if (!ValueTypeOf<M>().fromValue(&typed, value)) return false;
                (static_cast<T*>(object)->*Setter)(std::move(typed));
                return true;
            };
            member.assign = [](void* object, const void* typed) {
                (static_cast<T*>(object)->*Setter)(*static_cast<const M*>(typed));
            };
        }
        member.marks = std::move(marks);
        info_.members.push_back(std::move(member));
        return *this;
    }
    // An operation without arguments, or with one that a Value converts to.
    template <auto Pointer>
    TypeBuilder& Method(std::string_view name) {
        info_.methods.push_back({std::string(name), [](void* object, const Value& argument) {
                                     detail::CallWithValue(static_cast<T*>(object), Pointer, argument);
                                 }});
        return *this;
    }

private:
    TypeInfo& info_;
};

template <class T>
const TypeInfo& TypeOf() {
    static const TypeInfo& info = []() -> const TypeInfo& {
        TypeInfo& made = detail::NewType(typeid(T));
        TypeBuilder<T> builder(made);
        if constexpr (requires { T::Describe(builder); }) {
            T::Describe(builder);
        } else if constexpr (requires { typename T::Described; }) {
            // A subclass without a description of its own has that of its base.
            if constexpr (!std::is_same_v<typename T::Described, T>) builder.template Base<typename T::Described>();
        }
        if constexpr (std::is_base_of_v<Object, T> && std::is_default_constructible_v<T> && !std::is_abstract_v<T>) {
            made.create = [] { return std::make_unique<T>(); };
        }
        return made;
    }();
    return info;
}

template <class... Ts>
void RegisterTypes() {
    (TypeOf<Ts>(), ...);
}

// Inside the class: it has a description.
#define DESCRIBED(Class)     \
public:                      \
    using Described = Class; \
    static void Describe(::engine::TypeBuilder<Class>& type);

// Inside Describe(type): adds each named field.
#define FIELDS(...) ENGINE_FOR_EACH(ENGINE_FIELD, __VA_ARGS__)(void) type
#define ENGINE_FIELD(Name) type.template Field<&Described::Name>(#Name);
// The same for references that a view's template may leave out.
#define OPTIONAL_FIELDS(...) ENGINE_FOR_EACH(ENGINE_OPTIONAL_FIELD, __VA_ARGS__)(void) type
#define ENGINE_OPTIONAL_FIELD(Name) type.template Field<&Described::Name>(#Name, {.optional = true});

// Inside Describe(type): adds each named property, Spacing() and SetSpacing(value) as "spacing".
#define PROPERTIES(...) ENGINE_FOR_EACH(ENGINE_PROPERTY, __VA_ARGS__)(void) type
#define ENGINE_PROPERTY(Name) \
    type.template Property<&Described::Name, &Described::Set##Name>(::engine::SmallFirst(#Name));

// Inside Describe(type): adds what a method tells as a member that is written and never read.
#define DERIVED(...) ENGINE_FOR_EACH(ENGINE_DERIVED, __VA_ARGS__)(void) type
#define ENGINE_DERIVED(Name) type.template Property<&Described::Name>(#Name);

// Inside Describe(type): adds each named operation, so that it can be called by name.
#define METHODS(...) ENGINE_FOR_EACH(ENGINE_METHOD, __VA_ARGS__)(void) type
#define ENGINE_METHOD(Name) type.template Method<&Described::Name>(#Name);

#define ENGINE_FOR_EACH(macro, ...) __VA_OPT__(ENGINE_EXPAND(ENGINE_EACH(macro, __VA_ARGS__)))
#define ENGINE_EACH(macro, first, ...) macro(first) __VA_OPT__(ENGINE_AGAIN ENGINE_PARENS(macro, __VA_ARGS__))
#define ENGINE_AGAIN() ENGINE_EACH
#define ENGINE_PARENS ()
#define ENGINE_EXPAND(...) ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(__VA_ARGS__))))
#define ENGINE_EXPAND1(...) ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(__VA_ARGS__))))
#define ENGINE_EXPAND2(...) ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(__VA_ARGS__))))
#define ENGINE_EXPAND3(...) __VA_ARGS__

}  // namespace engine

#include "engine/base/ValueTypes.h"
