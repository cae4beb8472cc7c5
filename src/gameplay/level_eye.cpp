/*
 * Moves the camera's target after the character in three independent parts: a horizontal lead, a
 * smoothed height and a tremor. FixedUpdate keeps the position from which Seen interpolates, and
 * Update passes the distance moved since the last frame to LookAhead and the height to LookLevel.
 * Tremble is added to the result only, so shaking never feeds back into the smoothing. Construct
 * has to come first, since LookLevel reads the character's motion.
 */
#include "gameplay/level_eye.h"

#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/objects/stage.h"

namespace gameplay {

using engine::Clock;
using engine::Vec2;

REGISTER_COMPONENT(LevelEye);

void LevelEye::Construct(CharacterContext& character, world::MessageHub* hub) {
  _character = &character;
  character.Kind.Subscribe(*this, [this](MotionKind kind) {
    if (kind == MotionKind::Settle) _tremor = 1;
  });
  if (!hub) return;
  hub->Receive<foundation::PlacementReport>().Subscribe(*this, [this](const foundation::PlacementReport* blast) {
    constexpr float Reach = 14;  // cells
    // A blast 7 cells away gives 0.5. From 14 cells on the value is not positive, and Max keeps a
    // stronger tremor that is still fading.
    _tremor = engine::Max(_tremor, 1 - Distance(blast->Position, _seen) / Reach);
  });
}

void LevelEye::FixedUpdate() {
  _before = _followed->Position().XY();
  _stepTime = Clock::GameTime();
}

Vec2 LevelEye::Seen() const {
  const float share = static_cast<float>(Clock::GameTime() - _stepTime) / engine::Stage::FixedStep;
  return engine::Lerp(_before, _followed->Position().XY(), engine::Clamp01(share));
}

void LevelEye::Update() {
  constexpr float Jump = 1;  // cells; beyond this, the character was placed there
  const Vec2 seen = Seen(), way = seen - _seen;
  _seen = seen;
  // The speeds are cleared too, or the smoothing would carry the old motion into the new place.
  if (way.Length() > Jump) {
    _side = 1;
    _way = _aheadSpeed = _heightSpeed = 0;
    _ahead = _lead;
    _start = _ground = _height = seen.y;
  } else {
    LookAhead(way.x);
    LookLevel(seen.y);
  }
  GetTransform().SetPosition(Vec2{seen.x + _ahead, _height} + Tremble());
}

Vec2 LevelEye::Tremble() {
  constexpr float Width = 0.45f, Seconds = 0.6f;  // the camera's damping leaves about a third of it
  _tremor = engine::Max(_tremor - Clock::GameDelta() / Seconds, 0.f);
  const auto time = static_cast<float>(std::fmod(Clock::GameTime(), 100));
  // Squaring makes the end soft: at a tremor of 0.5, a quarter of the width is left.
  return Width * _tremor * _tremor * Vec2{std::sin(45 * time), std::cos(36 * time)};
}

void LevelEye::LookAhead(float way) {
  constexpr float Still = 0.001f;
  // A change of direction starts the count again, so small steps back and forth do not add up to a
  // turn.
  if (std::abs(way) > Still) _way = way * _way < 0 ? way : _way + way;
  if (std::abs(_way) >= _turn) _side = engine::Sign(_way);
  const float before = _ahead * _side;
  if (_way * _side < 0 || before > _lead) {
    // With a lead of 1.5, a step of 0.1 back raises the offset to 1.6, which cancels the step.
    // Going forward again uses up the surplus, but not below the lead.
    _ahead = _side * engine::Max(before - way * _side, engine::Min(before, _lead));  // the picture stands still
    _aheadSpeed = 0;
  } else {
    _ahead = engine::SmoothDamp(_ahead, _side * _lead, _aheadSpeed, _leadTime, Clock::GameDelta(), _leadSpeed);
  }
}

void LevelEye::LookLevel(float height) {
  const MotionKind kind = _character->Kind.Value();
  const bool isInAir = kind >= MotionKind::Jump && kind <= MotionKind::Fly && kind != MotionKind::Dig;
  const bool isFalling = isInAir && height < _ground - 0.3f;
  if (!isInAir) _start = height;
  if (!isInAir || isFalling) {
    _ground = height;
  } else if (height > _ground + _band) {
    // The ground is pulled along below the character: at height 2 over ground 0, a band of 1.6
    // puts it at 0.4.
    _ground = height - _band;
  }
  // One cell below the start is halfway: 0.21 seconds with the default times.
  const float time = engine::Lerp(_heightTime, _fallTime, (_start - height) / 2);  // deep falls are fast
  _height = engine::SmoothDamp(_height, _ground, _heightSpeed, time, Clock::GameDelta());
}

}  // namespace gameplay
