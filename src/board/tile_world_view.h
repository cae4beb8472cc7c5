// Shows a level: its blocks with the rock around them, its objects and its backdrop, and plays its sounds. Other
// components use it through its TileWorldSignals, which the container also provides.
#pragma once

#include <deque>
#include <memory>
#include <vector>

#include "app/pools/pool_settings.h"
#include "app/sound/audio_service.h"
#include "board/cell_block_view.h"
#include "board/tile_edge_renderer.h"
#include "board/tile_world_signals.h"
#include "foundation/models/rect_model.h"
#include "ui/gestures/camera_rig.h"
#include "ui/gestures/pointer_events.h"
#include "world/placing/entity_spawner.h"

namespace board {

class TileWorldView final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using T = TileWorldView;
    return engine::FieldList(
        Field("pools", &T::_poolSettings), Field("block", &T::_tilePrefab), Field("borderBlock", &T::_borderPrefab),
        Field("parent", &T::_spawnParent), Field("backdrop", &T::_backdrop), Field("pictures", &T::_decorRenderers),
        Field("sounds", &T::_audio), Field("edges", &T::_groundEdges), Field("rock", &T::_edgeOwner));
  }

  void Construct(ui::ObjectPointerEvents& pointer, foundation::RectModel& cameraBounds, ui::CameraRig& cameras,
                 world::EntitySpawner& spawner);

  TileWorldSignals& Signals() { return _signals; }

  void Show(std::shared_ptr<app::CellArea> area, const ObjectStateRegistry& registry);
  void Clear();

  // The block at a position; outside the level it is rock.
  std::shared_ptr<world::CellBlockModel> GetModelAt(engine::Vec2 position) const;
  std::shared_ptr<app::CellArea> Resize(const AreaResizeRequest& request) const;

 private:
  using Block = engine::Ref<CellBlockView>;

  engine::Task<> BuildAsync(engine::Scope& build, const ObjectStateRegistry& registry);
  void ApplyBackground();
  void CreateTiles();
  void CreateBorder();
  CellBlockView& AddBlock(CellBlockView& prefab, engine::Vec2Int cell, const app::CellBlockRecord& record);
  void InitTile(const CellBlockView& block, engine::Vec2Int cell, const app::CellBlockRecord& record);
  const CellBlockView& TileAt(engine::Vec2Int cell) const;
  void PlaySounds();
  void ShowRock();
  foundation::ParallaxOffset::Points ViewPoints() const;

  engine::Task<> SpawnObjectsAsync(engine::Scope& build, const ObjectStateRegistry& registry);
  void SpawnObject(const app::PlacedObjectRecord& record, const ObjectStateRegistry& registry);
  void ReleaseObject(TileWorldSignals::Entity object);
  static void Remove(const TileWorldSignals::Entity& object);

  engine::Ref<app::PoolSettings> _poolSettings;
  engine::Ref<CellBlockView> _tilePrefab;
  engine::Ref<CellBlockView> _borderPrefab;  // for the blocks around the level; without it, they are like the others
  engine::Ref<engine::Transform> _spawnParent;
  engine::Ref<engine::Transform> _backdrop;  // everything behind and in front of the level; centred on it
  std::vector<engine::Ref<engine::SpriteRenderer>> _decorRenderers;  // the ones that show the look's backdrop
  engine::Ref<app::AudioService> _audio;
  engine::Ref<GroundEdges> _groundEdges;
  engine::Ref<TileEdgeRenderer> _edgeOwner;

  foundation::RectModel* _cameraBounds = nullptr;
  ui::CameraRig* _cameras = nullptr;
  world::EntitySpawner* _spawner = nullptr;

  TileWorldSignals _signals;
  std::shared_ptr<app::CellArea> _area;
  std::vector<Block> _tiles;                      // row by row
  std::vector<Block> _borderTiles;                // the border around them
  std::vector<app::PlacedObjectRecord> _missing;  // could not be created here, but must not be lost on saving
  std::deque<app::PlacedObjectRecord> _waiting;   // not created yet: the level is still being built
  std::vector<engine::Vec3> _layerPlaces;         // of the backdrop, as set in its prefab
  std::unique_ptr<TileEdgeLayer> _edgeLayer;
  engine::Scope _build{*this};
};

}  // namespace board
