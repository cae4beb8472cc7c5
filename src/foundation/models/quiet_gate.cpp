/*
 * Implements the two gates: one measures the quiet time with an alarm, the other counts the steps
 * of a loop. Each value restarts the wait, whether it passes or not, so in a run without a long
 * enough pause only the first gets through. Both gates end with their source.
 */
#include "foundation/models/quiet_gate.h"

#include <algorithm>
#include <utility>

#include "engine/base/errors.h"
#include "engine/base/text.h"
#include "engine/streams/stream_joint.h"

namespace foundation {

using namespace engine;

namespace {

class QuietGateJoint final : public StreamJoint {
 public:
  QuietGateJoint(AnyStream source, Duration quiet) : _source(std::move(source)), _quiet(quiet) {}
  void Start() { Listen(0, _source); }

 private:
  void OnInput(int, const void* value) override {
    // Read before the alarm is set again, or even the first value would find the gate closed.
    const bool isOpen = !_alarm.IsSet();
    _alarm.Set(_quiet);
    if (isOpen) OnNext(value);
  }
  void OnInputCompleted(int) override { Complete(); }

  AnyStream _source;
  Duration _quiet;
};

class QuietGateFramesJoint final : public StreamJoint {
 public:
  QuietGateFramesJoint(AnyStream source, int frames, AnyStream loop)
      : _source(std::move(source)), _loop(std::move(loop)), _frames(frames) {}
  void Start() {
    Listen(Steps, _loop);
    Listen(Values, _source);
  }

 private:
  enum { Values, Steps };

  void OnInput(int index, const void* value) override {
    if (index == Steps) {
      // Stops at 0, since the gate opens at exactly 0: a negative count would drop a value that is
      // due.
      _left = std::max(0, _left - 1);
    } else if (std::exchange(_left, _frames) == 0) {
      // The count is already refilled here. With 3 frames, two steps after a value leave 1, so
      // another value is dropped and the count is 3 again.
      OnNext(value);
    }
  }
  void OnInputCompleted(int index) override {
    // If the loop ends first, the stream goes on, but a closed gate then stays closed.
    if (index == Values) Complete();
  }

  AnyStream _source, _loop;
  int _frames;
  int _left = 0;  // steps until it opens
};

}  // namespace

AnyStream detail::QuietGateFrames(const AnyStream& source, int frames, const AnyStream& loop) {
  // 0 is allowed and lets every value through.
  if (frames < 0) throw OutOfRangeError("a quiet time of " + ToText(frames) + " frames");
  return MakeJoint<QuietGateFramesJoint>(source, frames, loop);
}

AnyStream detail::QuietGate(const AnyStream& source, Duration quiet) {
  return MakeJoint<QuietGateJoint>(source, quiet);
}

}  // namespace foundation
