#include "flow/turn_queue.h"

#include "engine/streams/property.h"
#include "engine/streams/waits.h"

namespace flow {

// The task belongs to the queue, not to the caller: a caller destroyed while waiting still gets its turn, and releases
// it.
engine::Task<Turn> TurnQueue::TakeAsync() {
  const Turn turn = std::make_shared<OneShotSignal>();
  engine::Stream<engine::Unit> isOver = engine::Return(engine::Unit());
  if (const auto before = std::exchange(_last, turn).lock()) isOver = *before;
  co_await isOver;
  co_return turn;
}

}  // namespace flow
