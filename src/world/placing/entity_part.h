// Parts of a prefab that turn with their object, or show one of several pictures. For others that follow its
// orientation, see foundation/views/view_switches.h.
#pragma once

#include "engine/graphics/sprite.h"
#include "foundation/views/view_switches.h"

namespace world {

// Scaled, mirrored and rotated like the object.
class TurningPart final : public foundation::EntityPart {
 public:
  void BindOrientation(const engine::ReadOnlyProperty<foundation::TileOrientation>& orientation) override;
};

// Shows the picture for the object's variant in the SpriteRenderer on the same object.
class ValuePart final : public foundation::EntityPart {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("looks", &ValuePart::_looks)); }

  void BindOrientation(const engine::ReadOnlyProperty<foundation::TileOrientation>& orientation) override;
  int VariantCount() const override { return static_cast<int>(_looks.size()); }

 private:
  std::vector<engine::Ref<engine::Sprite>> _looks;
};

}  // namespace world
