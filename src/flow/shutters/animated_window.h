// A shutter: two halves that an animator closes over the whole screen and opens again, with sounds. WindowFactory
// creates it from a prefab.
//
// The shutter that covers scene changes (layer 0) survives the change. Once it has opened on the new scene its work is
// done, and it is destroyed with that scene.
#pragma once

#include "engine/animation/animator.h"
#include "engine/audio/audio_source.h"
#include "engine/ui/canvas.h"
#include "flow/shutters/stack_window.h"

namespace flow {

class WindowStack;

class AnimatedWindow final : public engine::Component, public IStackWindow, public engine::HearsMotion {
 public:
  static auto Fields() {
    using engine::Field;
    using W = AnimatedWindow;
    return engine::FieldList(Field("animator", &W::_animator), Field("showTrigger", &W::_showTrigger),
                             Field("hideTrigger", &W::_hideTrigger), Field("showAtOnceTrigger", &W::_showAtOnceTrigger),
                             Field("hideAtOnceTrigger", &W::_hideAtOnceTrigger), Field("showSeconds", &W::_showSeconds),
                             Field("hideSeconds", &W::_hideSeconds), Field("visible", &W::_visible),
                             Field("audio", &W::_audio), Field("showSound", &W::_showSound),
                             Field("meetSound", &W::_meetSound), Field("hideSound", &W::_hideSound));
  }

  // Registers it on a layer of the stack, until it is destroyed.
  void Attach(WindowStack& stack, int layer);

  const engine::ReadOnlyProperty<StackWindowState>& State() const override { return _state; }
  engine::Task<> ShowAsync(bool atOnce) override;
  engine::Task<> HideAsync(bool atOnce) override;

  void OnMotionCall(const std::string& call) override;  // "Met": the halves touch
  void Awake() override;

 private:
  void Move(const std::string& trigger);
  void PlaySound(const engine::Ref<engine::AudioClip>& sound) const;
  void Leave();

  engine::Ref<engine::Animator> _animator;
  std::string _showTrigger = "show", _hideTrigger = "hide";
  std::string _showAtOnceTrigger = "showAtOnce", _hideAtOnceTrigger = "hideAtOnce";
  float _showSeconds = 0.2f, _hideSeconds = 0.2f;
  engine::Ref<engine::Canvas> _visible;  // on while any part of the window is visible
  engine::Ref<engine::AudioSource> _audio;
  engine::Ref<engine::AudioClip> _showSound, _meetSound, _hideSound;

  engine::Property<StackWindowState> _state;
  WindowStack* _stack = nullptr;
  int _layer = 0;
};

}  // namespace flow
