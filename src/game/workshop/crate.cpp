/*
 * Runs the crates and the shaft that makes them. In each physics step a crate notes its falling
 * speed, and a landing turns that into sound, dust and perhaps swinging lamps. The shaft copies
 * its pattern at a click, keeps the copies by age and sends the oldest away when there are too
 * many.
 */
#include "game/workshop/crate.h"

#include "engine/assets/component_type.h"
#include "engine/assets/instantiate.h"
#include "engine/base/random.h"
#include "engine/objects/scenes.h"
#include "engine/physics/contact.h"
#include "engine/physics/rigidbody.h"
#include "engine/tween/transform_tweens.h"
#include "game/workshop/dust.h"
#include "game/workshop/room_lamp.h"

namespace game {

using namespace engine;

REGISTER_COMPONENT(Crate);
REGISTER_COMPONENT(CrateShaft);

// Stored ahead of time because a contact may already have changed the velocity when it is
// reported. Rising counts as 0.
void Crate::FixedUpdate() { _fallSpeed = Max(-Get<Rigidbody>().Velocity().y, 0.f); }

void Crate::OnContactEnter(const Contact& contact) {
  constexpr float Gentle = 1.5f, Heavy = 6;
  // Only a surface that faces mostly upwards counts as a landing; knocks from the side or from
  // above stay silent.
  if (_fallSpeed < Gentle || contact.points.empty() || contact.points[0].normal.y < 0.5f) return;
  // A fall at 3 gives 0.5; from 6 on it is 1, and the lamps swing too.
  const float strength = Clamp01(_fallSpeed / Heavy);
  Get<AudioSource>().PlayOneShot(_thuds[Random::Range(0, static_cast<int>(_thuds.size()))], strength);
  RaiseDust(contact.points[0].position, strength);
  if (strength < 1) return;
  for (RoomLamp* lamp : Scenes::FindAll<RoomLamp>()) lamp->Swing(Random::Range(2.f, 3.5f));
}

void Crate::Vanish() {
  RaiseDust(GetTransform().Position().XY(), 0.8f);
  ScaleTo(GetTransform(), 0.1f, 0.25f).SetEase(Ease::InBack).OnComplete([this] { GetObject().Destroy(); });
}

void CrateShaft::Start() {
  _button->Clicked().Subscribe(*this, [this] { Drop(); });
}

void CrateShaft::Drop() {
  const Vec3 mouth = GetTransform().Position();
  // Only one at a time fits into the shaft.
  if (!_crates.empty() && _crates.back() && mouth.y - _crates.back()->GetTransform().Position().y < 1.5f) return;

  Crate& crate = Instantiate(*_pattern);
  crate.GetTransform().SetPosition(mouth + Vec3{Random::Range(-0.35f, 0.35f), 0, 0});
  crate.GetTransform().SetRotation(Random::Range(-12.f, 12.f));
  crate.Get<SpriteRenderer>().SetSprite(_pictures[Random::Range(0, static_cast<int>(_pictures.size()))]);
  _crates.push_back(crate);
  if (static_cast<int>(_crates.size()) > _most) {
    // Vanish only starts the shrinking, so the crate is taken off the list at once and cannot be
    // picked a second time.
    _crates.front()->Vanish();
    _crates.erase(_crates.begin());
  }
}

}  // namespace game
