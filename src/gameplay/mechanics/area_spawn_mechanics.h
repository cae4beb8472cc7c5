// Places that make the character do something when it gets there: a gesture, a short walk, a thought.
#pragma once

#include "board/tile_world_signals.h"
#include "gameplay/character_context.h"
#include "gameplay/mechanics/area_mechanic.h"
#include "world/deeds/update_dispatcher.h"

namespace gameplay {

// How the character walks to the point.
enum class LedWalk : int { None = 0, Walk = 1, Push = 2 };
constexpr auto NamesOf(LedWalk) {
  return std::to_array<engine::EnumName<LedWalk>>(
      {{LedWalk::None, "none"}, {LedWalk::Walk, "walk"}, {LedWalk::Push, "push"}});
}

// Thoughts that the character can show over its head: codes of the HintChannel, with pictures in character/view.json.
enum class Thought : int { None = 0, Question = 1, Gem = 2, Pick = 3, Heart = 4 };
constexpr auto NamesOf(Thought) {
  return std::to_array<engine::EnumName<Thought>>({{Thought::None, "none"},
                                                   {Thought::Question, "question"},
                                                   {Thought::Gem, "gem"},
                                                   {Thought::Pick, "pick"},
                                                   {Thought::Heart, "heart"}});
}

class AreaSpawnMechanic : public AreaMechanic {
 public:
  using ConstructFirst = engine::Classes<WorldMechanic>;
  void Construct(world::UpdateDispatcher& dispatcher) { _dispatcher = &dispatcher; }

 protected:
  void OnInitialized() override;
  virtual void DeclareSpawnParams() = 0;
  virtual void Spawn(world::UpdateDispatcher& dispatcher, bool keepDisabled) = 0;

 private:
  void OnUsed() override { Spawn(*_dispatcher, _spawnFlag->Value()); }

  const engine::ReadOnlyProperty<bool>* _spawnFlag = nullptr;  // the player cannot steer in the meantime
  world::UpdateDispatcher* _dispatcher = nullptr;
};

// The character makes a gesture.
class KindSpawnMechanic final : public AreaSpawnMechanic {
 private:
  void DeclareSpawnParams() override;
  void Spawn(world::UpdateDispatcher& dispatcher, bool keepDisabled) override;

  const engine::ReadOnlyProperty<int>* _kind = nullptr;
};

// The character walks to a point.
class OffsetSpawnMechanic final : public AreaSpawnMechanic {
 public:
  using ConstructFirst = engine::Classes<WorldMechanic, AreaSpawnMechanic>;
  void Construct(const board::TileWorldSignals& level) { _level = &level; }

 private:
  void DeclareSpawnParams() override;
  void Spawn(world::UpdateDispatcher& dispatcher, bool keepDisabled) override;

  const engine::ReadOnlyProperty<engine::Vec2>* _offset = nullptr;
  const engine::ReadOnlyProperty<float>* _amount = nullptr;  // as a share of its usual speed
  const engine::ReadOnlyProperty<int>* _kind = nullptr;
  const board::TileWorldSignals* _level = nullptr;
};

// The character has a thought. If the thought has a duration, the character does nothing else in the meantime.
class TimedEffectMechanic final : public AreaSpawnMechanic {
 public:
  using ConstructFirst = engine::Classes<WorldMechanic, AreaSpawnMechanic>;
  void Construct(CharacterContext& character) { _character = &character; }

 private:
  void DeclareSpawnParams() override;
  void Spawn(world::UpdateDispatcher& dispatcher, bool keepDisabled) override;

  const engine::ReadOnlyProperty<float>* _duration = nullptr;  // in seconds
  const engine::ReadOnlyProperty<int>* _kind = nullptr;
  CharacterContext* _character = nullptr;
};

}  // namespace gameplay
