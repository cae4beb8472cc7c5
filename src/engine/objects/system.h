// A system does one thing for all objects in its step of each frame: physics, tweens, layout, drawing, sound. The stage
// makes one of each registered kind and calls them in the order of their rank.
//
//   class TweenSystem : public System {
//    public:
//     void Animate() override { ... }
//   };
//   REGISTER_SYSTEM(TweenSystem, 20);  // in its .cpp file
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

namespace detail {
struct SystemKind {
  SystemKind(const std::type_info& type, int rank, std::unique_ptr<System> (*make)());
};
System& GetSystem(const std::type_info& type);  // throws InvalidOperationError outside a Stage
}  // namespace detail

template <class T>
T& GetSystem() {
  return static_cast<T&>(detail::GetSystem(typeid(T)));
}

#define REGISTER_SYSTEM(Type, rank)                           \
  static const ::engine::detail::SystemKind registered##Type( \
      typeid(Type), rank, []() -> std::unique_ptr<::engine::System> { return std::make_unique<Type>(); })

}  // namespace engine
