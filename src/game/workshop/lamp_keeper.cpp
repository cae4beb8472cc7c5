/*
 * Splits the keeper into tasks that decide and a physics step that moves. Live writes a place into
 * _goal and waits until it is empty again; Walk, called from FixedUpdate, empties it on arrival or
 * when the way is barred. A click or a blow from above clears the _doing scope and runs a short
 * reaction instead, which starts Live afresh when it is over.
 */
#include "game/workshop/lamp_keeper.h"

#include <array>
#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/base/random.h"
#include "engine/objects/scenes.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigidbody.h"
#include "engine/streams/waits.h"
#include "game/workshop/crate.h"
#include "game/workshop/room_lamp.h"

namespace game {

using namespace engine;

REGISTER_COMPONENT(LampKeeper);

void LampKeeper::Start() {
  _figure->Events().Subscribe(*this, [this](const std::string& event) {
    if (event == "step") Get<AudioSource>().PlayOneShot(_steps[Random::Range(0, static_cast<int>(_steps.size()))]);
  });
  _button->Clicked().Subscribe(*this, [this] {
    // Cleared before the new task starts, so that two tasks do not both steer _goal.
    _doing.Clear();
    Run(Greet(_doing));
  });
  Run(Live(_doing));
}

Task<> LampKeeper::Live(Scope&) {
  for (bool isLost = false;;) {
    Show("rest");
    constexpr float Glance = 0.25f;
    // Rests in short glances, so that a dark lamp cuts the rest short. A rest of 0.8 takes four
    // glances, one second in all, if every lamp stays lit.
    for (float rest = Random::Range(0.8f, 3.f); rest > 0 && !FindDarkLamp(); rest -= Glance) co_await Seconds(Glance);
    co_await Seconds(Glance);
    // Where the way is barred, a stroll helps; it may also shake off what lies on the helmet.
    const Ref<RoomLamp> lamp = isLost ? nullptr : FindDarkLamp();
    const float place = lamp ? lamp->GetTransform().Position().x : Random::Range(_from, _to);
    _goal = place;
    co_await Until([this] { return !_goal; });
    // Walk empties _goal on success and on giving up alike, so the distance tells them apart:
    // arrival is within 0.06, and more than 0.5 makes the next round a stroll.
    isLost = std::abs(place - GetTransform().Position().x) > 0.5f;
    // The lamp may have been lit by a click during the walk.
    if (isLost || !lamp || lamp->IsLit()) continue;

    _figure->Play("reach", false);
    Hop(0);
    co_await Seconds(0.3f);
    lamp->SetLit(true);
    lamp->Swing(4);
    co_await Seconds(0.6f);
  }
}

Task<> LampKeeper::Greet(Scope& doing) {
  // Without this, FixedUpdate would go on walking and Show would replace the gesture.
  _goal.reset();
  _figure->Play("wave", false);
  Get<AudioSource>().PlayOneShot(_hello);
  Hop(0);
  co_await Seconds(_figure->Length("wave"));
  Run(Live(doing));
}

Task<> LampKeeper::RecoverFromBonk(Scope& doing) {
  _goal.reset();
  _figure->Play("bonk", false);
  Get<AudioSource>().PlayOneShot(_bonk);
  co_await Seconds(_figure->Length("bonk"));
  Run(Live(doing));
}

void LampKeeper::OnContactEnter(const Contact& contact) {
  constexpr float Hurts = 2.5f;
  const auto* crate = contact.other.Find<Crate>();
  // A normal that points down means the crate came from above. Its speed is the one from before
  // the contact.
  if (!crate || crate->FallSpeed() < Hurts || contact.points.empty() || contact.points[0].normal.y > -0.5f) return;
  _doing.Clear();
  Run(RecoverFromBonk(_doing));
}

void LampKeeper::FixedUpdate() {
  const Vec2 feet = GetTransform().Position().XY();
  // One short probe under each side, so that standing with half the body over an edge still counts
  // as ground.
  _isOnGround = IsSomethingAt(feet + Vec2{-0.2f, 0.05f}, feet + Vec2{-0.2f, -0.06f}) ||
                IsSomethingAt(feet + Vec2{0.2f, 0.05f}, feet + Vec2{0.2f, -0.06f});
  if (_goal) return Walk();
  auto& body = Get<Rigidbody>();
  if (_isOnGround) body.SetVelocity({0, body.Velocity().y});
}

void LampKeeper::Walk() {
  constexpr float Speed = 1.5f, Close = 0.06f;
  auto& body = Get<Rigidbody>();
  const Vec2 feet = GetTransform().Position().XY();
  if (std::abs(*_goal - feet.x) < Close) return _goal.reset();

  const float side = Sign(*_goal - feet.x);
  _figure->SetFlipped(side < 0);
  Show(_isOnGround ? "walk" : "jump");
  const auto isBlockedAt = [&](float height, float reach) {
    return IsSomethingAt(feet + Vec2{0, height}, feet + Vec2{side * reach, height});
  };
  if (_isOnGround && isBlockedAt(0.35f, 0.42f)) {
    // The obstacle can be climbed if there is room above it at two heights; otherwise the goal is
    // given up, which wakes Live.
    const bool canClimb = !isBlockedAt(1.3f, 0.9f) && !isBlockedAt(1.9f, 0.9f);
    return canClimb ? Hop(side * Speed) : _goal.reset();
  }
  body.SetVelocity({MoveTowards(body.Velocity().x, side * Speed, 0.15f), body.Velocity().y});
}

void LampKeeper::Hop(float speedAhead) {
  constexpr float Up = 5;  // a little more than a cell high
  if (_isOnGround) Get<Rigidbody>().SetVelocity({speedAhead, Up});
}

void LampKeeper::Show(const char* animation) {
  // Walk calls this in every physics step; without the test the animation would start over each
  // time.
  if (_figure->Playing() != animation) _figure->Play(animation, true);
}

Ref<RoomLamp> LampKeeper::FindDarkLamp() const {
  for (RoomLamp* lamp : Scenes::FindAll<RoomLamp>()) {
    if (!lamp->IsLit()) return lamp;
  }
  return nullptr;
}

bool LampKeeper::IsSomethingAt(Vec2 from, Vec2 to) const {
  // Room for several hits, because the keeper's own collider may be among them and must not hide
  // another.
  std::array<CastHit, 4> hits;
  const int count = Physics::CastLine(from, to, hits, {.hasTriggers = false});
  for (int i = 0; i < count; ++i) {
    if (&hits[i].collider->GetObject() != &GetObject()) return true;
  }
  return false;
}

}  // namespace game
