// Stream::ObserveOn: values arrive when a scheduler runs them, not when they are published.
//
//   signals.ObserveOn(lateTick).Subscribe(*this, ...);
//
// The scheduler has Enqueue(const Cancellation&, T value, std::function<void(const T&)>), which calls the function with
// the value later, unless cancelled by then. The end of the stream is delivered the same way.
#pragma once

#include <functional>

#include "engine/streams/cancellation.h"
#include "engine/streams/stream.h"

namespace engine::detail {

template <class T, class Scheduler>
struct Queued final : Relay {
  Queued(Scheduler& scheduler, Slot& slot) : scheduler(scheduler) {
    // Cancelled with the subscriber, not with this: the end of the source may still be in the queue.
    slot.WhenEnded([c = cancellation] { c.Cancel(); });
    Serve(slot);
  }

  void OnNext(const void* value) override {
    Enqueue(*static_cast<const T*>(value), [target = _target](const T& v) {
      const Running running;
      target->OnNext(&v);
    });
  }
  void OnCompleted() override {
    Enqueue(T(), [target = _target](const T&) { target->Complete(); });
  }
  void OnError(const std::exception_ptr& error) override {
    Enqueue(T(), [target = _target, error](const T&) { target->Fail(error); });
  }
  void Enqueue(T value, std::function<void(const T&)> deliver) {
    scheduler.Enqueue(cancellation, std::move(value), std::move(deliver));
  }

  Scheduler& scheduler;
  Cancellation cancellation;
};

}  // namespace engine::detail
