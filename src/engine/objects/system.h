// A system does one thing for all objects in its step of each frame: physics, tweens, layout, drawing, sound. The stage
// makes one of each registered kind and calls them in the order of their rank.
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
  virtual void Layout() {}            // after the destruction of what was marked
  virtual void Draw() {}              // last; not called in headless frames that nobody looks at
  virtual void OnSceneUnloaded() {}   // all its objects have gone
};

// Within a step of the frame the systems are called in this order; at the end of the stage they go the other way round.
enum class SystemRank {
  Assets,      // what was loaded is there before anybody asks for it
  Basics,      // the device, what players do, physics: none of them needs another
  Services,    // use those, and stand as long as any container
  Containers,  // with all that the game binds
  Events,      // of windows, once the input is read
  Animation,
  Tweens,  // after animations: whoever moves something by hand has the last word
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
