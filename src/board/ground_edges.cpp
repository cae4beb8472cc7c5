#include "board/ground_edges.h"

#include "engine/assets/component_type.h"

namespace board {

using engine::Vec2;
using engine::Vec2Int;
using foundation::BlockPhase;
using foundation::CellBlockState;

REGISTER_COMPONENT(GroundEdges);

void GroundEdges::Follow(const CellStateMap& cells, EdgesOf edgesOf) {
  Clear();
  _cells = &cells;
  _edgesOf = std::move(edgesOf);
  cells.Replaced().Subscribe(_following, [this](Vec2Int, const CellBlockState& old, const CellBlockState& now) {
    if (old.Phase != now.Phase || old.Kind != now.Kind) Redraw(now.Cell);
  });
  for (const auto& [cell, state] : cells) RedrawCell(cell);
}

void GroundEdges::Clear() {
  _following.Clear();
  for (auto& [cell, edges] : _edges) Free(edges);
  _edges.clear();
}

// What lies beyond the known cells is ground.
bool GroundEdges::IsOpen(Vec2Int cell) const {
  const CellBlockState* const state = _cells->Find(cell);
  return state && state->Phase >= BlockPhase::Breaking;
}

unsigned GroundEdges::DeepCorners(Vec2Int cell) const {
  unsigned deep = 0;
  for (const unsigned corner : {0u, 1u, 2u, 3u}) {
    const int x = corner & 1 ? 1 : -1, y = corner & 2 ? 1 : -1;
    if (IsOpen(cell + Vec2Int{x, 0}) || IsOpen(cell + Vec2Int{0, y}) || IsOpen(cell + Vec2Int{x, y})) continue;
    deep |= 1u << corner;
  }
  return deep;
}

void GroundEdges::Redraw(Vec2Int cell) {
  for (int y = -1; y <= 1; ++y) {
    for (int x = -1; x <= 1; ++x) RedrawCell(cell + Vec2Int{x, y});
  }
}

void GroundEdges::RedrawCell(Vec2Int cell) {
  const auto known = _edges.find(cell);
  if (known != _edges.end()) Free(known->second);
  const CellBlockState* const state = _cells->Find(cell);
  if (!state || IsOpen(cell)) return;
  const unsigned deep = DeepCorners(cell);
  if (deep > 0 && deep <= _depths.size()) Add(*state, _depths[deep - 1], {}, -1);
  const auto pictures = _edgesOf(state->Kind);
  if (!pictures) return;

  const bool isOpenAbove = IsOpen(cell + Vec2Int{0, 1});
  for (const int side : {-1, 1}) {
    if (!IsOpen(cell + Vec2Int{side, 0})) continue;
    const Vec2 place{static_cast<float>(side) / 2, 0};
    Add(*state, pictures->Sides, place, 0);
    if (isOpenAbove) Add(*state, pictures->Corners, place + Vec2{0, 0.5f}, 1);
  }
  if (IsOpen(cell - Vec2Int{0, 1})) Add(*state, pictures->Undersides, {0, -0.5f}, 0);
  if (isOpenAbove) Add(*state, pictures->Tops, {0, 0.5f}, 2);
}

void GroundEdges::Add(const CellBlockState& block, const app::GroundEdgeSet::Sprites& pictures, Vec2 side, int layer) {
  if (!pictures.empty()) Add(block, pictures[Variant(block.Cell) % pictures.size()], side, layer);
}

void GroundEdges::Add(const CellBlockState& block, engine::Ref<engine::Sprite> picture, Vec2 side, int layer) {
  if (_free.empty()) {
    auto& object = engine::GameObject::Create("edge", &GetTransform());
    _free.push_back(object.Add<engine::SpriteRenderer>());
  }
  auto& edge = *_free.back();
  _free.pop_back();
  _edges[block.Cell].push_back(edge);

  edge.SetSprite(picture);
  edge.SetFlip(side.x < 0, false);
  edge.SetSortingOrder(_order + layer);
  // While the block is dug away, its edges go with it.
  edge.SetMaskInteraction(block.Phase == BlockPhase::Struck ? engine::MaskInteraction::VisibleOutside
                                                            : engine::MaskInteraction::None);
  edge.GetTransform().SetLocalPosition(Vec2(block.Cell) + side);
  edge.SetEnabled(true);
}

void GroundEdges::Free(Renderers& edges) {
  for (const auto& edge : edges) {
    edge->SetEnabled(false);
    _free.push_back(edge);
  }
  edges.clear();
}

}  // namespace board
