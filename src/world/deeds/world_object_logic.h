// A behaviour that controls the character for a while, such as picking something up. The UpdateDispatcher starts it,
// ticks it, and releases it once it has disposed of itself.
//
//   class WaitLogic : public WorldObjectLogic {
//     void OnStart() override { Register(); }
//     void OnTick(float, float) override { if (ElapsedTime() >= 2) Dispose(); }
//     void OnDispose() override { Unregister(); }
//   };
#pragma once

#include <vector>

#include "engine/base/vec.h"
#include "engine/streams/observable_list.h"

namespace world {

class WorldObjectLogic;

// The character, as its behaviours see it.
class LogicContext {
 public:
  virtual ~LogicContext() = default;

  engine::ObservableList<WorldObjectLogic*> Items;  // that keep it busy
  virtual void ClearAction() = 0;                   // returns to what it does by itself
};

class WorldObjectLogic : public engine::Owner {
 public:
  // By default it waits for all others; without tags it waits for none.
  explicit WorldObjectLogic(LogicContext* context = nullptr, std::vector<int> tags = {0})
      : Tags(std::move(tags)), _context(context) {}
  virtual ~WorldObjectLogic() = default;

  bool Enabled = true;    // whether the player may steer while it runs
  std::vector<int> Tags;  // while queued, it waits for others that have one of these

  float ElapsedTime() const { return _elapsed; }  // in seconds since the start
  float ElapsedUnscaledTime() const { return _elapsedUnscaled; }
  const engine::Stream<engine::Unit>& Completed() const { return _completed; }

  void Start() { OnStart(); }
  void Tick(float scaled, float unscaled);
  void Dispose();  // only once; it may be destroyed afterwards

 protected:
  virtual void OnStart() {}
  virtual void OnTick(float /*scaled*/, float /*unscaled*/) {}
  virtual void OnDispose() {}

  // Keeps the context busy until Unregister. The next one in the queue may start then, while this one is still
  // finishing.
  void Register();
  void Unregister();

 private:
  LogicContext* _context;
  float _elapsed = 0;
  float _elapsedUnscaled = 0;
  bool _isDisposed = false;
  engine::SingleValue<engine::Unit> _completed;
};

}  // namespace world
