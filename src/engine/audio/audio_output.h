// Makes sources heard. Until Open nothing sounds and no device is touched, yet clips can be loaded.
#pragma once

#include <cstdint>

#include "engine/audio/audio_clip.h"

namespace engine {

class AudioOutput {
 public:
  static void Open();  // without a device the game plays on in silence, with one log line

  // False while a long clip is still being converted, which the first question begins.
  static bool IsReady(const AudioClip& clip, float pitch);
  // A number for this very sound, or 0 when nothing is heard.
  static std::uint64_t Start(const AudioClip& clip, float time, float pitch, bool isLooping, float volume);
  static bool SetVolume(std::uint64_t sound, float volume);  // false when a louder one has taken its place
  static void Stop(std::uint64_t sound);
  static void SetMuted(bool isMuted);  // all of it; afterwards it goes on where it was

 private:
  friend class AudioClip;
  static void PrepareDecoder();  // decoding needs some open device
};

}  // namespace engine
