// A point of each frame at which components do their work. Subscribers run whenever the owner calls Tick; scheduled
// actions and queued values wait for the next tick.
//
//   StartupServices::UpdateTick1().SubscribeGuarded(*this, [this] { Look(); });
//   hits.ObserveOn(StartupServices::FixedTick3()).Subscribe(*this, [this](Hit hit) { Push(hit); });
//
// A tick runs subscribers, then due actions in the order in which they were scheduled, then queued values. An exception
// from a plain subscriber ends the ticks for all of them, permanently: components use SubscribeGuarded, which logs it.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/base/date_time.h"
#include "engine/streams/observe_on.h"

namespace foundation {

// Values of one type, queued for the tick.
class TickQueueRunner {
 public:
  virtual ~TickQueueRunner() = default;
  virtual void Drain() = 0;

  static void RunGuarded(const std::function<void()>& run);  // logs exceptions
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
      const QueuedItem item = std::move(_items[i]);  // the list may grow during delivery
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

  // Runs `action` once: in the next tick, or in this one if called from a subscriber or another action.
  void Schedule(engine::Owner& owner, std::function<void()> action);
  // The delay is measured by the wall clock.
  void ScheduleAfter(engine::Owner& owner, engine::TimeSpan delay, std::function<void()> action);
  // For Stream::ObserveOn. Types are delivered in the order in which each was first queued.
  template <class T>
  void Enqueue(const engine::Cancellation& cancellation, T value, typename TickQueue<T>::Callback deliver) {
    ThrowIfDisposed();
    GetQueue<T>().Add(cancellation, std::move(value), std::move(deliver));
  }

  bool IsActive() const { return !_isDisposed; }
  // Drops all pending work; after that only Tick may be called, and does nothing.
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
