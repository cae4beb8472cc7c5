// Creates shutters by the names of their prefabs.
//
//   AnimatedWindow& shutter = factory.Create("iron", 0);
#pragma once

#include <map>
#include <string>
#include <vector>

#include "flow/shutters/animated_window.h"

namespace flow {

class WindowFactory final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("defaultPrefab", &WindowFactory::_defaultPrefab),
                             engine::Field("prefabs", &WindowFactory::_prefabs));
  }

  // Throws an ArgumentError if two prefabs have the same name.
  void Construct(WindowStack& stack);

  // Logs an error and creates the default one if there is none of that name.
  AnimatedWindow& Create(const std::string& name, int layer);

 private:
  engine::Ref<engine::GameObject> _defaultPrefab;
  std::vector<engine::Ref<engine::GameObject>> _prefabs;
  std::map<std::string, engine::Ref<engine::GameObject>> _byName;
  WindowStack* _stack = nullptr;
};

}  // namespace flow
