#include "engine/audio/audio_mixer.h"

#include <fmt/format.h>

#include "engine/assets/asset_type.h"
#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/maths.h"

namespace engine {

REGISTER_ASSET(AudioMixer);

void AudioMixer::TransitionTo(const std::string& snapshot, float seconds) {
  if (!HasSnapshot(snapshot)) throw KeyMissingError(fmt::format("the audio mixer has no snapshot \"{}\"", snapshot));
  std::map<std::string, float> scales;
  for (auto& [group, volume] : _groups) scales[group] = volume > 0 ? Volume(group) / volume : 1;
  _startScales = std::move(scales);
  _snapshot = snapshot;
  _startTime = Clock::RealTime();
  _duration = seconds;
}

float AudioMixer::Volume(const std::string& group) const {
  const auto found = _groups.find(group);
  if (found == _groups.end()) return 1;
  const float end = Scale(_snapshot, group);
  const auto start = _startScales.find(group);
  const auto passed = static_cast<float>(Clock::RealTime() - _startTime);
  if (start == _startScales.end() || passed >= _duration) return found->second * end;
  return found->second * Lerp(start->second, end, passed / _duration);
}

void AudioMixer::SetGroupVolume(const std::string& group, float volume) { _groups[group] = Clamp01(volume); }

float AudioMixer::Scale(const std::string& snapshot, const std::string& group) const {
  const auto found = _snapshots.find(snapshot);
  if (found == _snapshots.end()) return 1;
  const auto scale = found->second.find(group);
  return scale == found->second.end() ? 1 : scale->second;
}

}  // namespace engine
