/*
 * Builds a row of platforms from the parameters of a level object and drives it. OnInitialized
 * starts DriveAsync and subscribes Rebuild, which replaces the mover and rebinds the segments
 * after an edit of the path, position or parameters. DriveAsync alone writes _speed, which the
 * mover and the segments read. Segments report back in two ways: a boarding adds a short hold,
 * which DriveAsync answers with the speed curve, and Pressing turns the mover back.
 */
#include "world/mechanics/path_carrier_mechanic.h"

#include <algorithm>

#include "engine/assets/asset_type.h"
#include "engine/assets/component_type.h"
#include "engine/assets/copies.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/data/curve_math.h"
#include "engine/objects/stage.h"
#include "engine/streams/combine.h"
#include "engine/streams/timer.h"
#include "engine/streams/waits.h"
#include "world/bodies/carrier_point.h"
#include "world/mechanics/param_ranges.h"

namespace world {

using engine::Clock;
using engine::CombineLatest;
using engine::GameObject;
using engine::Rigidbody;
using foundation::ParamFormat;
using foundation::PointList;

REGISTER_ASSET(PathCarrierDefinition);
REGISTER_COMPONENT(CarrierSegment);
REGISTER_COMPONENT(PathCarrierMechanic);

// Limits the editor's range and also, in Rebuild, whatever count a level file contains.
constexpr int MaxSegments = 10;
// Levels by other players can have 1,000 lifts. Beyond this number, each gets a single segment.
constexpr int MaxInLevel = 500;

bool PathCarrierDefinition::ValidateCurve() const {
  // The area under the curve is the way covered at a speed of 1. The default, -0.5 for 0.4
  // seconds, gives -0.2; an empty curve gives 0 and also passes.
  return engine::CurveMath::Integrate(SpeedCurve, engine::Stage::FixedStep) <= 0;
}

void CarrierSegment::Bind(const engine::Stream<bool>& isActive, const engine::Stream<float>& speed) {
  // Rebuild binds the same segments again, and without this they would react once for each earlier
  // call.
  _binding.Clear();
  isActive.Subscribe(_binding, [this](bool isSimulated) {
    for (auto* body : GetObject().FindAllInChildren<Rigidbody>(true)) body->SetSimulated(isSimulated);
  });
  // The direction does not matter: a change from 0.7 to -0.5 keeps the sound on. As the speed can
  // change every frame, only crossing the threshold is passed on.
  speed.Select([](float now) { return std::abs(now) > 0.3f; })
      .DistinctUntilChanged()
      .Subscribe(_binding, [this](bool isHeard) {
        if (_sounds) _sounds->Events.SwitchId.Publish({app::SoundId::Rolling, isHeard});
      });
}

void CarrierSegment::PlayImpactEffect() const {
  if (_sounds) _sounds->Events.PlayId.Publish(app::SoundId::Bump);
}

void CarrierSegment::FixedUpdate() {
  // A touched collider may have been destroyed without an exit, so its reference is tested first.
  // However many colliders are pressed, this publishes once per step: a second signal would undo
  // the first turn.
  if (std::ranges::any_of(_touching, [this](const auto& touch) { return touch.second && Presses(*touch.second); })) {
    Pressing.Publish();
  }
}

// Bodies that can give way never overlap this much.
bool CarrierSegment::Presses(const engine::Collider& other) const {
  constexpr float Deep = 0.1f;
  const engine::Rect own = Get<engine::Collider>().Bounds(), its = other.Bounds();
  // Positive if the other body lies where the platform is heading: 0.4 above it while it rises,
  // but not while it sinks. Sideways movement gives 0 and never presses. Once the row moves away,
  // an overlap that remains does not count.
  const bool isAhead = (its.Centre().y - own.Centre().y) * Get<Rigidbody>().Velocity().y > 0;
  return isAhead && std::min(own.High().x, its.High().x) - std::max(own.x, its.x) > Deep &&
         std::min(own.High().y, its.High().y) - std::max(own.y, its.y) > Deep;
}

void PathCarrierMechanic::OnInitialized() {
  _carrier = dynamic_cast<PathCarrierDefinition*>(GetDefinition().Get());
  // Without its own kind of definition the object stays inert: no parameters, no path and no
  // drive.
  if (!_carrier) return engine::Log::Error("{}: \"{}\" does not say how it moves", Name(), GetDefinitionId());

  if (!_carrier->ValidateCurve()) {
    engine::Log::Error("{}: Roll back curve is invalid! Overall path should be negative!", GetDefinitionId());
  }

  const PointList& path = AddPath(_carrier->Path);
  auto& count = AddParamDefinition<foundation::IntParamDefinition>("segments", "1", IntRange(1, MaxSegments));
  auto& offset = AddParamDefinition<foundation::FloatParamDefinition>("offset", "0", FloatRange(-10, 10));
  auto& mode = AddParamDefinition<foundation::EnumParamDefinitionOf<PathMotionMode>>(
      "mode", "0", foundation::ParamSet{foundation::EditorKind::Enum});
  Run(DriveAsync());
  // The position is included because a mover keeps the anchor that it was built with.
  CombineLatest(path, WorldPosition(), count.Value, offset.Value, mode.Value)
      .Subscribe(*this, [this](const PointList* now, engine::Vec3, int segments, float startOffset, int motion) {
        Rebuild(*now, segments, startOffset, PathMotionMode{motion});
      });
}

void PathCarrierMechanic::Rebuild(const PointList& path, int count, float startOffset, PathMotionMode mode) {
  const engine::Vec3 anchor = WorldPosition().Value() + engine::Vec3(0, _carrier->Height, 0);
  _pathView->Draw(path, anchor.XY());
  // Stops before any platform is shown; the track is already drawn.
  if (_carrier->Speed <= 0) {
    return engine::Log::Error("{}: {} segments cannot move at a speed of {}", Name(), count, _carrier->Speed);
  }
  // What the other carriers leave over. It can be negative, and then the lower limit of 1 below
  // applies.
  const int room = MaxInLevel - (_allSegments - _movingSegments);
  // At most one platform for each whole unit of path: 9 on a length of 4 become 4, while a length
  // of 0.5 still gets one.
  count = std::max(1, std::min({count, engine::FloorToInt(path.Length()), MaxSegments, room}));
  // Adds just the difference, so going from 4 to 2 takes 2 off the total. The destructor takes off
  // the rest.
  _allSegments += count - std::exchange(_movingSegments, count);
  ShowCopies(_segmentTemplate, _segments, static_cast<std::size_t>(count));
  // A closed path goes round whatever mode is chosen. Replacing the old mover also ends its ticks.
  _mover = std::make_unique<PathMover>(path.IsClosed() ? PathMotionMode::Loop : mode, path, _speed, anchor);
  // The segments are used again, so old subscriptions would report a boarding twice.
  _boarding.Clear();
  for (int i = 0; i < count; ++i) {
    CarrierSegment& segment = *_segments[static_cast<std::size_t>(i)];
    segment.Bind(Model().IsActive, _speed);
    segment.Get<CarrierPoint>().Boarded.Subscribe(_boarding, [this, &segment](const engine::Collider* visitor) {
      // A visitor below the platform touches it repeatedly, and must not hold it there.
      if (visitor->Bounds().Centre().y > segment.GetTransform().Position().y) OnBoarded(segment);
    });
    segment.Pressing.Subscribe(_boarding, [this] { _mover->TurnBack(); });
    // Evenly spaced from the start: two on a length of 4 stand at 0 and 2.
    _mover->AddFollower(segment.Get<PathFollower>(), path.Length() / static_cast<float>(count) * static_cast<float>(i));
  }
  // The offset is in seconds, so it is turned into a distance. The mover ignores followers and
  // shifts after Start, which fixes this order.
  _mover->Shift(startOffset * _carrier->Speed);
  _mover->Start();
}

// A visitor that steps onto a platform holds it for a moment, and the row wavers once.
void PathCarrierMechanic::OnBoarded(CarrierSegment& segment) {
  constexpr float Moment = 0.1f;
  segment.PlayImpactEffect();
  // The hold only has to last until DriveAsync looks again: once begun, the curve runs to its end
  // without it.
  AddHold(segment.GetObject());
  engine::Timer(Moment).Subscribe(_boarding, [this, &segment] { RemoveHold(segment.GetObject()); });
}

engine::Task<> PathCarrierMechanic::DriveAsync() {
  const float fullSpeed = _carrier->Speed;
  while (true) {
    _speed.Set(IsMoving() ? fullSpeed : 0);
    if (!IsMoving() || !IsHeld()) {
      co_await engine::Frames(1);
      continue;
    }
    float time = 0, lost = 0;
    do {
      _speed.Set(_carrier->SpeedCurve.At(time) * fullSpeed);
      // Counts the way rolled back, as a positive number; forward parts of the curve reduce it.
      lost -= _speed.Value() * Clock::GameDelta();
      co_await engine::Frames(1);
      time += Clock::GameDelta();
    } while (time <= _carrier->SpeedCurve.EndTime() && IsMoving());

    const float gap = lost - 0.2f;  // this much may remain
    if (gap <= 0) continue;
    _speed.Set(fullSpeed);
    // Holds are ignored while it catches up, so a lasting one cannot drag the row back without
    // end. At speed 1, a loss of 1 leaves a gap of 0.8, which takes 0.8 seconds.
    const double end = Clock::GameTime() + gap / fullSpeed;
    co_await engine::Until([this, end] { return Clock::GameTime() > end || !IsMoving(); });
  }
}

bool PathCarrierMechanic::AddHold(GameObject& holder) {
  // A holder is listed once, so a single RemoveHold ends its hold however often it was added.
  if (std::ranges::find(_holds, engine::Ref(holder)) != _holds.end()) return false;
  _holds.push_back(holder);
  return true;
}

bool PathCarrierMechanic::RemoveHold(GameObject& holder) { return std::erase(_holds, engine::Ref(holder)) > 0; }

bool PathCarrierMechanic::IsHeld() const {
  // References to destroyed holders may stay in the list; they read as false here.
  return std::ranges::any_of(_holds, [](const auto& holder) { return static_cast<bool>(holder); });
}

}  // namespace world
