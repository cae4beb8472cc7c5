/*
 * Turns Play calls into voices that keep their own position and borrow a sound from AudioOutput.
 * Begin puts the source on the audio system's list; Animate then calls Advance with the real
 * delta, which moves the voices on through Step and drops the source once nothing plays. The
 * position is counted here and not asked of the output, so a clip also runs to its end when Start
 * returns 0.
 */
#include "engine/audio/audio_source.h"

#include <cmath>
#include <utility>

#include "engine/assets/component_type.h"
#include "engine/audio/audio_output.h"
#include "engine/base/clock.h"
#include "engine/base/maths.h"
#include "engine/objects/system.h"

namespace engine {

REGISTER_COMPONENT(AudioSource);

namespace {

class AudioSystem : public System {
 public:
  void Animate() override {
    std::erase_if(playing, [](AudioSource* source) { return !source->Advance(Clock::RealDelta()); });
  }

  std::vector<AudioSource*> playing;  // only these: each object in a level has a dozen silent ones
};
REGISTER_SYSTEM(AudioSystem, Sound);

}  // namespace

void AudioSource::SetClip(Ref<AudioClip> clip) {
  if (clip == _clip) return;
  End(_main);
  _clip = clip;
}

void AudioSource::SetPitch(float pitch) { _pitch = Max(pitch, 0.01f); }

void AudioSource::SetTime(float seconds) {
  const bool wasPlaying = _main.isPlaying;
  End(_main);
  _main.time = Max(seconds, 0.f);
  if (wasPlaying) Begin(_main);
}

void AudioSource::Play() { PlayDelayed(0); }

// After Pause the main voice is no longer playing but still has its time, so End is skipped and
// the clip goes on from there.
void AudioSource::PlayDelayed(float seconds) {
  if (_main.isPlaying) End(_main);  // starts over
  _main.clip = _clip;
  _main.delay = seconds;
  Begin(_main);
}

void AudioSource::PlayOneShot(const Ref<AudioClip>& clip, float volume) {
  if (!clip) return;
  _oneShots.push_back({.clip = clip, .volume = volume});
  Begin(_oneShots.back());
}

void AudioSource::Pause() {
  const float time = _main.time;
  End(_main);
  _main.time = time;
  for (auto& shot : _oneShots) End(shot);
  _oneShots.clear();
}

void AudioSource::Stop() {
  End(_main);
  for (auto& shot : _oneShots) End(shot);
  _oneShots.clear();
}

bool AudioSource::IsPlaying() const { return _main.isPlaying || !_oneShots.empty(); }

void AudioSource::OnEnable() {
  if (_playsOnAwake) Play();
}

void AudioSource::OnDisable() {
  // The list holds plain pointers, so the source must leave it here. Clearing the flag lets a
  // later Begin add it again.
  if (std::exchange(_isAdvanced, false)) std::erase(GetSystem<AudioSystem>().playing, this);
  Stop();
}

void AudioSource::Begin(Voice& voice) {
  voice.isPlaying = voice.clip && IsRunning();
  // The flag keeps the source in the list once; a second entry would advance it twice per frame.
  if (IsRunning() && !std::exchange(_isAdvanced, true)) GetSystem<AudioSystem>().playing.push_back(this);
}

void AudioSource::End(Voice& voice) {
  AudioOutput::Stop(voice.sound);
  voice.sound = 0;
  voice.isPlaying = false;
  voice.time = 0;
  voice.delay = 0;
}

bool AudioSource::Advance(float seconds) {
  if (_main.isPlaying && !Step(_main, seconds)) End(_main);
  // Backwards, so that erasing shifts only shots that have already been stepped.
  for (std::size_t i = _oneShots.size(); i-- > 0;) {
    if (Step(_oneShots[i], seconds)) continue;
    End(_oneShots[i]);
    _oneShots.erase(_oneShots.begin() + static_cast<std::ptrdiff_t>(i));
  }
  return _isAdvanced = IsPlaying();
}

bool AudioSource::Step(Voice& voice, float seconds) {
  if (!voice.clip) return false;
  if (voice.delay > 0) {
    voice.delay -= seconds;
    if (voice.delay > 0) return true;
    // What the frame has left after the delay is played: 0.1 s of delay and a frame of 0.6 s give
    // 0.5 s.
    seconds = -voice.delay;
  }
  const bool isLooping = _isLooping && &voice == &_main;
  const float length = voice.clip->Length();
  const float volume = _volume * voice.volume * _group.Volume();
  // Also tells whether the voice still has its channel. If not, it starts again at its current
  // time, which skips what was missed.
  if (!AudioOutput::SetVolume(voice.sound, volume)) {
    if (!AudioOutput::IsReady(*voice.clip, _pitch)) return true;  // starts later, but from the beginning
    voice.sound = AudioOutput::Start(*voice.clip, voice.time, _pitch, isLooping, volume);
  }
  voice.time += seconds * _pitch;
  if (voice.time < length) return true;
  if (!isLooping || length <= 0) return false;
  // Keeps the overshoot: 2.1 s in a clip of 2 s becomes 0.1 s. A length of 0 has returned above,
  // as fmod would give NaN.
  voice.time = std::fmod(voice.time, length);
  return true;
}

}  // namespace engine
