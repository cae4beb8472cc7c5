// One sound of an AudioService: when it may be heard, how it begins, and what follows.
#pragma once

#include <optional>
#include <vector>

#include "app/sound/sound_group.h"
#include "app/sound/sound_id.h"
#include "engine/audio/audio_source.h"

namespace app {

enum class SoundType {
  Single,    // one clip, which can be switched on and off
  OneShot,   // any one of the clips, each time
  Scale,     // the next of the clips each time, whoever played the one before; after a pause the first
  Playlist,  // one clip after the other, until the scene ends
};
constexpr auto NamesOf(SoundType) {
  return std::to_array<engine::EnumName<SoundType>>({{SoundType::Single, "single"},
                                                     {SoundType::OneShot, "oneShot"},
                                                     {SoundType::Scale, "scale"},
                                                     {SoundType::Playlist, "playlist"}});
}

struct SoundEntry {
  SoundId Id = SoundId::None;  // several may share one
  SoundGroup Group = SoundGroup::Effects;
  SoundType Type = SoundType::Single;
  std::vector<engine::Ref<engine::AudioClip>> Clips{};
  bool Loops = false;             // a single clip
  bool RestartsOnResume = false;  // else a single clip goes on where it was switched off
  int Chance = 100;               // in percent; 0 also means always
  float Cooldown = 1;             // seconds in which it is not played again, after its delay
  float Delay = 0;
  float FadeIn = 0;
  float PitchRange = 0;  // up and down from 1, by chance
  float AutoPause = 0;   // seconds after which a single clip is switched off, unless somebody switches it on again
  float MinPause = 0;    // between the clips of a list
  float MaxPause = 0;
  float Reach = 0;  // cells beyond the picture at which it can no longer be heard; 0: it is heard everywhere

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

  void Trigger();                  // once, if it may: single clips and one-shots
  void Switch(bool isOn);          // single clips and lists; off makes a list begin anew
  void Stop() { _source.Stop(); }  // a list goes on with its next clip
  bool Update();                   // each frame while it gives true: it fades or moves, or something follows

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
  std::optional<double> _nextClipAt;  // while a list plays
  int _lastClip = -1;
};

}  // namespace app
