// Lets players steer with W, A, S, D or the arrow keys and the space bar as they would by touch, and use things with E.
#pragma once

#include "engine/objects/component.h"
#include "foundation/models/reactive_state_model.h"

namespace app {

class KeyboardInputSource : public engine::Component {
 public:
  engine::Property<foundation::GestureCommand> Gesture{foundation::NoCommand::Shared()};
  engine::Property<foundation::Direction> Direction;
  engine::Property<engine::Vec2> Axis;

  // From now on, the target's inputs come from the keys.
  void Bind(foundation::ReactiveStateModel& target);

  void Update() override;

 private:
  template <class Command>
  bool IsLast() const;

  bool _canFly = false;
};

}  // namespace app
