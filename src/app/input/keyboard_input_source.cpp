/*
 * Turns held keys into the direction, axis and gesture that touch controls would give. Bind makes
 * a model follow these three properties and learns from it whether the character can fly; Update
 * reads the keys and sets the properties.
 */
#include "app/input/keyboard_input_source.h"

#include "engine/base/clock.h"
#include "engine/input/input.h"

namespace app {

using foundation::NoCommand;
using foundation::TapCommand;
using foundation::UpCommand;

void KeyboardInputSource::Bind(foundation::ReactiveStateModel& target) {
  target.Command.Follow(*this, Gesture);
  target.Direction.Follow(*this, Direction);
  target.Offset.Follow(*this, Axis);
  constexpr int Flight = 2;  // the stick's sensitivity while the character can fly
  target.VerticalSensitivity.Subscribe(*this, [this](int sensitivity) { _canFly = sensitivity == Flight; });
}

void KeyboardInputSource::Update() {
  using engine::Key;
  using enum foundation::Direction;
  const engine::Input& input = engine::Input::Get();
  const auto isHeld = [&input](char letter, Key key = Key::None) {
    return input.IsKeyHeld(Key(letter)) || input.IsKeyHeld(key);
  };
  const bool left = isHeld('a', Key::Left), right = isHeld('d', Key::Right), down = isHeld('s', Key::Down),
             up = isHeld('w', Key::Up);
  // Up comes first only in flight and last otherwise: W with D means Right on the ground but Up in
  // the air.
  Direction.Set(up && _canFly ? Up : left ? Left : right ? Right : down ? Down : up ? Up : None);
  // A diagonal is shortened to length 1, about 0.707 on each axis.
  Axis.Set(engine::Vec2(left ? -1 : right ? 1 : 0, up ? 1 : down ? -1 : 0).Normalized());

  // While game time stands still E starts nothing, but up and space still give their gesture.
  const bool isPaused = engine::Clock::GameDelta() == 0;
  if (up || isHeld(' ')) {
    if (!IsLast<UpCommand>()) Gesture.Set(std::make_shared<UpCommand>());  // holding a key down is a single gesture
  } else if (input.IsKeyDown(Key('e')) && !isPaused) {
    Gesture.Set(std::make_shared<TapCommand>());
  } else if (!IsLast<TapCommand>()) {  // it stays until it expires: the character may be about to stop
    Gesture.Set(NoCommand::Shared());
  }
}

template <class Command>
bool KeyboardInputSource::IsLast() const {
  return dynamic_cast<Command*>(Gesture.Value().get()) != nullptr;
}

}  // namespace app
