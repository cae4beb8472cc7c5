/*
 * Turns points into quads with the sprite along them. Build() scales the points, lets Curved()
 * replace them by a curve and Subdivide() cut them into pieces, and then AddLine() makes a quad of
 * every segment. Join() trims neighbouring quads or fills the gap between them before they enter
 * the mesh. Thickness() and PiecesOf() measure by the sprite or by the fields, whichever is
 * chosen.
 */
#include "ui/lines/line_renderer.h"

#include <algorithm>
#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "ui/lines/bezier_path.h"
#include "ui/lines/cable_curve.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(UiLineRenderer);

void UiLineRenderer::Build(Mesh& mesh, const Rect& area) {
  constexpr std::size_t MaxVertices = 64000;
  // Converts to the rectangle's units first: the resolution of curves and the length of pieces are measured in them.
  Points points = _points;
  const Vec2 scale = _hasRelativeSize ? area.Size() : Vec2{1, 1};
  for (Vec2& point : points) point = (point - GetRect().Pivot()) * scale;
  points = Curved(std::move(points));
  if (_subdivision != SubdivisionMode::None) points = Subdivide(points);

  std::vector<Quad> quads;
  if (_hasPairs) {
    // Steps by two, so a last point without a partner is left out: five points give two lines.
    for (std::size_t i = 1; i < points.size(); i += 2) AddLine(quads, std::span(points).subspan(i - 1, 2));
  } else {
    // A point on top of the previous one has no direction, so no corner could be built there.
    points.erase(std::ranges::unique(points).begin(), points.end());
    AddLine(quads, points);
  }
  for (std::size_t i = 0; i < quads.size(); ++i) {
    // Join() moves the end of this quad and the start of the next, so it has to run before this
    // one is added. By then the previous round has already trimmed its start.
    if (!_hasPairs && i + 1 < quads.size()) Join(mesh, quads[i], quads[i + 1]);
    mesh.AddQuad(quads[i][0], quads[i][1], quads[i][2], quads[i][3]);
  }
  // Corners count too: without caps or miters, n segments take 2n - 1 quads of four vertices, so
  // 8001 segments are too many. The whole line is dropped then, not just its tail.
  if (mesh.vertices.size() > MaxVertices) {
    Log::Error("the line \"{}\" has too many points: {} vertices", Name(), mesh.vertices.size());
    mesh = {};
  }
}

UiLineRenderer::Points UiLineRenderer::Curved(Points points) const {
  if (_curve == LineCurve::Catenary && points.size() == 2) {
    // Here `_segmentsPerCurve` counts points, so 5 gives four segments. With any other number of
    // points a catenary stays a plain line.
    return CableCurve{points[0], points[1], _subdivisions, _segmentsPerCurve}.Points();
  }
  const bool isBezier = _curve == LineCurve::Adaptive || _curve == LineCurve::Uniform;
  if (!isBezier || points.size() < 4) return points;
  BezierPath path;
  path.Resolution = _segmentsPerCurve;
  path.SetPoints(std::move(points));
  return _curve == LineCurve::Adaptive ? path.Adaptive() : path.Uniform();
}

float UiLineRenderer::Thickness() const {
  const auto sprite = ActiveSprite();
  return _usesSpriteSize && sprite ? sprite->Area().height : _thickness;
}

float UiLineRenderer::PiecesOf(float length) const {
  const auto sprite = ActiveSprite();
  return _usesSpriteSize && sprite ? length / sprite->Area().width : _subdivisions;
}

// Each segment begins with its own copy of the point where the last one ended, so that pairs of points cover the line.
UiLineRenderer::Points UiLineRenderer::Subdivide(const Points& points) const {
  float whole = 0;
  for (std::size_t i = 1; i < points.size(); ++i) whole += Distance(points[i - 1], points[i]);

  Points result;
  for (std::size_t i = 1; i < points.size(); ++i) {
    const Vec2 from = points[i - 1], to = points[i];
    const float length = Distance(from, to);
    // By segment, each gets its own count. By line, the count for the whole is shared out by
    // length: at 25 units a piece, segments of 75 and 25 get three and one.
    const float pieces =
        _subdivision == SubdivisionMode::PerSegment ? PiecesOf(length) : PiecesOf(whole) * (length / whole);
    result.push_back(from);
    // The count may be a fraction: 2.5 pieces cut at 0.4 and 0.8, and the last piece is half as
    // long. With 1 or less, the segment stays whole.
    for (int k = 1; static_cast<float>(k) < pieces; ++k)
      result.push_back(Lerp(from, to, static_cast<float>(k) / pieces));
    result.push_back(to);
  }
  return result;
}

void UiLineRenderer::AddLine(std::vector<Quad>& quads, std::span<const Vec2> points) const {
  if (points.size() < 2) return;
  const auto sprite = ActiveSprite();
  // Columns of the sprite, as shares of its width, where the start cap ends and the end cap
  // begins. Without a sprite the caps get no width of it.
  const float left = sprite ? sprite->GetBorders().left / sprite->Area().width : 0;
  const float right = sprite ? 1 - sprite->GetBorders().right / sprite->Area().width : 1;
  const float thickness = Thickness();
  const auto beyond = [&](Vec2 end, Vec2 before) { return end + (end - before).Normalized() * (thickness / 2); };

  // Caps go in first and last, so that Join() meets the quads in the order of the line.
  if (_hasCaps) quads.push_back(BuildQuad(beyond(points[0], points[1]), points[0], thickness, 0, left));
  for (std::size_t i = 1; i < points.size(); ++i) {
    quads.push_back(BuildQuad(points[i - 1], points[i], thickness, left, right));
  }
  const Vec2 end = points.back();
  if (_hasCaps) quads.push_back(BuildQuad(end, beyond(end, points[points.size() - 2]), thickness, right, 1));
}

// Closes the gap on the outer side of a corner, and keeps the quads from overlapping on the inner one.
void UiLineRenderer::Join(Mesh& mesh, Quad& quad, Quad& next) const {
  const Vec2 back = quad[1].position - quad[2].position, on = next[2].position - next[1].position;
  // The angle inside the corner: 180 is straight on, 0 is straight back.
  const float angle = Angle(back, on);
  // How far the edges' crossing lies from the end of the quad. At 90 degrees it is half the
  // thickness; the sharper the corner, the farther it gets.
  const float reach = Thickness() / 2 / std::tan(angle / 2 * DegreesToRadians);
  const bool fits = reach < back.Length() / 2 && reach < on.Length() / 2;
  const bool turnsLeft = Cross(back, on) < 0;
  const Vec2 shift = back.Normalized() * (turnsLeft ? reach : -reach);
  const Vec2 left = quad[2].position + shift, right = quad[3].position - shift;
  const bool isMiter = _join == LineJoin::Miter && fits && angle > 15;

  // A miter moves both sides to their crossings. A bevel moves only the inner side, and the quad
  // added below fills the outer one. Where the crossing is too far away, nothing moves and only
  // the filler is added.
  if (isMiter || (fits && angle > 30 && turnsLeft)) quad[2].position = next[1].position = left;
  if (isMiter || (fits && angle > 30 && !turnsLeft)) quad[3].position = next[0].position = right;
  if (!isMiter) mesh.AddQuad(quad[2], quad[3], next[0], next[1]);
}

}  // namespace ui
