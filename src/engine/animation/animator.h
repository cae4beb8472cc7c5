// A state machine for animation: each state has a motion, and parameters decide which state an object is in.
//
//   { "states": { "open":   { "motion": { ... } },
//                 "closed": { "motion": { ... } } },
//     "changes": [ { "to": "closed", "when": [ { "parameter": "closing" } ] },
//                  { "to": "open",   "when": [ { "parameter": "closing", "is": "not" } ] } ],
//     "start": "open" }
//
//   animator.SetBool("closing", true);
//
// The first matching change is taken, at most one per frame and never from a state to itself. A motion's calls go to
// the components of the animator's object.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/motion.h"
#include "engine/assets/asset.h"
#include "engine/objects/component.h"

namespace engine {

struct AnimatorCondition {
  std::string parameter;
  std::string is;  // empty: true or triggered; "not"; or compared with `value`: "greater", "less", "equal"
  float value = 0;

  static auto Fields() {
    return FieldList(Field("parameter", &AnimatorCondition::parameter), Field("is", &AnimatorCondition::is),
                     Field("value", &AnimatorCondition::value));
  }
};

struct AnimatorChange {
  std::string from;  // empty: from any state
  std::string to;
  bool atEnd = false;  // only once the motion has ended
  std::vector<AnimatorCondition> when;

  static auto Fields() {
    return FieldList(Field("from", &AnimatorChange::from), Field("to", &AnimatorChange::to),
                     Field("atEnd", &AnimatorChange::atEnd), Field("when", &AnimatorChange::when));
  }
};

struct AnimatorState {
  Motion motion{};
  float speed = 1;
  std::string animation{};  // played by the Skeleton on the same object, instead of `motion`
  float blend = 0;          // seconds to blend in from the previous pose

  static auto Fields() {
    return FieldList(Field("motion", &AnimatorState::motion), Field("speed", &AnimatorState::speed),
                     Field("animation", &AnimatorState::animation), Field("blend", &AnimatorState::blend));
  }
};

class AnimatorController : public Asset {
 public:
  static auto Fields() {
    return FieldList(Field("states", &AnimatorController::states), Field("changes", &AnimatorController::changes),
                     Field("start", &AnimatorController::start));
  }

  std::map<std::string, AnimatorState> states;
  std::vector<AnimatorChange> changes;
  std::string start;
};

class Animator final : public Component {
 public:
  static auto Fields() {
    return FieldList(Field("controller", &Animator::_controller), Field("realTime", &Animator::_isRealTime),
                     Field("keepState", &Animator::_keepsState));
  }

  // The hash that identifies a parameter or state; the same in every run.
  static int Hash(std::string_view name);

  void SetController(Ref<AnimatorController> controller);
  bool IsRealTime() const { return _isRealTime; }
  void SetRealTime(bool isRealTime) { _isRealTime = isRealTime; }
  void SetSpeed(float speed) { _speed = speed; }

  void SetBool(int parameter, bool value) { SetFloat(parameter, value ? 1.f : 0.f); }
  void SetBool(std::string_view name, bool value) { SetBool(Hash(name), value); }
  void SetInteger(std::string_view name, int value) { SetFloat(name, static_cast<float>(value)); }
  void SetFloat(int parameter, float value) {
    _parameters[parameter] = value;
    _isSettled = false;
  }
  void SetFloat(std::string_view name, float value) { SetFloat(Hash(name), value); }
  void SetTrigger(int parameter) { SetFloat(parameter, Triggered); }  // reset by the change that uses it
  void SetTrigger(std::string_view name) { SetTrigger(Hash(name)); }
  void ResetTrigger(std::string_view name) { SetBool(name, false); }
  float Get(std::string_view name) const;  // 0 until set
  bool GetBool(std::string_view name) const { return Get(name) != 0; }

  const std::string& State() const { return _state; }  // empty before the first one
  float Progress() const { return _player.Progress(); }
  // Throws KeyMissingError for an unknown state.
  void Play(const std::string& state, float progress = 0);

  void OnEnable() override;
  void OnDisable() override;
  void Advance(float seconds);  // for the animation system

 private:
  static constexpr float Triggered = 1e30f;

  bool Fits(const AnimatorChange& change, bool hasEnded) const;
  void TakeChange(bool hasEnded);

  Ref<AnimatorController> _controller;
  bool _isRealTime = false;
  bool _keepsState = false;
  float _speed = 1;
  std::map<int, float> _parameters;
  std::string _state;
  MotionPlayer _player;
  bool _isSettled = false;  // no change matches until a parameter is set or the motion ends
  bool _hadEnded = false;   // whether the motion had ended by then
};

}  // namespace engine
