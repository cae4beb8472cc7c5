// Plays the sounds that the character's motions call for by name, such as "step" (app/sound/sound_id.h).
#pragma once

#include "app/sound/audio_service.h"
#include "engine/animation/motion.h"

namespace gameplay {

// SoundId::None if the call is not one of the character's sounds.
app::SoundId SoundForEvent(const std::string& call);

// Belongs on the same object as the Animator.
class AnimationEventRelay final : public engine::Component, public engine::HearsMotion {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("sounds", &AnimationEventRelay::_sounds)); }

  void OnMotionCall(const std::string& call) override;

 private:
  engine::Ref<app::AudioService> _sounds;
};

}  // namespace gameplay
