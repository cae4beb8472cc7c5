// The thing that an editor has in hand, and what can be done with it.
//
//   editor.MoveCommand.Execute(point);   // in the world; it goes to the nearest place where it may be
//   editor.ConfirmCommand.Execute();     // puts it down
#pragma once

#include <vector>

#include "engine/streams/command.h"
#include "engine/streams/observable_list.h"
#include "world/placing/world_entity.h"

namespace ui {

enum class SelectionMode { Arrange = 0, Parameters = 2 };
enum class EditorProjection { Flat = 0, Isometric = 1 };  // a level; a map

class LevelEditorModel final : public engine::Owner {
 public:
  using Entity = engine::Ref<world::WorldEntity>;

  explicit LevelEditorModel(EditorProjection projection) : Projection(projection) {
    Orientation.Follow(*this, Selection.WhereNotNull()
                                  .Select([](const Entity& object) {
                                    return engine::Stream<foundation::TileOrientation>(object->Orientation);
                                  })
                                  .SwitchLatest());
  }
  ~LevelEditorModel() { End(); }

  const EditorProjection Projection;
  engine::Property<SelectionMode> Mode;                       // of the thing in hand; Arrange for each new one
  engine::Property<Entity> Selection;                         // null: the hand is empty
  engine::Property<foundation::TileOrientation> Orientation;  // of the last one
  engine::ObservableList<Entity> Objects;                     // all that are placed, then the one in hand

  // Only with something in hand.
  engine::Command<> ConfirmCommand{HasSelection()}, CancelCommand{HasSelection()};  // puts it down; removes it
  engine::Command<engine::Vec2> MoveCommand{HasSelection()};
  engine::Command<foundation::TileOrientation> OrientCommand{HasSelection()};

  // For the editor. Subscribers to the selection are notified before the list changes.
  void Select(const Entity& object, const std::vector<Entity>& placed) {
    Mode.Set(SelectionMode::Arrange);
    Selection.Set(object);
    Objects.Clear();
    for (const Entity& other : placed) Objects.Add(other);
    if (object) Objects.Add(object);
  }

 private:
  engine::Stream<bool> HasSelection() const {
    return Selection.Select([](const Entity& object) { return static_cast<bool>(object); });
  }
};

}  // namespace ui
