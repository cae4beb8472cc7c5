// Tells whoever wants to know that something has happened. Neither side knows the other: an event is a plain struct,
// and its exact type is all that both share.
//
//   EventBus::Subscribe<ConnectivityLostEvent>(*this, [this] { _sign->SetActive(true); });
//   EventBus::Publish(ConnectivityLostEvent());  // at the end of the frame, in the order of these calls
//   EventBus::Dispatch(ConnectivityLostEvent());  // at once
//
// What a handler throws is logged, and the others still hear the event.
#pragma once

#include <functional>
#include <memory>
#include <typeindex>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/objects/system.h"
#include "engine/streams/subject.h"
#include "engine/streams/task.h"

namespace services {

class EventBus final : public engine::System {
 public:
  ~EventBus() override { _life.End(); }

  template <class E, class F>
  static void Subscribe(engine::Owner& owner, F handler) {
    Get().EventsOf<E>().SubscribeGuarded(owner, std::move(handler));
  }
  template <class E>
  static void Dispatch(const E& event) {
    Get().EventsOf<E>().Publish(event);
  }
  template <class E>
  static void Publish(E event) {
    Get().Enqueue([event = std::move(event)] { Dispatch(event); });
  }

 private:
  static EventBus& Get() { return engine::GetSystem<EventBus>(); }

  template <class E>
  engine::Subject<E>& EventsOf() {
    auto& events = _events[typeid(E)];
    if (!events) events = std::make_shared<engine::Subject<E>>();
    return *static_cast<engine::Subject<E>*>(events.get());
  }
  void Enqueue(std::function<void()> dispatch);
  static engine::Task<> DeliverAsync(engine::Owner& life, EventBus& bus);

  std::unordered_map<std::type_index, std::shared_ptr<void>> _events;
  std::vector<std::function<void()>> _queue;
  engine::Owner _life;
};

}  // namespace services
