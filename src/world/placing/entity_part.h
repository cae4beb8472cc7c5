// Parts of a prefab that follow how its object stands: they turn with it, or show it in one of several looks. The
// object finds them below itself.
#pragma once

#include "engine/graphics/sprite.h"
#include "engine/objects/component.h"
#include "engine/streams/property.h"
#include "foundation/cells/tile_orientation.h"

namespace world {

class EntityPart : public engine::Component {
 public:
  // Once, when the object has its orientation.
  virtual void BindOrientation(const engine::ReadOnlyProperty<foundation::TileOrientation>& orientation) = 0;
};

// Is scaled, mirrored and turned like the object.
class TurningPart final : public EntityPart {
 public:
  void BindOrientation(const engine::ReadOnlyProperty<foundation::TileOrientation>& orientation) override;
};

// Shows the picture of the object's variant with the SpriteRenderer beside it.
class ValuePart final : public EntityPart {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("looks", &ValuePart::_looks)); }

  int Value() const { return static_cast<int>(_looks.size()); }  // how many variants there are
  void BindOrientation(const engine::ReadOnlyProperty<foundation::TileOrientation>& orientation) override;

 private:
  std::vector<engine::Ref<engine::Sprite>> _looks;
};

}  // namespace world
