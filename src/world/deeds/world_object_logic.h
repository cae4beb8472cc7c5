// Something that the character is made to do for a while, such as picking a thing up: a plain object that the
// UpdateDispatcher starts, ticks and lets go when it has disposed of itself.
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

// Whose doings these are.
class LogicContext {
 public:
  virtual ~LogicContext() = default;

  engine::ObservableList<WorldObjectLogic*> Items;  // that keep it busy
  virtual void ClearAction() = 0;                   // back to what it does by itself
};

class WorldObjectLogic : public engine::Owner {
 public:
  // By default it waits for all others; without tags it waits for none.
  explicit WorldObjectLogic(LogicContext* context = nullptr, std::vector<int> tags = {0})
      : Tags(std::move(tags)), _context(context) {}
  virtual ~WorldObjectLogic() = default;

  bool Enabled = true;    // whether the player may steer meanwhile
  std::vector<int> Tags;  // queued ones wait while another holds one of theirs

  float ElapsedTime() const { return _elapsed; }  // in seconds since the start
  float ElapsedUnscaledTime() const { return _elapsedUnscaled; }
  const engine::Stream<engine::Unit>& Completed() const { return _completed; }

  void Start() { OnStart(); }
  void Tick(float scaled, float unscaled);
  void Dispose();  // once; it may be gone afterwards

 protected:
  virtual void OnStart() {}
  virtual void OnTick(float /*scaled*/, float /*unscaled*/) {}
  virtual void OnDispose() {}

  // Keeps the context busy, until Unregister. The next one in the queue may then begin, while this one comes to its
  // end.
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
