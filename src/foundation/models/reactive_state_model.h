// The player's input for the character, from touch or keys. Written by the controls, read by the character.
#pragma once

#include "engine/streams/property.h"
#include "foundation/cells/direction.h"
#include "foundation/models/gesture_commands.h"

namespace foundation {

class ReactiveStateModel {
 public:
  engine::Property<foundation::Direction> Direction;
  engine::Property<engine::Vec2> Offset;  // of the stick, up to 1 on each axis
  engine::Property<GestureCommand> Command{NoCommand::Shared()};
  engine::Property<bool> Visible;                // whether the controls are visible: only while the character can act
  engine::Property<int> VerticalSensitivity{1};  // 0 to 2: how little the stick must move
  engine::Property<int> HorizontalSensitivity{1};
};

}  // namespace foundation
