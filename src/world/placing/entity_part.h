// Parts of a prefab that follow the orientation of their object: they turn with it, or show one of several pictures.
// The object finds them among its children.
#pragma once

#include "engine/graphics/sprite.h"
#include "engine/objects/component.h"
#include "engine/streams/property.h"
#include "foundation/cells/tile_orientation.h"

namespace world {

class EntityPart : public engine::Component {
 public:
  // Called once, when the object has its orientation.
  virtual void BindOrientation(const engine::ReadOnlyProperty<foundation::TileOrientation>& orientation) = 0;
};

// Scaled, mirrored and rotated like the object.
class TurningPart final : public EntityPart {
 public:
  void BindOrientation(const engine::ReadOnlyProperty<foundation::TileOrientation>& orientation) override;
};

// Shows the picture for the object's variant in the SpriteRenderer on the same object.
class ValuePart final : public EntityPart {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("looks", &ValuePart::_looks)); }

  int Value() const { return static_cast<int>(_looks.size()); }  // the number of variants
  void BindOrientation(const engine::ReadOnlyProperty<foundation::TileOrientation>& orientation) override;

 private:
  std::vector<engine::Ref<engine::Sprite>> _looks;
};

}  // namespace world
