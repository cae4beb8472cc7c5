// A system does one job for all objects in its step of each frame: physics, tweens, layout, drawing, sound. The stage
// creates one of each registered type and calls them in order of rank.
//
//   class TweenSystem : public System {
//    public:
//     void Animate() override { ... }
//   };
//   REGISTER_SYSTEM(TweenSystem, Tweens);  // in its .cpp file; the second is its rank
//
//   GetSystem<TweenSystem>().KillAll(target);
#pragma once

#include <memory>
#include <typeinfo>

namespace engine {

class System {
 public:
  virtual ~System() = default;

  virtual void ReadInput() {}         // at the start of the frame
  virtual void PhysicsStep(float) {}  // after the fixed callbacks
  virtual void Animate() {}           // after timers and tasks
  virtual void Layout() {}            // after marked objects are destroyed
  virtual void Draw() {}              // last; skipped in headless frames that are not saved
  virtual void OnSceneUnloaded() {}   // all its objects are destroyed
};

// Systems are called in this order within a step of the frame, and destroyed in reverse order.
enum class SystemRank {
  Assets,      // loads complete before anything asks for them
  Basics,      // the device, input, physics: independent of each other
  Services,    // use those, and outlive all containers
  Containers,  // with all that the game binds
  Events,      // of windows, once the input is read
  Animation,
  Tweens,  // after animations, so that code that moves something has the last word
  Sound,
  World,    // what the cameras see
  Windows,  // on top of it
  Tools,    // above the game's own windows
  Presentation,
};

namespace detail {
struct SystemKind {
  SystemKind(const std::type_info& type, SystemRank rank, std::unique_ptr<System> (*make)());
};
System& GetSystem(const std::type_info& type);  // throws InvalidOperationError outside a Stage
}  // namespace detail

template <class T>
T& GetSystem() {
  return static_cast<T&>(detail::GetSystem(typeid(T)));
}

#define REGISTER_SYSTEM(Type, rank)                           \
  static const ::engine::detail::SystemKind registered##Type( \
      typeid(Type), ::engine::SystemRank::rank,               \
      []() -> std::unique_ptr<::engine::System> { return std::make_unique<Type>(); })

}  // namespace engine
