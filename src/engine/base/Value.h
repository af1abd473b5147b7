// What travels untyped: through bindings, templates, JSON and the log.
#pragma once

#include <any>
#include <cstdint>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "engine/base/OrderedMap.h"

namespace engine {

class Value;
using ValueList = std::vector<Value>;
using ValueMap = OrderedMap<std::string, Value>;

class Value {
public:
    enum class Kind { None, Flag, Int, Float, Text, Object, List, Map };

    Value() = default;
    Value(std::nullptr_t) {}
    Value(bool flag) : data_(flag) {}
    template <class N>
    requires(std::is_arithmetic_v<N> && !std::is_same_v<N, bool>) Value(N number) {
        if constexpr (std::is_same_v<N, float>) {
            data_ = Meant(number);
        } else if constexpr (std::is_floating_point_v<N>) {
            data_ = double(number);
        } else {
            data_ = int64_t(number);
        }
    }
    template <class E>
    requires std::is_enum_v<E> Value(E e) : data_(int64_t(e)) {}
    Value(std::string text) : data_(std::move(text)) {}
    Value(std::string_view text) : data_(std::string(text)) {}
    Value(const char* text) : data_(std::string(text)) {}
    Value(const std::optional<std::string>& text) {
        if (text) data_ = *text;
    }
    Value(ValueList list) : data_(std::move(list)) {}
    Value(ValueMap map) : data_(std::move(map)) {}
    // Anything else: shared objects, Refs, lists of them. Read back with As<T>() by exactly the same type.
    template <class T>
    static Value Of(T object) {
        Value value;
        value.data_ = std::any(std::move(object));
        return value;
    }

    Kind GetKind() const { return Kind(data_.index()); }
    bool IsNone() const { return data_.index() == 0; }
    explicit operator bool() const { return !IsNone(); }

    // The content by kind; null when it is of another kind.
    const bool* Flag() const { return std::get_if<bool>(&data_); }
    const int64_t* Int() const { return std::get_if<int64_t>(&data_); }
    const double* Float() const { return std::get_if<double>(&data_); }
    const std::string* Text() const { return std::get_if<std::string>(&data_); }
    const ValueList* List() const { return std::get_if<ValueList>(&data_); }
    const ValueMap* Map() const { return std::get_if<ValueMap>(&data_); }
    ValueList* List() { return std::get_if<ValueList>(&data_); }
    ValueMap* Map() { return std::get_if<ValueMap>(&data_); }
    template <class T>
    const T* As() const {
        auto* any = std::get_if<std::any>(&data_);
        return any ? std::any_cast<T>(any) : nullptr;
    }

    // Conversions that never fail: none is "", 0 or false; numbers in texts are read; what can't be read gives the
    // fallback. Numbers become text in the one fixed form of Text.h.
    std::string ToText() const;
    double ToNumber(double fallback = 0) const;
    int64_t ToInt(int64_t fallback = 0) const;
    // None is false, a number is true unless 0, "True" and "False" count in any case; anything else throws FormatError.
    bool ToFlag() const;

    friend bool operator==(const Value& a, const Value& b);

private:
    // 0.1 for the float 0.1, not 0.10000000149011612.
    static double Meant(float number);

    std::variant<std::monostate, bool, int64_t, double, std::string, std::any, ValueList, ValueMap> data_;
};

}  // namespace engine
