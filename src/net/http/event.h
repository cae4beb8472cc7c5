// The handlers of an event. Most programs need one and assign it; any number can be added beside it.
//
//   socket->OnMessage = [this](WebSocket&, const std::string& text) { Show(text); };
//
//   const int recorder = socket->OnMessage.Add([this](WebSocket&, const std::string& text) { Record(text); });
//   socket->OnMessage.Remove(recorder);
//
// A handler may change the list, remove itself, and destroy the event. A new handler is first called the next time, a
// removed one never again.
#pragma once

#include <algorithm>
#include <exception>
#include <memory>
#include <string_view>
#include <utility>
#include <vector>

#include "net/io/settings.h"

namespace net {

template <class Handler>  // a std::function
class Event {
 public:
  Event() = default;
  Event(const Event&) = delete;
  void operator=(const Event&) = delete;
  ~Event() { Clear(); }

  void operator=(Handler handler);  // replaces the one assigned before; null removes it
  int Add(Handler handler);         // returns a number for Remove
  void Remove(int number);
  void Clear();
  explicit operator bool() const { return _assigned || !_added.empty(); }

  // Passes each handler to `call`: first the assigned one, then the others in the order in which they were added.
  void ForEach(const auto& call) const;

 private:
  struct Added {
    Handler handler;
    int number;
    bool isRemoved = false;
  };

  std::shared_ptr<const Handler> _assigned;
  std::vector<std::shared_ptr<Added>> _added;
  int _lastNumber = 0;
};

// Runs `call` and logs its exception, so that the other handlers still run.
void Guard(std::string_view division, const auto& call, std::string_view failure = "a handler failed") {
  try {
    call();
  } catch (...) {
    HttpSettings::GetLogger()->Exception(division, failure, std::current_exception());
  }
}

// What a handler has captured may own this event, so the functions below release it last.

template <class Handler>
void Event<Handler>::operator=(Handler handler) {
  const auto replaced =
      std::exchange(_assigned, handler ? std::make_shared<const Handler>(std::move(handler)) : nullptr);
}

template <class Handler>
int Event<Handler>::Add(Handler handler) {
  _added.push_back(std::make_shared<Added>(std::move(handler), ++_lastNumber));
  return _lastNumber;
}

template <class Handler>
void Event<Handler>::Remove(int number) {
  const auto found = std::ranges::find(_added, number, [](const auto& added) { return added->number; });
  if (found == _added.end()) return;
  const std::shared_ptr<Added> removed = *found;
  removed->isRemoved = true;
  _added.erase(found);
}

template <class Handler>
void Event<Handler>::Clear() {
  const auto assigned = std::exchange(_assigned, nullptr);
  const auto added = std::exchange(_added, {});
  for (const auto& removed : added) removed->isRemoved = true;
}

template <class Handler>
void Event<Handler>::ForEach(const auto& call) const {
  const auto added = _added;
  if (const auto assigned = _assigned) call(*assigned);
  for (const auto& next : added) {
    if (!next->isRemoved) call(next->handler);
  }
}

}  // namespace net
