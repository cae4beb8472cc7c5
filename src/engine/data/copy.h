// Copies what lists of fields name, and nothing else: no subscribers, no run-time state.
#pragma once

#include <utility>
#include <vector>

#include "engine/data/value_type.h"

namespace engine {

// Which objects of a tree were copied to which.
class CopiedObjects {
 public:
  void Add(std::uint64_t originalId, Object& copy) {
    _copies.emplace_back(originalId, &copy);
    _isSorted = false;
  }
  Object* Find(std::uint64_t originalId) const;  // null when it was not copied

 private:
  mutable std::vector<std::pair<std::uint64_t, Object*>> _copies;
  mutable bool _isSorted = true;
};

// References to a copied object point to its copy, others stay.
void CopyValue(const ValueType& type, const void* from, void* to, const CopiedObjects& copied);

template <HasFields T>
void CopyFields(const T& from, T& to) {
  CopyValue(Description<T>::type, &from, &to, CopiedObjects());
}

}  // namespace engine
