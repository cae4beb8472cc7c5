/*
 * Builds timer streams on a joint without inputs: its alarm alone drives it, emitting a running
 * count and either setting itself again or completing.
 */
#include "engine/streams/timer.h"

#include "engine/streams/loop.h"
#include "engine/streams/stream_joint.h"
#include "engine/streams/subject.h"

namespace engine {
namespace {

class TimerJoint final : public StreamJoint {
 public:
  TimerJoint(Duration delay, std::optional<Duration> period) : _delay(delay), _period(period) {}
  void Start() { _alarm.Set(_delay); }

 private:
  void OnInput(int, const void*) override {}
  void OnInputCompleted(int) override {}
  void OnAlarm() override {
    // Set before subscribers run. The period counts from when the alarm was due, not from the
    // frame that ran it: due at 0 but run at 0.1, a period of 0.2 leads to 0.2.
    if (_period) _alarm.SetAgain(*_period);
    const int count = _count++;
    OnNext(&count);
    if (!_period) Complete();
  }

  Duration _delay;
  std::optional<Duration> _period;
  int _count = 0;
};

}  // namespace

Stream<int> Timer(Duration delay) { return Stream<int>(MakeJoint<TimerJoint>(delay, std::optional<Duration>())); }
Stream<int> Timer(Duration delay, Duration period) {
  return Stream<int>(MakeJoint<TimerJoint>(delay, std::optional(period)));
}
Stream<int> Interval(Duration period) { return Timer(period, period); }
Stream<Unit> NextFrame() { return Timer(Frames(1)).AsUnit(); }
Stream<Unit> EveryUpdate() { return Loop::Updated(); }

}  // namespace engine
