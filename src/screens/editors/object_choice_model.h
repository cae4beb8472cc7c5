// The state of the level and map editors, and the commands from their screens.
//
//   editor.State.Set(EditorState::Arranging);
//   editor.ObjectQueries.Add(point).Subscribe(*this, [](const auto& objects) { ... });   // what is there
//   editor.EditObjectCommand.Execute(object);                                            // takes it in hand
#pragma once

#include <vector>

#include "app/saved/cell_area.h"
#include "engine/streams/command.h"
#include "foundation/cells/cell_block_state.h"
#include "foundation/models/zerrel_pair_map.h"
#include "world/placing/world_entity.h"

namespace ui {

enum class EditorState {
  Inactive = 0,
  Painting = 1,   // taps paint cells; only in levels
  Arranging = 2,  // things can be added
  Placing = 4,    // one of them is in hand
};
constexpr auto NamesOf(EditorState) {
  return std::to_array<engine::EnumName<EditorState>>({{EditorState::Inactive, "inactive"},
                                                       {EditorState::Painting, "painting"},
                                                       {EditorState::Arranging, "arranging"},
                                                       {EditorState::Placing, "placing"}});
}

class ObjectChoiceModel : public engine::Owner {
 public:
  using Entity = engine::Ref<world::WorldEntity>;
  using Entities = std::vector<Entity>;

  ~ObjectChoiceModel() { End(); }

  engine::Property<EditorState> State;
  engine::Property<bool> ShowLabels;  // on every cell
  engine::Command<> LeaveCommand;
  engine::Command<> ShareCommand;  // shares it in its present state
  engine::Property<bool> CanStepBack;
  engine::Command<> StepBackCommand{CanStepBack};  // undoes the last change

  const engine::Held<bool> CanEditObjects{*this, State.Select([](EditorState now) {
                                            return now == EditorState::Painting || now == EditorState::Arranging;
                                          }),
                                          false};
  engine::Command<Entity> EditObjectCommand{CanEditObjects};        // null: only starts to arrange
  foundation::ZerrelPairMap<engine::Vec2, Entities> ObjectQueries;  // at a point of the world; answered at once
};

class AreaEditorModel final : public ObjectChoiceModel {
 public:
  ~AreaEditorModel() { End(); }

  engine::Command<> ResetAreaCommand;  // rebuilds the level in its present state
  engine::Command<> CopyAreaCommand;   // saves and tries it
  engine::Command<std::pair<engine::Vec2Int, engine::Vec2Int>> ResizeCommand;  // as in AreaResizeRequest
  engine::Property<int> Brush{static_cast<int>(foundation::BlockKind::None)};  // a BlockKind
  engine::Property<std::string> Title;                                         // of the level
};

class BoardModeModel final : public ObjectChoiceModel {
 public:
  ~BoardModeModel() { End(); }

  engine::Command<> SaveCommand;
};

}  // namespace ui
