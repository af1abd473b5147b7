// Changed copies of lists; the list itself stays as it is.
#pragma once

#include <algorithm>
#include <random>
#include <vector>

#include "engine/base/Errors.h"

namespace CoreExtensions {

class ArrayExtensions {
    template <class T>
    using Array = std::vector<T>;
    template <class T>
    static void Check(const Array<T>& array, int from, int to) {
        if (from < 0 || to > int(array.size()) || from > to) {
            throw engine::OutOfRangeError("Index was outside the bounds of the array", "index");
        }
    }
    static std::mt19937 NewGenerator() { return std::mt19937(std::random_device()()); }
    static int Draw(std::mt19937& generator, int min, int end) {
        return min < end ? std::uniform_int_distribution<int>(min, end - 1)(generator) : min;
    }

public:
    template <class T>
    static Array<T> InsertAt(Array<T> array, const Array<T>& values, int index) {
        Check(array, index, int(array.size()));
        array.insert(array.begin() + index, values.begin(), values.end());
        return array;
    }
    template <class T>
    static Array<T> InsertAt(Array<T> array, const std::type_identity_t<T>& value, int index) {
        return InsertAt(std::move(array), Array<T>{value}, index);
    }
    template <class T>
    static Array<T> Push(const Array<T>& array, const std::type_identity_t<T>& value) {
        return InsertAt(array, value, 0);
    }
    template <class T>
    static Array<T> PushLast(const Array<T>& array, const std::type_identity_t<T>& value) {
        return InsertAt(array, value, int(array.size()));
    }
    template <class T>
    static Array<T> RemoveAt(Array<T> array, int start, int count = 1) {
        Check(array, start, start + count);
        array.erase(array.begin() + start, array.begin() + start + count);
        return array;
    }
    template <class T>
    static Array<T> RemoveRange(const Array<T>& array, int start, int end) {
        return RemoveAt(array, start, end - start + 1);
    }
    template <class T>
    static Array<T> Pop(const Array<T>& array, int count = 1) {
        return RemoveAt(array, 0, count);
    }
    template <class T>
    static Array<T> PopLast(const Array<T>& array, int count = 1) {
        return RemoveAt(array, int(array.size()) - count, count);
    }
    template <class T>
    static Array<T> Remove(Array<T> array, const std::type_identity_t<T>& value) {
        auto at = std::find(array.begin(), array.end(), value);
        if (at != array.end()) array.erase(at);
        return array;
    }
    template <class T>
    static Array<T> RemoveAll(Array<T> array, const std::type_identity_t<T>& value) {
        std::erase(array, value);
        return array;
    }
    // Moves `count` elements by `decalage` places, as far as there is room; those they pass fill the gap.
    template <class T>
    static Array<T> Shift(Array<T> array, int indice, int count, int decalage) {
        int length = int(array.size());
        int start = std::clamp(indice, 0, std::max(length - 1, 0));
        int end = start + std::clamp(count, 0, length - start);
        int by = std::clamp(decalage, -start, length - end);
        auto at = [&](int i) { return array.begin() + i; };
        if (by < 0) std::rotate(at(start + by), at(start), at(end));
        if (by > 0) std::rotate(at(start), at(end), at(end + by));
        return array;
    }
    template <class T>
    static Array<T> Shl(const Array<T>& array, int indice) {
        return Shift(array, indice, 1, -1);
    }
    template <class T>
    static Array<T> Shr(const Array<T>& array, int indice) {
        return Shift(array, indice, 1, 1);
    }
    template <class T>
    static Array<T> Concat(const std::vector<Array<T>>& arrays) {
        Array<T> all;
        for (const Array<T>& one : arrays) all.insert(all.end(), one.begin(), one.end());
        return all;
    }
    template <class T>
    static Array<T> SubArray(const Array<T>& source, int start, int end) {
        Check(source, start, end + 1);
        return Array<T>(source.begin() + start, source.begin() + end + 1);
    }
    template <class T>
    static Array<T> Shuffle(const Array<T>& array) {
        return Shuffle(array, 0, int(array.size()) - 1);
    }
    template <class T>
    static Array<T> Shuffle(Array<T> array, int start, int end) {
        Check(array, start, end + 1);
        std::shuffle(array.begin() + start, array.begin() + end + 1, NewGenerator());
        return array;
    }
    // Strews copies of a value in at random places; the bounds grow with the array.
    template <class T>
    static Array<T> Sow(const Array<T>& array, const std::type_identity_t<T>& value, int count) {
        return Sow(array, value, count, 0, int(array.size()) - 1, true);
    }
    template <class T>
    static Array<T> Sow(Array<T> array, const std::type_identity_t<T>& value, int count, int lowerBound, int upperBound,
                        bool includeBounds) {
        std::mt19937 generator = NewGenerator();
        for (int i = 0; i < count; ++i) {
            int at = includeBounds ? Draw(generator, lowerBound, upperBound + i + 2)
                                   : Draw(generator, lowerBound + 1, upperBound + i + 1);
            array = InsertAt(std::move(array), value, at);
        }
        return array;
    }
    template <class T>
    static Array<T> CreateRepeat(const T& value, int count) {
        return Array<T>(size_t(count), value);
    }
    // `constructor` may take the index.
    template <class F>
    static auto Create(int count, F&& constructor) {
        auto make = [&](int i) {
            if constexpr (std::is_invocable_v<F, int>) {
                return constructor(i);
            } else {
                return constructor();
            }
        };
        Array<decltype(make(0))> made;
        for (int i = 0; i < count; ++i) made.push_back(make(i));
        return made;
    }
    static Array<int> CreateRandom(int count, int min, int max) {
        std::mt19937 generator = NewGenerator();
        return Create(count, [&] { return Draw(generator, min, max); });
    }
    template <class T, class F>
    static Array<T> Update(const Array<T>& array, F&& selectFunc) {
        return Update(array, selectFunc, 0, int(array.size()) - 1);
    }
    template <class T, class F>
    static Array<T> Update(Array<T> array, F&& selectFunc, int start, int end) {
        Check(array, start, end + 1);
        for (int i = start; i <= end; ++i) {
            T& one = array[size_t(i)];
            if constexpr (std::is_invocable_v<F, T, int>) {
                one = selectFunc(one, i);
            } else {
                one = selectFunc(one);
            }
        }
        return array;
    }
};

}  // namespace CoreExtensions
