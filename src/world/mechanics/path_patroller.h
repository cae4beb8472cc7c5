// A creature that walks along a path, back and forth or around a loop, watches for targets (noticeable_target.h), and
// hurts what it touches. Once it has taken enough hits it stops for good.
#pragma once

#include <memory>

#include "app/sound/audio_service.h"
#include "engine/animation/animator.h"
#include "engine/animation/skeleton.h"
#include "world/hits/hit_dealers.h"
#include "world/mechanics/path_mechanic.h"
#include "world/mechanics/path_mover.h"

namespace world {

class PathPatrollerDefinition final : public app::WorldObjectDefinition {
 public:
  static auto Fields() {
    using engine::Field;
    using P = PathPatrollerDefinition;
    return engine::FieldList(app::WorldObjectDefinition::Fields(), Field("speed", &P::Speed),
                             Field("senseRange", &P::SenseRange), Field("senseRayTime", &P::SenseRayTime),
                             Field("senses", &P::SenseMask), Field("obstacles", &P::Obstacles));
  }

  float Speed = 1;
  float SenseRange = 5;
  float SenseRayTime = 3;  // seconds in which it looks all around
  engine::LayerMask SenseMask;
  engine::LayerMask Obstacles;  // layers of the things at which it turns back
};

class PathPatroller final : public PathMechanic {
 public:
  // Parameters of its animator; all but Alert are triggers.
  static constexpr const char* TurnRight = "turnRight";
  static constexpr const char* TurnLeft = "turnLeft";
  static constexpr const char* Alert = "alert";
  static constexpr const char* HitDealt = "hitDealt";
  static constexpr const char* Depleted = "depleted";

  static auto Fields() {
    using engine::Field;
    using P = PathPatroller;
    return engine::FieldList(PathMechanic::Fields(), Field("follower", &P::_follower),
                             Field("dealer", &P::_contactDealer), Field("parts", &P::_parts),
                             Field("animator", &P::_animator), Field("skeleton", &P::_skeleton),
                             Field("sounds", &P::_sounds), Field("flipDelay", &P::_flipDelay));
  }

  void Awake() override;
  void OnBoardCells(const CellLookup& cells) override { ClearOwnCell(cells); }
  void WatchSupportCells(const CellLookup& cells) override;

 private:
  void OnInitialized() override;
  void BindPath();
  void BindAlert();
  void LookAround();
  bool SeesSomebody(float degrees) const;
  void Face();
  void Turn(bool isRight);
  void MeetObstacles();
  bool HasLostGround() const;
  void Fall();
  void OnHitDealt();
  void OnDepleted();
  void Play(app::SoundId sound) const;

  engine::Ref<PathFollower> _follower;
  engine::Ref<ContactHitDealer> _contactDealer;
  std::vector<engine::Ref<engine::Component>> _parts;  // hits on them count; they are disabled when it is depleted
  engine::Ref<engine::Animator> _animator;
  engine::Ref<engine::Skeleton> _skeleton;
  engine::Ref<app::AudioService> _sounds;
  float _flipDelay = 0.15f;  // seconds until the middle of its turning motion, when it is mirrored

  engine::Ref<PathPatrollerDefinition> _patroller;
  engine::Property<bool> _canMove;
  engine::Property<float> _speed;
  std::unique_ptr<PathMover> _mover;
  std::vector<std::shared_ptr<CellBlockModel>> _ground;  // everything that it walks on

  engine::Property<bool> _seesSomebody, _isAlert;
  float _lastX = 0;
  double _turnsAgainAt = 0;
  engine::Property<int> _direction;  // 1 to the right, -1 to the left, 0 before it has moved
  engine::Scope _turn{*this};
};

}  // namespace world
