// What the character can be made to do, as requests. Objects of a level fill one in, and the dispatcher's factories
// make it real:
//
//   void Construct(UpdateDispatcher& dispatcher) { _dispatcher = &dispatcher; }
//   _dispatcher->Run(TimerParams{.State = 3, .Duration = 2});
//
// All of them keep the player from steering, unless KeepDisabled is off.
#pragma once

#include <functional>
#include <memory>
#include <tuple>

#include "engine/animation/animator.h"
#include "engine/base/errors.h"
#include "engine/base/type_name.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/physics/rigidbody.h"
#include "world/deeds/world_object_logic.h"

namespace world {

// Takes a thing up. The states are poses of the character; 0 is none, and takes no time.
struct PickupParams {
  engine::Ref<engine::Transform> Object;
  int StartState = 0;
  int EndState = 0;
  std::function<void(int sound)> PlaySound = nullptr;
  bool KeepDisabled = true;
};

// Calls back at its start, then in every frame and once more at the end. It only ends when somebody disposes of it.
struct CallbackParams {
  bool KeepDisabled = true;
  bool RegisterWithOwner = true;
  std::vector<int> Tags{0};
  std::function<void(WorldObjectLogic&)> OnStart = nullptr;
  std::function<void(WorldObjectLogic&)> OnEnd = nullptr;
};

// Holds a pose.
struct TimerParams {
  int State = 0;
  float Duration = 0;  // in seconds
  bool KeepDisabled = true;
};

// Goes out of the level through a door, or comes in through it: the animator is the door's, the character keeps to the
// lower end of the sprite.
struct TriggerSequenceParams {
  engine::Ref<engine::Animator> Animator;
  engine::Ref<engine::SpriteRenderer> Sprite;
  bool KeepDisabled = true;
};
struct SlowTriggerSequenceParams {
  engine::Ref<engine::Animator> Animator;
  engine::Ref<engine::SpriteRenderer> Sprite;
  bool KeepDisabled = true;
};

// Walks to a place.
struct MoveParams {
  engine::Vec2 Target;
  float Speed = 1;
  int Value = 0;
  bool KeepDisabled = true;
};

// The level is done.
struct FlagParams {
  bool KeepDisabled = true;
};

// Stands somewhere else at once.
struct PlaceParams {
  engine::Vec3 Position;
  bool KeepDisabled = true;
};

class FactoryHolder {
 public:
  template <class Params>
  using Factory = std::function<std::shared_ptr<WorldObjectLogic>(Params)>;

  template <class Params>
  void Set(Factory<Params> factory) {
    std::get<Factory<Params>>(_factories) = std::move(factory);
  }

  template <class Params>
  std::shared_ptr<WorldObjectLogic> Create(Params params) const {
    const auto& factory = std::get<Factory<Params>>(_factories);
    if (!factory)
      throw engine::MissingReferenceError("nobody makes what " + engine::TypeName(typeid(Params)) + " asks for");
    return factory(std::move(params));
  }

 private:
  std::tuple<Factory<PickupParams>, Factory<CallbackParams>, Factory<TimerParams>, Factory<TriggerSequenceParams>,
             Factory<SlowTriggerSequenceParams>, Factory<MoveParams>, Factory<FlagParams>, Factory<PlaceParams>>
      _factories;
};

// When all of it is called off: the scene goes, the level begins anew.
struct BehaviourResets {
  engine::Stream<engine::Unit> Scene;
  engine::Stream<engine::Unit> Level;
};

}  // namespace world
