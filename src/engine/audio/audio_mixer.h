// Volumes for groups of sounds, and snapshots to fade between: quiet in menus, muffled under a dialog. The game's mixer
// is config/AudioMixer.json:
//
//   {"type": "AudioMixer", "groups": {"Music": 0.6, "Effects": 1},
//    "snapshots": {"Normal": {}, "Paused": {"Music": 0.3, "Effects": 0}}}
//
// A snapshot scales the groups that it names and leaves the others as they are.
#pragma once

#include <map>
#include <string>

#include "engine/assets/asset.h"

namespace engine {

class AudioMixer final : public Asset {
 public:
  static auto Fields() {
    return FieldList(Field("groups", &AudioMixer::_groups), Field("snapshots", &AudioMixer::_snapshots));
  }

  AudioMixer() = default;
  AudioMixer(std::map<std::string, float> groups, std::map<std::string, std::map<std::string, float>> snapshots)
      : _groups(std::move(groups)), _snapshots(std::move(snapshots)) {}

  bool HasGroup(const std::string& group) const { return _groups.contains(group); }
  bool HasSnapshot(const std::string& name) const { return _snapshots.contains(name); }
  const std::string& Snapshot() const { return _snapshot; }  // the current one, or the one being faded to

  // Fades in real time. Throws KeyMissingError for an unknown snapshot.
  void TransitionTo(const std::string& snapshot, float seconds);
  float Volume(const std::string& group) const;  // now; 1 for an unknown group

  void SetGroupVolume(const std::string& group, float volume);  // the player's choice, which scales the configured one

 private:
  float Scale(const std::string& snapshot, const std::string& group) const;
  float ScaleNow(const std::string& group) const;

  std::map<std::string, float> _groups;  // as configured
  std::map<std::string, float> _chosen;  // by the player
  std::map<std::string, std::map<std::string, float>> _snapshots;
  std::string _snapshot;
  std::map<std::string, float> _startScales;  // of the groups, when the current transition began
  double _startTime = 0;
  float _duration = 0;
};

// The mixer group of a source. Without a mixer, the source plays at its own volume.
struct AudioGroup {
  Ref<AudioMixer> mixer;
  std::string name;

  static auto Fields() { return FieldList(Field("mixer", &AudioGroup::mixer), Field("name", &AudioGroup::name)); }
  float Volume() const { return mixer ? mixer->Volume(name) : 1; }
  bool operator==(const AudioGroup&) const = default;
};

}  // namespace engine
