// The player's input as the character gets it: nothing while something else controls the character.
//
//   if (auto* jump = input.Pending<foundation::UpCommand>()) { jump->Increment(); Jump(); }
#pragma once

#include "foundation/models/reactive_state_model.h"
#include "gameplay/character.h"
#include "world/deeds/world_object_logic.h"

namespace gameplay {

class CharacterInputSource final : public engine::Owner {
 public:
  using Items = engine::ObservableList<world::WorldObjectLogic*>;

  // While there are any `items`, they control the character.
  CharacterInputSource(foundation::ReactiveStateModel& controls, Items& items);
  ~CharacterInputSource() { End(); }

  Direction GetDirection() const { return _controls.Direction.Value(); }
  Direction GetSideways() const;  // left, right or none
  engine::Vec2 GetOffset() const { return _controls.Offset.Value(); }

  // The player's last command, if it is of this type and has not been carried out yet.
  template <class Command>
  Command* Pending() const {
    auto* const command = dynamic_cast<Command*>(_controls.Command.Value().get());
    return command && !command->HasPending() ? command : nullptr;
  }

  // A pending jump, kept for a moment after the player lets go: the character may be about to land.
  foundation::UpCommand* PendingJump() const;

  const engine::Stream<bool>& Activity() const { return _activity; }  // whether it is free; later changes only
  const engine::ReadOnlyProperty<bool>& ControlsAllowed() const { return _controlsAllowed; }
  void Free() { _items.Clear(); }

 private:
  foundation::ReactiveStateModel& _controls;
  Items& _items;
  engine::Stream<bool> _activity =
      _items.CountChanged().Select([](int count) { return count == 0; }).DistinctUntilChanged();
  engine::Held<bool> _controlsAllowed{*this, _items.CountChanged().Select([this] { return AllowsControls(); }), true};

  bool AllowsControls() const;

  std::shared_ptr<foundation::UpCommand> _jump;  // the last one
  double _letGo = 0;                             // when the player let go of it; infinite until then
};

}  // namespace gameplay
