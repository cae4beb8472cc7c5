// A line with a picture along it: the left end of the sprite at the start, its middle column along the way, its right
// end at the end. It has no curves; for those, use UiLineRenderer.
#pragma once

#include <vector>

#include "ui/lines/primitive.h"

namespace ui {

class UiTexturedLine final : public UiPrimitiveBase {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(UiPrimitiveBase::Fields(), Field("points", &UiTexturedLine::_points),
                             Field("thickness", &UiTexturedLine::_thickness), Field("margin", &UiTexturedLine::_margin),
                             Field("relativeSize", &UiTexturedLine::_hasRelativeSize),
                             Field("uvRect", &UiTexturedLine::_uvRect));
  }

  // Relative to the lower left corner of the rectangle, in units or as shares of its size. Without points, the line
  // goes from (0, 0) to (1, 1).
  void SetPoints(std::vector<engine::Vec2> points) { _points = std::move(points), SetDirty(); }
  void SetRelativeSize(bool isRelative) { _hasRelativeSize = isRelative, SetDirty(); }
  void SetThickness(float thickness) { _thickness = thickness, SetDirty(); }
  void SetMargin(engine::Vec2 margin) { _margin = margin, SetDirty(); }  // left and right together, below and above

  // Only stored, for callers that want it; the line always shows its whole sprite.
  const engine::Rect& UvRect() const { return _uvRect; }
  void SetUvRect(const engine::Rect& area) {
    if (!(area == std::exchange(_uvRect, area))) SetDirty();
  }

  void Build(Mesh& mesh, const engine::Rect& area) override;

 private:
  std::vector<engine::Vec2> _points;
  float _thickness = 2;
  engine::Vec2 _margin;
  bool _hasRelativeSize = false;
  engine::Rect _uvRect{0, 0, 1, 1};
};

}  // namespace ui
