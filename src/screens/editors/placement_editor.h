// Common to the level and map editors: things are created or taken up one at a time, moved, turned, and put down again
// or removed. Each editor derives from this and defines how that works on its ground.
#pragma once

#include "app/requests.h"
#include "engine/container/resolver.h"
#include "screens/editors/catalog_model.h"
#include "screens/editors/level_editor_model.h"
#include "screens/editors/object_choice_model.h"
#include "ui/gestures/camera_rig.h"
#include "ui/gestures/pointer_events.h"

namespace ui {

class PlacementEditor : public engine::Component {
 public:
  using ConstructFirst = engine::Classes<PlacementEditor>;
  using Entity = ObjectChoiceModel::Entity;
  using Entities = ObjectChoiceModel::Entities;

  void Construct(ObjectChoiceModel& editor, LevelEditorModel& hand, CatalogModel& catalog, ObjectPointerEvents& pointer,
                 app::MessageService& messages, CameraRig& cameras);

 protected:
  // Creates a thing that is not placed yet. Returns null or throws if that is impossible.
  virtual Entity Spawn(const app::PlacedObjectRecord& record) = 0;
  virtual void PutDown(const app::PlacedObjectRecord& record) = 0;
  virtual void TakeUp(Entity object) = 0;  // removes it from the ground
  virtual const Entities& Placed() const = 0;
  virtual engine::Vec2Int GetAreaSize() const = 0;
  virtual engine::Vec2 ToCells(engine::Vec2 point) const = 0;  // from a point of the world
  virtual bool IsAt(const world::WorldEntity& object, engine::Vec2 point) const;

  // In world coordinates: the next thing appears there, and each further one next to the one before.
  void PointAt(engine::Vec2 point) { _pointed = point, _putDown = 0; }
  bool HasObjectInHand() const { return static_cast<bool>(_hand->Selection.Value()); }
  void ConfirmPlacement();
  void ShowPlaced();  // after everything was rebuilt
  void Say(const char* key) const;
  void SayRestored();  // that a draft was restored; waits until the scene is visible
  // Called after each change, for the history.
  virtual void OnChanged() = 0;

 private:
  engine::Vec2 FindPlace() const;
  void AddObject(const std::string& key);
  void EditObject(const Entity& object);
  bool Place(const app::PlacedObjectRecord& record);
  bool HasRoomFor(const app::PlacedObjectRecord& record) const;
  void CancelPlacement();
  void MoveSelected(engine::Vec2 point);
  void MoveInside(world::WorldEntity& object, engine::Vec2 cell) const;
  void Drop();  // empties the hand

  ObjectChoiceModel* _editor = nullptr;
  LevelEditorModel* _hand = nullptr;
  app::MessageService* _messages = nullptr;
  CameraRig* _cameras = nullptr;
  engine::Vec2 _pointed;
  int _putDown = 0;                  // since then
  app::PlacedObjectRecord _takenUp;  // as it was, as long as nothing else has changed
};

}  // namespace ui
