// The character's public state, and what the rest of the game can do to it. Objects in a level reach it through the
// CharacterContext:
//
//   if (const auto body = context.Body.Value()) {
//     body->Events.Publish(GestureEventC());      // it waves
//     body->Hints.ShowFor(code);                  // a picture over its head
//   }
//
// The states of curve_motion.h decide how it moves, CharacterAnimatorView how it looks.
#pragma once

#include <memory>
#include <optional>
#include <variant>

#include "engine/base/enum_names.h"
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
  Walk = 2,  // also towards something it will use
  Jump = 3,
  Hop = 4,  // away from a blow it survived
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

enum class ThrowKind { Forward, Up };
constexpr auto NamesOf(ThrowKind) {
  return std::to_array<engine::EnumName<ThrowKind>>({{ThrowKind::Forward, "forward"}, {ThrowKind::Up, "up"}});
}

// --- Events, for its views

struct GestureEventA {};  // shrugs: there is nothing to use here
struct GestureEventB {};  // is happy
struct GestureEventC {};  // waves
struct GestureEventD {};  // reaches up
struct HaltEvent {};      // lies on the ground
struct SettleEvent {};    // has been beaten
struct GestureEventE {    // throws
  ThrowKind Kind = ThrowKind::Forward;
};
struct UseEvent {   // something makes it walk
  float Speed = 0;  // in cells a second
  int Kind = 0;
};
struct BumpEvent {  // cannot dig there
  Direction Where = Direction::None;
};
struct LandingEvent {
  float Height = 0;  // of the fall
};
struct FaceEvent {  // looks that way for a moment, whichever way it walks
  bool IsRight = true;
};
struct FlagEvent {  // has finished the level, or starts it
  bool IsDone = false;
};
struct SwitchEvent {  // goes into a dark doorway, or comes out
  bool IsGone = false;
};

using CharacterEvent =
    std::variant<GestureEventA, GestureEventB, GestureEventC, GestureEventD, GestureEventE, HaltEvent, SettleEvent,
                 UseEvent, FaceEvent, BumpEvent, LandingEvent, SwitchEvent, FlagEvent>;

// The gesture for taking something, from the number in its definition: 1 to 4 are gestures A to D, 0 is none.
std::optional<CharacterEvent> KindToType(int kind);

// --- Its body

// Lets it fly for a while.
class IFlightControl {
 public:
  struct Settings {
    engine::Curve SpeedX, SpeedY;  // in cells a second, by how far the stick is pushed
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
  virtual const engine::ReadOnlyProperty<float>& Remaining() const = 0;  // in seconds
  virtual bool Consume(float seconds) = 0;                               // false once it is used up
  virtual const Settings& GetSettings() const = 0;
};

class CharacterBody final : public engine::Owner {
 public:
  CharacterBody(std::shared_ptr<world::HitReceiverModel> status, std::shared_ptr<world::PriorityRegistry> interaction)
      : Status(std::move(status)), Interaction(std::move(interaction)) {}
  ~CharacterBody() { End(); }

  engine::Property<MotionKind> State;         // what it does by itself
  engine::Property<MotionKind> AnimationSet;  // replaces State unless Inactive
  engine::Held<MotionKind> AnimationKind{
      *this, engine::CombineLatest(State, AnimationSet).Select([](MotionKind state, MotionKind set) {
        return set == MotionKind::Inactive ? state : set;
      })};
  engine::Subject<CharacterEvent> Events;

  engine::Property<bool> Facing{true};  // to the right
  engine::Property<int> DigAxis;        // 0 while it gets into position, 1 sideways, 2 down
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

// --- Its movement

class CharacterIntent {
 public:
  CharacterIntent(std::vector<engine::Ref<engine::Collider>> colliders, std::shared_ptr<world::BodyStateModel> movement,
                  std::shared_ptr<foundation::PointCommandModel> push)
      : Movement(std::move(movement)), Push(std::move(push)), _colliders(std::move(colliders)) {}

  std::shared_ptr<world::BodyStateModel> Movement;      // the speed it wants, and the one it has
  std::shared_ptr<foundation::PointCommandModel> Push;  // changes its velocity once
  engine::Property<engine::Vec2> Position;
  engine::Vec2 Displacement;  // in the last physics step

  void Follow(engine::Vec2 position);                                    // in each physics step
  void IgnoreCollisions(engine::Collider& other, bool isIgnored) const;  // so that it can pass through

 private:
  std::vector<engine::Ref<engine::Collider>> _colliders;
};

}  // namespace gameplay
