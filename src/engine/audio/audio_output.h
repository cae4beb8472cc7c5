// Makes sources heard. Until Open nothing sounds and no device is touched, yet clips can be loaded.
#pragma once

#include "engine/audio/audio_clip.h"

namespace engine {

class AudioOutput {
 public:
  static void Open();  // without a device the game plays on in silence, with one log line

  // A channel, or -1 when nothing sounds.
  static int Start(const AudioClip& clip, float time, float pitch, bool isLooping, float volume);
  static void SetVolume(int channel, float volume);
  static void Stop(int channel);
  static void SetMuted(bool isMuted);  // all of it, while it plays on

 private:
  friend class AudioClip;
  static void PrepareDecoder();  // decoding needs some open device
};

}  // namespace engine
