/*
 * Lays out a track by putting node copies on the points and stretching a link copy between each
 * pair of neighbours.
 */
#include "world/mechanics/path_view.h"

#include "engine/assets/component_type.h"
#include "engine/assets/copies.h"

namespace world {

using engine::Vec2;

REGISTER_COMPONENT(PathView);

void PathView::Draw(const foundation::PointList& path, Vec2 anchor) {
  const auto& points = path.GetPoints();
  ShowCopies(_nodeTemplate, _nodes, points.size());
  // Without points, size() - 1 would wrap round to a huge unsigned count.
  ShowCopies(_linkTemplate, _links, points.empty() ? 0 : points.size() - 1);
  for (std::size_t i = 0; i < points.size(); ++i) _nodes[i]->GetTransform().SetPosition(anchor + points[i]);
  for (std::size_t i = 1; i < points.size(); ++i) {
    engine::SpriteRenderer& link = *_links[i - 1];
    const Vec2 way = points[i - 1] - points[i];
    link.GetTransform().SetPosition(anchor + (points[i - 1] + points[i]) / 2);
    link.GetTransform().SetRotation(SignedAngle({1, 0}, way));
    // Only the length follows the path; the thickness stays.
    link.SetSize({way.Length(), link.Size().y});
  }
}

}  // namespace world
