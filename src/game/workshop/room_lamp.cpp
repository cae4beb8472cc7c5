/*
 * Switches a lamp between two sprites with a glow that grows or shrinks, and swings it with a
 * chain of tweens that renews itself. A click does both, and Start gives the first push.
 */
#include "game/workshop/room_lamp.h"

#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/base/random.h"
#include "engine/tween/transform_tweens.h"

namespace game {

using namespace engine;

REGISTER_COMPONENT(RoomLamp);

void RoomLamp::Start() {
  _button->Clicked().Subscribe(*this, [this] {
    SetLit(!_isLit);
    Swing(Random::Value() < 0.5f ? -7 : 7);
  });
  Swing(Random::Range(-3.f, 3.f));
}

void RoomLamp::SetLit(bool isLit) {
  if (isLit == _isLit) return;
  _isLit = isLit;
  _picture->SetSprite(isLit ? _lit : _dark);
  // Stops a change still under way, so that quick clicks do not leave two tweens pulling at the
  // glow.
  KillTweens(*_glow);
  ScaleTo(*_glow, isLit ? 1.f : 0.f, 0.25f).SetEase(isLit ? Ease::OutBack : Ease::OutQuad);
  Get<AudioSource>().PlayOneShot(isLit ? _on : _off);
}

void RoomLamp::Swing(float degrees) {
  if (!_hangs) return;
  constexpr float Half = 0.85f;  // from one side to the other; a pendulum takes the same time for every width
  constexpr float Rest = 0.8f;   // it never quite stands still
  Kill(_swing);
  auto& swing = NewSequence(*this);
  // Each turn goes to the other side and 0.78 times as far: 7, -5.46, 4.26 and so on.
  for (; std::abs(degrees) > Rest; degrees *= -0.78f) {
    swing.Append(RotateTo(GetTransform(), degrees, Half).SetEase(Ease::InOutSine));
  }
  // What is left of the angle tells the next side. A swing of 1 is above Rest, so it gives one
  // turn, then the other side follows, and so on.
  swing.OnComplete([this, degrees] { Swing(degrees < 0 ? -1.f : 1.f); });
  _swing = swing;
}

}  // namespace game
