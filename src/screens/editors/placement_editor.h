// Common to the level and map editors: things are created or taken up one at a time, moved, turned, and put down again
// or removed. Each step can be undone, and leaving asks first if changes would be lost. Each editor derives from this
// and defines how that works on its ground.
#pragma once

#include "app/saved/edit_history.h"
#include "engine/container/resolver.h"
#include "flow/requests/prompt_queue.h"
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
                 app::MessageService& messages, CameraRig& cameras, app::EditHistory& history,
                 flow::PromptQueue& prompts);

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

  virtual void OnChanged() = 0;                          // called after each change; passes the new state to Remember
  virtual void ShowAgain(const std::string& state) = 0;  // after an undo
  virtual void Leave() = 0;                              // after any confirmation
  // Adds a step to the history, or begins a new one if `what` is not what was edited before.
  void Remember(const std::string& what, const std::string& draft, std::string state);
  app::EditHistory& History() const { return *_history; }
  flow::PromptQueue& Prompts() const { return *_prompts; }

 private:
  engine::Vec2 FindPlace() const;
  void AddObject(const std::string& key);
  void EditObject(const Entity& object);
  bool Place(const app::PlacedObjectRecord& record);
  bool HasRoomFor(const app::PlacedObjectRecord& record) const;
  void CancelPlacement();
  void Carry(bool isCarried);
  void MoveSelected(engine::Vec2 point);
  void Drop();  // empties the hand
  engine::Task<> LeaveAsync();

  ObjectChoiceModel* _editor = nullptr;
  LevelEditorModel* _hand = nullptr;
  app::MessageService* _messages = nullptr;
  CameraRig* _cameras = nullptr;
  app::EditHistory* _history = nullptr;
  flow::PromptQueue* _prompts = nullptr;
  engine::Vec2 _pointed;
  int _putDown = 0;                  // since then
  bool _isCarried = false;           // the finger that picked up the thing can drag it
  engine::Vec2 _grip;                // from the finger to that thing
  app::PlacedObjectRecord _takenUp;  // the last thing picked up, as it was
  std::string _remembered;           // what the history belongs to
};

}  // namespace ui
