// Where the rest of the game finds the character, before, while and after there is one. A scene in which it plays binds
// one.
//
//   context.PlaceCommand.Execute(entry);                          // it stands there and can be played
//   context.Halted.Where(...).Subscribe(*this, [this] { Lose(); });
//   context.SignalCommand.Subscribe(*this, [this] { Win(); });    // it has left the level
//   if (const auto body = context.Body.Value()) ...               // character.h
#pragma once

#include "gameplay/character_input_source.h"

namespace gameplay {

class CharacterContext final : public world::LogicContext, public engine::Owner {
 public:
  explicit CharacterContext(foundation::ReactiveStateModel& controls);
  ~CharacterContext() override { End(); }

  CharacterInputSource Input;

  engine::Command<engine::Vec2> PlaceCommand;
  engine::Command<> SignalCommand;  // the level is done

  engine::Subject<int> HintSource;  // what others want it to do, as codes of its hints (status_bubble.h)

  engine::Property<bool> Playing;  // from when one can see it until it stops
  engine::Property<MotionKind> Kind;
  engine::Property<engine::Vec2> Position;
  engine::Property<engine::Ref<engine::Transform>> CharacterTransform;
  engine::Property<std::shared_ptr<CharacterBody>> Body;      // null until there is one
  engine::Property<std::shared_ptr<CharacterIntent>> Intent;  // the same

  engine::Held<bool> InPlay{
      *this, Kind.Select([](MotionKind kind) { return kind > MotionKind::Inactive && kind < MotionKind::Halted; })};
  engine::Held<bool> Halted{*this, Kind.Select([](MotionKind kind) { return kind == MotionKind::Halted; })};

  void ClearAction() override;
  void FinishLevel();  // it stands still until it is placed anew

 private:
  world::WorldObjectLogic _end;  // among the items from then on
};

}  // namespace gameplay
