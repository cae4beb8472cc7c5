// The basis of timers: rings once, in the timer step of the frame in which it is due.
#pragma once

#include "engine/streams/duration.h"
#include "engine/streams/owner.h"

namespace engine {

class Alarm : public Link {
 public:
  virtual ~Alarm() = default;

  void Set(Deadline deadline);  // replaces an earlier setting
  void Set(Duration delay) { Set(Deadline(delay)); }
  void SetAgain(Duration period);  // counts from the last due time, unless the new one has passed too
  bool IsSet() const { return !IsAlone(); }

  // Rings the alarms that are due, by due time, then in the order in which they were set. Alarms set in the meantime
  // wait for the next call.
  static void RingDue();
  static void StopAll();

 protected:
  virtual void Ring() = 0;

 private:
  Deadline _deadline{0};
};

}  // namespace engine
