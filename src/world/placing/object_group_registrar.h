// Makes what is no block of the level ground all the same, which nobody breaks: one digs from there, and crates come to
// rest on it. All members count as one block with the object itself.
#pragma once

#include <memory>
#include <vector>

#include "engine/data/fields.h"
#include "engine/objects/component.h"

namespace world {

class CellBlockModel;

class ObjectGroupRegistrar final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("members", &ObjectGroupRegistrar::_members)); }

  void Start() override;
  void OnDestroy() override;

 private:
  std::vector<engine::Ref<engine::GameObject>> _members;  // others with colliders
  std::shared_ptr<CellBlockModel> _group;
};

}  // namespace world
