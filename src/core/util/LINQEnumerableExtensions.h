// Steps for sequences. Nothing runs before the result is read.
#pragma once

#include <algorithm>
#include <random>
#include <set>

#include "core/util/Sequence.h"
#include "engine/base/Errors.h"

namespace CoreExtensions {

class LINQEnumerableExtensions {
    template <class T>
    using Reading = typename Sequence<T>::Reading;
    template <class F>
    static void Need(const F& function, const char* name) {
        if constexpr (requires { function == nullptr; }) {
            if (function == nullptr) throw engine::ArgumentNullError(name);
        }
    }

public:
    // The results of `generator`, an optional each, until one is none.
    template <class F, class T = typename std::invoke_result_t<F>::value_type>
    static Sequence<T> Generate(F generator) {
        return Lazily<T>(
            [](F next) -> Reading<T> {
                Need(next, "generator");
                while (auto value = next()) co_yield *value;
            },
            generator);
    }
    // What is left of a reading that somebody else began; it stays theirs.
    template <class T>
    static Sequence<T> FromEnumerator(std::shared_ptr<Reading<T>> enumerator) {
        return Lazily<T>(
            [](std::shared_ptr<Reading<T>> reading) -> Reading<T> {
                Need(reading, "enumerator");
                while (reading->MoveNext()) co_yield reading->Current();
            },
            enumerator);
    }
    template <class T>
    static Sequence<T> Single(T value, int count = 1) {
        return Lazily<T>(
            [](T one, int left) -> Reading<T> {
                for (; left > 0; --left) co_yield one;
            },
            value, count);
    }
    // Each element after `action` has seen it.
    template <class Source, class F, class T = ElementOf<Source>>
    static Sequence<T> Do(Source source, F action) {
        return DoWhile(std::move(source), std::move(action), [] { return false; });
    }
    // `action` sees each element at least once, and again as long as `compareFunc` says so.
    template <class Source, class F, class Again, class T = ElementOf<Source>>
    static Sequence<T> DoWhile(Source source, F action, Again compareFunc) {
        return Lazily<T>(
            [](Source all, F call, Again again) -> Reading<T> {
                Need(call, "action");
                for (const T& one : all) {
                    do {
                        call(one);
                    } while (again());
                    co_yield one;
                }
            },
            source, action, compareFunc);
    }
    // Both in step, as long as both have elements.
    template <class A, class B, class F, class T = std::invoke_result_t<F, ElementOf<A>, ElementOf<B>>>
    static Sequence<T> Combine(A in1, B in2, F func) {
        return Lazily<T>(
            [](A left, B right, F join) -> Reading<T> {
                Need(join, "func");
                auto a = left.begin();
                auto b = right.begin();
                for (; !(a == left.end()) && !(b == right.end()); ++a, ++b) co_yield join(*a, *b);
            },
            in1, in2, func);
    }
    template <class Source, class T = ElementOf<Source>>
    static Sequence<T> Shuffle(Source source) {
        return Lazily<T>(
            [](Source all) -> Reading<T> {
                std::vector<T> items;
                for (const T& one : all) items.push_back(one);
                std::shuffle(items.begin(), items.end(), std::mt19937(std::random_device()()));
                for (T& one : items) co_yield one;
            },
            source);
    }
    // The object once; it is closed when the reading ends.
    template <class T>
    static Sequence<std::shared_ptr<T>> UseLINQDisposible(std::shared_ptr<T> obj) {
        return Lazily<std::shared_ptr<T>>(
            [](std::shared_ptr<T> one) -> Reading<std::shared_ptr<T>> {
                struct Closing {
                    std::shared_ptr<T>& object;
                    ~Closing() { object->Close(); }
                } closing{one};
                co_yield one;
            },
            obj);
    }
    // The first element of each key.
    template <class Source, class F, class T = ElementOf<Source>>
    static Sequence<T> Distinct(Source source, F keySelector) {
        return Lazily<T>(
            [](Source all, F keyOf) -> Reading<T> {
                std::set<std::decay_t<std::invoke_result_t<F, T>>> seen;
                for (const T& one : all) {
                    if (seen.insert(keyOf(one)).second) co_yield one;
                }
            },
            source, keySelector);
    }
    template <class Source, class F, class T = ElementOf<Source>>
    static Sequence<T> TakeUntil(Source collection, F endCondition) {
        return Lazily<T>(
            [](Source all, F ends) -> Reading<T> {
                for (const T& one : all) {
                    if (ends(one)) co_return;
                    co_yield one;
                }
            },
            collection, endCondition);
    }
};

}  // namespace CoreExtensions
