// The map editor: opens the map, saves it, and shows on each cell what its things lead to. PlacementEditor defines how
// things are placed; placing one beyond the rim makes the map larger. A level or a chest that another thing already
// leads to is not offered again.
#pragma once

#include <vector>

#include "app/pools/pool_settings.h"
#include "app/saved/progress_service.h"
#include "board/grid_board.h"
#include "flow/screen_signals.h"
#include "screens/editors/area_exporter.h"
#include "screens/editors/cell_group_label.h"
#include "screens/editors/placement_editor.h"

namespace ui {

class BoardEditor final : public PlacementEditor {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("labels", &BoardEditor::_labelPools),
                             Field("labelParent", &BoardEditor::_labelParent));
  }

  void Construct(BoardModeModel& editor, CatalogModel& catalog, board::BoardSignals& board, flow::AreaSetupSignals& map,
                 app::LevelStateHolder& progress, world::EntitySpawner& spawner, AreaExporter& exporter);
  void OnDestroy() override;

 private:
  engine::Task<> OpenAsync(flow::AreaContext* areas);
  using Map = std::shared_ptr<app::AreaEntry>;

  std::string DraftName() const;
  void OnChanged() override;
  void ShowAgain(const std::string& state) override;
  void Leave() override { _map->Return.Execute(); }
  void TakeSnapshot(std::function<void(const Map&)> use);
  void ShowMarkers(bool isShown);
  bool IsAreaLinkable(const app::AreaRecord& level) const;
  void OfferLinks(world::WorldEntity& object) const;
  static void SetLinks(foundation::ParamDefinition& param, foundation::ParamSet links);

  Entity Spawn(const app::PlacedObjectRecord& record) override;
  void PutDown(const app::PlacedObjectRecord& record) override;
  void TakeUp(Entity object) override { _board->ReleaseRequests.Execute(object); }
  const Entities& Placed() const override { return _board->Objects.Values(); }
  engine::Vec2 MiddlePoint() const;
  engine::Vec2Int GetAreaSize() const override;
  engine::Vec2 ToCells(engine::Vec2 point) const override;
  bool IsAt(const world::WorldEntity& object, engine::Vec2 point) const override;

  engine::Ref<app::PoolSettings> _labelPools;  // with a CellGroupLabel
  engine::Ref<engine::Transform> _labelParent;

  BoardModeModel* _editor = nullptr;
  CatalogModel* _catalog = nullptr;
  board::BoardSignals* _board = nullptr;
  flow::AreaSetupSignals* _map = nullptr;
  app::LevelStateHolder* _progress = nullptr;
  world::EntitySpawner* _spawner = nullptr;

  flow::AreaContext* _areas = nullptr;
  engine::Ref<app::ContentLoader> _config;  // of the map
  std::vector<app::AreaRecord> _levels;     // to which its doors can lead
  std::vector<engine::Ref<CellGroupLabel>> _markers;
};

}  // namespace ui
