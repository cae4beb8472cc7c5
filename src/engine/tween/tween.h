// A tween moves a value to an end value over time. It is owned by its target and ends with it. It moves only in its own
// step of the frame, so no tween completes inside the call that creates it.
//
//   ScaleTo(box.GetTransform(), 1.2f, 0.3f).SetEase(Ease::OutBack).OnComplete([this] { Open(); });
//
//   Sequence& s = NewSequence(*this);
//   s.Append(MoveTo(lid, up, 0.2f)).Join(ScaleTo(lid, 1.1f, 0.2f)).AppendCallback([this] { Chime(); });
//   _opening = s;  // a Ref<Tween>: absent as soon as the sequence has ended
//   Kill(_opening);
//
// The start value is read when the tween starts to move: after its delay, or at its turn in a sequence. A tween for a
// target that has ended never moves, and is logged. Even a tween that has ended may be used until the end of the frame;
// keep a Ref for longer.
//
// Game time is the default, OutQuad the default ease.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/base/vec.h"
#include "engine/objects/object.h"
#include "engine/streams/owner.h"
#include "engine/tween/ease.h"

namespace engine {

enum class LoopStyle {
  Restart,
  Yoyo,         // there and back: two loops
  Incremental,  // each loop goes on from where the last one ended
};

class Tween : public Object, public Life {
 public:
  Tween& SetEase(Ease ease);
  Tween& SetDelay(float seconds);
  Tween& SetLoops(int count, LoopStyle style = LoopStyle::Restart);  // -1: without end
  Tween& SetRealTime(bool isRealTime = true);                        // goes on while the game is paused
  Tween& OnStep(std::function<void()> call);                         // after each movement
  Tween& OnComplete(std::function<void()> call);                     // not when it is killed

  float Duration() const { return _duration; }  // of one loop
  void JumpTo(float seconds);                   // time within the tween, without the delay; continues from there
  void Complete();                              // jumps to the end and completes; an endless one stops where it is
  void Kill() { End(); }                        // stops where it is

 protected:
  Tween(Owner& target, float duration);
  virtual void Begin() = 0;                               // the first time that it moves
  virtual void Show(float from, float to, int loop) = 0;  // moves from one time in a loop to another
  virtual void Rewind() {}                                // before a new loop that starts over
  float Progress(float time) const;                       // eased, exactly 1 at the end
  void OnEnd() override;

  float _duration;
  LoopStyle _loopStyle = LoopStyle::Restart;

 private:
  friend class Sequence;
  friend class TweenSystem;

  double Length() const;  // in total, for its place in a sequence
  void Advance(float seconds);
  // Moves to `time`, which includes the delay. True when it is over.
  bool Reach(double time);

  const Owner* _target;
  Ease _ease = Ease::OutQuad;
  float _delay = 0;
  int _loops = 1;
  bool _isRealTime = false;
  bool _isNested = false;
  bool _hasBegun = false;
  double _time = 0;      // including the delay
  double _reached = -1;  // the same, as last shown
  float _shown = -1;     // time in the current loop; before the start at first
  int _loop = 0;
  std::shared_ptr<const std::function<void()>> _onStep;  // may be replaced while it runs
  std::function<void()> _onComplete;
};

// Do nothing if it has ended.
void Kill(const Ref<Tween>& tween);
void Complete(const Ref<Tween>& tween);
// Kills all tweens that were made for exactly this target, except those inside a sequence.
void KillTweens(const Owner& target);

// T is float, Vec2, Vec3 or Color.
template <class T>
Tween& TweenTo(Owner& target, std::function<T()> get, std::function<void(T)> set, T end, float seconds);
// Jumps to `start` at once, before any delay, and moves back to the value found there.
template <class T>
Tween& TweenFrom(Owner& target, std::function<T()> get, std::function<void(T)> set, T start, float seconds);

// Tweens and calls on one timeline. They end with it.
class Sequence final : public Tween {
 public:
  Sequence& Append(Tween& tween);  // at the end
  Sequence& Join(Tween& tween);    // at the same time as the one added last
  Sequence& Insert(float at, Tween& tween);
  Sequence& AppendInterval(float seconds);
  Sequence& AppendCallback(std::function<void()> call);
  Sequence& InsertCallback(float at, std::function<void()> call);

 private:
  friend Sequence& NewSequence(Owner& target);

  struct Part {
    float start, end;
    Ref<Tween> tween;
    std::function<void()> call;
  };

  using Tween::Tween;
  Sequence& Add(Part part);
  void Begin() override {}
  void Show(float from, float to, int loop) override;
  void Rewind() override;
  void OnEnd() override;

  std::vector<Part> _parts;  // by start, then in the order in which they were added
  float _lastStart = 0;
};

Sequence& NewSequence(Owner& target);  // linear by default

}  // namespace engine
