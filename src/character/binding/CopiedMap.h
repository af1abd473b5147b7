// Components are copied with their lists, not with their maps: each map is saved as two lists before, and the copy
// loads them.
#pragma once

#include <algorithm>
#include <vector>

struct CopiedMap {
    template <class Map, class K, class V>
    static void Save(const Map& map, std::vector<K>& keys, std::vector<V>& values) {
        keys.clear(), values.clear();
        for (auto& [key, value] : map) {
            keys.push_back(key);
            values.push_back(value);
        }
    }
    template <class Map, class K, class V>
    static void Load(Map& map, const std::vector<K>& keys, const std::vector<V>& values) {
        map.clear();
        for (size_t i = 0; i < std::min(keys.size(), values.size()); ++i) map.Set(keys[i], values[i]);
    }
};
