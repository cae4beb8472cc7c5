// The registry of components: their names in scene files, and how to create, read, copy and inject them.
//
//   REGISTER_COMPONENT(Door);  // in door.cpp, after the class; needed for Fields, for Construct and for use in files
//
// Files use the class name without its namespace. Unregistered components can still be added in code, and copied if
// they have no fields.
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
  void (*construct)(Component& made, Resolver& by);  // null without a Construct
};

class ComponentTypes {
 public:
  static const ComponentType* Find(std::string_view name);  // null when there is none
  static const ComponentType* Of(const Component& component);

  // Calls the component's Construct, if it has one. The container makes sure that this happens only once.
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
