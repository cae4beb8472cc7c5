/*
 * Finds out what solid things surround the character. The probe measures the colliders once and
 * derives seven lines relative to the character's position; each update casts them from where it
 * is now and copies the hits into the observable contacts. The lines, the results and the contacts
 * are matched by index alone, so their order must stay the same.
 */
#include "gameplay/contact_state.h"

#include <limits>

#include "engine/physics/physics.h"

namespace gameplay {

using engine::Vec2;

ContactProbe::ContactProbe(engine::Transform& transform, const std::vector<engine::Ref<engine::Collider>>& colliders,
                           engine::LayerMask solid)
    : _transform(transform), _solid(solid) {
  constexpr float Gap = 0.04f, Deeper = 0.2f, Reach = 0.9f, SideReach = 0.6f;
  constexpr float Infinite = std::numeric_limits<float>::infinity();
  // Starts inside out, so that the first solid collider sets every limit. At least one is needed,
  // or the limits stay infinite.
  Vec2 low{Infinite, Infinite}, high = -low;
  for (const auto& collider : colliders) {
    if (collider->IsTrigger()) continue;
    const engine::Rect bounds = collider->Bounds();
    low = {engine::Min(low.x, bounds.Low().x), engine::Min(low.y, bounds.Low().y)};
    high = {engine::Max(high.x, bounds.High().x), engine::Max(high.y, bounds.High().y)};
  }
  const Vec2 here = transform.Position().XY();
  low = low - here;
  high = high - here;
  const Vec2 size = high - low;

  const float feet = low.y - Gap;
  const float shin = low.y + 0.2f * size.y, shoulder = low.y + 0.85f * size.y;
  // For a unit box around the position, the ground line runs from -0.4 to 0.4 at height -0.54. The
  // side lines run from 0.35 down to -0.3, ending above the feet so that the floor is not taken
  // for a wall.
  _lines = {{{{low.x + 0.1f * size.x, feet}, {high.x - 0.1f * size.x, feet}},
             {{0, feet}, {0, feet - Deeper}},
             {{low.x - Gap, shoulder}, {low.x - Gap, shin}},
             {{high.x + Gap, shoulder}, {high.x + Gap, shin}},
             {{}, {0, Reach}},
             {{}, {-SideReach, Reach}},
             {{}, {SideReach, Reach}}}};
}

std::array<ContactProbe::Found, 7> ContactProbe::Probe() const {
  const Vec2 here = _transform.Position().XY();
  std::array<Found, 7> found;
  for (std::size_t i = 0; i < _lines.size(); ++i) found[i] = FirstSolidHit(here + _lines[i].from, here + _lines[i].to);
  return found;
}

ContactProbe::Found ContactProbe::FirstSolidHit(Vec2 from, Vec2 to) const {
  std::array<engine::CastHit, 1> hits;
  const int count = engine::Physics::CastLine(from, to, hits, {.layers = _solid, .hasTriggers = false});
  return count > 0 ? Found(hits[0].collider->GetObject()) : nullptr;
}

void ContactState::Update(const ContactProbe& probe) {
  const auto found = probe.Probe();
  std::size_t next = 0;
  for (Object* object : {&Ground, &Below, &Left, &Right, &Up, &UpLeft, &UpRight}) object->Set(found[next++]);
  // Set last, so that its listeners find the contacts already updated.
  Grounded.Set(static_cast<bool>(Ground.Value()));
}

}  // namespace gameplay
