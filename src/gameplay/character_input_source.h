// What the character hears of its player: nothing, while something else leads it.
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

  // `items` lead the character.
  CharacterInputSource(foundation::ReactiveStateModel& controls, Items& items);
  ~CharacterInputSource() { End(); }

  Direction GetDirection() const { return _controls.Direction.Value(); }
  Direction GetSideways() const;  // left, right or none
  engine::Vec2 GetOffset() const { return _controls.Offset.Value(); }

  // The player's last gesture, if it is of this kind and nobody has carried it out.
  template <class Command>
  Command* Pending() const {
    auto* const command = dynamic_cast<Command*>(_controls.Command.Value().get());
    return command && !command->HasPending() ? command : nullptr;
  }

  // The wish to jump, also for a moment after the player has let go: the ground may be near.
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
