// A thing that somebody has placed in a level or on a map. It is made from a prefab and then told, once, what it is and
// how it was saved. From then on its place, its orientation and its parameters are values that can be followed and
// changed; it moves along, knows the cells that it occupies, and can be saved again.
//
//   class Lift : public WorldEntity {
//     void OnInitialized() override {
//       auto& speed = AddParamDefinition<FloatParamDefinition>("speed", ParamFormat::FloatToInvariant(1.5f), spec);
//       speed.Value.Subscribe(*this, [this](float now) { _speed = now; });
//     }
//   };
//
//   lift.Initialize(definition, record, definition, &level);
//   lift.Position.Set({3, 4});
//   area.Items.push_back(lift.ToRecord());
//
// EntitySpawner makes them from their records.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "app/content/world_object_definition.h"
#include "app/saved/placed_object_record.h"
#include "engine/base/errors.h"
#include "engine/base/type_name.h"
#include "engine/objects/component.h"
#include "engine/streams/property.h"
#include "engine/streams/subject.h"
#include "engine/streams/task.h"
#include "foundation/cells/cell_coord.h"
#include "foundation/cells/point_set.h"
#include "foundation/params/param_definition.h"

namespace world {

class CellBlockModel;

// Gives the block of ground on the cell at a place. There is one at every place where an object can stand.
using CellLookup = std::function<std::shared_ptr<CellBlockModel>(engine::Vec2)>;

class WorldEntity : public engine::Component {
 public:
  using Cells = std::vector<foundation::CellCoord>;

  static auto Fields() {
    using engine::Field;
    using W = WorldEntity;
    return engine::FieldList(Field("scaleRoot", &W::_scaleRoot), Field("rotationRoot", &W::_rotationRoot),
                             Field("footprints", &W::_footprints), Field("keepsGround", &W::_keepsGround));
  }

  // `look` has the prefab from which this was made; what it does not allow of the saved orientation is left out. The
  // place is one within `parent`.
  void Initialize(app::WorldObjectDefinition& definition, app::PlacedObjectRecord record,
                  app::WorldObjectDefinition& look, engine::Transform* parent);

  const std::string& GetId() const { return _record.Id; }
  const std::string& GetDefinitionId() const { return _definition->Key; }
  const app::PlacedObjectRecord& GetRecord() const { return _record; }  // as it was saved
  const engine::Ref<app::WorldObjectDefinition>& GetDefinition() const { return _definition; }
  const engine::Ref<app::WorldObjectDefinition>& GetLook() const { return _look; }
  int GetVariantCount() const { return _variantCount; }
  // As it stands now, moved by whole cells.
  app::PlacedObjectRecord ToRecord(engine::Vec2Int offset = {}) const;

  engine::Property<engine::Vec2> Position;  // in cells
  engine::Property<foundation::TileOrientation> Orientation;
  const engine::ReadOnlyProperty<engine::Vec3>& WorldPosition() const { return _worldPosition; }
  const engine::ReadOnlyProperty<Cells>& OccupiedCells() const { return _occupiedCells; }
  bool OccupiesCell(engine::Vec2Int cell) const;

  // Once, with this object, which can still be used then; absent for those who ask later.
  const engine::Stream<engine::Ref<WorldEntity>>& Destroyed() const { return _destroyed; }
  // Goes in the next frame, if `isDue`.
  void ScheduleDestroy(bool isDue = true);

  // For one that was made without its prefab: adds a copy of that as its picture, in the middle.
  engine::Task<bool> CreateViewAsync();
  const engine::Ref<engine::GameObject>& View() const { return _view; }  // absent without such a picture

  // --- The course of a level: first these two for each object, then Activate.

  // Blocks make room where the object stands.
  virtual void OnBoardCells(const CellLookup& /*cells*/) {}
  // The object goes when one of the blocks that its footprint covers does. The one below it may be kept from going.
  virtual void WatchSupportCells(const CellLookup& cells);
  virtual void Activate() {}
  virtual void Despawn() { GetObject().Destroy(); }

  // --- What can be set for this object alone; editors show it.

  using ParamDefinitions = std::vector<std::unique_ptr<foundation::ParamDefinition>>;
  const ParamDefinitions& GetParamDefinitions() const { return _params; }
  // Null for an object without any parameters; throws when it has others only.
  foundation::ParamDefinition* FindParamDefinition(std::string_view key) const;
  bool TrySetParamSpec(std::string_view key, foundation::ParamSet spec);

 protected:
  // The object has its place and orientation, but no cells yet. Here it declares its parameters.
  virtual void OnInitialized() {}
  virtual engine::Vec3 ToWorldPosition(engine::Vec2 position) const;
  // Those of its footprint, and the one on which it stands.
  virtual void AddOccupiedCells(Cells& cells) const;
  void OnDestroy() override;  // those who override it call it

  // The saved value, or else `standard`. A definition D of foundation/params/param_definition.h comes back.
  template <class D>
  D& AddParamDefinition(std::string key, std::string standard, foundation::ParamSet spec) {
    auto definition = std::make_unique<D>(key, GetParamOrDefault(key, std::move(standard)), std::move(spec));
    D& result = *definition;
    _params.push_back(std::move(definition));
    return result;
  }
  std::string GetParamOrDefault(const std::string& key, std::string standard) const;

  // For objects whose definitions hold more.
  template <class T>
  T& GetDefinitionAs() const {
    if (auto* const definition = dynamic_cast<T*>(&*_definition)) return *definition;
    throw engine::CastError(Name() + ": \"" + GetDefinitionId() + "\" is no " + engine::TypeName(typeid(T)));
  }

  // What carries the scale and the rotation: the object itself, unless the prefab names others.
  engine::Transform& ScaleRoot() const { return _scaleRoot ? *_scaleRoot : GetTransform(); }
  engine::Transform& RotationRoot() const { return _rotationRoot ? *_rotationRoot : GetTransform(); }
  // From now on these two follow the orientation.
  void BindOrientation();

  // For objects whose cells also depend on something else than place and orientation: takes them anew.
  void UpdateOccupiedCells();
  void AddFootprintCells(Cells& cells) const;
  void AddAnchorCell(Cells& cells) const;
  static void AddCell(Cells& cells, const foundation::CellCoord& cell);  // unless it is there already

 private:
  foundation::TileOrientation ReadOrientation() const;
  void RebuildFootprint();
  Cells CellsAlong(const std::vector<engine::Vec2>& outline) const;
  std::map<std::string, std::optional<std::string>> BuildParamValues() const;

  engine::Ref<engine::Transform> _scaleRoot, _rotationRoot;
  std::vector<foundation::PointSet> _footprints;  // outlines of what it covers, in cells
  bool _keepsGround = false;                      // a level cannot do without it: nobody digs away what it stands on

  bool _isInitialized = false;
  bool _isDestroyScheduled = false;
  app::PlacedObjectRecord _record;
  engine::Ref<app::WorldObjectDefinition> _definition, _look;
  engine::Ref<engine::GameObject> _view;
  int _variantCount = 1;
  ParamDefinitions _params;
  Cells _footprintCells;

  engine::Property<engine::Vec3> _worldPosition;
  engine::Property<Cells> _occupiedCells;
  engine::SingleValue<engine::Ref<WorldEntity>> _destroyed;
};

}  // namespace world
