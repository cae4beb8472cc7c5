// Makes an object that is not a block of the level count as unbreakable ground: the character can dig from there, and
// crates come to rest on it. All members form one block with the object itself.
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
  std::vector<engine::Ref<engine::GameObject>> _members;  // other objects with colliders
  std::shared_ptr<CellBlockModel> _group;
};

}  // namespace world
