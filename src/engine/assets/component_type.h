// The register of components: how scene files name them, how they are made, filled, copied and given what they ask for.
//
//   REGISTER_COMPONENT(Door);  // in door.cpp, after the class: with Fields or Construct, or when files name it
//
// The name in files is the class's own, without its namespace. Components that nobody registers can still be added in
// code, and copied as long as they have no fields.
#pragma once

#include <string_view>
#include <typeinfo>

#include "engine/assets/ref_type.h"
#include "engine/container/resolver.h"
#include "engine/objects/component.h"

namespace engine {

struct ComponentType {
  const char* name;
  const std::type_info* type;
  Component* (*make)();
  const RecordType* record;
  void (*construct)(Component& made, Resolver& by);  // null when it asks for nothing
};

class ComponentTypes {
 public:
  static const ComponentType* Find(std::string_view name);  // null when there is none
  static const ComponentType* Of(const Component& component);

  // Calls its Construct, if it has one. The container sees to it that this happens once.
  static void Construct(Component& component, Resolver& resolver);

  static bool Add(const ComponentType& type);
};

namespace detail {

extern const RecordType NoFields;

template <class T>
constexpr ComponentType DescribeComponent(const char* name) {
  ComponentType type{name, &typeid(T), []() -> Component* { return new T; }, &NoFields, nullptr};
  if constexpr (HasFields<T>) type.record = &Description<T>::type;
  if constexpr (IsConstructed<T>) {
    type.construct = [](Component& component, Resolver& resolver) {
      CallConstruct(static_cast<T&>(component), resolver);
    };
  }
  return type;
}

}  // namespace detail

#define REGISTER_COMPONENT(Type)                                                                                   \
  static constexpr ::engine::ComponentType componentType##Type = ::engine::detail::DescribeComponent<Type>(#Type); \
  static const bool isRegistered##Type = ::engine::ComponentTypes::Add(componentType##Type)

}  // namespace engine
