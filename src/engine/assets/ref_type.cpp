/*
 * Tests an object, then its components, against a reference type.
 */
#include "engine/assets/ref_type.h"

#include "engine/objects/component.h"

namespace engine {

Object* FindFitting(const ReferenceType& type, Object& object) {
  // A null reference makes this a mere test: Point checks the type and writes nothing.
  if (type.point(nullptr, &object)) return &object;
  const auto* const holder = dynamic_cast<const GameObject*>(&object);
  if (!holder) return nullptr;
  for (const auto& component : holder->Components()) {
    if (type.point(nullptr, component.get())) return component.get();
  }
  return nullptr;
}

}  // namespace engine
