/*
 * Copies values of any described type between two type-erased addresses. CopyValue picks the
 * cheapest way a type allows, raw bytes, then its own assignment, then a walk through its parts,
 * which calls CopyValue again for each field, element or key. The table of copied objects is
 * passed down unchanged, so references at any depth can be redirected.
 */
#include "engine/data/copy.h"

#include <algorithm>
#include <cstring>

#include "engine/base/errors.h"
#include "engine/base/type_name.h"

namespace engine {

namespace {

void CopyRecord(const RecordType& type, const void* from, void* to, const CopiedObjects& copied) {
  for (const FieldInfo& field : type.fields()) {
    CopyValue(*field.type, static_cast<const char*>(from) + field.offset, static_cast<char*>(to) + field.offset,
              copied);
  }
}

void CopyHolder(const HolderType& type, const void* from, void* to, const CopiedObjects& copied) {
  struct Shown {
    const void *element, *key;
  };
  // Fill needs the count up front, so the addresses are collected first. They must stay valid
  // after Show returns.
  std::vector<Shown> all;
  type.Show(from, [&](const void* element, const void* key) { all.push_back({element, key}); });
  auto next = all.begin();
  type.Fill(to, all.size(), [&](void* element, void* key) {
    CopyValue(*type.element, next->element, element, copied);
    // Holders without keys, such as lists, pass null here.
    if (key) CopyValue(*type.key, next->key, key, copied);
    ++next;
  });
}

// The element may exist only during the callback.
void CopyHeld(const HolderType& type, const void* from, void* to, const CopiedObjects& copied) {
  // Fill runs inside Show's callback, while the element exists. The flag tells an empty holder
  // apart, and the target is then emptied too.
  bool isThere = false;
  type.Show(from, [&](const void* shown, const void*) {
    isThere = true;
    type.Fill(to, 1, [&](void* element, void*) { CopyValue(*type.element, shown, element, copied); });
  });
  if (!isThere) type.Fill(to, 0, [](void*, void*) {});
}

}  // namespace

Object* CopiedObjects::Find(std::uint64_t originalId) const {
  // Sorting waits for the first lookup after an Add, so adding many objects costs one sort.
  if (!_isSorted) std::ranges::sort(_copies, {}, &std::pair<std::uint64_t, Object*>::first);
  _isSorted = true;
  const auto found = std::ranges::lower_bound(_copies, originalId, {}, &std::pair<std::uint64_t, Object*>::first);
  // lower_bound gives the first id not below the wanted one: with 3 and 7 stored, a search for 5
  // lands on 7 and must yield null.
  return found != _copies.end() && found->first == originalId ? found->second : nullptr;
}

void CopyValue(const ValueType& type, const void* from, void* to, const CopiedObjects& copied) {
  // Must come before the shortcuts below, which would leave the copy pointing at the original
  // object.
  if (type.shape == ValueShape::Reference) {
    const auto& reference = static_cast<const ReferenceType&>(type);
    if (Object* const copy = copied.Find(reference.id(from))) {
      reference.point(to, copy);
      return;
    }
  }
  if (type.size) {
    std::memcpy(to, from, type.size);
    return;
  }
  if (type.assign) return type.assign(to, from);
  switch (type.shape) {
    case ValueShape::Record:
      return CopyRecord(static_cast<const RecordType&>(type), from, to, copied);
    case ValueShape::List:
    case ValueShape::Map:
      return CopyHolder(static_cast<const HolderType&>(type), from, to, copied);
    case ValueShape::Optional:
    case ValueShape::Holder:
      return CopyHeld(static_cast<const HolderType&>(type), from, to, copied);
    default:
      throw NotSupportedError(TypeName(*type.type) + " cannot be copied");
  }
}

}  // namespace engine
