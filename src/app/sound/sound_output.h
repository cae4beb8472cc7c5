// Sounds that need no position in the world: those of windows and buttons.
//
//   output.PlayClip(WindowSound::Open, _ownSound);
#pragma once

#include "engine/audio/audio_clip.h"
#include "engine/base/enum_names.h"

namespace app {

enum class WindowSound { Open, Close, Click, Won, Lost };
constexpr auto NamesOf(WindowSound) {
  return std::to_array<engine::EnumName<WindowSound>>({{WindowSound::Open, "open"},
                                                       {WindowSound::Close, "close"},
                                                       {WindowSound::Click, "click"},
                                                       {WindowSound::Won, "won"},
                                                       {WindowSound::Lost, "lost"}});
}

class IAudioOutput {
 public:
  virtual ~IAudioOutput() = default;

  // Without a clip, plays the game's default for this kind.
  virtual void PlayClip(WindowSound kind, engine::Ref<engine::AudioClip> clip) = 0;
};

}  // namespace app
