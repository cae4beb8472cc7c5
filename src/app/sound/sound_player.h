// One sound of an AudioService: when it may play, how it starts, and what follows.
#pragma once

#include <optional>
#include <vector>

#include "app/sound/sound_group.h"
#include "app/sound/sound_id.h"
#include "engine/audio/audio_source.h"

namespace app {

enum class SoundType {
  Single,    // one clip, which can be switched on and off
  OneShot,   // a random clip each time
  Scale,     // the next clip each time, whichever player played the last one; starts over after a pause
  Playlist,  // one clip after the other, until the scene ends
};
constexpr auto NamesOf(SoundType) {
  return std::to_array<engine::EnumName<SoundType>>({{SoundType::Single, "single"},
                                                     {SoundType::OneShot, "oneShot"},
                                                     {SoundType::Scale, "scale"},
                                                     {SoundType::Playlist, "playlist"}});
}

struct SoundEntry {
  SoundId Id = SoundId::None;  // several entries may share one
  SoundGroup Group = SoundGroup::Effects;
  SoundType Type = SoundType::Single;
  std::vector<engine::Ref<engine::AudioClip>> Clips{};
  bool Loops = false;             // single clips only
  bool RestartsOnResume = false;  // otherwise a single clip resumes where it was paused
  int Chance = 100;               // in percent; 0 also means always
  float Cooldown = 1;             // seconds until it can play again, after its delay
  float Delay = 0;
  float FadeIn = 0;
  float PitchRange = 0;  // random variation, up and down from 1
  float AutoPause = 0;   // seconds after which a single clip is paused, unless it is switched on again
  float MinPause = 0;    // between the clips of a playlist
  float MaxPause = 0;
  float Reach = 0;  // cells beyond the visible area at which it becomes inaudible; 0: audible everywhere

  static auto Fields() {
    using engine::ByName;
    using engine::Field;
    using engine::SavedAs;
    using S = SoundEntry;
    return engine::FieldList(Field("id", &S::Id, SavedAs<ByName>), Field("group", &S::Group, SavedAs<ByName>),
                             Field("type", &S::Type, SavedAs<ByName>), Field("clips", &S::Clips),
                             Field("loops", &S::Loops), Field("restartsOnResume", &S::RestartsOnResume),
                             Field("chance", &S::Chance), Field("cooldown", &S::Cooldown), Field("delay", &S::Delay),
                             Field("fadeIn", &S::FadeIn), Field("pitchRange", &S::PitchRange),
                             Field("autoPause", &S::AutoPause), Field("minPause", &S::MinPause),
                             Field("maxPause", &S::MaxPause), Field("reach", &S::Reach));
  }
};

class SoundPlayer {
 public:
  SoundPlayer(SoundEntry entry, engine::AudioSource& source);

  SoundId Id() const { return _entry.Id; }
  SoundType Type() const { return _entry.Type; }
  void SetClips(std::vector<engine::Ref<engine::AudioClip>> clips);

  void Trigger();                  // once, if allowed: single clips and one-shots
  void Switch(bool isOn);          // single clips and playlists; off makes a playlist start its next clip
  void Stop() { _source.Stop(); }  // a playlist continues with its next clip
  bool Update();                   // call each frame until it returns false: nothing fades, moves or follows any more

 private:
  void PlayNextOfList();
  engine::Ref<engine::AudioClip> DrawClip();
  void BeginFade();
  float Nearness() const;

  SoundEntry _entry;
  engine::AudioSource& _source;
  double _readyAt = 0;  // in real time; the others are in game time
  double _fadeStart = 0;
  std::optional<double> _pauseAt;
  std::optional<double> _nextClipAt;  // while a playlist is playing
  int _lastClip = -1;
};

}  // namespace app
