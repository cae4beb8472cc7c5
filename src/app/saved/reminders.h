// Calls players back to the game when something is ready for them. Who knows that schedules it here; the service that
// talks to the device implements it.
#pragma once

namespace app {

class Reminders {
 public:
  static constexpr int EnergyFull = 1;  // the kinds

  virtual ~Reminders() = default;

  // Takes the place of an earlier one of the same kind.
  virtual void Schedule(int kind, int delaySeconds) = 0;
  virtual void Cancel(int kind) = 0;
};

}  // namespace app
