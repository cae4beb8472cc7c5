// Rubble and grass along the border between ground and air, and the darkness deep in the ground. Updated as blocks
// disappear.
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

// The blocks of a level and its border, by cell.
using CellStateMap = engine::ObservableMap<engine::Vec2Int, foundation::CellBlockState>;

class GroundEdges final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("order", &GroundEdges::_order),
                             engine::Field("depths", &GroundEdges::_depths));
  }

  using EdgesOf = std::function<engine::Ref<app::GroundEdgeSet>(foundation::BlockKind)>;  // absent: none

  // `cells` must live until Clear or the next Follow.
  void Follow(const CellStateMap& cells, EdgesOf edgesOf);
  void Clear();

  // Selects a picture for a cell so that neighbours differ, across and up.
  static unsigned Variant(engine::Vec2Int cell) {
    return static_cast<unsigned>(cell.x + 2 * cell.y + cell.x / 5 + 1000);
  }

 private:
  using Renderers = std::vector<engine::Ref<engine::SpriteRenderer>>;

  bool IsOpen(engine::Vec2Int cell) const;
  unsigned DeepCorners(engine::Vec2Int cell) const;  // 1, 2, 4, 8: lower left, lower right, upper left, upper right
  void Redraw(engine::Vec2Int cell);                 // and its neighbours
  void RedrawCell(engine::Vec2Int cell);
  void AddJoint(const foundation::CellBlockState& block, engine::Vec2Int side);
  void Add(const foundation::CellBlockState& block, const app::GroundEdgeSet::Sprites& pictures, engine::Vec2 side,
           int layer);
  void Add(const foundation::CellBlockState& block, engine::Ref<engine::Sprite> picture, engine::Vec2 side, int layer,
           float depth, bool isStruck);
  void Free(Renderers& edges);

  int _order = 120;                     // in front of the blocks
  app::GroundEdgeSet::Sprites _depths;  // one per set of corners that no air touches, 1 to 15; empty: no darkness
  const CellStateMap* _cells = nullptr;
  EdgesOf _edgesOf;
  std::unordered_map<engine::Vec2Int, Renderers> _edges;
  Renderers _free;
  engine::Scope _following{*this};
};

}  // namespace board
