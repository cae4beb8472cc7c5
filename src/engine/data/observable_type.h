// Support for fields that are observable lists or maps: files hold them like plain ones. Reading and copying clear them
// and add each element, which notifies subscribers.
#pragma once

#include "engine/data/value_type.h"
#include "engine/streams/observable_list.h"
#include "engine/streams/observable_map.h"

namespace engine {

template <class T>
struct Description<ObservableList<T>> {
  using Plain = Description<std::vector<T>>;

  // Lends the inner vector to the description of plain lists, so both are written alike.
  static void Show(const void* list, const ShowElement& show) {
    Plain::Show(&static_cast<const ObservableList<T>*>(list)->Values(), show);
  }
  static void Fill(void* list, std::size_t count, const FillElement& fill) {
    // Elements are read into a plain vector first. If one of them throws, the target keeps its old
    // content and subscribers hear nothing.
    std::vector<T> filled;
    Plain::Fill(&filled, count, fill);
    auto& target = *static_cast<ObservableList<T>*>(list);
    target.Clear();
    for (T& element : filled) target.Add(std::move(element));
  }
  // The null stands where maps have their key type.
  static constexpr HolderType type{
      {ValueShape::List, &typeid(ObservableList<T>)}, &Description<T>::type, nullptr, &Show, &Fill};
};

template <class K, class V>
struct Description<ObservableMap<K, V>> {
  static void Show(const void* map, const ShowElement& show) {
    for (const auto& [key, element] : *static_cast<const ObservableMap<K, V>*>(map)) show(&element, &key);
  }
  static void Fill(void* map, std::size_t count, const FillElement& fill) {
    // Pairs in a vector keep the order of the file and, unlike map entries, have keys that can be
    // moved out. As with lists, the target is only cleared once all entries have been read.
    std::vector<std::pair<K, V>> filled(count);
    for (auto& [key, element] : filled) fill(&element, &key);
    auto& target = *static_cast<ObservableMap<K, V>*>(map);
    target.Clear();
    // If a key occurs twice, the later entry is set last.
    for (auto& [key, element] : filled) target.Set(std::move(key), std::move(element));
  }
  static constexpr HolderType type{
      {ValueShape::Map, &typeid(ObservableMap<K, V>)}, &Description<V>::type, &Description<K>::type, &Show, &Fill};
};

}  // namespace engine
