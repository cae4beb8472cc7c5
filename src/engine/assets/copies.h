// Rows and lists are copies of one pattern that stands in the prefab: an object, or a component with its object.
//
//   ShowCopies(_template, _cards, boosts.size());   // then _cards[i]->Bind(...)
#pragma once

#include <concepts>
#include <vector>

#include "engine/assets/instantiate.h"

namespace engine {

// At least `count` of them stand beside the pattern, which itself is hidden. Those beyond are switched off, all others
// on.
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
