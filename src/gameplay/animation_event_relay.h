// Makes the character's motions heard: they call out the names of its sounds (app/sound/sound_id.h), such as "step".
#pragma once

#include "app/sound/audio_service.h"
#include "engine/animation/motion.h"

namespace gameplay {

// None for a call that is no sound of the character.
app::SoundId SoundForEvent(const std::string& call);

// Stands beside the animator.
class AnimationEventRelay final : public engine::Component, public engine::HearsMotion {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("sounds", &AnimationEventRelay::_sounds)); }

  void OnMotionCall(const std::string& call) override;

 private:
  engine::Ref<app::AudioService> _sounds;
};

}  // namespace gameplay
