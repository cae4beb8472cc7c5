// Base of switches and of the gates they open. A channel connects them; its color, shown on each of them, tells players
// which switch opens which gate.
//
//   class Valve final : public ChannelMechanic {
//     void OnInitialized() override { DeclareChannel(); }
//     void Turn() { Signal(true); }                                      // gates of the same channel open
//   };
#pragma once

#include <array>
#include <vector>

#include "app/sound/audio_service.h"
#include "engine/animation/animator.h"
#include "engine/graphics/sprite_renderer.h"
#include "world/world_mechanic.h"

namespace gameplay {

inline constexpr std::array<engine::Color, 5> ChannelPalette{{{0.91f, 0.43f, 0.45f},
                                                              {0.86f, 0.69f, 0.27f},
                                                              {0.51f, 0.69f, 0.35f},
                                                              {0.30f, 0.74f, 0.89f},
                                                              {0.82f, 0.52f, 0.90f}}};

class ChannelMechanic : public world::WorldMechanic {
 public:
  static auto Fields() {
    using engine::Field;
    using C = ChannelMechanic;
    return engine::FieldList(WorldMechanic::Fields(), Field("colored", &C::_colored), Field("animator", &C::_animator),
                             Field("sounds", &C::_sounds));
  }

  int Channel() const { return _channel; }

 protected:
  void DeclareChannel();

  // Holds the channel on, or releases it. A destroyed mechanism releases it by itself: otherwise its gates would never
  // close.
  void Signal(bool isOn);
  void OnDestroy() override;

  // Both are optional.
  void Play(app::SoundId sound) const;
  engine::Ref<engine::Animator> GetAnimator() const { return _animator; }
  engine::Ref<app::AudioService> Sounds() const { return _sounds; }

 private:
  std::vector<engine::Ref<engine::SpriteRenderer>> _colored;
  engine::Ref<engine::Animator> _animator;
  engine::Ref<app::AudioService> _sounds;
  int _channel = 0;
  bool _isHolding = false;
};

}  // namespace gameplay
