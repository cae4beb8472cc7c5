// Draws solid rock as one dark mass with soft, round edges, which continues beyond the border of the level. Decorations
// grow along its straight edges.
//
// To show rock, add a layer; the rock disappears when the layer is destroyed.
//
//   _rock = edges.AddLayer(color);
//   _rock->Build({.Cells = cells, .Size = size, .WithDecorations = true});
#pragma once

#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "app/content/tile_content_library.h"
#include "board/ground_edges.h"
#include "foundation/views/parallax_offset.h"

namespace board {

class TileEdgeRenderer;

struct TileEdgeBuildRequest {
  const CellStateMap& Cells;              // only bedrock is drawn
  std::optional<engine::Vec2Int> Size{};  // of the level: everything outside is rock
  bool WithDecorations = false;
  float Surroundings = 0;  // how far the rock continues around all this, in cells
};

class TileEdgeLayer {
 public:
  TileEdgeLayer(TileEdgeRenderer& renderer, const engine::Color& color) : _renderer(renderer), _color(color) {}
  ~TileEdgeLayer() { Clear(); }
  TileEdgeLayer(const TileEdgeLayer&) = delete;

  void SetColor(const engine::Color& color);  // decorations take only its alpha
  void Build(const TileEdgeBuildRequest& request);
  void Clear();

 private:
  struct Edge {
    int mask = 0;
    engine::Ref<engine::SpriteRenderer> renderer;
  };

  void AddEdge(const TileEdgeBuildRequest& request, const foundation::CellBlockState& cell);
  void AddSurroundings(engine::Vec2 size, float width);
  void Decorate(const TileEdgeBuildRequest& request);
  void PlaceDecoration(const app::EdgeDecoration& decoration, engine::Vec2Int cell, bool isOutside);

  engine::Ref<TileEdgeRenderer> _renderer;
  engine::Color _color;
  std::unordered_map<engine::Vec2Int, Edge> _edges;
  std::vector<engine::Ref<engine::GameObject>> _decorations;
};

class TileEdgeRenderer final : public engine::Component {
 public:
  using Sprites = std::vector<engine::Ref<engine::Sprite>>;

  static auto Fields() {
    using engine::Field;
    using T = TileEdgeRenderer;
    return engine::FieldList(Field("template", &T::_edgeTemplate), Field("full", &T::_fullSprites),
                             Field("threeCorners", &T::_threeCornerSprites), Field("side", &T::_sideSprites),
                             Field("diagonal", &T::_diagonalSprites), Field("corner", &T::_cornerSprites));
  }

  std::unique_ptr<TileEdgeLayer> AddLayer(const engine::Color& color) {
    return std::make_unique<TileEdgeLayer>(*this, color);
  }
  // The decorations belong to the look of the level, and move slightly with the view.
  void SetDecorations(engine::Ref<app::EdgeDecorationSet> decorations,
                      const foundation::ParallaxOffset::Points& viewPoints) {
    _decorations = decorations;
    _viewPoints = viewPoints;
  }

  void Awake() override;

 private:
  friend class TileEdgeLayer;

  // The sprites are drawn for one orientation, and rotated by this many degrees for the others.
  struct Form {
    const Sprites* sprites;
    float rotation;
  };
  Form FormOf(int mask) const;
  engine::SpriteRenderer& TakeEdge();
  void ReturnEdge(engine::Ref<engine::SpriteRenderer> edge);

  engine::Ref<engine::SpriteRenderer> _edgeTemplate;
  Sprites _fullSprites, _threeCornerSprites, _sideSprites, _diagonalSprites, _cornerSprites;
  std::vector<engine::Ref<engine::SpriteRenderer>> _edgePool;
  engine::Ref<app::EdgeDecorationSet> _decorations;
  foundation::ParallaxOffset::Points _viewPoints;
};

}  // namespace board
