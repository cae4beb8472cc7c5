#include "world/mechanics/path_patroller.h"

#include <algorithm>
#include <array>
#include <span>

#include "engine/assets/asset_type.h"
#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/physics/physics.h"
#include "engine/streams/timer.h"
#include "foundation/cells/grid_coords.h"
#include "foundation/ticks/startup_services.h"
#include "world/hits/impacts.h"
#include "world/mechanics/noticeable_target.h"
#include "world/mechanics/param_ranges.h"
#include "world/placing/cell_block_model.h"

namespace world {

using app::SoundId;
using engine::CombineLatest;
using engine::Vec2;
using foundation::FloatParamDefinition;
using foundation::PointList;
using foundation::StartupServices;
using foundation::ZerrelExtensions;

REGISTER_ASSET(PathPatrollerDefinition);
REGISTER_COMPONENT(PathPatroller);

void PathPatroller::Awake() {
  std::vector<foundation::ZerrelComposite::Scope> scopes{GetObject()};
  for (const auto& part : _parts) scopes.push_back(part->GetObject());
  Model().BindTriggered(*this, ZerrelExtensions::ForwardPair<HitReceiverModel>(scopes)->IsDepleted);
}

void PathPatroller::OnInitialized() {
  _patroller = dynamic_cast<PathPatrollerDefinition*>(GetDefinition().Get());
  if (!_patroller) return engine::Log::Error("{}: \"{}\" does not say how it moves", Name(), GetDefinitionId());

  _canMove.Follow(*this,
                  CombineLatest(Model().IsActive, Model().IsTriggered).Select([](bool isActive, bool isDepleted) {
                    return isActive && !isDepleted;
                  }));
  BindPath();
  _lastX = _follower->GetTransform().Position().x;
  BindAlert();

  _canMove.Subscribe(*this, [this](bool canMove) {
    _contactDealer->SetEnabled(canMove);
    if (_sounds) _sounds->Events.SwitchId.Publish({SoundId::Air, canMove});
  });
  _contactDealer->HitCallback.Subscribe(*this, [this] { OnHitDealt(); });
  Model().IsTriggered.Subscribe(*this, [this](bool isDepleted) {
    if (isDepleted) OnDepleted();
  });
  _direction.Changes().Subscribe(*this, [this](int direction) { Turn(direction > 0); });
  StartupServices::UpdateTick2().SubscribeGuarded(*this, [this] {
    if (!_canMove.Value()) return;
    LookAround();
    Face();
    if (_mover) MeetObstacles();
    if (_mover && HasLostGround()) Fall();
  });
}

void PathPatroller::WatchSupportCells(const CellLookup& cells) {
  PathMechanic::WatchSupportCells(cells);
  for (const foundation::CellCoord& cell : OccupiedCells().Value()) {
    const auto below = cells(cell.ToVector2() - Vec2(0, 1));
    if (!below->IsPastStanding.Value()) _ground.push_back(below);
  }
}

void PathPatroller::BindPath() {
  const PointList& path = AddPath();
  const auto& delay = AddParamDefinition<FloatParamDefinition>("delay", "0", FloatRange(0, 5));
  const auto& offset = AddParamDefinition<FloatParamDefinition>("offset", "0", FloatRange(-10, 10));

  const auto isReady = engine::Timer(delay.Value.Value()).Select([] { return true; });
  CombineLatest(_canMove, isReady).Subscribe(*this, [this](bool canMove, bool) {
    _speed.Set(canMove ? _patroller->Speed : 0);
  });
  CombineLatest(path, WorldPosition(), offset.Value)
      .Subscribe(*this, [this](const PointList* now, engine::Vec3 anchor, float seconds) {
        const auto mode = now->IsClosed() ? PathMotionMode::Loop : PathMotionMode::PingPong;
        _mover = std::make_unique<PathMover>(mode, *now, _speed, anchor);
        _mover->AddFollower(*_follower, 0);
        _mover->Shift(_patroller->Speed * seconds);
        _mover->Start();
      });
}

// The creature becomes alert at once, and calms down after seeing no target for a while.
void PathPatroller::BindAlert() {
  _seesSomebody.Subscribe(*this, [this](bool sees) {
    if (sees) _isAlert.Set(true);
  });
  _seesSomebody.Throttle(5).Subscribe(*this, [this](bool sees) { _isAlert.Set(sees); });
  _isAlert.Subscribe(*this, [this](bool isAlert) {
    _animator->SetBool(Alert, isAlert);
    Play(isAlert ? SoundId::Alert : SoundId::Calm);
  });
}

// Casts only a few rays per frame; over some frames they cover all directions.
void PathPatroller::LookAround() {
  const Vec2 eye = _follower->GetTransform().Position().XY();
  const Vec2 reach = Vec2(2, 2) * _patroller->SenseRange;
  if (!NoticeableTarget::IsAnyWithin(engine::Rect::Around(eye, reach))) return _seesSomebody.Set(false);

  const float rays = engine::Clamp(engine::Clock::GameDelta() * 360 / _patroller->SenseRayTime, 1.f, 10.f);
  const int count = engine::CeilToInt(rays);
  const float first = engine::Random::Range(0.f, 360.f);
  bool sees = false;
  for (int i = 0; i < count && !sees; ++i) sees = SeesSomebody(first + 360.f / count * i);
  _seesSomebody.Set(sees);
}

bool PathPatroller::SeesSomebody(float degrees) const {
  const Vec2 eye = _follower->GetTransform().Position().XY();
  std::array<engine::CastHit, 8> hits;
  const int count = engine::Physics::CastLine(eye, eye + Vec2(_patroller->SenseRange, 0).Rotated(degrees), hits,
                                              {.layers = _patroller->SenseMask, .hasTriggers = false});
  const auto end = hits.begin() + count;
  const auto other = std::find_if(hits.begin(), end, [this](const engine::CastHit& hit) {
    return !hit.collider->GetTransform().IsChildOf(GetTransform());
  });
  return other != end && ZerrelExtensions::ForComponentGameObject<NoticeableTarget>(*other->collider);
}

void PathPatroller::Face() {
  const float x = _follower->GetTransform().Position().x, way = x - _lastX;
  _lastX = x;
  if (std::abs(way) > 0.0001f) _direction.Set(way > 0 ? 1 : -1);  // when it stands still or climbs, it keeps its side
}

void PathPatroller::Turn(bool isRight) {
  _animator->SetTrigger(isRight ? TurnRight : TurnLeft);
  _turn.Clear();
  engine::Timer(_flipDelay).Subscribe(_turn, [this, isRight] { _skeleton->SetFlipped(!isRight); });
}

// Obstacles are things that can be pushed or that roll: a cart, a boulder, the panel of a gate. The creature turns back
// at them, unless they run it over. Ground does not count, since the author may lead the path through walls.
void PathPatroller::MeetObstacles() {
  constexpr float Reach = 0.6f, Fast = 1.5f;  // cells, and cells a second
  constexpr double Rest = 0.3;                // seconds before it turns again, when it is shut in
  const Vec2 here = _follower->GetTransform().Position().XY(), reach(Reach, 0);
  std::array<engine::CastHit, 8> hits;
  const int count = engine::Physics::CastLine(here - reach, here + reach, hits,
                                              {.layers = _patroller->Obstacles, .hasTriggers = false});
  bool isBarred = false;
  for (const engine::CastHit& hit : std::span(hits).first(static_cast<std::size_t>(count))) {
    const auto* const body = hit.collider->Body();
    if (!body || body->Type() != engine::BodyType::Dynamic) continue;
    const float side = engine::Sign(hit.collider->Bounds().Centre().x - here.x), speed = -side * body->Velocity().x;
    if (speed > Fast) {
      const auto receiver = ZerrelExtensions::ForComponentGameObject<HitReceiverModel>(*_follower);
      receiver->Hits.Execute({HitKind::Impact, speed});
      return;
    }
    isBarred |= side == static_cast<float>(_direction.Value());
  }
  if (!isBarred || engine::Clock::GameTime() < _turnsAgainAt) return;
  _turnsAgainAt = engine::Clock::GameTime() + Rest;
  _mover->TurnBack();
}

// The creature is as wide as a cell, so it can fall only from the middle of one. Where its path led through the air
// from the beginning, it keeps walking.
bool PathPatroller::HasLostGround() const {
  constexpr float Room = 0.05f;  // how far from the middle of the cell it can fall
  const Vec2 foot = _follower->GetTransform().Position().XY() - Vec2(0, 1);
  const engine::Vec2Int below = foundation::GridCoords::ToCell(foot);
  if (std::abs(foot.x - static_cast<float>(below.x)) > Room) return false;
  return std::ranges::any_of(
      _ground, [below](const auto& block) { return block->GetCell() == below && block->IsPastStanding.Value(); });
}

// The creature falls as a solid body, but passes through the character. The landing hurts it.
void PathPatroller::Fall() {
  _mover.reset();
  auto& body = _follower->Get<engine::Rigidbody>();
  body.SetVelocity({});
  body.SetType(engine::BodyType::Dynamic);
  _follower->GetObject().SetLayer(engine::Layers::Find("thrown"));
  _follower->Get<engine::Collider>().SetTrigger(false);
  _follower->Get<ImpactHitRelay>().SetEnabled(true);
}

void PathPatroller::OnHitDealt() {
  _animator->SetTrigger(HitDealt);
  Play(SoundId::Hit);
}

void PathPatroller::OnDepleted() {
  for (const auto& part : _parts) part->SetEnabled(false);
  _follower->Get<engine::Rigidbody>().SetSimulated(false);  // without its parts it would fall for ever
  _animator->SetTrigger(Depleted);
  Play(SoundId::Defeat);
}

void PathPatroller::Play(SoundId sound) const {
  if (_sounds) _sounds->Events.PlayId.Publish(sound);
}

}  // namespace world
