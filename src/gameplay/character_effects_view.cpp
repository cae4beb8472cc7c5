/*
 * Plays particles in response to what the character's body reports. Wire subscribes to the motion
 * kind, the contacts and the events; takeoffs and settling start their particles directly, while
 * landings go through OnGroundChanged, which remembers when the ground was last left or reached.
 * CellBeside stands apart and uses none of that state.
 */
#include "gameplay/character_effects_view.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/text.h"
#include "foundation/cells/grid_coords.h"

namespace gameplay {

REGISTER_COMPONENT(CharacterEffectsView);

void CharacterEffectsView::Wire(const CharacterBody& body) {
  const auto hasTakenOff = [](MotionKind kind, const ContactProbe::Found& ground) {
    return (kind == MotionKind::Jump || kind == MotionKind::Hop) && ground;
  };
  // A jump or hop without ground in contact raises no dust.
  engine::CombineLatest(body.AnimationKind, body.Contacts.Ground).Where(hasTakenOff).Subscribe(*this, [this] {
    _takeoffDust->Play();
  });

  body.Events.Subscribe(*this, [this](const CharacterEvent& event) {
    if (std::holds_alternative<SettleEvent>(event)) _stars->Play();
  });

  const auto isOnGround = [](MotionKind kind, bool isGrounded) {
    return isGrounded && (kind == MotionKind::Idle || kind == MotionKind::Walk || kind == MotionKind::Dig ||
                          kind == MotionKind::Halted);
  };
  engine::CombineLatest(body.AnimationKind, body.Contacts.Grounded)
      .Select(isOnGround)
      .DistinctUntilChanged()
      .Subscribe(*this, [this](bool isNowOnGround) { OnGroundChanged(isNowOnGround); });
}

engine::Vec2Int CharacterEffectsView::CellBeside(engine::Vec2 point, foundation::Direction direction) {
  using foundation::Direction;
  using foundation::GridCoords;
  // From {2.4, 3.1}, left looks at x 1.7, which is still cell 2, and right at 3.1, which is cell
  // 3.
  constexpr float Away = 0.7f;
  switch (direction) {
    case Direction::Left:
      return GridCoords::ToCell(point - engine::Vec2{Away, 0});
    case Direction::Right:
      return GridCoords::ToCell(point + engine::Vec2{Away, 0});
    case Direction::Down:
      return GridCoords::ToCell(point - engine::Vec2{0, Away});
    default:
      throw engine::ArgumentError("no neighbouring cell in direction " + engine::ToText(static_cast<int>(direction)));
  }
}

void CharacterEffectsView::OnGroundChanged(bool isOnGround) {
  constexpr double MinFlight = 0.5;  // seconds; small hops raise no dust
  const double now = engine::Clock::GameTime();
  // Leaving the ground at 3.0 and landing at 3.4 raises nothing; landing at 3.6 does.
  if (isOnGround && now > _lastChange + MinFlight) _groundDust->Play();
  // A first report of being in the air keeps the old time, as no ground was left.
  if (isOnGround || _isOnGround) _lastChange = now;
  _isOnGround = isOnGround;
}

}  // namespace gameplay
