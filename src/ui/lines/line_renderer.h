// A line in a window, with a choice of corners, caps and curves.
//
//   auto& line = AddRect(window, "way").GetObject().Add<UiLineRenderer>();
//   line.SetPoints({{0, 0}, {200, 80}, {400, 0}});
//   line.SetThickness(12);
//
// Where the sprite has borders, its left one becomes the start cap, its right one the end cap.
#pragma once

#include <vector>

#include "engine/base/enum_names.h"
#include "ui/lines/primitive.h"

namespace ui {

enum class LineJoin { Bevel, Miter };  // a corner that is cut off, or pointed
constexpr auto NamesOf(LineJoin) {
  return std::to_array<engine::EnumName<LineJoin>>({{LineJoin::Bevel, "bevel"}, {LineJoin::Miter, "miter"}});
}

// What the points mean. Curves need at least four: an anchor, then two handles and an anchor for each curve. A cable
// hangs between two.
enum class LineCurve { None, Adaptive, Uniform, Catenary };
constexpr auto NamesOf(LineCurve) {
  return std::to_array<engine::EnumName<LineCurve>>({{LineCurve::None, "none"},
                                                     {LineCurve::Adaptive, "adaptive"},
                                                     {LineCurve::Uniform, "uniform"},
                                                     {LineCurve::Catenary, "catenary"}});
}

// Cuts the line into pieces, each showing the whole sprite.
enum class SubdivisionMode { None, PerSegment, PerLine };
constexpr auto NamesOf(SubdivisionMode) {
  return std::to_array<engine::EnumName<SubdivisionMode>>({{SubdivisionMode::None, "none"},
                                                           {SubdivisionMode::PerSegment, "perSegment"},
                                                           {SubdivisionMode::PerLine, "perLine"}});
}

class UiLineRenderer final : public UiPrimitiveBase {
 public:
  using Points = std::vector<engine::Vec2>;

  static auto Fields() {
    using engine::ByName, engine::Field, engine::SavedAs;
    return engine::FieldList(
        UiPrimitiveBase::Fields(), Field("points", &UiLineRenderer::_points),
        Field("thickness", &UiLineRenderer::_thickness), Field("relativeSize", &UiLineRenderer::_hasRelativeSize),
        Field("pairedSegments", &UiLineRenderer::_hasPairs), Field("endCaps", &UiLineRenderer::_hasCaps),
        Field("joinType", &UiLineRenderer::_join, SavedAs<ByName>),
        Field("curveMode", &UiLineRenderer::_curve, SavedAs<ByName>),
        Field("segmentsPerCurve", &UiLineRenderer::_segmentsPerCurve),
        Field("subdivision", &UiLineRenderer::_subdivision, SavedAs<ByName>),
        Field("subdivisions", &UiLineRenderer::_subdivisions),
        Field("useSpriteSize", &UiLineRenderer::_usesSpriteSize));
  }

  void SetPoints(Points points) { _points = std::move(points), SetDirty(); }
  void SetThickness(float thickness) { _thickness = thickness, SetDirty(); }
  // Points are shares of the rectangle, from its lower left corner; otherwise units from the pivot.
  void SetRelativeSize(bool isRelative) { _hasRelativeSize = isRelative, SetDirty(); }
  // Every two points are a line of their own.
  void SetPairedSegments(bool hasPairs) { _hasPairs = hasPairs, SetDirty(); }
  void SetEndCaps(bool hasCaps) { _hasCaps = hasCaps, SetDirty(); }
  void SetJoinType(LineJoin join) { _join = join, SetDirty(); }
  void SetCurve(LineCurve curve, int segmentsPerCurve = 10) {
    _curve = curve, _segmentsPerCurve = segmentsPerCurve, SetDirty();
  }
  // `subdivisions` is the number of pieces; for a cable, its slack.
  void SetSubdivision(SubdivisionMode mode, float subdivisions) {
    _subdivision = mode, _subdivisions = subdivisions, SetDirty();
  }
  // Makes the line as thick as the sprite is high, and its pieces as long as the sprite.
  void SetUseSpriteSize(bool usesSpriteSize) { _usesSpriteSize = usesSpriteSize, SetDirty(); }

  Points Subdivide(const Points& points) const;

  void Build(Mesh& mesh, const engine::Rect& area) override;

 private:
  Points Curved(Points points) const;
  float Thickness() const;
  float PiecesOf(float length) const;
  void AddLine(std::vector<Quad>& quads, std::span<const engine::Vec2> points) const;
  void Join(Mesh& mesh, Quad& quad, Quad& next) const;

  Points _points;
  float _thickness = 2;
  bool _hasRelativeSize = false;
  bool _hasPairs = false;
  bool _hasCaps = false;
  LineJoin _join = LineJoin::Bevel;
  LineCurve _curve = LineCurve::None;
  int _segmentsPerCurve = 10;
  SubdivisionMode _subdivision = SubdivisionMode::None;
  float _subdivisions = 0;
  bool _usesSpriteSize = false;
};

}  // namespace ui
