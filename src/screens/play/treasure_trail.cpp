/*
 * Sends a burst of sparks from a taken treasure to a fixed point in this component's rectangle.
 * Taken starts a timer, Launch converts the place from world to local coordinates, and Fly moves
 * one copy of the hidden pattern along a curve and destroys it on arrival. The first spark arrives
 * 0.45 + 0.36 = 0.81 seconds after the event, the seventh 6 * 0.025 = 0.15 later.
 */
#include "screens/play/treasure_trail.h"

#include "engine/assets/component_type.h"
#include "engine/assets/instantiate.h"
#include "engine/base/random.h"
#include "engine/streams/timer.h"
#include "engine/tween/transform_tweens.h"
#include "engine/ui/canvas.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(TreasureTrail);

void TreasureTrail::Construct(board::LevelObjectStates& level, CameraRig& cameras) {
  _cameras = &cameras;
  _pattern->GetObject().SetActive(false);
  level.Taken.Subscribe(*this, [this](Vec2 place) {
    constexpr float InTheHand = 0.45f;  // the treasure is held up first
    Timer(InTheHand).Subscribe(*this, [this, place] { Launch(place + Vec2{0, 0.5f}); });
  });
}

void TreasureTrail::Launch(Vec2 from) {
  constexpr int Count = 7;
  const Vec2 start = ScreenToRect(Get<RectTransform>(), _cameras->WorldToScreen(from));
  for (int i = 0; i < Count; ++i) {
    // Shifts the curve's control point at random around the middle between start and origin, so
    // the sparks fan out.
    const Vec2 bend{Random::Range(-120.f, 120.f), Random::Range(-90.f, 30.f)};
    Fly(start, start / 2 + bend, 0.025f * static_cast<float>(i));
  }
}

void TreasureTrail::Fly(Vec2 from, Vec2 bend, float delay) {
  static constexpr Vec2 Panel{0, -28};
  auto& spark = Instantiate(*_pattern, &GetTransform());
  auto& rect = spark.Get<RectTransform>();
  // Placed before it is switched on, so that it never appears where the pattern lies. The copy is
  // inactive like its pattern.
  rect.SetPosition(from);
  spark.GetObject().SetActive(true);
  TweenTo<float>(
      spark, [] { return 0.f; },
      [&rect, from, bend](float t) {
        // Two nested interpolations form a quadratic Bezier curve: it leaves from, is pulled
        // towards bend without touching it, and ends at Panel.
        rect.SetPosition(Lerp(Lerp(from, bend, t), Lerp(bend, Panel, t), t));
        rect.GetTransform().SetLocalScale(Vec2{1, 1} * (1 - 0.5f * t));
      },
      1, 0.36f)
      .SetDelay(delay)
      .SetEase(Ease::InQuad)
      .OnComplete([&spark] { spark.GetObject().Destroy(); });
}

}  // namespace ui
