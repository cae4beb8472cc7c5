// Support for fields that are references: files name their targets, and in a copied tree they point into the copy.
#pragma once

#include "engine/data/value_type.h"
#include "engine/objects/object.h"

namespace engine {

// The target for a reference of the given type: `object` itself or, if a game object does not match, its first
// component that does. Null if there is none.
Object* FindFitting(const ReferenceType& type, Object& object);

template <class T>
struct Description<Ref<T>> {
  static ObjectId Id(const void* reference) { return static_cast<const Ref<T>*>(reference)->Id(); }
  static bool Point(void* reference, Object* object) {
    T* const target = dynamic_cast<T*>(object);
    if (reference) *static_cast<Ref<T>*>(reference) = target;
    return target || !object;
  }
  static constexpr ReferenceType type{
      {ValueShape::Reference, &typeid(Ref<T>), sizeof(Ref<T>)}, &typeid(T), &Id, &Point};
};

}  // namespace engine
