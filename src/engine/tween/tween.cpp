/*
 * Moves values over time, frame by frame, and arranges such movements on a timeline.
 * TweenSystem::Animate advances the tweens that are not nested; Advance adds up the time, and
 * Reach turns it into a loop and a time within that loop. The virtual Show applies it: ValueTween
 * calls its setter, while Sequence passes the time on to the Reach of its parts. Callbacks may
 * kill or change the very tween that is running, so a Ref to itself is tested before going on. An
 * ended tween waits in the Ended ring and is freed at the next Animate.
 */
#include "engine/tween/tween.h"

#include <algorithm>
#include <cmath>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/tween/tween_system.h"

namespace engine {
namespace {

template <class T>
T Between(T from, T to, float t) {
  // Returns `to` itself at the end, as the sum could be off by rounding.
  return t == 1 ? to : from + (to - from) * t;  // may overshoot
}
Color Between(const Color& from, const Color& to, float t) {
  return {Between(from.r, to.r, t), Between(from.g, to.g, t), Between(from.b, to.b, t), Between(from.a, to.a, t)};
}

template <class T>
class ValueTween final : public Tween {
 public:
  ValueTween(Owner& target, std::function<T()> get, std::function<void(T)> set, T end, float seconds)
      : Tween(target, seconds), _get(std::move(get)), _set(std::move(set)), _end(end) {}

  void StartFrom(T start) {
    // Read before _set changes the value, or the tween would end where it starts.
    _end = _get();
    _start = start;
    _isFrom = true;
    _set(start);
  }

 private:
  void Begin() override {
    if (!_isFrom) _start = _get();
  }

  void Show(float, float to, int loop) override {
    const float progress = Progress(to);
    if (_loopStyle != LoopStyle::Incremental || loop == 0) {
      _set(Between(_start, _end, progress));
    } else {
      const auto shift = static_cast<float>(loop);
      // Loop 2 of a tween from 0 to 1 runs from 2 to 3.
      _set(Between(Between(_start, _end, shift), Between(_start, _end, shift + 1), progress));
    }
  }

  std::function<T()> _get;
  std::function<void(T)> _set;
  T _start{}, _end;
  bool _isFrom = false;
};

// Tweens that have ended, to be freed in the next frame: the caller still configures one whose target has ended.
Link& Ended() {
  static Link* const ring = new Link;  // never destroyed: tweens may outlast it at exit
  return *ring;
}

void FreeEnded() {
  while (!Ended().IsAlone()) delete static_cast<Life*>(Ended().Next());
}

}  // namespace

REGISTER_SYSTEM(TweenSystem, Tweens);

TweenSystem::~TweenSystem() { FreeEnded(); }

void TweenSystem::Animate() {
  FreeEnded();
  // Tweens made in the meantime move in the next frame.
  const auto count = _tweens.size();
  // By index and with a fixed count, since callbacks may add tweens and so move the vector's
  // elements.
  for (std::size_t i = 0; i < count; ++i) {
    auto* tween = _tweens[i].Get();
    if (!tween || tween->_isNested) continue;
    const Running running;
    try {
      tween->Advance(tween->_isRealTime ? Clock::RealDelta() : Clock::GameDelta());
    } catch (...) {
      Log::Exception(std::current_exception(), "a tween");
      // Otherwise it could throw again in every frame. The other tweens go on.
      Kill(_tweens[i]);
    }
  }
  // Only after the loop, so that its indices stay valid. A nested tween is dropped for good: from
  // now on its sequence moves it.
  std::erase_if(_tweens, [](const Ref<Tween>& tween) { return !tween || tween->_isNested; });
}

void TweenSystem::KillAll(const Owner& target) {
  // Over a copy, so that the loop does not depend on changes to _tweens while a tween ends.
  for (auto& ref : std::vector(_tweens)) {
    auto* tween = ref.Get();
    if (tween && tween->_target == &target && !tween->_isNested) tween->Kill();
  }
}

// --- Tween

Tween::Tween(Owner& target, float duration) : _duration(Max(duration, 0.f)), _target(&target) {
  GetSystem<TweenSystem>().Add(*this);
  if (target.HasEnded()) Log::Warning("a tween was created for an owner that has ended: it will not run");
  target.Add(*this);
}

Tween& Tween::SetEase(Ease ease) {
  _ease = ease;
  return *this;
}

Tween& Tween::SetDelay(float seconds) {
  _delay = Max(seconds, 0.f);
  return *this;
}

Tween& Tween::SetLoops(int count, LoopStyle style) {
  // Any negative count means without end.
  _loops = count == 0 ? 1 : count;
  _loopStyle = style;
  return *this;
}

Tween& Tween::SetRealTime(bool isRealTime) {
  _isRealTime = isRealTime;
  return *this;
}

Tween& Tween::OnStep(std::function<void()> call) {
  // Shared, so that Reach can keep the function alive while it replaces itself; an empty one
  // becomes null, which Reach skips.
  _onStep = call ? std::make_shared<const std::function<void()>>(std::move(call)) : nullptr;
  return *this;
}

Tween& Tween::OnComplete(std::function<void()> call) {
  _onComplete = std::move(call);
  return *this;
}

float Tween::Progress(float time) const {
  // The first test also catches a duration of 0, before the division.
  return time >= _duration ? 1 : time <= 0 ? 0 : Eased(_ease, time / _duration);
}

// A double, so that rounding does not keep a tween from reaching its end.
double Tween::Length() const { return _delay + static_cast<double>(_duration) * Max(_loops, 1); }

void Tween::Advance(float seconds) {
  _time += seconds;
  const Ref<Tween> self = *this;
  // OnComplete has already run inside Reach and may have killed the tween; then it must not end
  // twice.
  if (Reach(_time) && self) End();
}

bool Tween::Reach(double time) {
  const Running running;
  const Ref<Tween> self = *this;
  // _reached starts at -1, so even a first step of 0 seconds counts as forward and can complete.
  const bool isForward = std::exchange(_reached, time) < time;
  // Once begun, a time before the delay shows the start instead, as when a sequence runs
  // backwards.
  if (time < _delay && !_hasBegun) return false;
  const double moving = Max(time - _delay, 0.0);
  if (!std::exchange(_hasBegun, true)) Begin();

  const bool isOver = _loops >= 0 && moving >= static_cast<double>(_duration) * _loops;
  const bool hasLength = _duration > 0;
  // At the very end this stays in the last loop: 3 loops of 1 second give loop 2 at 2.5 and also
  // at 3.
  int loop = isOver ? _loops - 1 : hasLength ? static_cast<int>(moving / _duration) : 0;
  const auto inLoop =
      isOver || !hasLength ? _duration : static_cast<float>(moving - static_cast<double>(loop) * _duration);

  // Show the end of every loop that was passed, so that no calls in a sequence are lost.
  while (_loop != loop && self) {
    const int step = loop > _loop ? 1 : -1;
    const bool isBack = _loopStyle == LoopStyle::Yoyo && _loop % 2 != 0;
    // Where this loop is left: going forward that is its end, but 0 for the way back of a yoyo.
    const float edge = (step > 0) != isBack ? _duration : 0;
    Show(std::exchange(_shown, edge), edge, _loop);
    if (!self) return false;
    _loop += step;
    if (_loopStyle == LoopStyle::Yoyo) continue;
    Rewind();
    // Before the start, so that calls at time 0 are passed again in the new loop.
    _shown = step > 0 ? -1 : _duration;
  }
  if (!self) return false;
  const float to = _loopStyle == LoopStyle::Yoyo && loop % 2 != 0 ? _duration - inLoop : inLoop;
  Show(std::exchange(_shown, to), to, loop);
  if (self) {
    if (const auto call = _onStep) (*call)();
  }
  // Arriving from a later time, or staying at the same one, does not complete again.
  if (!self || !isOver || !isForward) return false;
  if (const auto call = _onComplete) call();
  return true;
}

void Tween::JumpTo(float seconds) {
  // Counts through all loops: 2.5 in loops of 1 second is the middle of the third. Advance(0)
  // shows it at once.
  _time = _delay + seconds;
  Advance(0);
}

void Tween::Complete() {
  if (_loops < 0) return End();
  _time = Length();
  Advance(0);
}

void Tween::OnEnd() {
  Forget();
  JoinBefore(Ended());
}

void Kill(const Ref<Tween>& tween) {
  if (auto* living = tween.Get()) living->Kill();
}

void Complete(const Ref<Tween>& tween) {
  if (auto* living = tween.Get()) living->Complete();
}

void KillTweens(const Owner& target) { GetSystem<TweenSystem>().KillAll(target); }

template <class T>
Tween& TweenTo(Owner& target, std::function<T()> get, std::function<void(T)> set, T end, float seconds) {
  return *new ValueTween<T>(target, std::move(get), std::move(set), end, seconds);
}

template <class T>
Tween& TweenFrom(Owner& target, std::function<T()> get, std::function<void(T)> set, T start, float seconds) {
  auto& tween = *new ValueTween<T>(target, std::move(get), std::move(set), T(), seconds);
  // For an ended target the value stays untouched.
  if (!target.HasEnded()) tween.StartFrom(start);
  return tween;
}

// The templates are defined only here, so another type needs its own INSTANTIATE line to link.
#define INSTANTIATE(T)                                                                      \
  template Tween& TweenTo<T>(Owner&, std::function<T()>, std::function<void(T)>, T, float); \
  template Tween& TweenFrom<T>(Owner&, std::function<T()>, std::function<void(T)>, T, float)
INSTANTIATE(float);
INSTANTIATE(Vec2);
INSTANTIATE(Vec3);
INSTANTIATE(Color);

// --- Sequence

Sequence& NewSequence(Owner& target) {
  auto& sequence = *new Sequence(target, 0);
  sequence.SetEase(Ease::Linear);
  return sequence;
}

Sequence& Sequence::Append(Tween& tween) { return Insert(_duration, tween); }
Sequence& Sequence::Join(Tween& tween) { return Insert(_lastStart, tween); }

Sequence& Sequence::Insert(float at, Tween& tween) {
  tween._isNested = true;
  // The length is fixed now, so delay and loops must be set before the tween is added. An endless
  // one takes the place of a single loop.
  return Add({at, at + static_cast<float>(tween.Length()), tween, nullptr});
}

Sequence& Sequence::AppendInterval(float seconds) {
  _duration += seconds;
  return *this;
}

Sequence& Sequence::AppendCallback(std::function<void()> call) { return InsertCallback(_duration, std::move(call)); }

Sequence& Sequence::InsertCallback(float at, std::function<void()> call) {
  const float last = _lastStart;
  Add({at, at, {}, std::move(call)});
  // Keeps Join lined up with the last tween rather than with this call.
  _lastStart = last;
  return *this;
}

Sequence& Sequence::Add(Part part) {
  _duration = Max(_duration, part.end);
  _lastStart = part.start;
  // Behind the parts with the same start, so that these keep the order in which they were added.
  const auto place = std::ranges::upper_bound(_parts, part.start, {}, &Part::start);
  _parts.insert(place, std::move(part));
  return *this;
}

void Sequence::Show(float from, float to, int) {
  const Ref<Tween> self = *this;
  const float ease = _duration > 0 ? Progress(to) : 1;
  to = ease * _duration;
  const auto visit = [&](Part& part) {
    if (part.call) {
      // Excludes `from` and includes `to`: a call at 1 runs in the step from 0.5 to 1 and not in
      // the next one.
      const bool isPassed = from < to ? from < part.start && part.start <= to : to <= part.start && part.start < from;
      if (isPassed) std::function(part.call)();  // a copy: it may add to this sequence
      return;
    }
    const bool isTouched = from < to ? from < part.end && part.start <= to : part.start < from && to <= part.end;
    const bool isInstant = part.start == part.end && from < part.start && part.start <= to;
    auto* tween = part.tween.Get();
    if (tween && (isTouched || isInstant)) {
      // The tween's own length at the end, because part.end is a rounded float and might fall just
      // short of completing it. The result is ignored: the tween must live on for further loops.
      tween->Reach(to >= part.end ? tween->Length() : Clamp(to, part.start, part.end) - part.start);
    }
  };
  if (from <= to) {
    for (std::size_t i = 0; self && i < _parts.size(); ++i) visit(_parts[i]);
  } else {
    for (std::size_t i = _parts.size(); self && i-- > 0;) visit(_parts[i]);
  }
}

void Sequence::Rewind() {
  // Backwards, so that of several tweens of one value the earliest has the last word.
  for (std::size_t i = _parts.size(); i-- > 0;) {
    auto* tween = _parts[i].tween.Get();
    if (!tween || !tween->_hasBegun) continue;
    tween->Rewind();
    tween->_loop = 0;
    tween->_shown = -1;
    // Counts as forward again, so OnComplete runs in each loop. _hasBegun stays set, which keeps
    // the start value once read.
    tween->_reached = -1;
    tween->Show(-1, 0, 0);
  }
}

void Sequence::OnEnd() {
  // The system no longer lists them, so they are ended here, without their OnComplete.
  for (auto& part : _parts) engine::Kill(part.tween);
  Tween::OnEnd();
}

}  // namespace engine
