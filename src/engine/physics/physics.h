// Queries about the physical world. Results are written to a buffer, nearest first, and their number is returned; the
// rest of the buffer is not touched.
//
//   std::array<CastHit, 10> hits;
//   const int count = Physics::CastLine(feet, feet - Vec2{0, 0.2f}, hits, {.layers = ground, .hasTriggers = false});
//
// A cast also reports colliders in which it starts, at distance 0. Ignored pairs and the rules for which layers touch
// do not affect it.
#pragma once

#include <span>

#include "engine/objects/layers.h"
#include "engine/physics/collider.h"

namespace engine {

struct CastHit {
  Ref<Collider> collider;
  Vec2 point;
  Vec2 normal;  // of the surface; against the cast if it starts inside
  float distance = 0;
};

struct ColliderFilter {
  LayerMask layers = {};
  bool hasTriggers = true;

  bool Accepts(const Collider& collider) const;
};

class Physics {
 public:
  static constexpr Vec2 Gravity{0, -9.81f};

  static int CastLine(Vec2 from, Vec2 to, std::span<CastHit> hits, const ColliderFilter& filter = {});
  static int FindInCircle(Vec2 centre, float radius, std::span<Ref<Collider>> found, const ColliderFilter& filter = {});
  static int FindAt(Vec2 point, std::span<Ref<Collider>> found, const ColliderFilter& filter = {}) {
    return FindInCircle(point, 0, found, filter);
  }

  // Colliders that ignore each other neither touch nor send messages, until this is undone.
  static void SetIgnored(Collider& collider, Collider& other, bool isIgnored = true);
};

}  // namespace engine
