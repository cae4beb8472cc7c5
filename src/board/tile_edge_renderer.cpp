/*
 * Draws the rim of the rock in a level. For each rock cell a layer works out which of its four
 * corners are filled, and the renderer turns that mask into a list of pictures and a rotation, so
 * a picture can serve several directions. Layers borrow edge renderers from the renderer's pool
 * and give them back when cleared or built again. Decorations come last, since they are chosen
 * from the finished edges, and are destroyed instead of reused.
 */
#include "board/tile_edge_renderer.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/assets/instantiate.h"
#include "engine/base/random.h"

namespace board {

using app::EdgeDecoration;
using app::EdgeSide;
using engine::Random;
using engine::SpriteRenderer;
using engine::Vec2;
using engine::Vec2Int;
using foundation::BlockKind;
using foundation::CellBlockState;

REGISTER_COMPONENT(TileEdgeRenderer);

namespace {

// The corners of a cell. Rock fills a corner if all three neighbours there are rock, too.
enum Corners { UpperLeft = 1, UpperRight = 2, LowerLeft = 4, LowerRight = 8, All = 15 };

constexpr std::pair<Vec2Int, int> TouchedCorners[] = {
    {{-1, 1}, UpperLeft},
    {{0, 1}, UpperLeft | UpperRight},
    {{1, 1}, UpperRight},
    {{-1, 0}, UpperLeft | LowerLeft},
    {{1, 0}, UpperRight | LowerRight},
    {{-1, -1}, LowerLeft},
    {{0, -1}, LowerLeft | LowerRight},
    {{1, -1}, LowerRight},
};

constexpr float Overrun = 7;  // units by which the rock continues outside the level

bool IsOutside(const TileEdgeBuildRequest& request, Vec2Int cell) {
  return request.Size && (cell.x < 0 || cell.y < 0 || cell.x >= request.Size->x || cell.y >= request.Size->y);
}

// A cell listed in Cells is judged by its kind, even beyond the border. One that is missing counts
// as rock only outside the level.
bool IsRock(const TileEdgeBuildRequest& request, Vec2Int cell) {
  const CellBlockState* const state = request.Cells.Find(cell);
  return state ? state->Kind == BlockKind::Bedrock : IsOutside(request, cell);
}

// Starts with all corners filled, and each neighbour that is not rock empties the corners it
// touches. If only the cell above is open, 15 loses 1 and 2, and 12 is left: rock along the lower
// side.
int ComputeMask(const TileEdgeBuildRequest& request, Vec2Int cell) {
  int mask = All;
  for (const auto& [side, corners] : TouchedCorners) {
    if (!IsRock(request, cell + side)) mask &= ~corners;
  }
  return mask;
}

// The side on which the rock lies, for straight edges only.
std::optional<EdgeSide> SideOf(int mask) {
  switch (mask) {
    case UpperLeft | UpperRight:
      return EdgeSide::Above;
    case UpperLeft | LowerLeft:
      return EdgeSide::Left;
    case UpperRight | LowerRight:
      return EdgeSide::Right;
    case LowerLeft | LowerRight:
      return EdgeSide::Below;
    default:
      return std::nullopt;
  }
}

// Relative to a decoration for rock above it, which is not turned.
float RotationFor(EdgeSide side) {
  switch (side) {
    case EdgeSide::Left:
      return 90;
    case EdgeSide::Right:
      return -90;
    case EdgeSide::Below:
      return 180;
    case EdgeSide::Above:
      return 0;
  }
  throw engine::OutOfRangeError("there is no side " + std::to_string(static_cast<int>(side)));
}

}  // namespace

// --- TileEdgeLayer

void TileEdgeLayer::Build(const TileEdgeBuildRequest& request) {
  // Puts the old edges back in the pool, from which the new ones are then taken.
  Clear();
  for (const auto& [cell, state] : request.Cells) {
    if (state.Kind == BlockKind::Bedrock) AddEdge(request, state);
  }
  if (request.Size && request.Surroundings > 0) AddSurroundings(Vec2(*request.Size), request.Surroundings);
  if (request.WithDecorations) Decorate(request);
}

void TileEdgeLayer::AddSurroundings(Vec2 size, float width) {
  constexpr float Rim = 1 + Overrun;  // covered by the cells of the border
  const Vec2 middle = size / 2 - Vec2{0.5f, 0.5f};
  for (const Vec2Int side : {Vec2Int{-1, 0}, {1, 0}, {0, -1}, {0, 1}}) {
    // From the middle of the level to the middle of the strip. For a level 10 wide and a strip of
    // 4 that is 5 + 8 + 2 = 15, so from the middle at 4.5 the right strip covers 17.5 to 21.5.
    const float distance = (side.x ? size.x : size.y) / 2 + Rim + width / 2;
    SpriteRenderer& rock = _renderer->TakeEdge();
    rock.SetSprite(_renderer->_fullSprites.front());
    // The left and right strips also span the corners, while the upper and lower ones end at the
    // rim, so they do not overlap.
    rock.SetSize(side.x ? Vec2{width, size.y + 2 * (Rim + width)} : Vec2{size.x + 2 * Rim, width});
    rock.SetColor(_color);
    rock.GetTransform().SetPosition(middle + Vec2(side) * distance);
    rock.GetTransform().SetRotation(0);
    constexpr int Outside = 10000;
    // Keys far from the level let Clear and SetColor treat the strips like other edges; with the
    // mask All, Decorate passes them over.
    _edges[side * Outside] = {All, rock};
  }
}

void TileEdgeLayer::AddEdge(const TileEdgeBuildRequest& request, const CellBlockState& state) {
  const Vec2Int cell = state.Cell;
  const int mask = ComputeMask(request, cell);
  // Rock without a filled corner has no picture, and FormOf would throw for 0.
  if (mask == 0) return;
  const auto [sprites, rotation] = _renderer->FormOf(mask);

  // Beyond the border it is stretched outwards. The size is that of the rotated picture.
  Vec2 place(cell), size{1, 1};
  // After a quarter turn the picture's own x axis runs up or down, so stretching in x must change
  // size.y.
  const bool isUpright = std::fmod(rotation, 180.f) == 0;
  const auto stretch = [](int at, std::optional<int> end, float& middle, float& length) {
    constexpr float Overlap = 0.02f;  // hides the seam to the next one
    if (at >= 0 && (!end || at < *end)) return;
    // In a level 10 wide, the cell at x = 10 moves to 13.5 and becomes 8.02 long.
    middle += at < 0 ? -Overrun / 2 : Overrun / 2;
    length += Overrun + Overlap;
  };
  const auto [width, height] = request.Size ? std::pair(std::optional(request.Size->x), std::optional(request.Size->y))
                                            : std::pair<std::optional<int>, std::optional<int>>();
  stretch(cell.x, width, place.x, isUpright ? size.x : size.y);
  stretch(cell.y, height, place.y, isUpright ? size.y : size.x);

  SpriteRenderer& edge = _renderer->TakeEdge();
  // The cell's variant picks the picture, so a rebuild with the same cells shows the same one.
  edge.SetSprite((*sprites)[state.Variant % sprites->size()]);
  edge.SetSize(size);
  edge.SetColor(_color);
  edge.GetTransform().SetPosition(place);
  edge.GetTransform().SetRotation(rotation);
  _edges[cell] = {mask, edge};
}

void TileEdgeLayer::Decorate(const TileEdgeBuildRequest& request) {
  if (!_renderer->_decorations) return;
  const int skipped = Random::Range(0, 2);  // every other cell in every other row stays free
  for (const auto& [cell, edge] : _edges) {
    const auto side = SideOf(edge.mask);
    // Only straight edges are decorated, and a random draw leaves some of them bare.
    if (!side || (cell.x % 2 == skipped && cell.y % 2 == skipped) || Random::Range(0, 2) == 0) continue;
    std::vector<const EdgeDecoration*> choice;
    for (const EdgeDecoration& decoration : _renderer->_decorations->Decorations) {
      if (decoration.Side == *side && decoration.Prefab) choice.push_back(&decoration);
    }
    if (choice.empty()) continue;
    PlaceDecoration(*choice[request.Cells[cell].Variant % choice.size()], cell, IsOutside(request, cell));
  }
}

void TileEdgeLayer::PlaceDecoration(const EdgeDecoration& decoration, Vec2Int cell, bool isOutside) {
  auto& object = engine::Instantiate(*decoration.Prefab, &_renderer->GetTransform());
  _decorations.push_back(object);
  object.GetTransform().SetPosition(Vec2(cell));
  const float spread = decoration.RotationSpread;
  object.GetTransform().SetRotation(RotationFor(decoration.Side) + Random::Range(-spread, spread));
  object.Add<foundation::ParallaxOffset>().Init(_renderer->_viewPoints, 2, foundation::ParallaxOffset::Axis::Both,
                                                isOutside ? 1 : 0.25f);
  // Takes only the alpha from the layer, so the decoration keeps its own colours.
  for (auto* const part : object.FindAllInChildren<SpriteRenderer>(true)) part->SetAlpha(_color.a);
}

void TileEdgeLayer::SetColor(const engine::Color& color) {
  _color = color;
  for (const auto& [cell, edge] : _edges) edge.renderer->SetColor(color);
  for (const auto& decoration : _decorations) {
    for (auto* const part : decoration->FindAllInChildren<SpriteRenderer>(true)) part->SetAlpha(color.a);
  }
}

void TileEdgeLayer::Clear() {
  if (_renderer) {
    for (const auto& [cell, edge] : _edges) _renderer->ReturnEdge(edge.renderer);
    for (const auto& decoration : _decorations) decoration->Destroy();
  }
  _edges.clear();
  _decorations.clear();
}

// --- TileEdgeRenderer

void TileEdgeRenderer::Awake() { _edgeTemplate->GetObject().SetActive(false); }

// The pictures are drawn for the first mask of their group; each further -90 turns them clockwise
// by one corner, as from lower left to upper left.
TileEdgeRenderer::Form TileEdgeRenderer::FormOf(int mask) const {
  switch (mask) {
    case All:
      return {&_fullSprites, 0};
    case All - LowerLeft:
      return {&_threeCornerSprites, 0};
    case All - UpperLeft:
      return {&_threeCornerSprites, -90};
    case All - UpperRight:
      return {&_threeCornerSprites, -180};
    case All - LowerRight:
      return {&_threeCornerSprites, -270};
    case LowerLeft | LowerRight:
      return {&_sideSprites, 0};
    case UpperLeft | LowerLeft:
      return {&_sideSprites, -90};
    case UpperLeft | UpperRight:
      return {&_sideSprites, -180};
    case UpperRight | LowerRight:
      return {&_sideSprites, -270};
    case UpperRight | LowerLeft:
      return {&_diagonalSprites, 0};
    case UpperLeft | LowerRight:
      return {&_diagonalSprites, -90};
    case LowerLeft:
      return {&_cornerSprites, 0};
    case UpperLeft:
      return {&_cornerSprites, -90};
    case UpperRight:
      return {&_cornerSprites, -180};
    case LowerRight:
      return {&_cornerSprites, -270};
    default:
      throw engine::OutOfRangeError("no edge has the corners " + std::to_string(mask));
  }
}

// A reused edge still has the sprite, size, colour and pose of its last use, so the caller must
// set all of them.
SpriteRenderer& TileEdgeRenderer::TakeEdge() {
  if (_edgePool.empty()) {
    _edgePool.push_back(engine::Instantiate(*_edgeTemplate, &GetTransform()));
  }
  SpriteRenderer& edge = *_edgePool.back();
  _edgePool.pop_back();
  // Returned edges were switched off, and the template for new ones is inactive, too.
  edge.GetObject().SetActive(true);
  return edge;
}

void TileEdgeRenderer::ReturnEdge(engine::Ref<SpriteRenderer> edge) {
  edge->GetObject().SetActive(false);
  _edgePool.push_back(edge);
}

}  // namespace board
