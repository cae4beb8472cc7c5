// Copies the listed fields of a record, and nothing else: no subscribers, no run-time state.
#pragma once

#include <utility>
#include <vector>

#include "engine/data/value_type.h"

namespace engine {

// Maps the objects of a copied tree to their copies.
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

// References to copied objects are redirected to the copies, others stay.
void CopyValue(const ValueType& type, const void* from, void* to, const CopiedObjects& copied);

template <HasFields T>
void CopyFields(const T& from, T& to) {
  CopyValue(Description<T>::type, &from, &to, CopiedObjects());
}

}  // namespace engine
