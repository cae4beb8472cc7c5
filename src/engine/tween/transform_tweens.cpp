/*
 * Builds tweens that read and write one property of a transform through a pair of lambdas. The
 * lambdas hold the transform by reference, which works because it is also the target that owns the
 * tween. The shakes instead tween a plain progress from 0 to 1, and Swings turns it into an offset
 * from the rest value.
 */
#include "engine/tween/transform_tweens.h"

#include <cmath>
#include <memory>

#include "engine/base/random.h"

namespace engine {
namespace {

// From one side to the other: each swing is a half wave towards another random point of the unit circle.
class Swings {
 public:
  Swings(float seconds, float vibrato, float angle)
      : _points(static_cast<std::size_t>(Max(2, RoundToInt(seconds * vibrato)))) {
    // Each point lies 135 to 225 degrees from the one before, so that a swing roughly reverses the
    // last.
    for (auto& point : _points) {
      point = Vec2{1, 0}.Rotated(angle);
      angle += 180 + Random::Range(-45.f, 45.f);
    }
  }

  Vec2 At(float progress) const {
    if (progress >= 1) return {};
    // With 5 points, progress 0.3 is swing 1.5: the middle of the second swing, at full sine and a
    // strength of 0.7.
    const float swing = progress * static_cast<float>(_points.size());
    const auto index = static_cast<std::size_t>(swing);
    const float strength = std::sin((swing - std::floor(swing)) * Pi) * (1 - progress);
    return _points[index] * strength;
  }

 private:
  std::vector<Vec2> _points;
};

// `rest()` is read when the shaking starts; `show(rest, offset)` applies each offset.
template <class Rest, class Show>
Tween& Shake(Transform& transform, float seconds, float vibrato, float angle, Rest rest, Show show) {
  // Shared, because `begin` and `step` are stored as separate functions and the one must see what
  // the other wrote.
  auto start = std::make_shared<decltype(rest())>();
  const auto begin = [start, rest] {
    *start = rest();
    return 0.f;
  };
  const auto step = [start, show, swings = Swings(seconds, vibrato, angle)](float progress) {
    show(*start, swings.At(progress));
  };
  // Linear keeps all swings equally long and the progress within 0 to 1, which the index in At
  // needs.
  return TweenTo<float>(transform, begin, step, 1, seconds).SetEase(Ease::Linear);
}

}  // namespace

Tween& MoveTo(Transform& t, Vec3 position, float seconds) {
  return TweenTo<Vec3>(t, [&t] { return t.Position(); }, [&t](Vec3 p) { t.SetPosition(p); }, position, seconds);
}

Tween& MoveYTo(Transform& t, float y, float seconds) {
  const auto set = [&t](float v) {
    // Read anew at each step, so that x and z may be changed by others in the meantime.
    const auto p = t.Position();
    t.SetPosition({p.x, v, p.z});
  };
  return TweenTo<float>(t, [&t] { return t.Position().y; }, set, y, seconds);
}

Tween& LocalMoveTo(Transform& t, Vec3 position, float seconds) {
  const auto set = [&t](Vec3 p) { t.SetLocalPosition(p); };
  return TweenTo<Vec3>(t, [&t] { return t.LocalPosition(); }, set, position, seconds);
}

Tween& ScaleTo(Transform& t, Vec2 scale, float seconds) {
  return TweenTo<Vec2>(t, [&t] { return t.LocalScale(); }, [&t](Vec2 s) { t.SetLocalScale(s); }, scale, seconds);
}

Tween& ScaleTo(Transform& t, float scale, float seconds) { return ScaleTo(t, Vec2{scale, scale}, seconds); }

Tween& ScaleXTo(Transform& t, float scale, float seconds) {
  // Leaves y as it is now, so this can run together with ScaleYTo.
  const auto set = [&t](float v) { t.SetLocalScale({v, t.LocalScale().y}); };
  return TweenTo<float>(t, [&t] { return t.LocalScale().x; }, set, scale, seconds);
}

Tween& ScaleYTo(Transform& t, float scale, float seconds) {
  const auto set = [&t](float v) { t.SetLocalScale({t.LocalScale().x, v}); };
  return TweenTo<float>(t, [&t] { return t.LocalScale().y; }, set, scale, seconds);
}

Tween& RotateTo(Transform& t, float degrees, float seconds) {
  // Plain numbers, not the shortest way round: from 350 to 10 turns back by 340 degrees, to 370
  // goes on by 20.
  const auto set = [&t](float v) { t.SetLocalRotation(v); };
  return TweenTo<float>(t, [&t] { return t.LocalRotation(); }, set, degrees, seconds);
}

Tween& ShakePosition(Transform& t, float seconds, float strength, float vibrato) {
  return Shake(
      t, seconds, vibrato, Random::Range(0.f, 360.f), [&t] { return t.LocalPosition(); },
      [&t, strength](Vec3 rest, Vec2 offset) { t.SetLocalPosition(rest + Vec3(offset * strength)); });
}

Tween& ShakeRotation(Transform& t, float seconds, float degrees, float vibrato) {
  // A multiple of 180 puts the first point at x = 1 or -1, so the first swing is a strong one to
  // either side; only x is used.
  return Shake(
      t, seconds, vibrato, Random::Range(0, 2) * 180.f, [&t] { return t.LocalRotation(); },
      [&t, degrees](float rest, Vec2 offset) { t.SetLocalRotation(rest + offset.x * degrees); });
}

}  // namespace engine
