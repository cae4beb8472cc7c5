// What the editors of levels and maps share: one thing at a time is made or taken up, moved, turned, and put down again
// or removed. They derive from this and say how that is done on their ground.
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
  // A copy that belongs to nobody yet; absent or an error when there can be none.
  virtual Entity Spawn(const app::PlacedObjectRecord& record) = 0;
  virtual void PutDown(const app::PlacedObjectRecord& record) = 0;
  virtual void TakeUp(Entity object) = 0;  // it leaves the ground
  virtual const Entities& Placed() const = 0;
  virtual engine::Vec2Int GetAreaSize() const = 0;
  virtual engine::Vec2 ToCells(engine::Vec2 point) const = 0;  // from a point of the world
  virtual bool IsAt(const world::WorldEntity& object, engine::Vec2 point) const;

  // Of the world: the next thing appears there, and each one after it beside the one before.
  void PointAt(engine::Vec2 point) { _pointed = point, _putDown = 0; }
  bool HasObjectInHand() const { return static_cast<bool>(_hand->Selection.Value()); }
  void ConfirmPlacement();
  void ShowPlaced();  // after all was made anew
  void Say(const char* key) const;
  void SayRestored();  // a draft of last time; once the scene can be seen
  // For those who can lose something by it.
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
  void Drop();  // the hand is empty

  ObjectChoiceModel* _editor = nullptr;
  LevelEditorModel* _hand = nullptr;
  app::MessageService* _messages = nullptr;
  CameraRig* _cameras = nullptr;
  engine::Vec2 _pointed;
  int _putDown = 0;                  // since then
  app::PlacedObjectRecord _takenUp;  // as it stood, while nothing else has changed
};

}  // namespace ui
