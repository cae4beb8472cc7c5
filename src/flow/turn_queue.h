// Gives callers their turns, one after another.
//
//   const Turn turn = co_await queue.TakeAsync();   // waits for all earlier turns to end
//   ...
//   turn->Fire();                                   // lets the next one begin; so does destroying the turn
#pragma once

#include <memory>

#include "engine/streams/subject.h"
#include "engine/streams/task.h"

namespace flow {

// Signals once that something is over.
class OneShotSignal : public engine::Stream<engine::Unit> {
 public:
  OneShotSignal() : OneShotSignal(std::make_unique<engine::SingleValue<engine::Unit>>()) {}
  ~OneShotSignal() { Fire(); }

  void Fire() { _value->Publish(); }

 private:
  explicit OneShotSignal(std::unique_ptr<engine::SingleValue<engine::Unit>> value)
      : engine::Stream<engine::Unit>(*value), _value(std::move(value)) {}

  std::unique_ptr<engine::SingleValue<engine::Unit>> _value;
};

using Turn = std::shared_ptr<OneShotSignal>;

class TurnQueue : public engine::Owner {
 public:
  ~TurnQueue() { End(); }

  engine::Task<Turn> TakeAsync();

 private:
  std::weak_ptr<OneShotSignal> _last;
};

}  // namespace flow
