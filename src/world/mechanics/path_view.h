// Draws the track of something that moves: a node at each point, and links between them.
#pragma once

#include <vector>

#include "engine/graphics/sprite_renderer.h"
#include "foundation/cells/point_list.h"

namespace world {

class PathView final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("node", &PathView::_nodeTemplate),
                             engine::Field("link", &PathView::_linkTemplate));
  }

  // The points of the path are relative to `anchor`.
  void Draw(const foundation::PointList& path, engine::Vec2 anchor);

 private:
  engine::Ref<engine::GameObject> _nodeTemplate;      // both are only copied
  engine::Ref<engine::SpriteRenderer> _linkTemplate;  // tiled, along its x axis
  std::vector<engine::Ref<engine::GameObject>> _nodes;
  std::vector<engine::Ref<engine::SpriteRenderer>> _links;
};

}  // namespace world
