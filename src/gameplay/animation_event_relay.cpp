/*
 * Turns a call named in a motion into a request to the audio service. Flight is switched on as a
 * lasting sound, other known sounds are played once, and unknown names are dropped.
 */
#include "gameplay/animation_event_relay.h"

#include "engine/assets/component_type.h"

namespace gameplay {

using app::SoundId;

REGISTER_COMPONENT(AnimationEventRelay);

SoundId SoundForEvent(const std::string& call) {
  SoundId sound;
  // Relies on the order of the enum: the character's sounds must stay between Step and Greeting.
  return engine::TryParse(call, sound) && sound >= SoundId::Step && sound <= SoundId::Greeting ? sound : SoundId::None;
}

void AnimationEventRelay::OnMotionCall(const std::string& call) {
  const SoundId sound = SoundForEvent(call);
  if (sound == SoundId::Flight) {
    _sounds->Events.SwitchId.Publish({sound, true});  // it pauses by itself when the calls stop
  } else if (sound != SoundId::None) {
    _sounds->Events.PlayId.Publish(sound);
  }
}

}  // namespace gameplay
