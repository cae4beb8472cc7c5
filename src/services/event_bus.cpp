/*
 * Queues published events and delivers them in one batch at the end of the frame.
 */
#include "services/event_bus.h"

#include "engine/streams/waits.h"

namespace services {

using namespace engine;

REGISTER_SYSTEM(EventBus, Basics);

void EventBus::Enqueue(std::function<void()> dispatch) {
  _queue.push_back(std::move(dispatch));
  // Only the first entry starts a delivery, which takes along all that are queued by then.
  if (_queue.size() == 1) Run(DeliverAsync(_life, *this));
}

Task<> EventBus::DeliverAsync(Owner&, EventBus& bus) {
  co_await EndOfFrame();
  // The queue is emptied before the first handler runs, so events published by handlers start a
  // new batch and do not change the one being walked through.
  for (const auto& dispatch : std::exchange(bus._queue, {})) dispatch();
}

}  // namespace services
