/*
 * Listens to the player's commands and remembers the last jump with the moment it was let go, so
 * that the jump stays usable briefly. The items decide separately whether the controls are
 * allowed.
 */
#include "gameplay/character_input_source.h"

#include <algorithm>
#include <limits>

#include "engine/base/clock.h"

namespace gameplay {

using foundation::UpCommand;

CharacterInputSource::CharacterInputSource(foundation::ReactiveStateModel& controls, Items& items)
    : _controls(controls), _items(items) {
  controls.Command.Subscribe(*this, [this](const foundation::GestureCommand& command) {
    const bool isPaused = engine::Clock::GameDelta() == 0;  // the space bar closes a window then
    if (auto jump = std::dynamic_pointer_cast<UpCommand>(command); jump && !isPaused) {
      _jump = std::move(jump);
      _letGo = std::numeric_limits<double>::infinity();
    } else {
      // The earliest release counts: after letting go at 5.0, another command at 5.1 changes
      // nothing, and the jump expires after 5.12.
      _letGo = std::min(_letGo, engine::Clock::GameTime());
    }
  });
}

UpCommand* CharacterInputSource::PendingJump() const {
  constexpr double Grace = 0.12;  // seconds
  if (!_jump || _jump->HasPending()) return nullptr;
  // While the jump is held, the difference is minus infinity and passes.
  return engine::Clock::GameTime() - _letGo <= Grace ? _jump.get() : nullptr;
}

Direction CharacterInputSource::GetSideways() const {
  const Direction direction = GetDirection();
  return direction == Direction::Left || direction == Direction::Right ? direction : Direction::None;
}

// True when there are no items.
bool CharacterInputSource::AllowsControls() const {
  return std::ranges::all_of(_items, [](const world::WorldObjectLogic* item) { return item->Enabled; });
}

}  // namespace gameplay
