// Copies of an object that stands in a prefab as a pattern, made as they are needed and kept for later.
#pragma once

#include <vector>

#include "engine/assets/instantiate.h"

namespace world {

// Shows so many copies beside the pattern, which itself is hidden. T is GameObject or a component.
template <class T>
void ShowCopies(std::vector<engine::Ref<T>>& copies, T& pattern, std::size_t count) {
  const auto objectOf = [](T& part) -> engine::GameObject& {
    if constexpr (std::derived_from<T, engine::Component>) {
      return part.GetObject();
    } else {
      return part;
    }
  };
  objectOf(pattern).SetActive(false);
  while (copies.size() < count) {
    copies.push_back(engine::Instantiate(pattern, objectOf(pattern).GetTransform().Parent()));
  }
  for (std::size_t i = 0; i < copies.size(); ++i) objectOf(*copies[i]).SetActive(i < count);
}

}  // namespace world
