/*
 * Moves and animates the character for the length of a request, such as a pickup, a walk to a
 * target or the way through a door. MakeCharacterBehaviours stores one factory per request type;
 * the logic it makes reads its request through Wanted and reaches the character through the
 * context, where body, intent and transform can be missing. The longer logics take the controls in
 * OnStart, move on by time or distance in OnTick, and give back in OnDispose what they took, also
 * when they end early. Between Hold and Release the position is set here.
 */
#include "gameplay/character_behaviours.h"

#include <algorithm>
#include <array>

#include "app/sound/sound_id.h"
#include "engine/base/random.h"
#include "engine/physics/physics.h"
#include "engine/streams/timer.h"
#include "engine/tween/transform_tweens.h"

namespace gameplay {

using engine::Ease;
using engine::Vec2;
using engine::Vec3;

namespace {

// Keeps the request by value and the context by reference, so the context must outlive the logic.
// Body and intent are fetched anew for each use; without them Tell, Show, Hold and Release do
// nothing.
template <class Params>
class CharacterLogic : public world::WorldObjectLogic {
 public:
  using Request = Params;

  CharacterLogic(CharacterContext& character, Params params)
      : WorldObjectLogic(&character), _params(std::move(params)), _character(character) {}

 protected:
  const Params& Wanted() const { return _params; }
  CharacterContext& Character() const { return _character; }
  engine::Transform* Place() const { return _character.CharacterTransform.Value().Get(); }  // null without a character

  void TakeControls() { Enabled = !_params.KeepDisabled; }
  void Gesture(int kind) const {
    if (const auto event = KindToType(kind)) Tell(*event);
  }
  void Tell(const CharacterEvent& event) const {
    if (const auto body = _character.Body.Value()) body->Events.Publish(event);
  }
  void FinishLevel() const {
    Tell(FlagEvent{true});
    _character.FinishLevel();
  }
  void Show(MotionKind set) const {
    if (const auto body = _character.Body.Value()) body->AnimationSet.Set(set);
  }

  // From here until Release, this logic moves the character instead of physics.
  void Hold() const {
    const auto intent = _character.Intent.Value();
    if (!intent) return;
    intent->Movement->DrivenAxes.Set({true, true});
    // A wish left over from the stick would keep the walking animation on while the position is
    // set from here.
    intent->Movement->TargetVelocity.Set({});
    intent->Movement->IsKinematic.Set(true);
  }
  void Release() const {
    if (const auto intent = _character.Intent.Value()) intent->Movement->IsKinematic.Set(false);
  }

 private:
  Params _params;
  CharacterContext& _character;
};

class PickupLogic final : public CharacterLogic<world::PickupParams> {
 public:
  PickupLogic(CharacterContext& character, world::PickupParams params) : CharacterLogic(character, std::move(params)) {
    if (Wanted().StartState == 0 && Wanted().EndState == 0) Tags.clear();  // without gestures, it need not wait
  }

 private:
  static constexpr float GestureTime = 2, TakingTime = 0.85f;

  void OnStart() override {
    TakeControls();
    const auto body = Character().Body.Value();
    // In the air both numbers stay 0, which the rest treats like a request without gestures.
    if (!body || body->Contacts.Grounded.Value()) {  // no gestures in the air
      _before = Wanted().StartState;
      _after = Wanted().EndState;
    }
    if (_before != 0 || _after != 0) {
      Register();
      // Turns the figure alone towards the object; Facing stays as it was, and OnDispose sends it
      // to undo this.
      if (Wanted().Object && Place()) Tell(FaceEvent{Wanted().Object->Position().x >= Place()->Position().x});
    } else {
      Tags.clear();  // without gestures, nothing need wait for it
    }
    Gesture(_before);
  }

  // With both gestures the object is taken at 2 seconds, the second gesture starts at 2.85 and the
  // logic ends at 4.85. Without them the last two fall together at 0.85, because phase 2 is tested
  // again below in the same tick.
  void OnTick(float, float) override {
    const float start = _before != 0 ? GestureTime : 0;
    const float taken = start + TakingTime;
    if (_phase == 0 && ElapsedTime() >= start) {
      _phase = 1;
      Take();
    } else if (_phase == 1 && ElapsedTime() >= taken) {
      _phase = 2;
      if (_after == 0) {
        Unregister();
      } else {
        Gesture(_after);
      }
    }
    if (_phase == 2 && ElapsedTime() >= taken + (_after != 0 ? GestureTime : 0)) Dispose();
  }

  // It leaps up, shakes and vanishes.
  void Take() {
    if (Wanted().PlaySound) Wanted().PlaySound(static_cast<int>(app::SoundId::Taken));
    if (!Wanted().Object) return;
    auto& object = *Wanted().Object;
    if (auto* const body = object.Find<engine::Rigidbody>()) body->SetSimulated(false);
    // The leap of 0.5 seconds and the vanishing of 0.35 add up to TakingTime; change one and the
    // other must follow.
    auto& sequence = engine::NewSequence(object);
    sequence.Append(engine::MoveYTo(object, object.Position().y + 0.5f, 0.5f).SetEase(Ease::OutBack))
        .Join(engine::ScaleTo(object, 1.2f, 0.25f).SetEase(Ease::OutSine))
        .Join(engine::ShakeRotation(object, 0.5f, 10, 2))
        .Append(engine::ScaleTo(object, 0, 0.35f).SetEase(Ease::InBack))
        .Join(
            engine::RotateTo(object, static_cast<float>(engine::Random::Range(-90, 90)), 0.35f).SetEase(Ease::InSine));
    _sequence = sequence;
  }

  void OnDispose() override {
    engine::Kill(_sequence);
    if (Wanted().Object) {
      auto& object = *Wanted().Object;
      // Bound to the object and not to this logic, which is over when the timer fires.
      engine::Timer(0.3f).Subscribe(object, [&object] { object.GetObject().SetActive(false); });
    }
    if (const auto body = Character().Body.Value()) Tell(FaceEvent{body->Facing.Value()});
    Unregister();
  }

  int _phase = 0;
  int _before = 0, _after = 0;
  engine::Ref<engine::Tween> _sequence;
};

class CallbackLogic final : public CharacterLogic<world::CallbackParams> {
 public:
  CallbackLogic(CharacterContext& character, world::CallbackParams params)
      : CharacterLogic(character, std::move(params)) {
    Tags = Wanted().Tags;
  }

 private:
  void OnStart() override {
    TakeControls();
    if (Wanted().RegisterWithOwner) Register();
    if (Wanted().OnStart) Wanted().OnStart(*this);
  }
  void OnTick(float, float) override { CallEnd(); }
  void OnDispose() override {
    CallEnd();
    Unregister();
  }
  void CallEnd() {
    if (Wanted().OnEnd) Wanted().OnEnd(*this);
  }
};

class TimerLogic final : public CharacterLogic<world::TimerParams> {
 public:
  using CharacterLogic::CharacterLogic;

 private:
  void OnStart() override {
    TakeControls();
    Register();
    Gesture(Wanted().State);
  }
  void OnTick(float, float) override {
    if (ElapsedTime() >= Wanted().Duration) Dispose();
  }
  void OnDispose() override { Unregister(); }
};

class MoveLogic final : public CharacterLogic<world::MoveParams> {
 public:
  // The requested speed is a factor of WalkSpeed: 0.5 with a walk of 4 gives 2 a second. The base
  // gets a copy of params, not a move, because the speed is read afterwards.
  MoveLogic(CharacterContext& character, world::MoveParams params, const MotionSettings& settings)
      : CharacterLogic(character, params), _speed(params.Speed * settings.WalkSpeed), _ground(settings.ProbeLayers) {}

 private:
  void OnStart() override {
    TakeControls();
    Register();
    if (!Place()) return;
    _target = LastFreePlace(Place()->Position().XY());
    Hold();
    Tell(UseEvent{Wanted().Speed, Wanted().Value});
    if (const auto body = Character().Body.Value()) body->Facing.Set(Wanted().Target.x > Place()->Position().x);
  }

  // On the way to the target. The character can pass through walls, but would be stuck if it stopped in one.
  Vec2 LastFreePlace(Vec2 from) const {
    constexpr float Step = 0.1f, Room = 0.25f;
    const Vec2 way = Wanted().Target - from;
    // Goes back from the target, so the first free place is the farthest one. From x = 0 to 1,
    // with a wall from 0.7 on, it tries 1, 0.9 and so on, and stops at 0.4, where a circle of 0.25
    // first fits. If no place is free, the start becomes the target.
    for (float left = way.Length(); left > 0; left -= Step) {
      const Vec2 place = from + way.Normalized() * left;
      std::array<engine::Ref<engine::Collider>, 1> found;
      if (engine::Physics::FindInCircle(place, Room, found, {.layers = _ground, .hasTriggers = false}) == 0) {
        return place;
      }
    }
    return from;
  }

  void OnTick(float scaled, float) override {
    const auto body = Character().Body.Value();
    // A character beaten on the way must not be carried on to the target.
    if (!Place() || (body && body->Status->IsDepleted.Value())) return Dispose();
    if (body) body->Interaction->UseInPassing();
    const Vec3 here = Place()->Position();
    const Vec2 way = _target - here.XY();
    const float step = _speed * scaled;
    if (way.Length() >= step) {
      Place()->SetPosition(here + way.Normalized() * step);
    } else {
      // With 0.05 left and a step of 0.08, a full step would overshoot and the next one turn back,
      // so the last one lands on the target.
      Place()->SetPosition({_target, here.z});
      Dispose();
    }
  }

  void OnDispose() override {
    Tell(UseEvent());
    Release();
    Unregister();
  }

  float _speed;
  engine::LayerMask _ground;
  Vec2 _target;
};

// The level is done.
class FlagLogic final : public CharacterLogic<world::FlagParams> {
 public:
  using CharacterLogic::CharacterLogic;

 private:
  void OnStart() override {
    FinishLevel();
    Dispose();
  }
};

class PlaceLogic final : public CharacterLogic<world::PlaceParams> {
 public:
  using CharacterLogic::CharacterLogic;

 private:
  void OnStart() override {
    if (Place()) Place()->SetPosition(Wanted().Position);
    Dispose();
  }
};

// Common to leaving and entering a level: the character stays at the lower end of the sprite, and cannot be hurt.
template <class Params>
class DoorLogic : public CharacterLogic<Params> {
 public:
  using CharacterLogic<Params>::CharacterLogic;

 protected:
  void OpenDoor() {
    this->TakeControls();
    this->Register();
    this->Hold();
    if (const auto body = this->Character().Body.Value()) {
      // Kept for LeaveDoor, which must not run before this, or it would put back an empty list.
      _reactions = body->Status->Reactions.Value();
      body->Status->Reactions.Set({});
    }
    Trigger("open");
  }
  void LeaveDoor() {
    if (const auto body = this->Character().Body.Value()) body->Status->Reactions.Set(_reactions);
    this->Release();
    this->Unregister();
  }
  void Trigger(const char* name) const {
    if (const auto door = this->Wanted().Animator) door->SetTrigger(name);
  }
  void Align() const {
    const auto sprite = this->Wanted().Sprite;
    if (!sprite || !this->Place()) return;
    // The point lies a full sprite height under the sprite's origin. It is worked out anew at each
    // call, so the character follows a sprite that moves.
    const Vec3 end = sprite->GetTransform().ToWorld({0, -sprite->Size().y, 0});
    this->Place()->SetPosition({end.XY(), this->Place()->Position().z});
  }
  // Whether the next phase is due.
  bool Reaches(int phase, float time) {
    // A phase is due only after the one before it, so a long frame that jumps from 1.9 to 5
    // seconds skips none: they follow one per tick.
    if (_phase != phase - 1 || this->ElapsedTime() < time) return false;
    _phase = phase;
    return true;
  }
  int Phase() const { return _phase; }

 private:
  int _phase = 0;
  std::vector<world::HitReaction> _reactions;
};

// Leaves the level. The character then stays away until the level starts over.
class TriggerSequenceLogic final : public DoorLogic<world::TriggerSequenceParams> {
 public:
  using DoorLogic::DoorLogic;

 private:
  void OnStart() override {
    OpenDoor();
    Show(MotionKind::Idle);
  }
  void OnTick(float, float) override {
    if (!Place()) return Dispose();
    if (Reaches(1, 2)) {
      Tell(SwitchEvent{true});
    } else if (Reaches(2, 2.1f)) {
      Trigger("close");
      Show(MotionKind::Leaving);
    } else if (Reaches(3, 4.4f)) {
      // No disposal follows: the hold and the empty Reactions last until something else ends this
      // logic.
      FinishLevel();
    }
    if (Phase() >= 2) Align();
  }
  void OnDispose() override { LeaveDoor(); }
};

// Enters the level.
class SlowTriggerSequenceLogic final : public DoorLogic<world::SlowTriggerSequenceParams> {
 public:
  using DoorLogic::DoorLogic;

 private:
  void OnStart() override {
    OpenDoor();
    // The view fades the figure out on Arriving; SwitchEvent{false} in phase 1 brings it back.
    Show(MotionKind::Arriving);
    Align();
  }
  void OnTick(float, float) override {
    if (!Place()) return Dispose();
    if (Reaches(1, 2.8f)) {
      Show(MotionKind::Idle);
      Tell(SwitchEvent{false});
    } else if (Reaches(2, 2.9f)) {
      Trigger("close");
      LetGo();
    } else if (Reaches(3, 4.9f)) {
      return Dispose();
    }
    // From phase 2 on the character is free, and aligning it would pull it back to the door.
    if (Phase() < 2) Align();
  }
  void OnDispose() override {
    // Ended early, the logic still has to hand the character back. From phase 2 on that has been
    // done, and a second time could overwrite newer Reactions.
    if (Phase() < 2) LetGo();
  }
  void LetGo() {
    Tell(FlagEvent{false});
    Enabled = true;
    LeaveDoor();
  }
};

template <class Logic>
void Offer(world::FactoryHolder& factories, CharacterContext& character) {
  using Request = typename Logic::Request;
  factories.Set<Request>(
      [&character](Request request) { return std::make_shared<Logic>(character, std::move(request)); });
}

}  // namespace

std::unique_ptr<world::FactoryHolder> MakeCharacterBehaviours(CharacterContext& character,
                                                              const MotionSettings& settings) {
  auto factories = std::make_unique<world::FactoryHolder>();
  Offer<PickupLogic>(*factories, character);
  Offer<CallbackLogic>(*factories, character);
  Offer<TimerLogic>(*factories, character);
  Offer<TriggerSequenceLogic>(*factories, character);
  Offer<SlowTriggerSequenceLogic>(*factories, character);
  Offer<FlagLogic>(*factories, character);
  Offer<PlaceLogic>(*factories, character);
  // Needs the settings as well, which Offer does not pass. The lambda holds references, so
  // character and settings must outlive the factories.
  factories->Set<world::MoveParams>(
      [&](world::MoveParams params) { return std::make_shared<MoveLogic>(character, params, settings); });
  return factories;
}

}  // namespace gameplay
