// Parts of a prefab that follow the orientation and variant of their object, which finds them among its children. These
// turn with it, or show one of several pictures; those in view_switches.h show, hide or move others.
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
  virtual int VariantCount() const { return 1; }  // that it can show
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

  void BindOrientation(const engine::ReadOnlyProperty<foundation::TileOrientation>& orientation) override;
  int VariantCount() const override { return static_cast<int>(_looks.size()); }

 private:
  std::vector<engine::Ref<engine::Sprite>> _looks;
};

}  // namespace world
