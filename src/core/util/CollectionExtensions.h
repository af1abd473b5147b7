// Small steps for lists and maps. Lists are std::vector, maps engine::OrderedMap.
#pragma once

#include <deque>
#include <optional>
#include <vector>

#include "core/util/LINQEnumerableExtensions.h"
#include "core/util/Random.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Text.h"
#include "engine/base/Value.h"

namespace CoreExtensions {

class CollectionExtensions {
    template <class T>
    using Reading = typename Sequence<T>::Reading;
    [[noreturn]] static void NoElements() { throw engine::InvalidOperationError("Sequence contains no elements"); }
    template <class T>
    static size_t Cyclic(const std::vector<T>& list, int index) {
        if (list.empty()) throw engine::OutOfRangeError("The list is empty", "index");
        int count = int(list.size());
        return size_t((index % count + count) % count);
    }

public:
    template <class T, class Other>
    static void AddRange(std::vector<T>& collection, const Other& other) {
        for (const auto& one : other) collection.push_back(one);
    }
    template <class T, class F>
    static void Apply(std::vector<T>& list, F&& fn) {
        for (T& one : list) one = fn(one);
    }
    template <class T, class F>
    static void Map(const std::vector<T>& list, F&& fn) {
        for (const T& one : list) fn(one);
    }
    template <class T, class F>
    static void RemoveAllBut(std::vector<T>& list, F&& match) {
        std::erase_if(list, [&](const T& one) { return !match(one); });
    }
    template <class T>
    static void Shuffle(std::vector<T>& list) {
        for (int n = int(list.size()); n > 1;) {
            int at = Random::Range(0, n--);
            std::swap(list[size_t(at)], list[size_t(n)]);
        }
    }
    template <class C>
    static bool IsEmpty(const C& collection) {
        return collection.empty();
    }

    template <class Source, class T = ElementOf<Source>>
    static Sequence<T> ButFirst(Source source) {
        return Lazily<T>(
            [](Source all) -> Reading<T> {
                bool first = true;
                for (const T& one : all) {
                    if (!std::exchange(first, false)) co_yield one;
                }
            },
            source);
    }
    template <class Source, class T = ElementOf<Source>>
    static Sequence<T> ButLast(Source source) {
        return Lazily<T>(
            [](Source all) -> Reading<T> {
                std::optional<T> held;
                for (const T& one : all) {
                    if (held) co_yield *held;
                    held = one;
                }
            },
            source);
    }
    template <class Source, class T = ElementOf<Source>>
    static Sequence<T> RotateLeft(Source source) {
        return Lazily<T>(
            [](Source all) -> Reading<T> {
                std::optional<T> first;
                for (const T& one : all) {
                    if (first) {
                        co_yield one;
                    } else {
                        first = one;
                    }
                }
                if (first) co_yield *first;
            },
            source);
    }
    template <class Source, class T = ElementOf<Source>>
    static Sequence<T> RotateRight(Source source) {
        return Lazily<T>(
            [](Source all) -> Reading<T> {
                std::vector<T> items;
                for (const T& one : all) items.push_back(one);
                if (items.empty()) NoElements();
                co_yield items.back();
                for (size_t i = 0; i + 1 < items.size(); ++i) co_yield items[i];
            },
            source);
    }
    // Each element has the same chance; all of them, in order, when there are no more than asked for.
    template <class Source, class T = ElementOf<Source>>
    static std::vector<T> SampleRandom(const Source& source, int sampleCount) {
        if (sampleCount < 0) throw engine::OutOfRangeError("A sample can't be smaller than nothing", "sampleCount");
        std::vector<T> sample;
        int i = 0;
        for (const T& one : source) {
            if (++i <= sampleCount) {
                sample.push_back(one);
            } else if (int at = Random::Range(0, i); at < sampleCount) {
                sample[size_t(at)] = one;
            }
        }
        return sample;
    }
    template <class Source>
    static ElementOf<Source> RandomItem(const Source& source) {
        auto sample = SampleRandom(source, 1);
        if (sample.empty()) NoElements();
        return sample[0];
    }
    template <class TFilter, class Source>
    static Sequence<std::shared_ptr<TFilter>> FilterByType(Source source) {
        using Found = std::shared_ptr<TFilter>;
        return Lazily<Found>(
            [](Source all) -> Reading<Found> {
                for (const auto& one : all) {
                    if (auto typed = std::dynamic_pointer_cast<TFilter>(one)) co_yield typed;
                }
            },
            source);
    }

    // Any index: -1 is the last element, and behind the last comes the first.
    template <class T>
    static T& Get(std::vector<T>& list, int index) {
        return list[Cyclic(list, index)];
    }
    template <class T>
    static T Pop(std::vector<T>& list, int index) {
        size_t at = Cyclic(list, index);
        T one = std::move(list[at]);
        list.erase(list.begin() + std::ptrdiff_t(at));
        return one;
    }
    template <class T>
    static T GetRandom(const std::vector<T>& list) {
        return list.at(size_t(Random::Range(0, int(list.size()))));
    }
    template <class T>
    static T PopRandom(std::vector<T>& list) {
        return Pop(list, Random::Range(0, int(list.size())));
    }
    template <class K, class V>
    static V Pop(engine::OrderedMap<K, V>& dictionary, const K& key) {
        V value = std::move(dictionary.At(key));
        dictionary.Remove(key);
        return value;
    }
    // Among equals the later one.
    template <class Source, class F>
    static ElementOf<Source> MaxBy(const Source& source, F&& score) {
        return Best(source, [&](const auto& a, const auto& b) { return score(a) >= score(b); });
    }
    template <class Source, class F>
    static ElementOf<Source> MinBy(const Source& source, F&& score) {
        return Best(source, [&](const auto& a, const auto& b) { return score(a) <= score(b); });
    }
    template <class Source>
    static std::string ListToString(const Source& source) {
        std::vector<std::string> texts;
        for (const auto& one : source) texts.push_back(engine::Value(one).ToText());
        return "[" + engine::Join(texts, ", ") + "]";
    }

private:
    template <class Source, class F>
    static ElementOf<Source> Best(const Source& source, F&& beats) {
        std::optional<ElementOf<Source>> best;
        for (const auto& one : source) {
            if (!best || beats(one, *best)) best = one;
        }
        if (!best) NoElements();
        return *best;
    }
};

struct ListExtensions {
    template <class C>
    static bool IsNullOrEmpty(const C& data) {
        if constexpr (requires { data->empty(); }) {
            return !data || data->empty();
        } else {
            return data.empty();
        }
    }
    template <class Source, class F>
    static auto RemoveDuplicates(const Source& collection, F keyOf) {
        return LINQEnumerableExtensions::Distinct(collection, keyOf);
    }
    template <class T>
    static std::optional<T> DequeueOrNull(std::deque<T>& queue) {
        if (queue.empty()) return std::nullopt;
        std::optional<T> front = std::move(queue.front());
        queue.pop_front();
        return front;
    }
};

struct DictionaryExtensions {
    template <class K, class V>
    static bool AddIfNotExists(engine::OrderedMap<K, V>& dictionary, const K& key, V value) {
        return dictionary.Add(key, std::move(value));
    }
    template <class K, class V>
    static void AddOrReplace(engine::OrderedMap<K, V>& dictionary, const K& key, V value) {
        dictionary.Set(key, std::move(value));
    }
    // A known key ends it; the pairs before stay.
    template <class K, class V>
    static void AddRange(engine::OrderedMap<K, V>& dictionary, const std::vector<std::pair<K, V>>& pairs) {
        for (const auto& [key, value] : pairs) {
            if (!dictionary.Add(key, value)) throw engine::ArgumentError("The key is already there", "pairs");
        }
    }
    // Groups, given as (key, element) in any order.
    template <class K, class V>
    static engine::OrderedMap<K, std::vector<V>> ToDictionary(const std::vector<std::pair<K, V>>& groupings) {
        engine::OrderedMap<K, std::vector<V>> dictionary;
        for (const auto& [key, value] : groupings) dictionary[key].push_back(value);
        return dictionary;
    }
};

}  // namespace CoreExtensions
