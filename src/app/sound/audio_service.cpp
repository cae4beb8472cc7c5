/*
 * Turns published events into calls to sound players, matched to the entries by index. Awake must
 * size the player list before any event arrives, since ForEach creates a missing player and its
 * source in place. Each player that is addressed joins the busy list, and Update advances it there
 * until it has nothing left to do.
 */
#include "app/sound/audio_service.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/base/log.h"

namespace app {

REGISTER_COMPONENT(AudioService);

void AudioService::Awake() {
  _players.resize(_entries.size());
  Events.SoundEnabled.Subscribe(*this, [this](bool isEnabled) {
    if (isEnabled) return;
    for (const auto& player : _players) {
      if (player) player->Stop();
    }
  });
  Events.PlayId.Subscribe(*this, [this](SoundId id) { ForEach(id, [](SoundPlayer& player) { player.Trigger(); }); });
  Events.SwitchId.Subscribe(*this, [this](const std::pair<SoundId, bool>& change) {
    ForEach(change.first, [&](SoundPlayer& player) { player.Switch(change.second); });
  });
  Events.Requests.Subscribe(*this, [this](const AudioRequest& request) { Handle(request); });
}

void AudioService::Start() {
  for (const SoundId id : {SoundId::Depth, SoundId::Air}) {
    ForEach(id, [](SoundPlayer& player) {
      // Air may also be a single clip, which must not start by itself.
      if (player.Type() == SoundType::Playlist) player.Switch(true);
    });
  }
}

void AudioService::Update() {
  // A player dropped here is still owned by _players and returns with its next event.
  std::erase_if(_busy, [](SoundPlayer* player) { return !player->Update(); });
}

template <class F>
void AudioService::ForEach(SoundId id, F act) {
  for (std::size_t i = 0; i < _entries.size(); ++i) {
    if (_entries[i].Id != id) continue;
    auto& player = _players[i];
    // The player receives a copy of the entry, so replacing its clips later leaves _entries
    // unchanged.
    if (!player) player = std::make_unique<SoundPlayer>(_entries[i], GetObject().Add<engine::AudioSource>());
    act(*player);
    if (std::ranges::find(_busy, player.get()) == _busy.end()) _busy.push_back(player.get());
  }
}

void AudioService::Handle(const AudioRequest& request) {
  ForEach(request.Id, [&](SoundPlayer& player) {
    if (player.Type() == SoundType::OneShot) {
      // Ends only this player's turn; other entries with the same id are still handled.
      return engine::Log::Error("sound \"{}\" of \"{}\": the clips of one-shots cannot be replaced",
                                engine::ToText(request.Id), Name());
    }
    player.SetClips(request.Clips);
    if (request.IsPlayed) player.Switch(true);
  });
}

}  // namespace app
