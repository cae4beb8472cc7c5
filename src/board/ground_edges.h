// Rubble and grass along the border between ground and air, and the dark deep within the ground. It follows the blocks
// as they go.
//
//   edges.Follow(cells, [&look](BlockKind kind) { return look.GetSet(kind).Edges; });
#pragma once

#include <functional>
#include <unordered_map>
#include <vector>

#include "app/content/tile_content_library.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/streams/observable_map.h"

namespace board {

// The blocks of a level and its rim, by their cells.
using CellStateMap = engine::ObservableMap<engine::Vec2Int, foundation::CellBlockState>;

class GroundEdges final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("order", &GroundEdges::_order),
                             engine::Field("depths", &GroundEdges::_depths));
  }

  using EdgesOf = std::function<engine::Ref<app::GroundEdgeSet>(foundation::BlockKind)>;  // absent: none

  // The cells must live until Clear or the next Follow.
  void Follow(const CellStateMap& cells, EdgesOf edgesOf);
  void Clear();

  // Picks a picture for a cell so that neighbours differ, across and up.
  static unsigned Variant(engine::Vec2Int cell) {
    return static_cast<unsigned>(cell.x + 2 * cell.y + cell.x / 5 + 1000);
  }

 private:
  using Renderers = std::vector<engine::Ref<engine::SpriteRenderer>>;

  bool IsOpen(engine::Vec2Int cell) const;
  unsigned DeepCorners(engine::Vec2Int cell) const;  // 1, 2, 4, 8: lower left, lower right, upper left, upper right
  void Redraw(engine::Vec2Int cell);                 // with its neighbours
  void RedrawCell(engine::Vec2Int cell);
  void AddJoint(const foundation::CellBlockState& block, engine::Vec2Int side);
  void Add(const foundation::CellBlockState& block, const app::GroundEdgeSet::Sprites& pictures, engine::Vec2 side,
           int layer);
  void Add(const foundation::CellBlockState& block, engine::Ref<engine::Sprite> picture, engine::Vec2 side, int layer,
           float depth, bool isStruck);
  void Free(Renderers& edges);

  int _order = 120;                     // before the blocks
  app::GroundEdgeSet::Sprites _depths;  // for each set of corners that no air touches, from 1 to 15; none: all is light
  const CellStateMap* _cells = nullptr;
  EdgesOf _edgesOf;
  std::unordered_map<engine::Vec2Int, Renderers> _edges;
  Renderers _free;
  engine::Scope _following{*this};
};

}  // namespace board
