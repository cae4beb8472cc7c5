// The sounds of one thing, the character or a whole scene. Whoever is near asks for them by what they mean.
//
//   _sounds->Events.PlayId.Publish(SoundId::Landing);
//   _sounds->Events.SwitchId.Publish({SoundId::Rolling, true});
//
// A prefab with these sounds stands below the thing: {"prefab": "sounds/things"}.
#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "app/sound/sound_player.h"
#include "engine/streams/subject.h"

namespace app {

// Gives a single clip or a list of clips to play from now on.
struct AudioRequest {
  SoundId Id = SoundId::None;
  std::vector<engine::Ref<engine::AudioClip>> Clips;
  bool IsPlayed = false;  // at once
};

struct AudioEvents {
  engine::Subject<bool> SoundEnabled;  // false stops what is heard now
  engine::Subject<SoundId> PlayId;
  engine::Subject<std::pair<SoundId, bool>> SwitchId;
  engine::Subject<AudioRequest> Requests;
};

class AudioService final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("entries", &AudioService::_entries)); }

  AudioEvents Events;

  void Awake() override;
  void Start() override;  // begins the lists Air and Depth
  void Update() override;

 private:
  // Calls `act` with each player of a sound.
  template <class F>
  void ForEach(SoundId id, F act);
  void Handle(const AudioRequest& request);

  std::vector<SoundEntry> _entries;
  std::vector<std::unique_ptr<SoundPlayer>> _players;  // of the entries, once they are asked for
  std::vector<SoundPlayer*> _busy;                     // of a dozen hardly one
};

}  // namespace app
