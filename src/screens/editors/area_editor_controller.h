// The level editor: opens levels, paints their cells, resizes them, and passes them on to be saved and tried out.
// PlacementEditor defines how things are placed.
#pragma once

#include <vector>

#include "app/pools/pool_settings.h"
#include "board/tile_world_signals.h"
#include "flow/screen_signals.h"
#include "foundation/models/rect_model.h"
#include "screens/editors/area_exporter.h"
#include "screens/editors/cell_state_label.h"
#include "screens/editors/placement_editor.h"
#include "world/light/light_registry.h"
#include "world/placing/entity_spawner.h"

namespace ui {

class AreaEditorController final : public PlacementEditor {
 public:
  static auto Fields() {
    using engine::Field;
    using A = AreaEditorController;
    return engine::FieldList(Field("handParent", &A::_handParent), Field("labels", &A::_labelPools),
                             Field("labelParent", &A::_labelParent), Field("empty", &A::_empty));
  }

  void Construct(AreaEditorModel& editor, CatalogModel& catalog, board::TileWorldSignals& level,
                 flow::AreaScreenSignals& screen, world::EntitySpawner& spawner, AreaExporter& exporter,
                 foundation::RectModel& cameraBounds, world::LightRegistry* lights);
  void OnDestroy() override;

  static std::shared_ptr<app::CellArea> CreateArea(const app::AreaRecord& record);  // an empty one

 private:
  using Area = std::shared_ptr<app::CellArea>;

  void BindLevel();
  void BindCommands();
  void Paint(engine::Vec2Int cell);
  void OpenArea(const Area& area, bool isUndo);  // an undo changes nothing about what the player is doing
  engine::Task<> OpenAreaAsync(engine::Scope& opening, Area area, bool isUndo);
  void RequestArea(const board::AreaResizeRequest& request, std::function<void(const Area&)> use);
  engine::Task<> TryAsync();
  std::string FindMissing() const;  // the text that says what is missing, or nothing
  void OnChanged() override;
  void ShowAgain(const std::string& state) override;
  void Leave() override;
  void ShowCellLabels(bool isShown);

  Entity Spawn(const app::PlacedObjectRecord& record) override;
  void PutDown(const app::PlacedObjectRecord& record) override { _level->Spawn.Execute(record); }
  void TakeUp(Entity object) override { _level->Release.Execute(object); }
  const Entities& Placed() const override { return _level->Objects.Values(); }
  engine::Vec2Int GetAreaSize() const override { return _level->Size.Value(); }
  engine::Vec2 ToCells(engine::Vec2 point) const override { return point; }

  engine::Ref<engine::Transform> _handParent;  // of the thing in hand
  engine::Ref<app::PoolSettings> _labelPools;  // with a CellStateLabel
  engine::Ref<engine::Transform> _labelParent;
  engine::Ref<engine::GameObject> _empty;  // shown while there is no level

  AreaEditorModel* _editor = nullptr;
  CatalogModel* _catalog = nullptr;
  board::TileWorldSignals* _level = nullptr;
  flow::AreaScreenSignals* _screen = nullptr;
  world::EntitySpawner* _spawner = nullptr;
  AreaExporter* _exporter = nullptr;
  foundation::RectModel* _cameraBounds = nullptr;

  app::AreaRecord _open;                                     // the level
  std::vector<engine::Ref<app::TileContentLibrary>> _looks;  // that were loaded
  engine::Ref<app::TileContentLibrary> _look;                // of the level
  std::vector<engine::Ref<CellStateLabel>> _labels;
  engine::Scope _opening{*this};
};

}  // namespace ui
