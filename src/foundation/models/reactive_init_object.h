// Counts events that are waiting for attention. With a period, it also increments itself that many seconds after it was
// created or reset.
//
//   ReactiveInitObject hint(30);
//   if (hint.HasPending()) Show();
//   hint.ResetCount();              // seen; the next one comes in 30 seconds
//
// The commands for the player's gestures are such counters, too (gesture_commands.h): an incremented one is used up.
#pragma once

#include <limits>

#include "engine/streams/owner.h"

namespace foundation {

class ReactiveInitObject {
 public:
  static constexpr float Never = std::numeric_limits<float>::infinity();

  explicit ReactiveInitObject(float period = Never);
  ReactiveInitObject(const ReactiveInitObject&) = delete;
  ReactiveInitObject& operator=(const ReactiveInitObject&) = delete;
  virtual ~ReactiveInitObject() = default;

  int Count() const { return _count; }
  bool HasPending() const { return _count > 0; }
  float Period() const { return _period; }

  void Increment();  // also stops the timer
  void IncrementIfIdle();
  void ResetCount();
  void RestartTimer();

 private:
  int _count = 0;
  float _period;
  engine::Owner _timer;
};

}  // namespace foundation
