// A moment of each frame on which others hang their work. Whoever subscribes runs once each time that the owner calls
// Tick; what is scheduled or queued in between waits for it.
//
//   StartupServices::UpdateTick1().SubscribeGuarded(*this, [this] { Look(); });
//   hits.ObserveOn(StartupServices::FixedTick3()).Subscribe(*this, [this](Hit hit) { Push(hit); });
//
// One tick is: subscribers, then due actions in the order in which they were scheduled, then queued values. What a
// plain subscriber throws ends the ticks for everybody, for good: components use SubscribeGuarded, which logs it.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/base/date_time.h"
#include "engine/streams/observe_on.h"

namespace foundation {

// Values of one type that wait for the tick.
class TickQueueRunner {
 public:
  virtual ~TickQueueRunner() = default;
  virtual void Drain() = 0;

  static void RunGuarded(const std::function<void()>& run);  // logs what it throws
};

template <class T>
class TickQueue final : public TickQueueRunner {
 public:
  using Callback = std::function<void(const T&)>;

  void Add(engine::Cancellation cancellation, T value, Callback deliver) {
    _items.push_back({std::move(cancellation), std::move(deliver), std::move(value)});
  }
  void Drain() override {
    for (std::size_t i = 0; i < _items.size(); ++i) {
      const QueuedItem item = std::move(_items[i]);  // the list may grow meanwhile
      if (!item.cancellation.IsCancelled()) RunGuarded([&item] { item.deliver(item.value); });
    }
    _items.clear();
  }

 private:
  struct QueuedItem {
    engine::Cancellation cancellation;
    Callback deliver;
    T value;
  };

  std::vector<QueuedItem> _items;
};

class TickScheduler : public engine::Stream<engine::Unit> {
 public:
  TickScheduler();
  TickScheduler(const TickScheduler&) = delete;
  TickScheduler& operator=(const TickScheduler&) = delete;
  ~TickScheduler();

  void Tick();

  // Runs `action` once: in the next tick, or in this one when it comes from a subscriber or another action.
  void Schedule(engine::Owner& owner, std::function<void()> action);
  // The delay is one of the wall clock.
  void ScheduleAfter(engine::Owner& owner, engine::TimeSpan delay, std::function<void()> action);
  // For Stream::ObserveOn. Types take their turns in the order in which each was first queued.
  template <class T>
  void Enqueue(const engine::Cancellation& cancellation, T value, typename TickQueue<T>::Callback deliver) {
    ThrowIfDisposed();
    GetQueue<T>().Add(cancellation, std::move(value), std::move(deliver));
  }

  bool IsActive() const { return !_isDisposed; }
  // Forgets everything that waits; only Tick, which then does nothing, may still be called.
  void Dispose();

 private:
  struct DeferredAction;

  engine::Source& Ticks() const { return static_cast<engine::Source&>(*GetFeed()); }
  void ThrowIfDisposed() const;
  void Add(engine::Owner& owner, engine::DateTime due, std::function<void()> action);
  void PublishTick();
  void RunDueActions();
  template <class T>
  TickQueue<T>& GetQueue() {
    for (auto& queue : _queues) {
      if (auto* found = dynamic_cast<TickQueue<T>*>(queue.get())) return *found;
    }
    auto queue = std::make_shared<TickQueue<T>>();
    _queues.push_back(queue);
    return *queue;
  }

  std::vector<DeferredAction*> _pending;  // null where one has run or its owner has ended
  std::vector<std::shared_ptr<TickQueueRunner>> _queues;
  bool _isDisposed = false;
};

}  // namespace foundation
