// A line with a picture along it: the left end of the sprite at the start, its middle column all the way, its right end
// at the end. It has no curves; UiLineRenderer does.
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

  // From the lower left corner of the rectangle, in units or as shares of its size. Without points: from corner to
  // corner of the first unit.
  void SetPoints(std::vector<engine::Vec2> points) { _points = std::move(points), SetDirty(); }
  void SetRelativeSize(bool isRelative) { _hasRelativeSize = isRelative, SetDirty(); }
  void SetThickness(float thickness) { _thickness = thickness, SetDirty(); }
  void SetMargin(engine::Vec2 margin) { _margin = margin, SetDirty(); }  // left and right together, below and above

  // Stays with the line for whoever asks; the line always shows all of its sprite.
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
