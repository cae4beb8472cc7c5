// Plays sounds on a device. Before Open nothing is audible and no device is used, but clips can be loaded.
#pragma once

#include <cstdint>

#include "engine/audio/audio_clip.h"

namespace engine {

class AudioOutput {
 public:
  static void Open();  // without a device, logs a warning and stays silent

  // False while a long clip is still being converted; the first call starts that.
  static bool IsReady(const AudioClip& clip, float pitch);
  // Returns an id for this playback, or 0 if nothing is audible.
  static std::uint64_t Start(const AudioClip& clip, float time, float pitch, bool isLooping, float volume);
  static bool SetVolume(std::uint64_t sound, float volume);  // false once a louder sound has taken its channel
  static void Stop(std::uint64_t sound);
  static void SetMuted(bool isMuted);  // all sounds; they resume where they were

 private:
  friend class AudioClip;
  static void PrepareDecoder();  // decoding needs some open device
};

}  // namespace engine
