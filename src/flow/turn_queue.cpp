#include "flow/turn_queue.h"

#include "engine/streams/property.h"
#include "engine/streams/waits.h"

namespace flow {

// Belongs to the queue, not to who asks: whoever goes while waiting gets his turn all the same, and lets go of it.
engine::Task<Turn> TurnQueue::TakeAsync() {
  const Turn turn = std::make_shared<OneShotSignal>();
  engine::Stream<engine::Unit> isOver = engine::Return(engine::Unit());
  if (const auto before = std::exchange(_last, turn).lock()) isOver = *before;
  co_await isOver;
  co_return turn;
}

}  // namespace flow
