// Counts what waits for somebody's attention. With a period it also begins to wait by itself, that many seconds after
// it was made or reset.
//
//   ReactiveInitObject hint(30);
//   if (hint.HasPending()) Show();
//   hint.ResetCount();              // seen; the next one comes in 30 seconds
//
// The commands of the player's gestures are such counters, too (gesture_commands.h): used up when one is pending.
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

  void Increment();  // and stops the timer
  void IncrementIfIdle();
  void ResetCount();
  void RestartTimer();

 private:
  int _count = 0;
  float _period;
  engine::Owner _timer;
};

}  // namespace foundation
