// Keeps a Box2D world in sync with the components. These only hold their values and report changes; everything built
// from them is updated here, before the next step or query. Only this folder includes it.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/objects/system.h"
#include "engine/physics/touches.h"

class b2Body;
class b2World;

namespace engine {

class Collider;
class Joint;
class Rigidbody;

class PhysicsWorld final : public System {
 public:
  PhysicsWorld();
  ~PhysicsWorld() override;
  static PhysicsWorld& Get() { return GetSystem<PhysicsWorld>(); }

  static void SetStale() { _isStale = true; }  // something other than a transform has changed
  static void NoteDue(Collider& collider);     // it has changed or moved
  b2World& UpToDate();
  void PhysicsStep(float seconds) override;

  void Add(Rigidbody& body);
  void Remove(Rigidbody& body);
  void TakeOut(Rigidbody& body);  // with its colliders; reports the end of their touches
  void Release(Rigidbody& body);  // when it is destroyed
  void Remove(Collider& collider);
  void Add(Joint& joint);
  void Remove(Joint& joint);

 private:
  struct Listener;
  struct Overlap {
    std::uint64_t key;
    Collider *a, *b;
  };

  void Update(Rigidbody& body);
  void Update(Collider& collider);
  void Update(Joint& joint);
  void Build(Collider& collider);
  static bool IsFrozen(const Rigidbody& body);
  static std::uint32_t FrameVersion(const Joint& joint);  // of the parent, if the joint is tied to it
  void Detach(Rigidbody& body);
  void Detach(Collider& collider);
  void JoinGround(Collider& collider);
  void LeaveGround(Collider& collider);
  void Detach(Joint& joint);
  void ApplyMass(Rigidbody& body);
  void PushMotion();
  void TakeMotion();
  void FindOverlaps();

  std::unique_ptr<Listener> _listener;
  std::unique_ptr<b2World> _world;
  b2Body* _ground;               // the other end of joints without a second body
  b2Body* _newGround = nullptr;  // has room for more colliders
  Touches _touches;

  std::vector<Rigidbody*> _bodies;
  std::vector<Joint*> _joints;
  std::vector<Overlap> _overlaps;  // between bodies that are not dynamic, which Box2D ignores; sorted by key
  int _overlapPause = 0;           // steps until the next search

  static inline bool _isStale = true;
  static inline std::vector<Ref<Collider>> _due;
  std::uint64_t _seenTransforms = 0;
  std::uint64_t _seenLayers = 0;
};

}  // namespace engine
