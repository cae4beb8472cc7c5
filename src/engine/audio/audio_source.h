// Plays clips. Position and playback state follow our clock, so they work without a sound device. Sounds use real time:
// they go on while the game is paused.
#pragma once

#include <vector>

#include "engine/audio/audio_clip.h"
#include "engine/audio/audio_mixer.h"
#include "engine/objects/component.h"

namespace engine {

class AudioSource final : public Component {
 public:
  static auto Fields() {
    return FieldList(Field("clip", &AudioSource::_clip), Field("group", &AudioSource::_group),
                     Field("volume", &AudioSource::_volume), Field("pitch", &AudioSource::_pitch),
                     Field("loop", &AudioSource::_isLooping), Field("playOnAwake", &AudioSource::_playsOnAwake));
  }

  Ref<AudioClip> Clip() const { return _clip; }
  void SetClip(Ref<AudioClip> clip);  // stops the old one
  const AudioGroup& Group() const { return _group; }
  void SetGroup(AudioGroup group) { _group = std::move(group); }
  float Volume() const { return _volume; }
  void SetVolume(float volume) { _volume = volume; }
  void SetPitch(float pitch);  // takes effect at the next start
  void SetLooping(bool isLooping) { _isLooping = isLooping; }
  float Time() const { return _main.time; }  // in the clip, in seconds
  void SetTime(float seconds);

  void Play();  // resumes after Pause, otherwise starts over
  void PlayDelayed(float seconds);
  void PlayOneShot(const Ref<AudioClip>& clip, float volume = 1);  // in addition to whatever is playing
  void Pause();
  void Stop();
  bool IsPlaying() const;  // its clip or a one-shot

  void OnEnable() override;
  void OnDisable() override;
  bool Advance(float seconds);  // for the audio system; false once nothing is playing

 private:
  struct Voice {
    Ref<AudioClip> clip;
    float time = 0;
    float volume = 1;
    float delay = 0;
    bool isPlaying = false;
    std::uint64_t sound = 0;  // the output's id, while audible
  };

  void Begin(Voice& voice);
  void End(Voice& voice);
  bool Step(Voice& voice, float seconds);  // false when it is over

  Ref<AudioClip> _clip;
  AudioGroup _group;
  float _volume = 1;
  float _pitch = 1;
  bool _isLooping = false;
  bool _playsOnAwake = false;
  bool _isAdvanced = false;  // by the audio system, while anything plays
  Voice _main;
  std::vector<Voice> _oneShots;
};

}  // namespace engine
