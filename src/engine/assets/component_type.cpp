/*
 * Keeps the component registry, filled by Add during static initialisation and read afterwards
 * through two tables: by name for files, and by type for components that already exist. Construct
 * goes through the second table.
 */
#include "engine/assets/component_type.h"

#include <fmt/format.h>

#include <typeindex>
#include <unordered_map>

#include "engine/base/errors.h"
#include "engine/base/type_name.h"

namespace engine {

namespace {

// Holds views and pointers only, so a registered description and its name must live as long as the
// program.
struct Register {
  std::unordered_map<std::string_view, const ComponentType*> byName;
  std::unordered_map<std::type_index, const ComponentType*> byType;
};

// A local static, because registrations in different source files run in no fixed order.
Register& GetRegister() {
  static Register all;  // created by the first registration
  return all;
}

}  // namespace

constinit const RecordType detail::NoFields{{ValueShape::Record, &typeid(Component)},
                                            []() -> const std::vector<FieldInfo>& {
                                              static const std::vector<FieldInfo> none;
                                              return none;
                                            }};

// Two classes called Door in different namespaces collide here, since names carry no namespace.
bool ComponentTypes::Add(const ComponentType& type) {
  Register& all = GetRegister();
  const auto [place, isNew] = all.byName.emplace(type.name, &type);
  if (!isNew) {
    throw InvalidOperationError(fmt::format("files cannot tell the components {} and {} apart: rename one",
                                            TypeName(*type.type), TypeName(*place->second->type)));
  }
  all.byType.emplace(*type.type, &type);
  return true;
}

const ComponentType* ComponentTypes::Find(std::string_view name) {
  const auto& all = GetRegister().byName;
  const auto found = all.find(name);
  return found == all.end() ? nullptr : found->second;
}

// Matches the exact dynamic type: an unregistered subclass of a registered component gives null.
const ComponentType* ComponentTypes::Of(const Component& component) {
  const auto& all = GetRegister().byType;
  const auto found = all.find(typeid(component));
  return found == all.end() ? nullptr : found->second;
}

void ComponentTypes::Construct(Component& component, Resolver& resolver) {
  const ComponentType* const type = Of(component);
  if (type && type->construct) type->construct(component, resolver);
}

}  // namespace engine
