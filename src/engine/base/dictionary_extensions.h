// Map lookups with a fallback.
//
//   const int volume = DictionaryExtensions::GetValueOrDefault(volumes, id, 100);
//   auto& pool = DictionaryExtensions::GetOrAdd(pools, prefab, [&] { return Pool(prefab); });
//
// The fallback may be a value, or a function that is called only when needed.
#pragma once

#include <concepts>
#include <type_traits>
#include <utility>

namespace engine {

class DictionaryExtensions {
 public:
  template <class Map, class F>
  static auto& GetOrAdd(Map& map, const typename Map::key_type& key, F&& fallback) {
    if (const auto found = map.find(key); found != map.end()) return found->second;
    auto value = ValueFrom<typename Map::mapped_type>(std::forward<F>(fallback));  // may change the map itself
    return map.try_emplace(key, std::move(value)).first->second;
  }

  template <class Map, class F>
  static typename Map::mapped_type GetValueOrDefault(const Map& map, const typename Map::key_type& key, F&& fallback) {
    if (const auto found = map.find(key); found != map.end()) return found->second;
    return ValueFrom<typename Map::mapped_type>(std::forward<F>(fallback));
  }

  // For maps to pointers and references.
  template <class Map>
  static typename Map::mapped_type GetValueOrNull(const Map& map, const typename Map::key_type& key) {
    return GetValueOrDefault(map, key, nullptr);
  }

 private:
  template <class V, class F>
  static V ValueFrom(F&& fallback) {
    if constexpr (std::convertible_to<F, V>) {
      return std::forward<F>(fallback);
    } else {
      return fallback();
    }
  }
};

}  // namespace engine
