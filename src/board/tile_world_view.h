// Shows a level: its blocks with the rock around them, its objects, its backdrop, and how it sounds. Others reach it
// through its TileWorldSignals, which the container has as well.
#pragma once

#include <memory>
#include <vector>

#include "app/audio_service.h"
#include "app/pool_settings.h"
#include "board/cell_block_view.h"
#include "board/tile_edge_renderer.h"
#include "board/tile_world_signals.h"
#include "engine/container/resolver.h"
#include "engine/graphics/camera.h"
#include "foundation/rect_model.h"
#include "world/entity_spawner.h"

namespace board {

class TileWorldView final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using T = TileWorldView;
    return engine::FieldList(Field("pools", &T::_poolSettings), Field("block", &T::_tilePrefab),
                             Field("parent", &T::_spawnParent), Field("backdrops", &T::_decorRenderers),
                             Field("sounds", &T::_audio), Field("edges", &T::_groundEdges),
                             Field("rock", &T::_edgeOwner));
  }

  void Construct(foundation::RectModel& cameraBounds, engine::Named<engine::Camera, "World"> camera,
                 world::EntitySpawner& spawner);

  TileWorldSignals& Signals() { return _signals; }

  void Show(std::shared_ptr<app::CellArea> area, const ObjectStateRegistry& registry);
  void Clear();

  // The block on the cell at a place; outside of the level there is rock.
  std::shared_ptr<world::CellBlockModel> GetModelAt(engine::Vec2 position) const;
  std::shared_ptr<app::CellArea> Resize(const AreaResizeRequest& request) const;

  void LateUpdate() override;
  void OnDestroy() override;

 private:
  using Block = engine::Ref<CellBlockView>;

  engine::Task<> BuildAsync(engine::Scope& build, const ObjectStateRegistry& registry);
  void ApplyBackground();
  void CreateTiles();
  void CreateBorder();
  Block AddBlock(engine::Vec2Int cell, const app::CellBlockRecord& record);
  void InitTile(CellBlockView& block, engine::Vec2Int cell, const app::CellBlockRecord& record);
  void PlaySounds();
  void ShowRock();

  engine::Task<> SpawnObjectsAsync(engine::Scope& build, std::vector<app::PlacedObjectRecord> records,
                                   const ObjectStateRegistry& registry);
  void SpawnObject(const app::PlacedObjectRecord& record, const ObjectStateRegistry& registry);
  void ReleaseObject(const TileWorldSignals::Entity& object);

  engine::Ref<app::PoolSettings> _poolSettings;
  engine::Ref<CellBlockView> _tilePrefab;
  engine::Ref<engine::Transform> _spawnParent;
  std::vector<engine::Ref<engine::SpriteRenderer>> _decorRenderers;
  engine::Ref<app::AudioService> _audio;
  engine::Ref<GroundEdges> _groundEdges;
  engine::Ref<TileEdgeRenderer> _edgeOwner;

  foundation::RectModel* _cameraBounds = nullptr;
  engine::Ref<engine::Camera> _camera;
  world::EntitySpawner* _spawner = nullptr;

  TileWorldSignals _signals;
  std::shared_ptr<app::CellArea> _area;
  std::vector<Block> _tiles;                      // row by row
  std::vector<Block> _borderTiles;                // the rim around them
  std::vector<app::PlacedObjectRecord> _missing;  // what could not be made here, and must not be lost on saving
  std::vector<engine::Vec3> _decorBasePositions;
  std::unique_ptr<TileEdgeLayer> _edgeLayer;
  engine::Property<engine::Vec3> _viewPoint;
  engine::Scope _build{*this};
};

}  // namespace board
