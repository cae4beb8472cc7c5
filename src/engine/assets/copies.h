// Fills rows and lists with copies of a pattern from the prefab: an object, or a component with its object.
//
//   ShowCopies(_template, _cards, boosts.size());   // then _cards[i]->Bind(...)
#pragma once

#include <concepts>
#include <vector>

#include "engine/assets/instantiate.h"

namespace engine {

// Hides the pattern and makes at least `count` copies beside it. The first `count` are active, any others are not.
template <class T>
void ShowCopies(const Ref<T>& pattern, std::vector<Ref<T>>& copies, std::size_t count) {
  const auto objectOf = [](T& part) -> GameObject& {
    if constexpr (std::derived_from<T, Component>) {
      return part.GetObject();
    } else {
      return part;
    }
  };
  GameObject& original = objectOf(*pattern);
  original.SetActive(false);
  while (copies.size() < count) copies.push_back(Instantiate(*pattern, original.GetTransform().Parent()));
  for (std::size_t i = 0; i < copies.size(); ++i) objectOf(*copies[i]).SetActive(i < count);
}

}  // namespace engine
