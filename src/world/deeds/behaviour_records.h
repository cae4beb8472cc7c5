// Requests that make the character do something. Objects of a level fill one in, and the dispatcher's factories create
// the behaviour:
//
//   void Construct(UpdateDispatcher& dispatcher) { _dispatcher = &dispatcher; }
//   _dispatcher->Run(TimerParams{.State = 3, .Duration = 2});
//
// All of them stop the player from steering, unless KeepDisabled is off.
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

// Picks something up. The states are poses of the character; 0 is no pose, and takes no time.
struct PickupParams {
  engine::Ref<engine::Transform> Object;
  int StartState = 0;
  int EndState = 0;
  std::function<void(int sound)> PlaySound = nullptr;
  bool KeepDisabled = true;
};

// Calls back when it starts, then in every frame, and once more at the end. It ends only when it is disposed of.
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

// Leaves the level through a door, or enters it: the animator is the door's, and the character stays at the lower end
// of the sprite.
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

// Walks to a position.
struct MoveParams {
  engine::Vec2 Target;
  float Speed = 1;
  int Value = 0;
  bool KeepDisabled = true;
};

// Completes the level.
struct FlagParams {
  bool KeepDisabled = true;
};

// Moves to another position at once.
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
      throw engine::MissingReferenceError("no behaviour is registered for " + engine::TypeName(typeid(Params)));
    return factory(std::move(params));
  }

 private:
  std::tuple<Factory<PickupParams>, Factory<CallbackParams>, Factory<TimerParams>, Factory<TriggerSequenceParams>,
             Factory<SlowTriggerSequenceParams>, Factory<MoveParams>, Factory<FlagParams>, Factory<PlaceParams>>
      _factories;
};

// When all behaviours are cancelled: the scene ends, or the level restarts.
struct BehaviourResets {
  engine::Stream<engine::Unit> Scene;
  engine::Stream<engine::Unit> Level;
};

}  // namespace world
