// A callback for a single answer from outside the game. It is called at most once, and never after its owner has ended.
// A newer callback replaces one that is still waiting.
//
//   Answer<bool> _closed;
//   _closed.Await(owner, [this](bool wasShown) { ... });
//   _closed.Give(true);
#pragma once

#include <memory>
#include <utility>

#include "engine/base/log.h"
#include "engine/streams/handler_list.h"

namespace services {

template <class... A>
class Answer {
 public:
  template <class F>
  void Await(engine::Owner& owner, F callback) {
    _waiting = std::make_unique<Callback>();
    _waiting->Add(owner, std::move(callback));
  }
  void Forget() { _waiting.reset(); }

  // The callback may await the next answer. Its exceptions are logged.
  void Give(A... answer) {
    const auto waiting = std::move(_waiting);
    if (!waiting) return;
    try {
      waiting->Call(answer...);
    } catch (...) {
      engine::Log::Exception(std::current_exception(), "the callback for an outside answer");
    }
  }

 private:
  using Callback = engine::HandlerList<void(A...)>;

  std::unique_ptr<Callback> _waiting;
};

}  // namespace services
