// Sounds that need no position in the world, and the mood of all others.
//
//   router.PlayOneShot(_coin, SoundGroup::Effects);
//   router.SwitchSnapshot(SoundMood::Paused, 0.3f);
#pragma once

#include <vector>

#include "app/sound/sound_group.h"
#include "app/sound/sound_output.h"
#include "engine/audio/audio_source.h"

namespace app {

class PlayerSettings;

class AudioMixerRouter final : public engine::Component, public IAudioOutput {
 public:
  struct WindowClip {
    WindowSound Kind = WindowSound::Open;
    engine::Ref<engine::AudioClip> Clip;

    static auto Fields() {
      return engine::FieldList(engine::Field("kind", &WindowClip::Kind, engine::SavedAs<engine::ByName>),
                               engine::Field("clip", &WindowClip::Clip));
    }
  };

  static auto Fields() { return engine::FieldList(engine::Field("clips", &AudioMixerRouter::_clips)); }

  void Construct(PlayerSettings& player);

  void PlayClip(WindowSound kind, engine::Ref<engine::AudioClip> clip) override;
  void PlayOneShot(const engine::Ref<engine::AudioClip>& clip, SoundGroup group);
  void SwitchSnapshot(SoundMood mood, float seconds);  // falls back to the normal one if the mixer lacks it

 private:
  engine::AudioSource& SourceOf(SoundGroup group);

  std::vector<WindowClip> _clips;
  std::vector<engine::Ref<engine::AudioSource>> _sources;  // one per group, once it is used
  engine::Ref<engine::AudioSource> _ofWindows;             // for windows that open and close
  double _openedAt = -1;
};

}  // namespace app
