#include "engine/physics/physics.h"

#include <algorithm>
#include <cmath>

#include "engine/physics/box2d.h"
#include "engine/physics/physics_world.h"

namespace engine {
namespace {

bool IsUsable(Vec2 point) { return std::isfinite(point.x) && std::isfinite(point.y); }

b2AABB Around(Vec2 centre, float radius) {
  // Slightly larger than asked for, because the boxes of fixtures are rounded.
  const b2Vec2 rim(radius + 0.001f, radius + 0.001f);
  return {ToBox2D(centre) - rim, ToBox2D(centre) + rim};
}

// A collider may consist of several fixtures: only its nearest hit counts.
void Note(std::vector<CastHit>& all, CastHit hit) {
  for (auto& known : all) {
    if (!Same(known.collider, hit.collider)) continue;
    if (hit.distance < known.distance) known = hit;
    return;
  }
  all.push_back(hit);
}

// A buffer that is reused, so that queries do not allocate. No handler runs during a query.
std::vector<CastHit>& EmptyList() {
  static std::vector<CastHit> list;
  list.clear();
  return list;
}

int SortAndCount(std::vector<CastHit>& all, std::size_t room) {
  std::ranges::stable_sort(all, {}, &CastHit::distance);
  return static_cast<int>(std::min(all.size(), room));
}

}  // namespace

bool ColliderFilter::Accepts(const Collider& collider) const {
  return (hasTriggers || !collider.IsTrigger()) && layers.Has(collider.GetObject().Layer());
}

int Physics::CastLine(Vec2 from, Vec2 to, std::span<CastHit> hits, const ColliderFilter& filter) {
  if (!IsUsable(from) || !IsUsable(to)) return 0;
  const auto& world = PhysicsWorld::Get().UpToDate();
  const Vec2 way = to - from;
  const float length = way.Length();
  auto& all = EmptyList();

  // Box2D's casts skip fixtures that contain the start.
  ForFixturesIn(world, Around(from, 0), [&](b2Fixture& fixture) {
    auto& collider = ColliderOf(fixture);
    if (filter.Accepts(collider) && collider.Contains(from)) Note(all, {collider, from, -way.Normalized(), 0});
  });

  // Box2D's own cast would be slower: it computes the hit with every shape in the way before asking whether it counts.
  struct Ray {
    float RayCastCallback(const b2RayCastInput& line, int32 box) {
      const auto& [area, fixture, part, id] = *static_cast<b2FixtureProxy*>(boxes.GetUserData(box));
      auto& collider = ColliderOf(*fixture);
      b2RayCastOutput hit;
      if (filter.Accepts(collider) && fixture->RayCast(&hit, line, part)) {
        const b2Vec2 point = (1 - hit.fraction) * line.p1 + hit.fraction * line.p2;
        Note(all, {collider, FromBox2D(point), FromBox2D(hit.normal), hit.fraction * length});
      }
      return line.maxFraction;  // go on to the end
    }
    const b2BroadPhase& boxes;
    const ColliderFilter& filter;
    std::vector<CastHit>& all;
    float length;
  } ray{world.GetContactManager().m_broadPhase, filter, all, length};
  // Box2D aborts on a cast without length.
  if (length > 1e-6f) ray.boxes.RayCast(&ray, {ToBox2D(from), ToBox2D(to), 1});

  const int count = SortAndCount(all, hits.size());
  std::copy_n(all.begin(), count, hits.begin());
  return count;
}

int Physics::FindInCircle(Vec2 centre, float radius, std::span<Ref<Collider>> found, const ColliderFilter& filter) {
  if (!IsUsable(centre) || !(radius >= 0)) return 0;
  const auto& world = PhysicsWorld::Get().UpToDate();
  auto& all = EmptyList();
  ForFixturesIn(world, Around(centre, radius), [&](b2Fixture& fixture) {
    auto& collider = ColliderOf(fixture);
    if (!filter.Accepts(collider)) return;
    const Vec2 point = collider.ClosestPoint(centre);
    const float distance = Distance(point, centre);
    if (distance <= radius) Note(all, {collider, point, {}, distance});
  });
  const int count = SortAndCount(all, found.size());
  std::transform(all.begin(), all.begin() + count, found.begin(), [](const CastHit& hit) { return hit.collider; });
  return count;
}

void Physics::SetIgnored(Collider& collider, Collider& other, bool isIgnored) {
  for (auto [a, b] : {std::pair(&collider, &other), std::pair(&other, &collider)}) {
    std::erase(a->_ignored, b);
    if (isIgnored) a->_ignored.push_back(b);
    a->Changed();
  }
}

}  // namespace engine
