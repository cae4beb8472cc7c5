// Reminders that call players back to the game when something is ready. Any part of the game can schedule them; the
// service that talks to the device implements this.
#pragma once

namespace app {

class Reminders {
 public:
  static constexpr int EnergyFull = 1;  // the kinds

  virtual ~Reminders() = default;

  // Replaces an earlier one of the same kind.
  virtual void Schedule(int kind, int delaySeconds) = 0;
  virtual void Cancel(int kind) = 0;
};

}  // namespace app
