#include "game/workshop/cell_wall.h"

#include <fmt/format.h>

#include "engine/assets/assets.h"
#include "engine/assets/component_type.h"
#include "engine/base/maths.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/physics/collider.h"

namespace game {

using namespace engine;

REGISTER_COMPONENT(CellWall);

namespace {

const char* BlockNamed(char letter) {
  switch (letter) {
    case '.':
      return "earth";
    case 'm':
      return "moss";
    case 'o':
      return "ore";
    default:
      return "stone";
  }
}

// Steps that no two neighbours share, across and up.
int Variant(int x, int y, int count) { return (x + 2 * y + x / 5 + 100) % count + 1; }

}  // namespace

void CellWall::Awake() {
  for (int y = 0; y < static_cast<int>(_rows.size()); ++y) {
    for (int x = 0; x < static_cast<int>(_rows[0].size()); ++x) {
      if (!IsSolid(x, y)) continue;
      AddBlock(x, y);
      AddEdges(x, y);
    }
    AddColliders(y);
  }
}

char CellWall::At(int x, int y) const {
  const int height = static_cast<int>(_rows.size());
  const std::string& row = _rows[Clamp(height - 1 - y, 0, height - 1)];
  return row.empty() ? ' ' : row[Clamp(x, 0, static_cast<int>(row.size()) - 1)];
}

void CellWall::AddBlock(int x, int y) {
  const char letter = At(x, y) == 'm' && IsSolid(x, y + 1) ? '#' : At(x, y);
  AddPicture(fmt::format("blocks/{}_{}", BlockNamed(letter), Variant(x, y, 4)), Vec2(Vec2Int{x, y}) + Vec2{0.5f, 0.5f},
             0);
}

void CellWall::AddEdges(int x, int y) {
  const Vec2 low = Vec2(Vec2Int{x, y});
  const bool isOpenLeft = !IsSolid(x - 1, y), isOpenRight = !IsSolid(x + 1, y);
  if (isOpenRight) AddPicture(fmt::format("blocks/edge_side_{}", Variant(x, y, 2)), low + Vec2{1, 0.5f}, 1);
  if (isOpenLeft) AddPicture(fmt::format("blocks/edge_side_{}", Variant(x, y, 2)), low + Vec2{0, 0.5f}, 1, true);
  if (!IsSolid(x, y - 1)) AddPicture(fmt::format("blocks/edge_bottom_{}", Variant(x, y, 3)), low + Vec2{0.5f, 0}, 1);
  if (IsSolid(x, y + 1)) return;
  if (isOpenRight) AddPicture("blocks/edge_corner", low + Vec2{1, 1}, 2);
  if (isOpenLeft) AddPicture("blocks/edge_corner", low + Vec2{0, 1}, 2, true);
  const char* top = At(x, y) == 'm' ? "moss" : "top";
  AddPicture(fmt::format("blocks/edge_{}_{}", top, Variant(x, y, 4)), low + Vec2{0.5f, 1}, 3);
}

void CellWall::AddPicture(const std::string& name, Vec2 place, int order, bool isMirrored) {
  auto& object = GameObject::Create(name, &GetTransform());
  object.GetTransform().SetLocalPosition(place);
  auto& renderer = object.Add<SpriteRenderer>();
  renderer.SetSprite(Assets::Find<Sprite>("pictures/" + name));
  renderer.SetFlip(isMirrored, false);
  renderer.SetSortingOrder(order);
}

void CellWall::AddColliders(int y) {
  const int width = static_cast<int>(_rows[0].size());
  for (int x = 0; x < width; ++x) {
    const int start = x;
    while (x < width && IsSolid(x, y)) ++x;
    if (x == start) continue;
    auto& box = GetObject().Add<BoxCollider>();
    box.SetSize({static_cast<float>(x - start), 1});
    box.SetOffset({static_cast<float>(start + x) / 2, static_cast<float>(y) + 0.5f});
  }
}

}  // namespace game
