// The sounds of one object, the character or a whole scene. Other components request them by meaning.
//
//   _sounds->Events.PlayId.Publish(SoundId::Landing);
//   _sounds->Events.SwitchId.Publish({SoundId::Rolling, true});
//
// A prefab with these sounds is placed under the object: {"prefab": "sounds/things"}.
#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "app/sound/sound_player.h"
#include "engine/streams/subject.h"

namespace app {

// Replaces the clips of a single clip or a playlist.
struct AudioRequest {
  SoundId Id = SoundId::None;
  std::vector<engine::Ref<engine::AudioClip>> Clips;
  bool IsPlayed = false;  // immediately
};

struct AudioEvents {
  engine::Subject<bool> SoundEnabled;  // false stops everything that is playing
  engine::Subject<SoundId> PlayId;
  engine::Subject<std::pair<SoundId, bool>> SwitchId;
  engine::Subject<AudioRequest> Requests;
};

class AudioService final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("entries", &AudioService::_entries)); }

  AudioEvents Events;

  void Awake() override;
  void Start() override;  // starts the playlists Air and Depth
  void Update() override;

 private:
  // Calls `act` with each player of the sound.
  template <class F>
  void ForEach(SoundId id, F act);
  void Handle(const AudioRequest& request);

  std::vector<SoundEntry> _entries;
  std::vector<std::unique_ptr<SoundPlayer>> _players;  // for the entries, created on first use
  std::vector<SoundPlayer*> _busy;                     // rarely more than one of a dozen
};

}  // namespace app
