/*
 * Keeps a child's sprite on the ground below the object and fades it out when the object is too
 * high or the ground changes abruptly. Each update looks for the ground and moves between the
 * states: Shown, Hiding while the fade runs, then Hidden until ground is near again. A fade-out is
 * never interrupted, and the height accepted last is kept for it, so the sprite fades where it
 * stood.
 */
#include "world/bodies/ground_follower.h"

#include <array>

#include "engine/assets/component_type.h"
#include "engine/physics/physics.h"
#include "engine/tween/fade.h"
#include "foundation/ticks/startup_services.h"

namespace world {

using engine::Vec2;

REGISTER_COMPONENT(GroundFollower);

void GroundFollower::Awake() {
  for (auto* const child : GetTransform().Children()) {
    // The first child that has a sprite in it is taken; later ones are not looked at.
    _visual = child->GetObject().FindInChildren<engine::SpriteRenderer>();
    if (_visual) break;
  }
}

void GroundFollower::Start() {
  _visual->SetAlpha(0);
  foundation::StartupServices::UpdateTick2().SubscribeGuarded(*this, [this] { Tick(); });
}

void GroundFollower::Tick() {
  constexpr float MaxHeight = 0.8f, MaxJump = 0.2f;
  const Vec2 place = GetTransform().Position().XY();
  // Stores the new ground and keeps the one of the previous update for comparison.
  const float last = std::exchange(_groundY, FindGround(place));
  if (_state != State::Hiding) {
    // A jump counts only while shown: when ground returns after none, the value goes from -100 to
    // perhaps 0, which is no reason to hide.
    const bool hasJumped = _state == State::Shown && std::abs(last - _groundY) > MaxJump;
    // With no ground found the height is over 100 for an object near 0, so this case hides the
    // sprite, too.
    if (place.y - _groundY > MaxHeight || hasJumped) {
      Hide();
    } else {
      _standY = _groundY;
      Show();
    }
  }
  // While hiding, the sprite still follows sideways but stays at the old height.
  if (_state != State::Hidden) _visual->GetTransform().SetPosition(Vec2{place.x, _standY + _standOffset});
}

// The highest ground within one unit below, or a value far below everything.
float GroundFollower::FindGround(Vec2 from) const {
  std::array<engine::CastHit, 3> hits;
  const int count = engine::Physics::CastLine(from, from - Vec2{0, 1}, hits, {_groundLayers, false});
  float highest = -100;
  for (int i = 0; i < count; ++i) {
    const float y = hits[static_cast<std::size_t>(i)].point.y;
    // Hits at the height of the start or above do not count as ground below.
    if (y < from.y) highest = std::max(highest, y);
  }
  return highest;
}

void GroundFollower::Show() {
  if (_state == State::Shown) return;
  _state = State::Shown;
  Kill(_fade);
  _fade = FadeTo(*_visual, 1, 0.4f);
}

void GroundFollower::Hide() {
  // Tick() calls this in every update while the object is high, so a sprite already hidden must
  // not start another fade.
  if (_state != State::Shown) return;
  _state = State::Hiding;
  // The fade-in takes 0.4 seconds and may still run; both tweens would set the same alpha.
  Kill(_fade);
  _fade = FadeTo(*_visual, 0, 0.2f).OnComplete([this] { _state = State::Hidden; });
}

}  // namespace world
