// A map that is walked in the order of filling. Look-ups use a hash index once it has more than a few entries.
#pragma once

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

namespace engine {

struct TextHash {
    using is_transparent = void;
    size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};
// ASCII letters count as equal in either case.
struct IgnoreCaseHash {
    using is_transparent = void;
    size_t operator()(std::string_view text) const;
};
struct IgnoreCaseEqual {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const;
};

template <class K>
using DefaultHash = std::conditional_t<std::is_same_v<K, std::string>, TextHash, std::hash<K>>;

template <class K, class V, class Hash = DefaultHash<K>, class Equal = std::equal_to<>>
class OrderedMap {
public:
    using value_type = std::pair<K, V>;
    using iterator = typename std::vector<value_type>::iterator;
    using const_iterator = typename std::vector<value_type>::const_iterator;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<value_type> entries) {
        for (auto& entry : entries) Set(entry.first, entry.second);
    }

    iterator begin() { return entries_.begin(); }
    iterator end() { return entries_.end(); }
    const_iterator begin() const { return entries_.begin(); }
    const_iterator end() const { return entries_.end(); }
    size_t size() const { return entries_.size(); }
    bool empty() const { return entries_.empty(); }
    void Reserve(size_t count) { entries_.reserve(count); }
    void clear() {
        entries_.clear();
        index_ = {};
    }

    template <class Q>
    const V* Find(const Q& key) const {
        size_t at = Where(key);
        return at == None ? nullptr : &entries_[at].second;
    }
    template <class Q>
    V* Find(const Q& key) {
        size_t at = Where(key);
        return at == None ? nullptr : &entries_[at].second;
    }
    template <class Q>
    bool Contains(const Q& key) const {
        return Where(key) != None;
    }
    template <class Q>
    const V& At(const Q& key) const {
        const V* found = Find(key);
        if (!found) throw std::out_of_range("The given key was not present in the dictionary.");
        return *found;
    }
    template <class Q>
    V& At(const Q& key) {
        return const_cast<V&>(std::as_const(*this).At(key));
    }
    V& operator[](const K& key) {
        if (V* found = Find(key)) return *found;
        return Append(key, V());
    }
    // Replaces the value of a known key in its place.
    void Set(const K& key, V value) {
        if (V* found = Find(key)) {
            *found = std::move(value);
        } else {
            Append(key, std::move(value));
        }
    }
    // False, and nothing changed, when the key is known.
    bool Add(const K& key, V value) {
        if (Contains(key)) return false;
        Append(key, std::move(value));
        return true;
    }
    template <class Q>
    bool Remove(const Q& key) {
        size_t at = Where(key);
        if (at == None) return false;
        entries_.erase(entries_.begin() + std::ptrdiff_t(at));
        index_ = {};
        if (entries_.size() > Few) Reindex();
        return true;
    }
    friend bool operator==(const OrderedMap& a, const OrderedMap& b) { return a.entries_ == b.entries_; }

private:
    static constexpr size_t None = size_t(-1);
    static constexpr size_t Few = 8;

    template <class Q>
    size_t Where(const Q& key) const {
        if (entries_.size() <= Few) {
            for (size_t i = 0; i < entries_.size(); ++i) {
                if (Equal()(entries_[i].first, key)) return i;
            }
            return None;
        }
        auto [from, to] = index_.places->equal_range(Hash()(key));
        for (; from != to; ++from) {
            if (Equal()(entries_[from->second].first, key)) return from->second;
        }
        return None;
    }
    V& Append(const K& key, V value) {
        entries_.emplace_back(key, std::move(value));
        if (entries_.size() == Few + 1) {
            Reindex();
        } else if (entries_.size() > Few) {
            index_.places->emplace(Hash()(key), entries_.size() - 1);
        }
        return entries_.back().second;
    }
    void Reindex() {
        index_.places = std::make_unique<Places>();
        for (size_t i = 0; i < entries_.size(); ++i) index_.places->emplace(Hash()(entries_[i].first), i);
    }

    // Most maps are small and have no index; behind a pointer it doesn't weigh on them, nor on every Value.
    using Places = std::unordered_multimap<size_t, size_t>;
    struct Index {
        std::unique_ptr<Places> places;
        Index() = default;
        Index(Index&&) noexcept = default;
        Index(const Index& other) : places(other.places ? std::make_unique<Places>(*other.places) : nullptr) {}
        Index& operator=(Index other) noexcept {
            places = std::move(other.places);
            return *this;
        }
    };

    std::vector<value_type> entries_;
    Index index_;
};

}  // namespace engine
