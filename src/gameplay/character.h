// What everybody may know of the character, and what may be done to it. Objects of the level reach it through the
// CharacterContext:
//
//   if (const auto body = context.Body.Value()) {
//     body->Events.Publish(GestureEventC());      // it waves
//     body->Hints.ShowFor(code);                  // a picture over its head
//   }
//
// How it moves is up to the states of curve_motion.h, how it looks to CharacterAnimatorView.
#pragma once

#include <memory>
#include <optional>
#include <variant>

#include "engine/data/curve.h"
#include "foundation/bodies/tracked_point.h"
#include "foundation/cells/direction.h"
#include "gameplay/contact_state.h"
#include "gameplay/hint_channel.h"
#include "world/bodies/body_state_model.h"
#include "world/deeds/priority_registry.h"
#include "world/hits/hit_receiver.h"

namespace gameplay {

enum class MotionKind : int {
  Inactive = 0,
  Idle = 1,
  Walk = 2,  // also to something that it uses
  Jump = 3,
  Hop = 4,  // away from a blow that it has survived
  Fall = 5,
  Dig = 6,
  Fly = 7,
  Leaving = 8,   // the level, through the exit
  Arriving = 9,  // through the entry
  Place = 98,
  Settle = 99,
  Halted = 100,  // beaten
  Stopped = 101,
};

using foundation::Direction;

// --- What happens to it, for those who show it

struct GestureEventA {};  // shrugs: here is nothing to use
struct GestureEventB {};  // is glad
struct GestureEventC {};  // waves
struct GestureEventD {};  // reaches up
struct GestureEventE {};  // throws
struct HaltEvent {};      // lies on the ground
struct SettleEvent {};    // has been beaten
struct UseEvent {         // is led by something
  float Speed = 0;        // in cells a second
  int Kind = 0;
};
struct BumpEvent {  // cannot dig there
  Direction Where = Direction::None;
};
struct LandingEvent {
  float Height = 0;  // of the fall
};
struct FaceEvent {  // looks there for a moment, whichever way it goes
  bool IsRight = true;
};
struct FlagEvent {  // is done with the level, or begins with it
  bool IsDone = false;
};
struct SwitchEvent {  // goes into the dark of a door, or comes out
  bool IsGone = false;
};

using CharacterEvent =
    std::variant<GestureEventA, GestureEventB, GestureEventC, GestureEventD, GestureEventE, HaltEvent, SettleEvent,
                 UseEvent, FaceEvent, BumpEvent, LandingEvent, SwitchEvent, FlagEvent>;

// The gesture with which the character takes something, as its definition says: 1 to 4 are gestures A to D, 0 is none.
std::optional<CharacterEvent> KindToType(int kind);

// --- Its body

// What lets it fly for a while.
class IFlightControl {
 public:
  struct Settings {
    engine::Curve SpeedX, SpeedY;  // in cells a second, by how far the stick is moved
    bool NeverSinks = false;
    float Smoothing = 0.2f;  // in seconds

    static auto Fields() {
      using engine::Field;
      return engine::FieldList(Field("speedX", &Settings::SpeedX), Field("speedY", &Settings::SpeedY),
                               Field("neverSinks", &Settings::NeverSinks), Field("smoothing", &Settings::Smoothing));
    }
  };

  virtual ~IFlightControl() = default;

  virtual const engine::ReadOnlyProperty<bool>& IsActive() const = 0;
  virtual float Remaining() const = 0;
  virtual bool Consume(float seconds) = 0;  // false: that was the last of it
  virtual const Settings& GetSettings() const = 0;
};

class CharacterBody final : public engine::Owner {
 public:
  CharacterBody(std::shared_ptr<world::HitReceiverModel> status, std::shared_ptr<world::PriorityRegistry> interaction)
      : Status(std::move(status)), Interaction(std::move(interaction)) {}
  ~CharacterBody() { End(); }

  engine::Property<MotionKind> State;         // what it does by itself
  engine::Property<MotionKind> AnimationSet;  // what somebody makes it do; Inactive is nothing
  engine::Held<MotionKind> AnimationKind{
      *this, engine::CombineLatest(State, AnimationSet).Select([](MotionKind state, MotionKind set) {
        return set == MotionKind::Inactive ? state : set;
      })};
  engine::Subject<CharacterEvent> Events;

  engine::Property<bool> Facing{true};  // to the right
  engine::Property<int> DigAxis;        // 0 while it finds its place, 1 sideways, 2 down
  engine::Property<int> Layer;
  engine::Property<std::shared_ptr<IFlightControl>> FlightControl;  // null: it cannot fly
  engine::Held<bool> FlightEnabled{*this, FlightControl
                                              .Select([](const std::shared_ptr<IFlightControl>& control) {
                                                return control ? engine::Stream<bool>(control->IsActive())
                                                               : engine::Return(false);
                                              })
                                              .SwitchLatest()};

  ContactState Contacts;                                 // what it touches
  HintChannel Hints;                                     // what it has over its head
  std::shared_ptr<world::HitReceiverModel> Status;       // depleted: the level is lost
  std::shared_ptr<world::PriorityRegistry> Interaction;  // what it can use here
};

// --- Its way

class CharacterIntent {
 public:
  CharacterIntent(std::vector<engine::Ref<engine::Collider>> colliders, std::shared_ptr<world::BodyStateModel> movement,
                  std::shared_ptr<foundation::PointCommandModel> push)
      : Movement(std::move(movement)), Push(std::move(push)), _colliders(std::move(colliders)) {}

  std::shared_ptr<world::BodyStateModel> Movement;      // how fast it wants to be, and is
  std::shared_ptr<foundation::PointCommandModel> Push;  // changes its velocity once
  engine::Property<engine::Vec2> Position;
  engine::Vec2 Displacement;  // in the last physics step

  void Follow(engine::Vec2 position);                                    // in each physics step
  void IgnoreCollisions(engine::Collider& other, bool isIgnored) const;  // to go through it

 private:
  std::vector<engine::Ref<engine::Collider>> _colliders;
};

}  // namespace gameplay
