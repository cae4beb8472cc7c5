/*
 * Plays sounds through sources that it adds to its own object on first use, and controls the
 * mixer's group volumes and snapshots. Opening and closing windows share one source, so a new clip
 * takes the place of the previous one; other kinds are one-shots on the source of their group. The
 * player's choice of volume has an effect only after Construct.
 */
#include "app/sound/audio_mixer_router.h"

#include <algorithm>

#include "app/saved/player_settings.h"
#include "engine/assets/assets.h"
#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"

namespace app {

REGISTER_COMPONENT(AudioMixerRouter);

void AudioMixerRouter::Construct(PlayerSettings& player) {
  auto* const mixer = engine::Assets::Single<engine::AudioMixer>();
  if (!mixer) return;
  player.Number.Subscribe(*this, [mixer](int choice) {
    const float volume = choice == PlayerSettings::Silent ? 0 : 1;
    // The argument of NamesOf only selects the overload. A volume of 1 restores the group's normal
    // loudness.
    for (const auto& [group, name] : NamesOf(SoundGroup())) mixer->SetGroupVolume(std::string(name), volume);
  });
}

void AudioMixerRouter::PlayClip(WindowSound kind, engine::Ref<engine::AudioClip> clip) {
  if (!clip) {
    const auto found = std::ranges::find(_clips, kind, &WindowClip::Kind);
    if (found != _clips.end()) clip = found->Clip;
  }
  if (kind != WindowSound::Open && kind != WindowSound::Close) return PlayOneShot(clip, SoundGroup::Interface);

  // When one window replaces another, only the new one is heard.
  constexpr double Change = 0.4;
  // If a window opened at 10.0, a close at 10.3 is dropped and one at 10.5 is heard.
  if (kind == WindowSound::Close && engine::Clock::RealTime() < _openedAt + Change) return;
  if (kind == WindowSound::Open) _openedAt = engine::Clock::RealTime();
  if (!_ofWindows) {
    _ofWindows = GetObject().Add<engine::AudioSource>();
    _ofWindows->SetGroup(GetGroup(SoundGroup::Interface));
  }
  _ofWindows->SetClip(clip);
  _ofWindows->Play();
}

void AudioMixerRouter::PlayOneShot(const engine::Ref<engine::AudioClip>& clip, SoundGroup group) {
  SourceOf(group).PlayOneShot(clip);
}

void AudioMixerRouter::SwitchSnapshot(SoundMood mood, float seconds) {
  auto* const mixer = engine::Assets::Single<engine::AudioMixer>();
  std::string name = engine::ToText(mood);
  if (mixer && !mixer->HasSnapshot(name)) name = engine::ToText(SoundMood::Normal);
  // Checks again because the mixer may lack the normal snapshot too.
  if (!mixer || !mixer->HasSnapshot(name)) return engine::Log::Error("no audio mixer has the snapshot \"{}\"", name);
  mixer->TransitionTo(name, seconds);
}

engine::AudioSource& AudioMixerRouter::SourceOf(SoundGroup group) {
  const auto index = static_cast<std::size_t>(group);
  // The enum value is the index: Interface, 3, makes room for four sources, and unused ones stay
  // null.
  if (_sources.size() <= index) _sources.resize(index + 1);
  if (!_sources[index]) {
    _sources[index] = GetObject().Add<engine::AudioSource>();
    _sources[index]->SetGroup(GetGroup(group));
  }
  return *_sources[index];
}

}  // namespace app
