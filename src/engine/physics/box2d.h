// Box2D, and conversions between its types and ours. For .cpp files only.
#pragma once

#include <box2d/box2d.h>

#include "engine/base/vec.h"

namespace engine {

inline b2Vec2 ToBox2D(Vec2 v) { return {v.x, v.y}; }
inline Vec2 FromBox2D(b2Vec2 v) { return {v.x, v.y}; }

class Collider;
inline Collider& ColliderOf(const b2Fixture& fixture) {
  return *reinterpret_cast<Collider*>(const_cast<b2Fixture&>(fixture).GetUserData().pointer);
}

// Calls back with every fixture whose bounding box meets `area`; the fixture itself may not.
template <class F>
void ForFixturesIn(const b2World& world, const b2AABB& area, F visit) {
  const auto& boxes = world.GetContactManager().m_broadPhase;
  struct Query {
    bool QueryCallback(int32 box) {
      visit(*static_cast<b2FixtureProxy*>(boxes.GetUserData(box))->fixture);
      return true;
    }
    const b2BroadPhase& boxes;
    F& visit;
  } query{boxes, visit};
  boxes.Query(&query, area);
}

}  // namespace engine
