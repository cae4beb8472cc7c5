// How the rest of the game reaches the character, whether or not there is one at the moment. Scenes with a character
// bind one of these.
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

  engine::Subject<int> HintSource;  // hints requested by other objects, as codes (status_bubble.h)

  engine::Property<bool> Playing;  // from the moment it is visible until it stops
  engine::Property<MotionKind> Kind;
  engine::Property<engine::Vec2> Position;
  engine::Property<engine::Ref<engine::Transform>> CharacterTransform;
  engine::Property<std::shared_ptr<CharacterBody>> Body;      // null until there is one
  engine::Property<std::shared_ptr<CharacterIntent>> Intent;  // the same

  engine::Held<bool> InPlay{
      *this, Kind.Select([](MotionKind kind) { return kind > MotionKind::Inactive && kind < MotionKind::Halted; })};
  engine::Held<bool> Halted{*this, Kind.Select([](MotionKind kind) { return kind == MotionKind::Halted; })};

  void ClearAction() override;
  void FinishLevel();  // it then stands still until it is placed again

 private:
  world::WorldObjectLogic _end;  // added to the items by FinishLevel
};

}  // namespace gameplay
