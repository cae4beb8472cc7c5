// Lists in windows are copies of one pattern that stands in the prefab.
//
//   ShowCopies(_template, _cards, boosts.size());   // then _cards[i]->Bind(...)
#pragma once

#include <vector>

#include "engine/assets/instantiate.h"

namespace ui {

// At least `count` of them stand beside the pattern, which itself is hidden. Those beyond are switched off, all others
// on.
template <class T>
void ShowCopies(const engine::Ref<T>& pattern, std::vector<engine::Ref<T>>& copies, std::size_t count) {
  pattern->GetObject().SetActive(false);
  while (copies.size() < count) {
    copies.push_back(engine::Instantiate(*pattern, pattern->GetTransform().Parent()));
  }
  for (std::size_t i = 0; i < copies.size(); ++i) copies[i]->GetObject().SetActive(i < count);
}

}  // namespace ui
