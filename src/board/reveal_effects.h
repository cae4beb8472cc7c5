// The effects of digging a block away: MaskRevealEffect removes it bit by bit, starting on the character's side, and
// TimedAnimatorEffect shows the debris. Both come from pools and return by themselves.
#pragma once

#include <array>
#include <functional>
#include <vector>

#include "app/pools/pooled_object.h"
#include "engine/animation/animator.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/streams/task.h"
#include "foundation/cells/direction.h"

namespace board {

class TimedAnimatorEffect final : public app::PooledObject {
 public:
  struct Placement {
    engine::Vec3 Offset;
    float Angle = 0;  // in degrees
    bool FlipX = false;

    static auto Fields() {
      using engine::Field;
      return engine::FieldList(Field("offset", &Placement::Offset), Field("angle", &Placement::Angle),
                               Field("flipX", &Placement::FlipX));
    }
  };

  static auto Fields() {
    using engine::Field;
    using T = TimedAnimatorEffect;
    return engine::FieldList(Field("visual", &T::_visual), Field("animator", &T::_animator),
                             Field("exitTime", &T::_exitTime), Field("left", &T::_left), Field("down", &T::_down),
                             Field("right", &T::_right));
  }

  // Appears after `delay` seconds, and stays for `delay` + `duration` more.
  void Play(engine::Vec2Int cell, foundation::Direction direction, float delay, float duration);
  void Skip() { _isSkipped = true; }  // if it has not appeared yet, it never will

 private:
  static engine::Task<> RunAsync(engine::Owner& use, TimedAnimatorEffect& effect, float delay, float duration);

  engine::Ref<engine::Transform> _visual;
  engine::Ref<engine::Animator> _animator;  // gets the trigger "exit"
  float _exitTime = 0.5f;                   // how long before its end, in seconds
  Placement _left, _down, _right;
  bool _isSkipped = false;
};

class MaskRevealEffect final : public app::PooledObject {
 public:
  // Crumbs at the edge of the hole: two layers, drawn for digging down and, rotated, for digging sideways.
  struct Frame {
    engine::Ref<engine::Sprite> DownA, SidewaysA, DownB, SidewaysB;
    engine::Ref<engine::Sprite> Mask;  // the part that has been removed

    static auto Fields() {
      using engine::Field;
      return engine::FieldList(Field("downA", &Frame::DownA), Field("sidewaysA", &Frame::SidewaysA),
                               Field("downB", &Frame::DownB), Field("sidewaysB", &Frame::SidewaysB),
                               Field("mask", &Frame::Mask));
    }
  };

  static auto Fields() {
    using engine::Field;
    using M = MaskRevealEffect;
    return engine::FieldList(Field("frames", &M::_frames), Field("downA", &M::_downA),
                             Field("sidewaysA", &M::_sidewaysA), Field("sidewaysB", &M::_sidewaysB),
                             Field("downB", &M::_downB), Field("mask", &M::_mask), Field("down", &M::_rootDown),
                             Field("sideways", &M::_rootSideways));
  }

  using Targets = std::array<engine::Ref<engine::SpriteRenderer>, 3>;  // the effect is placed at the first one

  struct Calls {
    std::function<void()> OnStart;                        // the block begins to disappear
    std::function<void(int frame, int count)> OnFrame{};  // the frame is shown
    std::function<void()> OnEnd;                          // the last frame stays until Stop
  };

  void Play(const Targets& targets, foundation::Direction direction, Calls calls, float playTime, float firstDelay);
  void SetAlpha(float alpha);
  void FadeOut(float seconds);
  void Stop();  // restores the targets and returns to its pool

 private:
  void OnDespawned() override;
  engine::Task<> RunAsync(engine::Scope& use, Calls calls, float playTime, float firstDelay);
  void ShowFrame(const Frame& frame);
  void SetVisible(bool isVisible);
  void SetMaskInteraction(engine::MaskInteraction interaction);

  std::vector<Frame> _frames;
  engine::Ref<engine::SpriteRenderer> _downA, _sidewaysA, _sidewaysB, _downB;
  engine::Ref<engine::SpriteMask> _mask;
  engine::Ref<engine::GameObject> _rootDown, _rootSideways;

  Targets _targets;
  foundation::Direction _direction = foundation::Direction::Down;
  engine::Scope _routine{*this};
};

}  // namespace board
