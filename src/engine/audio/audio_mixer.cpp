/*
 * Computes a group's volume as the product of the configured volume, the player's choice and the
 * scale of the current snapshot. TransitionTo stores the scales of the moment, and Volume moves
 * from them to the new ones as real time passes, without any update per frame.
 */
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
  // Must come before the members change, since ScaleNow reads them; a fade begun during another
  // one thus starts where that one stood.
  for (const auto& [group, volume] : _groups) scales[group] = ScaleNow(group);
  _startScales = std::move(scales);
  _snapshot = snapshot;
  _startTime = Clock::RealTime();
  _duration = seconds;
}

float AudioMixer::Volume(const std::string& group) const {
  const auto found = _groups.find(group);
  if (found == _groups.end()) return 1;
  const auto chosen = _chosen.find(group);
  // For example, 0.6 configured, 0.5 chosen and a scale of 0.3 give 0.09.
  return found->second * (chosen == _chosen.end() ? 1 : chosen->second) * ScaleNow(group);
}

float AudioMixer::ScaleNow(const std::string& group) const {
  const float end = Scale(_snapshot, group);
  const auto start = _startScales.find(group);
  const auto passed = static_cast<float>(Clock::RealTime() - _startTime);
  // A duration of 0 ends here too, before the division.
  if (start == _startScales.end() || passed >= _duration) return end;
  return Lerp(start->second, end, passed / _duration);
}

void AudioMixer::SetGroupVolume(const std::string& group, float volume) { _chosen[group] = Clamp01(volume); }

float AudioMixer::Scale(const std::string& snapshot, const std::string& group) const {
  const auto found = _snapshots.find(snapshot);
  if (found == _snapshots.end()) return 1;
  const auto scale = found->second.find(group);
  return scale == found->second.end() ? 1 : scale->second;
}

}  // namespace engine
