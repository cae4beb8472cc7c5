/*
 * Drives one audio source according to the type of its entry. A single clip stays on the source,
 * while the other types draw a clip for each play. Trigger and Switch start sounds and their
 * fades; Update then sets the volume and carries out pauses and playlist changes that have come
 * due, so it must run for as long as it returns true.
 */
#include "app/sound/sound_player.h"

#include <utility>

#include "engine/base/clock.h"
#include "engine/base/maths.h"
#include "engine/base/random.h"
#include "engine/graphics/camera.h"

namespace app {

using engine::Clock;
using engine::Random;

namespace {

// Coins taken in a row climb a scale, although each has its own player.
int NextStep() {
  constexpr double MaxPause = 1.2;
  static int step = 0;
  static double last = 0;
  const double pause = Clock::GameTime() - std::exchange(last, Clock::GameTime());
  // Calls at 10.0, 10.8 and 12.5 give the steps 0, 1 and 0. A negative pause, when game time is
  // behind the static `last`, also starts over.
  step = pause >= 0 && pause < MaxPause ? step + 1 : 0;
  return step;
}

}  // namespace

SoundPlayer::SoundPlayer(SoundEntry entry, engine::AudioSource& source) : _entry(std::move(entry)), _source(source) {
  _source.SetGroup(GetGroup(_entry.Group));
  _source.SetLooping(_entry.Loops);
  // The clips pass through SetClips, although they are already in the entry, so that a single
  // sound gets its clip onto the source.
  SetClips(std::move(_entry.Clips));
}

void SoundPlayer::SetClips(std::vector<engine::Ref<engine::AudioClip>> clips) {
  _entry.Clips = std::move(clips);
  if (Type() == SoundType::Single) _source.SetClip(_entry.Clips.empty() ? nullptr : _entry.Clips.front());
}

void SoundPlayer::Trigger() {
  if (Clock::RealTime() < _readyAt) return;
  if (Type() != SoundType::Playlist) {
    // With a chance of 30, draws from 0 to 29 play. A failed draw leaves _readyAt alone, so the
    // next call may try again at once.
    if (_entry.Chance != 0 && Random::Range(0, 100) >= _entry.Chance) return;
    _source.SetPitch(1 + Random::Range(-_entry.PitchRange, _entry.PitchRange));
    if (Type() == SoundType::Single) {
      _source.PlayDelayed(_entry.Delay);
    } else if (_entry.Delay > 0) {
      _source.SetClip(DrawClip());
      _source.PlayDelayed(_entry.Delay);
    } else {
      _source.PlayOneShot(DrawClip());
    }
  }
  _readyAt = Clock::RealTime() + _entry.Delay + _entry.Cooldown;
  BeginFade();
}

void SoundPlayer::Switch(bool isOn) {
  // Read before anything starts, so that a sound already playing does not fade in again.
  const bool wasHeard = _source.IsPlaying();
  if (Type() == SoundType::Playlist) {
    if (!isOn || !_nextClipAt) PlayNextOfList();
  } else if (Type() == SoundType::Single && !isOn) {
    _source.Pause();
  } else if (Type() == SoundType::Single) {
    // Each call moves the deadline: with 2 seconds, switching on at 10 and again at 11 pauses at
    // 13.
    if (_entry.AutoPause > 0) _pauseAt = Clock::GameTime() + _entry.AutoPause;
    if (!_source.IsPlaying()) {
      if (_entry.RestartsOnResume) _source.SetTime(0);
      _source.Play();
    }
  }
  if (isOn && !wasHeard) BeginFade();
}

bool SoundPlayer::Update() {
  const double now = Clock::GameTime();
  const auto faded = static_cast<float>(now - _fadeStart);
  // Without a fade the comparison fails, which also avoids dividing by 0.
  _source.SetVolume((faded < _entry.FadeIn ? faded / _entry.FadeIn : 1) * Nearness());
  if (_pauseAt && now >= *_pauseAt) {
    _pauseAt.reset();
    _source.Pause();
  }
  if (_nextClipAt && now >= *_nextClipAt) PlayNextOfList();
  // A sound with a reach stays busy while it plays, because its distance from the view can change.
  return faded < _entry.FadeIn || _pauseAt || _nextClipAt || (_entry.Reach > 0 && _source.IsPlaying());
}

void SoundPlayer::PlayNextOfList() {
  // Cleared first, so that an empty list ends the playlist and a later Switch(true) can start it
  // again.
  _nextClipAt.reset();
  const auto clip = DrawClip();
  if (!clip) return;
  _source.PlayOneShot(clip);
  _nextClipAt = Clock::GameTime() + clip->Length() + Random::Range(_entry.MinPause, _entry.MaxPause);
}

// Absent if there is none. Playlists never play a clip twice in a row, unless it is the only one.
engine::Ref<engine::AudioClip> SoundPlayer::DrawClip() {
  const int count = static_cast<int>(_entry.Clips.size());
  if (count == 0) return nullptr;
  if (Type() == SoundType::Scale) {
    int step = NextStep();
    // With five clips, steps 4, 5, 6 and 7 give the indices 4, 3, 4 and 3. With a single clip the
    // formula can give -1, hence the lower limit.
    if (step >= count) step = engine::Max(count - 1 - (step - count + 1) % 2, 0);  // alternates between the last two
    return _entry.Clips[static_cast<std::size_t>(step)];
  }
  int drawn = Random::Range(0, count);
  while (Type() == SoundType::Playlist && count > 1 && drawn == _lastClip) drawn = Random::Range(0, count);
  _lastClip = drawn;
  return _entry.Clips[static_cast<std::size_t>(drawn)];
}

void SoundPlayer::BeginFade() {
  _fadeStart = Clock::GameTime();
  // Sets the volume at once, so that the sound does not begin at an old one before the next
  // Update.
  _source.SetVolume(_entry.FadeIn > 0 ? 0 : Nearness());
}

// 1 within the camera's view. Levels are wide, and all their machines run all the time.
float SoundPlayer::Nearness() const {
  const auto* const camera = engine::Camera::Main();
  if (_entry.Reach <= 0 || !camera) return 1;
  const engine::Vec2 place = _source.GetTransform().Position().XY();
  const engine::Rect view = camera->View();
  const engine::Vec2 low = view.Low() - place, high = place - view.High();
  // On each axis, the distance outside the view, or 0 within it. If the view ends at x = 20, a
  // place at 23 is 3 away; with a reach of 6 the share is 0.5 and the volume 0.25.
  const engine::Vec2 away(engine::Max(engine::Max(low.x, high.x), 0.f), engine::Max(engine::Max(low.y, high.y), 0.f));
  const float share = engine::Clamp01(1 - away.Length() / _entry.Reach);
  return share * share;
}

}  // namespace app
