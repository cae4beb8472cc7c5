// The groups whose volume is set separately, and the moods between which all of them fade. The volumes of both are in
// content/config/AudioMixer.json, under these names.
#pragma once

#include "engine/audio/audio_mixer.h"
#include "engine/base/enum_names.h"

namespace app {

enum class SoundGroup { Effects, Character, Ambience, Interface };
constexpr auto NamesOf(SoundGroup) {
  return std::to_array<engine::EnumName<SoundGroup>>({{SoundGroup::Effects, "effects"},
                                                      {SoundGroup::Character, "character"},
                                                      {SoundGroup::Ambience, "ambience"},
                                                      {SoundGroup::Interface, "interface"}});
}

enum class SoundMood { Normal, Paused, Muffled };
constexpr auto NamesOf(SoundMood) {
  return std::to_array<engine::EnumName<SoundMood>>(
      {{SoundMood::Normal, "normal"}, {SoundMood::Paused, "paused"}, {SoundMood::Muffled, "muffled"}});
}

engine::AudioGroup GetGroup(SoundGroup group);  // for AudioSource::SetGroup; Effects if the mixer lacks it

}  // namespace app
