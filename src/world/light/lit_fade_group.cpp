/*
 * Turns the registry's list of visible lights into the alpha of renderers and the activity of
 * objects. Each new list updates one flag, a second flag derived from it decides what is shown,
 * and only a change of that one starts a fade.
 */
#include "world/light/lit_fade_group.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "world/light/light_registry.h"
#include "world/light/light_source.h"
#include "world/mechanic_state.h"
#include "world/world_mechanic.h"

namespace world {

REGISTER_COMPONENT(LitFadeGroup);

void LitFadeGroup::Construct(LightRegistry& registry) {
  SetAlpha(0);
  SetActiveAll(false);
  registry.VisibleSources().Subscribe(
      *this, [this](const std::vector<LightSource*>& sources) { _isLit.Set(IsNearAny(sources)); });
  if (!Find<WorldMechanic>()) {
    _isShown.Follow(*this, _isLit);
  } else {
    const auto& isPlayed = foundation::ZerrelExtensions::FromComponent<MechanicState>(*this)->IsActive;
    // Without light, a mechanism that is not active is shown, and an active one is hidden.
    _isShown.Follow(*this, engine::CombineLatest(_isLit, isPlayed).Select([](bool isLit, bool isPlayedNow) {
      return isLit || !isPlayedNow;
    }));
  }
  _isShown.Changes().Subscribe(*this, [this](bool isShown) { isShown ? Show() : Hide(); });
  // A mechanism that is not active yet counts as shown from the outset, without any change to
  // report it.
  if (_isShown.Value()) Show();
}

bool LitFadeGroup::IsNearAny(const std::vector<LightSource*>& sources) const {
  constexpr float Rim = 0.5f;  // where the light fades
  const engine::Vec2 place = (_anchor ? *_anchor : GetTransform()).Position().XY();
  return std::ranges::any_of(sources, [place](const LightSource* source) {
    return Distance(source->Position.Value(), place) < source->Radius.Value() + Rim;
  });
}

void LitFadeGroup::Show() {
  SetActiveAll(true);
  FadeTo(1);
}

void LitFadeGroup::Hide() {
  // The objects stay active until the fade has ended, or they would vanish at once.
  FadeTo(0).OnComplete([this] { SetActiveAll(false); });
}

engine::Tween& LitFadeGroup::FadeTo(float alpha) {
  // A fade-out still under way would otherwise end by deactivating what Show has just activated.
  // The new fade starts from the current alpha, so turning back halfway causes no jump.
  Kill(_tween);
  auto& tween = engine::TweenTo<float>(*this, [this] { return _alpha; }, [this](float a) { SetAlpha(a); }, alpha, 0.3f);
  _tween = tween;
  return tween;
}

void LitFadeGroup::SetAlpha(float alpha) {
  _alpha = alpha;
  for (const auto& renderer : _renderers) renderer->SetAlpha(alpha);
}

void LitFadeGroup::SetActiveAll(bool isActive) {
  for (const auto& object : _objects) object->SetActive(isActive);
}

}  // namespace world
