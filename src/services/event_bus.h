// Delivers events to subscribers. Publishers and subscribers share only the exact type of the event, a plain struct.
//
//   EventBus::Subscribe<ConnectivityLostEvent>(*this, [this] { _sign->SetActive(true); });
//   EventBus::Publish(ConnectivityLostEvent());  // at the end of the frame, in the order of these calls
//   EventBus::Dispatch(ConnectivityLostEvent());  // at once
//
// If a handler throws, the exception is logged and the others still receive the event.
#pragma once

#include <functional>
#include <memory>
#include <typeindex>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/log.h"
#include "engine/base/type_name.h"
#include "engine/objects/component.h"
#include "engine/objects/game_object.h"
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
  // Receives nothing while the owner's object is inactive.
  template <class E, class F>
  static void SubscribeWhileActive(engine::Component& owner, F handler) {
    const auto isActive = [&owner](const E&) { return owner.GetObject().IsActiveSelf(); };
    Get().EventsOf<E>().Where(isActive).SubscribeGuarded(owner, std::move(handler));
  }
  template <class E>
  static void Dispatch(const E& event) {
    auto& events = Get().EventsOf<E>();
    if (Get()._isVerbose && events.HasSubscribers()) engine::Log::Message("event: {}", engine::TypeName(typeid(E)));
    events.Publish(event);
  }
  template <class E>
  static void Publish(E event) {
    Get().Enqueue([event = std::move(event)] { Dispatch(event); });
  }
  static void SetVerbose(bool isVerbose) { Get()._isVerbose = isVerbose; }  // logs what is delivered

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
  bool _isVerbose = false;
  engine::Owner _life;
};

}  // namespace services
