// An object that was placed in a level or on a map. It is created from a prefab, and then initialized once with its
// definition and its saved record. From then on its position, its orientation and its parameters are values that can be
// observed and changed; it moves accordingly, knows the cells that it occupies, and can be saved again.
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
// EntitySpawner creates them from their records.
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

// Returns the block of ground at a position. There is one wherever an object can stand.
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

  // `look` has the prefab from which this was created; parts of the saved orientation that it does not allow are
  // ignored. The position is relative to `parent`.
  void Initialize(app::WorldObjectDefinition& definition, app::PlacedObjectRecord record,
                  app::WorldObjectDefinition& look, engine::Transform* parent);

  const std::string& GetId() const { return _record.Id; }
  const std::string& GetDefinitionId() const { return _definition->Key; }
  const app::PlacedObjectRecord& GetRecord() const { return _record; }  // as it was saved
  const engine::Ref<app::WorldObjectDefinition>& GetDefinition() const { return _definition; }
  const engine::Ref<app::WorldObjectDefinition>& GetLook() const { return _look; }
  int GetVariantCount() const { return _variantCount; }
  // Its current state, moved by whole cells.
  app::PlacedObjectRecord ToRecord(engine::Vec2Int offset = {}) const;

  engine::Property<engine::Vec2> Position;  // in cells
  engine::Property<foundation::TileOrientation> Orientation;
  const engine::ReadOnlyProperty<engine::Vec3>& WorldPosition() const { return _worldPosition; }
  const engine::ReadOnlyProperty<Cells>& OccupiedCells() const { return _occupiedCells; }
  bool OccupiesCell(engine::Vec2Int cell) const;

  // Published once, with this object, which can still be used then; absent for later subscribers.
  const engine::Stream<engine::Ref<WorldEntity>>& Destroyed() const { return _destroyed; }
  // Destroys the object in the next frame, if `isDue`.
  void ScheduleDestroy(bool isDue = true);

  // For an object that was created without its prefab: adds a copy of the prefab as its picture, centred.
  engine::Task<bool> CreateViewAsync();
  const engine::Ref<engine::GameObject>& View() const { return _view; }  // absent without such a picture

  // --- The start of a level: first these two for each object, then Activate.

  // Removes the blocks where the object stands.
  virtual void OnBoardCells(const CellLookup& /*cells*/) {}
  // Destroys the object when one of the blocks that its footprint covers has gone. The block below it may be protected.
  virtual void WatchSupportCells(const CellLookup& cells);
  virtual void Activate() {}
  virtual void Despawn() { GetObject().Destroy(); }

  // --- Parameters of this object, which editors show.

  using ParamDefinitions = std::vector<std::unique_ptr<foundation::ParamDefinition>>;
  const ParamDefinitions& GetParamDefinitions() const { return _params; }
  // Null if the object has no parameters at all; throws if it only has others.
  foundation::ParamDefinition* FindParamDefinition(std::string_view key) const;
  bool TrySetParamSpec(std::string_view key, foundation::ParamSet spec);

 protected:
  // Called when the object has its position and orientation, but no cells yet. Declares its parameters.
  virtual void OnInitialized() {}
  virtual engine::Vec3 ToWorldPosition(engine::Vec2 position) const;
  // The cells of its footprint, and the one on which it stands.
  virtual void AddOccupiedCells(Cells& cells) const;
  void OnDestroy() override;  // overrides must call it

  // Takes the saved value, or else `standard`. D is one of the definitions in foundation/params/param_definition.h.
  template <class D>
  D& AddParamDefinition(std::string key, std::string standard, foundation::ParamSet spec) {
    auto definition = std::make_unique<D>(key, GetParamOrDefault(key, std::move(standard)), std::move(spec));
    D& result = *definition;
    _params.push_back(std::move(definition));
    return result;
  }
  std::string GetParamOrDefault(const std::string& key, std::string standard) const;

  // For objects whose definitions contain more.
  template <class T>
  T& GetDefinitionAs() const {
    if (auto* const definition = dynamic_cast<T*>(&*_definition)) return *definition;
    throw engine::CastError(Name() + ": \"" + GetDefinitionId() + "\" is not a " + engine::TypeName(typeid(T)));
  }

  // The transforms that are scaled and rotated: the object's own, unless the prefab names others.
  engine::Transform& ScaleRoot() const { return _scaleRoot ? *_scaleRoot : GetTransform(); }
  engine::Transform& RotationRoot() const { return _rotationRoot ? *_rotationRoot : GetTransform(); }
  // Makes these two follow the orientation.
  void BindOrientation();

  // For objects whose cells depend on more than position and orientation: determines them again.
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
  std::vector<foundation::PointSet> _footprints;  // outlines of the area that it covers, in cells
  bool _keepsGround = false;                      // the level needs it: the ground below it cannot be dug away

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
