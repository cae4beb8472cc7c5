/*
 * Turns rows of letters into a wall with pictures and colliders. Awake goes through the cells from
 * the bottom row up: each is entered in the cell map and, if solid, gets its sprites, and each
 * finished row gets its boxes. The edge drawing is attached last, to follow the filled map.
 */
#include "game/workshop/cell_wall.h"

#include "engine/assets/assets.h"
#include "engine/assets/component_type.h"
#include "engine/physics/collider.h"

namespace game {

using namespace engine;
using foundation::BlockKind;
using foundation::BlockPhase;

REGISTER_COMPONENT(CellWall);

namespace {

// Whatever is not a space, '.' or 'o' becomes stone, so '#' needs no case of its own.
BlockKind KindOf(char letter) {
  return letter == ' '   ? BlockKind::None
         : letter == '.' ? BlockKind::Earth
         : letter == 'o' ? BlockKind::Ore
                         : BlockKind::Stone;
}

Ref<app::TileContentSet> LookOf(BlockKind kind) {
  return Assets::Find<app::TileContentSet>("levels/blocks/" + ToText(kind));
}

}  // namespace

void CellWall::Awake() {
  for (int y = 0; y < static_cast<int>(_rows.size()); ++y) {
    // The first row sets the width for all, so no row may be shorter: At does not check its index.
    for (int x = 0; x < static_cast<int>(_rows[0].size()); ++x) AddBlock({x, y}, At(x, y));
    AddColliders(y);
  }
  auto& edges = GameObject::Create("edges", &GetTransform());
  edges.GetTransform().SetLocalPosition(Vec2{0.5f, 0.5f});
  edges.Add<board::GroundEdges>().Follow(_cells, [](BlockKind kind) { return LookOf(kind)->Edges; });
}

void CellWall::AddBlock(Vec2Int cell, char letter) {
  const BlockKind kind = KindOf(letter);
  const bool isSolid = kind != BlockKind::None;
  _cells.Set(cell, {.Phase = isSolid ? BlockPhase::Standing : BlockPhase::Cleared, .Kind = kind, .Cell = cell});
  if (!isSolid) return;
  const Vec2 place = Vec2(cell) + Vec2{0.5f, 0.5f};
  // The size test comes first because At must not be asked for a row above the top one; blocks in
  // the top row therefore get no second picture.
  const bool isOpenAbove = cell.y + 1 < std::ssize(_rows) && At(cell.x, cell.y + 1) == ' ';
  if (isOpenAbove) AddPicture(LookOf(kind)->SecondVariants, cell, place + Vec2{0, 0.5f});
  AddPicture(LookOf(kind)->FirstVariants, cell, place);
}

void CellWall::AddPicture(const app::TileContentSet::Sprites& variants, Vec2Int cell, Vec2 place) {
  auto& object = GameObject::Create("block", &GetTransform());
  object.GetTransform().SetLocalPosition(place);
  object.Add<SpriteRenderer>().SetSprite(variants[board::GroundEdges::Variant(cell) % variants.size()]);
}

// Joins neighbouring solid cells into one box. "##  #" gives a box 2 wide centred at x = 1 and one
// 1 wide centred at 4.5.
void CellWall::AddColliders(int y) {
  const int width = static_cast<int>(_rows[0].size());
  for (int x = 0; x < width; ++x) {
    const int start = x;
    while (x < width && At(x, y) != ' ') ++x;
    if (x == start) continue;
    auto& box = GetObject().Add<BoxCollider>();
    box.SetSize({static_cast<float>(x - start), 1});
    box.SetOffset({static_cast<float>(start + x) / 2, static_cast<float>(y) + 0.5f});
  }
}

}  // namespace game
