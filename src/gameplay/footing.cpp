/*
 * While the parent rests, each update eases this object's local x towards the offset that FindWay
 * casts for; once the parent moves, it eases back towards 0.
 */
#include "gameplay/footing.h"

#include <array>
#include <cmath>
#include <utility>

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/physics/physics.h"

namespace gameplay {

using engine::Vec2;

REGISTER_COMPONENT(Footing);

void Footing::Update() {
  constexpr float Quickness = 14, Still = 0.1f;  // cells a second
  const float seconds = engine::Clock::GameDelta(), x = GetTransform().Parent()->Position().x;
  const bool isStanding = std::abs(x - std::exchange(_lastX, x)) < Still * seconds;
  engine::Vec3 place = GetTransform().LocalPosition();
  // With frames of 0.02 s this covers 0.28 of the remaining way each time; the clamp keeps a long
  // frame from overshooting.
  place.x = engine::Lerp(place.x, isStanding ? FindWay() : 0, engine::Clamp01(Quickness * seconds));
  GetTransform().SetLocalPosition(place);
}

float Footing::FindWay() const {
  constexpr float Reach = 0.28f, Below = 0.1f;
  // The parent's x, because this object's own x shifts and would change the answer as it moves.
  const Vec2 feet(GetTransform().Parent()->Position().x, GetTransform().Position().y - Below);
  for (const float side : {-Reach, Reach}) {
    std::array<engine::CastHit, 1> hits;
    const int count =
        engine::Physics::CastLine(feet, feet + Vec2(side, 0), hits, {.layers = _ground, .hasTriggers = false});
    if (count > 0) return hits[0].point.x - feet.x;  // 0 if the feet are on it
  }
  return 0;
}

}  // namespace gameplay
