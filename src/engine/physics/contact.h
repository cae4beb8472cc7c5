// Tells a component that a collider of its object, or of the body on its object, touches another. Messages are sent
// after the physics step, one enter and one exit for each pair of colliders. An exit is also sent when one of the two
// is switched off or destroyed, before its destroy callback.
//
//   void OnContactEnter(const Contact& contact) override {
//     if (contact.other.GetObject().Layer() == _blocks) _touched.insert(contact.id);
//   }
#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/vec.h"

namespace engine {

class Collider;

struct ContactPoint {
  Vec2 position;
  Vec2 normal;  // towards the receiver: up if it stands on the ground
};

struct Contact {
  Collider& own;
  Collider& other;
  std::uint64_t id;                  // the same at enter and exit, and for both sides
  std::vector<ContactPoint> points;  // none at the exit
};

}  // namespace engine
