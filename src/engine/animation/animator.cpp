/*
 * Plays the motion of one state at a time and moves between states when the parameters allow it.
 * Each Advance first moves the player, which may send calls to the object's components, and then
 * looks for a change, so a new state begins with the next frame. A motion comes from the state
 * itself or, by name, from the object's Skeleton.
 */
#include "engine/animation/animator.h"

#include <fmt/format.h>

#include "engine/animation/animation_system.h"
#include "engine/animation/skeleton.h"
#include "engine/assets/asset_type.h"
#include "engine/assets/component_type.h"
#include "engine/base/errors.h"

namespace engine {

REGISTER_ASSET(AnimatorController);
REGISTER_COMPONENT(Animator);

// FNV-1a with 32 bits. The cast keeps characters above 127 from being sign-extended into the upper
// bits.
int Animator::Hash(std::string_view name) {
  std::uint32_t hash = 2166136261;
  for (const char c : name) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619;
  return static_cast<int>(hash);
}

void Animator::SetController(Ref<AnimatorController> controller) {
  _controller = controller;
  _state.clear();
  _player.Stop();
  // While the component is not running, the start state is left to OnEnable.
  if (IsRunning() && controller && !controller->start.empty()) Play(controller->start);
}

float Animator::Get(std::string_view name) const {
  const auto found = _parameters.find(Hash(name));
  return found == _parameters.end() ? 0 : found->second;
}

void Animator::Play(const std::string& state, float progress) {
  const auto found = _controller->states.find(state);
  if (found == _controller->states.end()) {
    throw KeyMissingError(
        fmt::format("\"{}\": animator \"{}\" has no state \"{}\"", Name(), _controller->Name(), state));
  }
  _state = state;
  _isSettled = false;
  const auto& [own, speed, animation, blend] = found->second;
  // The player wants seconds: a progress of 0.5 in a motion of 2 seconds starts it at 1.
  if (animation.empty()) return _player.Start(own, _controller, GetObject(), progress * own.length, blend);
  const auto& skeleton = Component::Get<Skeleton>();
  const auto& motion = skeleton.GetMotion(animation);
  _player.Start(motion, skeleton.Data(), GetObject(), progress * motion.length, blend);
}

void Animator::OnEnable() {
  GetSystem<AnimationSystem>().animators.push_back(*this);
  if (_state.empty() || !_keepsState) SetController(_controller);
}

void Animator::OnDisable() { std::erase(GetSystem<AnimationSystem>().animators, Ref(*this)); }

void Animator::Advance(float seconds) {
  if (!_controller || _state.empty()) return;
  // A call may destroy this animator, so it is checked before each further use.
  const Ref<Animator> self = *this;
  const float speed = _speed * _controller->states[_state].speed;
  const bool hasEnded = _player.Advance(seconds * speed, [&](const std::string& call) {
    if (!self) return;
    for (auto* hears : GetObject().FindAll<HearsMotion>()) hears->OnMotionCall(call);
  });
  if (self) TakeChange(hasEnded || Progress() >= 1);
}

bool Animator::Fits(const AnimatorChange& change, bool hasEnded) const {
  // A change to the present state never fits, so a state cannot restart itself this way.
  if (change.to == _state || (!change.from.empty() && change.from != _state) || (change.atEnd && !hasEnded)) {
    return false;
  }
  for (auto& condition : change.when) {
    const float value = Get(condition.parameter);
    const bool holds = condition.is.empty()        ? value != 0
                       : condition.is == "not"     ? value == 0
                       : condition.is == "greater" ? value > condition.value
                       : condition.is == "less"    ? value < condition.value
                                                   : value == condition.value;
    if (!holds) return false;
  }
  return true;
}

void Animator::TakeChange(bool hasEnded) {
  // When nothing fitted last time, the search is skipped, except once when the motion ends, as
  // changes with atEnd can fit only then.
  if (_isSettled && (_hadEnded || !hasEnded)) return;
  for (auto& change : _controller->changes) {
    if (!Fits(change, hasEnded)) continue;
    // Triggers are used up only after the whole change has fitted; other values stay.
    for (auto& condition : change.when) {
      auto& value = _parameters[Hash(condition.parameter)];
      if (value == Triggered) value = 0;
    }
    return Play(change.to);
  }
  _isSettled = true;
  _hadEnded = hasEnded;
}

}  // namespace engine
