// A row of platforms that moves along a path and carries what stands on it. Stepping onto one makes the row waver: its
// speed then follows a curve, and it catches up afterwards.
#pragma once

#include <map>
#include <memory>

#include "app/sound/audio_service.h"
#include "engine/data/curve.h"
#include "engine/physics/collider.h"
#include "engine/streams/task.h"
#include "world/mechanics/path_mechanic.h"
#include "world/mechanics/path_mover.h"
#include "world/mechanics/path_view.h"

namespace world {

class PathCarrierDefinition final : public app::WorldObjectDefinition {
 public:
  static auto Fields() {
    using engine::Field;
    using P = PathCarrierDefinition;
    return engine::FieldList(app::WorldObjectDefinition::Fields(), Field("speed", &P::Speed),
                             Field("height", &P::Height), Field("heldSpeed", &P::SpeedCurve), Field("path", &P::Path));
  }

  float Speed = 1;
  float Height = 0;               // of the row, above the object's position
  foundation::PointList Path{2};  // of a newly placed one
  // A factor of the speed after a visitor steps on: the row rolls back, and then catches up.
  engine::Curve SpeedCurve = engine::Curve::Linear(0, -0.5f, 0.4f, -0.5f);

  bool ValidateCurve() const;  // whether it makes no progress in that time
};

// One of the platforms, with all its bodies. It needs a PathFollower on the same object.
class CarrierSegment final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("sounds", &CarrierSegment::_sounds)); }

  engine::Subject<engine::Unit> Pressing;  // moving up or down, it presses on something that cannot give way

  // A later call replaces an earlier one.
  void Bind(const engine::Stream<bool>& isActive, const engine::Stream<float>& speed);
  void PlayImpactEffect() const;

  void FixedUpdate() override;
  void OnContactEnter(const engine::Contact& contact) override { _touching.emplace(contact.id, contact.other); }
  void OnContactExit(const engine::Contact& contact) override { _touching.erase(contact.id); }

 private:
  bool Presses(const engine::Collider& other) const;

  std::map<std::uint64_t, engine::Ref<engine::Collider>> _touching;
  engine::Ref<app::AudioService> _sounds;
  engine::Scope _binding{*this};
};

class PathCarrierMechanic final : public PathMechanic {
 public:
  static auto Fields() {
    using engine::Field;
    using P = PathCarrierMechanic;
    return engine::FieldList(PathMechanic::Fields(), Field("segment", &P::_segmentTemplate),
                             Field("track", &P::_pathView));
  }

  ~PathCarrierMechanic() override { _allSegments -= _movingSegments; }

  // These return whether anything has changed. Holders that were destroyed no longer count.
  bool AddHold(engine::GameObject& holder);
  bool RemoveHold(engine::GameObject& holder);

 private:
  void OnInitialized() override;
  void Rebuild(const foundation::PointList& path, int count, float startOffset, PathMotionMode mode);
  void OnBoarded(CarrierSegment& segment);
  engine::Task<> DriveAsync();
  bool IsMoving() { return Model().IsActive.Value(); }
  bool IsHeld() const;

  engine::Ref<CarrierSegment> _segmentTemplate;
  engine::Ref<PathView> _pathView;
  engine::Ref<PathCarrierDefinition> _carrier;
  std::vector<engine::Ref<engine::GameObject>> _holds;
  std::vector<engine::Ref<CarrierSegment>> _segments;
  int _movingSegments = 0;  // the others are kept for longer paths
  static inline int _allSegments = 0;
  engine::Scope _boarding{*this};
  engine::Property<float> _speed;
  std::unique_ptr<PathMover> _mover;
};

}  // namespace world
