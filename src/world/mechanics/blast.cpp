/*
 * Carries out an explosion once its trigger turns true, or when called directly. Rays along the
 * axes find the blocks to break, then a circle search finds colliders to push and to hit.
 * Subscribers to the explosion are told last, when both steps are done.
 */
#include "world/mechanics/blast.h"

#include <algorithm>
#include <array>

#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "engine/physics/physics.h"
#include "foundation/bodies/tracked_point.h"
#include "world/hits/hit_receiver.h"
#include "world/placing/cell_block_model.h"

namespace world {

using engine::Collider;
using engine::Physics;
using engine::Rect;
using engine::Ref;
using engine::Vec2;
using foundation::ZerrelExtensions;

REGISTER_COMPONENT(Blast);

namespace {

// Zero inside the box, otherwise the distance to its nearest edge or corner. For a box from 0.9 to
// 1.1 along x, level with a point at 0, this gives 0.9.
float DistanceTo(const Rect& box, Vec2 point) {
  const Vec2 low = box.Low() - point, high = point - box.High();
  return Vec2(std::max({low.x, 0.f, high.x}), std::max({low.y, 0.f, high.y})).Length();
}

}  // namespace

void Blast::Setup(const BlastSettings& settings, const engine::Stream<bool>& trigger) {
  _settings = settings;
  _settings.Radius = std::max(0.f, settings.Radius);
  trigger.Subscribe(*this, [this](bool isDue) {
    if (isDue) Explode();
  });
}

void Blast::Explode() {
  engine::Log::Message("{}: goes off", Name());
  if (_sounds) _sounds->Events.PlayId.Publish(app::SoundId::Explosion);
  const Vec2 centre = (_origin ? *_origin : GetTransform()).Position().XY();
  BreakBlocks(centre);
  HitBodies(centre);
  Exploded.Publish();
}

void Blast::BreakBlocks(Vec2 centre) const {
  std::array<engine::CastHit, 20> hits;
  for (const Vec2 direction : {Vec2(0, 1), Vec2(1, 0), Vec2(0, -1), Vec2(-1, 0)}) {
    const int count = Physics::CastLine(centre, centre + direction * _settings.Radius, hits);
    for (int i = 0; i < count; ++i) {
      const auto& hit = hits[static_cast<std::size_t>(i)];
      // A block that begins exactly at the radius stays.
      if (!hit.collider || hit.distance >= _settings.Radius) continue;
      if (const auto block = ZerrelExtensions::ForComponentGameObject<CellBlockModel>(*hit.collider)) {
        block->Act.Execute();
      }
    }
  }
}

void Blast::HitBodies(Vec2 centre) {
  const engine::Curve& push = _settings.PushCurve;
  std::array<Ref<Collider>, 100> found;
  // The curve may reach further than the radius or less far, so the search takes the larger one
  // and each effect checks its own limit.
  const int count = Physics::FindInCircle(centre, std::max(_settings.Radius, push.EndTime()), found);
  for (int i = 0; i < count; ++i) {
    const Ref<Collider>& collider = found[static_cast<std::size_t>(i)];
    if (!collider) continue;  // an earlier hit may have destroyed it
    const Rect bounds = collider->Bounds();
    const float distance = DistanceTo(bounds, centre);
    if (!push.IsEmpty() && distance <= push.EndTime()) {
      if (const auto body = ZerrelExtensions::ForComponentGameObject<foundation::PointCommandModel>(*collider)) {
        // The offset is not normalized: its length multiplies the push. A body centred 4 away
        // whose edge is at 3.9 gets 4 times the curve's value at 3.9.
        body->Command.Execute((bounds.Centre() - centre) * push.At(distance));
      }
    }
    // Comes after the push, which may act beyond the radius.
    if (distance > _settings.Radius) continue;
    auto receiver = ZerrelExtensions::ForComponentGameObject<HitReceiverModel>(*collider);
    // Several colliders can lead to the same receiver, which must take only one hit.
    if (!receiver || std::ranges::find(_hit, receiver) != _hit.end()) continue;
    _hit.push_back(receiver);
    receiver->Hits.Execute({HitKind::Blast});
  }
  // The next blast may hit the same receivers again.
  _hit.clear();
}

}  // namespace world
