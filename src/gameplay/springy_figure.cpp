/*
 * Drives the height of a figure with a damped spring. A jump or a landing only sets the spring's
 * speed, and Update then carries the stretch through its swing and back to rest.
 */
#include "gameplay/springy_figure.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"

namespace gameplay {

REGISTER_COMPONENT(SpringyFigure);

void SpringyFigure::Wire(const CharacterBody& body) {
  body.AnimationKind.Subscribe(*this, [this](MotionKind kind) {
    if (kind == MotionKind::Jump) _stretching = 3;
  });
  body.Events.Subscribe(*this, [this](const CharacterEvent& event) {
    if (const auto* landing = std::get_if<LandingEvent>(&event)) Land(landing->Height);
  });
}

void SpringyFigure::Land(float height) {
  constexpr float Step = 0.3f;  // anything lower is not a fall
  if (height < Step) return;
  // Negative, so it squashes. A fall of 2 cells gives -4.5, halfway between 3 and 6.
  _stretching = -engine::Lerp(3.f, 6.f, height / 4);
  if (_sounds) _sounds->Events.PlayId.Publish(app::SoundId::Land);
}

void SpringyFigure::Update() {
  constexpr float Stiffness = 500, Damping = 26;
  const float seconds = engine::Min(engine::Clock::GameDelta(), 0.02f);  // the spring is unstable in longer steps
  _stretching -= (Stiffness * _stretch + Damping * _stretching) * seconds;
  _stretch += _stretching * seconds;
  // Wider when lower: a stretch of -0.1 gives 1.07 by 0.9.
  GetTransform().SetLocalScale({1 - 0.7f * _stretch, 1 + _stretch});
}

}  // namespace gameplay
