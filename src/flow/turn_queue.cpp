#include "flow/turn_queue.h"

#include "engine/streams/property.h"
#include "engine/streams/waits.h"

namespace flow {

// The queue owns the task, not the caller: if the caller is destroyed while waiting, its turn still comes, and ends at
// once.
engine::Task<Turn> TurnQueue::TakeAsync() {
  const Turn turn = std::make_shared<OneShotSignal>();
  engine::Stream<engine::Unit> isOver = engine::Return(engine::Unit());
  if (const auto before = std::exchange(_last, turn).lock()) isOver = *before;
  co_await isOver;
  co_return turn;
}

}  // namespace flow
