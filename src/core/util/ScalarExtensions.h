// Small conversions of numbers, texts and dates that many screens and server replies need.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/DateTime.h"

namespace CoreExtensions {

struct StringExtensions {
    // For ids and amounts that are known to be plain digits; stops at the first ".". Other characters give a number
    // too, only not a useful one.
    static int IntParseFast(std::string_view value);
    static bool ToBool(std::string_view value);  // "true", "1" and "t" in any case
};

struct ConversionExtensions {
    static int ToInt(std::string_view value, int defaultValue);
};

struct DateTimeExtensions {
    static engine::DateTime AddADay(const engine::DateTime& date) { return date.AddDays(1); }
};

struct BoolExtensions {
    static bool Toggle(bool item) { return !item; }
};

struct ComparableExtensions {
    template <class T>
    static bool IsBetweenInclusive(const T& actual, const T& lower, const T& upper) {
        return lower <= actual && actual <= upper;
    }
    // The lower bound still counts as between.
    template <class T>
    static bool IsBetweenExclusive(const T& actual, const T& lower, const T& upper) {
        return lower <= actual && actual < upper;
    }
};

struct ObjectExtensions {
    template <class T, class Object>
    static bool IsA(const Object* obj) {
        return dynamic_cast<const T*>(obj) != nullptr;
    }
    template <class T, class Object>
    static bool IsNotA(const Object* obj) {
        return !IsA<T>(obj);
    }
    template <class T, class Object>
    static T* As(Object* obj) {
        return dynamic_cast<T*>(obj);
    }
    template <class Pointer>
    static bool HasValue(const Pointer& obj) {
        return static_cast<bool>(obj);
    }
};

// Steps that are only taken when there is something: `o` is a pointer, a Ref or an optional.
struct MaybeMonad {
    template <class O, class F>
    static auto With(const O& o, F&& evaluator) {
        using Result = std::invoke_result_t<F, const O&>;
        return o ? evaluator(o) : Result();
    }
    // `failureValue` may be a function of `o`.
    template <class O, class F, class V>
    static auto Return(const O& o, F&& evaluator, V&& failureValue) -> std::invoke_result_t<F, const O&> {
        if (o) return evaluator(o);
        if constexpr (std::is_invocable_v<V, const O&>) {
            return failureValue(o);
        } else {
            return failureValue;
        }
    }
    template <class O, class F>
    static O If(const O& o, F&& evaluator) {
        return o && evaluator(o) ? o : O();
    }
    template <class O, class F>
    static O Unless(const O& o, F&& evaluator) {
        return o && !evaluator(o) ? o : O();
    }
    template <class O, class F>
    static O Do(const O& o, F&& action) {
        if (o) action(o);
        return o;
    }
    template <class O, class F>
    static auto IfNotNull(const O& target, F&& getValue) {
        return With(target, getValue);
    }
};

}  // namespace CoreExtensions
