// Water that runs down a wall from the top of its area. Each one has a rhythm of its own.
#pragma once

#include "engine/graphics/renderer.h"
#include "engine/graphics/sprite.h"
#include "world/placing/world_entity.h"

namespace gameplay {

// Fills a unit square below its object. The object may be stretched: the pattern keeps its size in the world, and moves
// down.
class StripRenderer final : public engine::Renderer {
 public:
  // Names of its values.
  static constexpr const char* Phase = "phase";                // from 0 to 1, in lengths of the pattern
  static constexpr const char* InverseWidth = "inverseWidth";  // the width of the pattern, as a share of the strip
  static constexpr const char* ScaledWidth = "scaledWidth";    // the same for each side
  static constexpr const char* Tint = "colorA";                // white, unless MaterialParameters say otherwise

  static auto Fields() {
    using engine::Field;
    using S = StripRenderer;
    return engine::FieldList(Renderer::Fields(), Field("pattern", &S::_pattern), Field("side", &S::_side),
                             Field("speed", &S::_speed));
  }

  engine::Rect Bounds() const override;
  void Draw(engine::Painter& painter) override;

 private:
  engine::Ref<engine::Sprite> _pattern, _side;
  float _speed = 1;  // in units a second
};

class ShaderStripObject final : public world::WorldEntity {
 public:
  static auto Fields() {
    using engine::Field;
    using S = ShaderStripObject;
    return engine::FieldList(WorldEntity::Fields(), Field("renderer", &S::_renderer),
                             Field("widthFactor", &S::_widthFactor));
  }

 private:
  void OnInitialized() override;
  void AddOccupiedCells(Cells& cells) const override;
  void Apply(bool isFlipped, const engine::Rect& area);

  engine::Ref<engine::Renderer> _renderer;
  float _widthFactor = 0.3f;  // the width of its sides
  const foundation::RectParamDefinition* _area = nullptr;
};

}  // namespace gameplay
