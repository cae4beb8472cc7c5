/*
 * Draws small sprites where solid blocks meet open cells, over the borders between blocks, and as
 * darkness inside the ground. Follow draws the whole map once and then listens for replaced
 * blocks; a change redraws the cell and its eight neighbours, because their pictures depend on one
 * another. The sprites belong to the solid block, listed under its cell, and open cells have none.
 * Renderers are not destroyed but go back to a shared list, from which Add takes them again.
 */
#include "board/ground_edges.h"

#include <algorithm>

#include "engine/assets/component_type.h"

namespace board {

using engine::Vec2;
using engine::Vec2Int;
using foundation::BlockKind;
using foundation::BlockPhase;
using foundation::CellBlockState;

REGISTER_COMPONENT(GroundEdges);

// Starts with Clear, so it can be called again for another map. Changes to other parts of a
// block's state are ignored.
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

// Everything beyond the known cells is ground.
bool GroundEdges::IsOpen(Vec2Int cell) const {
  const CellBlockState* const state = _cells->Find(cell);
  // Relies on the order of the phases: a struck block comes before Breaking and still counts as
  // ground.
  return state && state->Phase >= BlockPhase::Breaking;
}

unsigned GroundEdges::DeepCorners(Vec2Int cell) const {
  unsigned deep = 0;
  for (const unsigned corner : {0u, 1u, 2u, 3u}) {
    // Bit 0 of the corner means right and bit 1 up. With air just above the block, corners 2 and 3
    // drop out and 1 + 2 = 3 is left.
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
  // Comes before the return below, so a block that has opened loses its edges.
  if (known != _edges.end()) Free(known->second);
  const CellBlockState* const state = _cells->Find(cell);
  if (!state || IsOpen(cell)) return;
  const unsigned deep = DeepCorners(cell);
  // The pictures start at set 1, so set 3 is at index 2. Zero means air at all four corners and no
  // darkness.
  if (deep > 0 && deep <= _depths.size()) Add(*state, _depths[deep - 1], {}, -1, 0, state->Phase == BlockPhase::Struck);
  const auto pictures = _edgesOf(state->Kind);
  if (!pictures) return;

  // Right and up are enough: the borders to the left and below are drawn by the blocks there.
  AddJoint(*state, {1, 0});
  AddJoint(*state, {0, 1});
  const bool isOpenAbove = IsOpen(cell + Vec2Int{0, 1});
  for (const int side : {-1, 1}) {
    const Vec2Int beside = cell + Vec2Int{side, 0};
    const Vec2 place{static_cast<float>(side) / 2, 0};
    if (!IsOpen(beside)) {  // grass on earth hangs over the stone beside it
      const CellBlockState* const next = _cells->Find(beside);
      const bool isEnd = next && state->Kind == BlockKind::Earth && next->Kind != BlockKind::Earth;
      if (isEnd && isOpenAbove && IsOpen(beside + Vec2Int{0, 1}))
        Add(*state, pictures->Corners, place + Vec2{0, 0.5f}, 3);
      continue;
    }
    Add(*state, pictures->Sides, place, 0);
    if (isOpenAbove) Add(*state, pictures->Corners, place + Vec2{0, 0.5f}, 1);
  }
  if (IsOpen(cell - Vec2Int{0, 1})) Add(*state, pictures->Undersides, {0, -0.5f}, 0);
  if (isOpenAbove) Add(*state, pictures->Tops, {0, 0.5f}, 2);
}

// Stones across the border of two blocks, which hide that these are square. Earth has pebbles anywhere. A wall is laid
// in courses of half a cell: its stones reach into the next block within a course, and where earth lies above or below
// the wall, some lie loose in it.
void GroundEdges::AddJoint(const CellBlockState& block, Vec2Int side) {
  const CellBlockState* const next = _cells->Find(block.Cell + side);
  if (!next || IsOpen(next->Cell)) return;
  // The higher kind decides, whichever of the two blocks asks.
  const auto pictures = _edgesOf(std::max(block.Kind, next->Kind));
  if (!pictures || pictures->Joints.empty()) return;
  // Computed from the cell and side, not drawn at random, so a redraw puts the same stone back. A
  // quarter of the borders get none.
  unsigned chance = static_cast<unsigned>(block.Cell.x * 73856093 ^ block.Cell.y * 19349663 ^ side.x * 83492791);
  chance = (chance ^ chance >> 13) * 0x5bd1e995u >> 8;
  const bool isEarth = block.Kind == BlockKind::Earth, isEarthNext = next->Kind == BlockKind::Earth;
  if (chance % 4 == 0) return;

  // From -0.22 to about 0.22, measured from the middle of the border.
  const float along = static_cast<float>(chance / 4 % 8) / 16 - 0.22f;
  Vec2 place = Vec2(side) / 2;
  if (isEarth && isEarthNext) {
    place += Vec2{static_cast<float>(side.y), static_cast<float>(side.x)} * along;
  } else if (side.x != 0) {
    // The middle of the upper or lower course.
    place.y = chance & 4 ? 0.25f : -0.25f;
  } else if (isEarth != isEarthNext) {
    // From 0.05 to 0.23 into whichever block is earth. Where both are wall, there is no stone.
    const float deep = 0.05f + 0.06f * static_cast<float>(chance / 64 % 4);
    place += {along, isEarthNext ? deep : -deep};
  } else {
    return;
  }
  // The stone lies on both blocks, so it goes with the first that is struck.
  const bool isStruck = block.Phase == BlockPhase::Struck || next->Phase == BlockPhase::Struck;
  const unsigned count = static_cast<unsigned>(pictures->Joints.size());
  Add(block, pictures->Joints[chance / 32 % count], place, -1, 0.1f, isStruck);
}

void GroundEdges::Add(const CellBlockState& block, const app::GroundEdgeSet::Sprites& pictures, Vec2 side, int layer) {
  if (pictures.empty()) return;
  Add(block, pictures[Variant(block.Cell) % pictures.size()], side, layer, 0, block.Phase == BlockPhase::Struck);
}

void GroundEdges::Add(const CellBlockState& block, engine::Ref<engine::Sprite> picture, Vec2 side, int layer,
                      float depth, bool isStruck) {
  // A reused renderer still has its last look, so everything is set again below.
  if (_free.empty()) {
    auto& object = engine::GameObject::Create("edge", &GetTransform());
    _free.push_back(object.Add<engine::SpriteRenderer>());
  }
  auto& edge = *_free.back();
  _free.pop_back();
  _edges[block.Cell].push_back(edge);

  edge.SetSprite(picture);
  // The pictures are made for the right side.
  edge.SetFlip(side.x < 0, false);
  edge.SetSortingOrder(_order + layer);
  // While a block is being dug away, so are its edges.
  edge.SetMaskInteraction(isStruck ? engine::MaskInteraction::VisibleOutside : engine::MaskInteraction::None);
  edge.GetTransform().SetLocalPosition({Vec2(block.Cell) + side, depth});
  edge.SetEnabled(true);
}

void GroundEdges::Free(Renderers& edges) {
  for (const auto& edge : edges) {
    edge->SetEnabled(false);
    _free.push_back(edge);
  }
  // Emptied so that the same renderer is not handed back twice.
  edges.clear();
}

}  // namespace board
