// Functions that are called together, like the listeners of an event.
//
//   HandlerList<void(int)> hits;
//   const HandlerToken token = hits.Add(*this, [this](int damage) { ... });
//   hits.Call(3);
//   hits.Remove(token);       // or leave it to the owner
#pragma once

#include <optional>
#include <tuple>

#include "engine/streams/source.h"

namespace engine {

using HandlerToken = std::uint32_t;  // never 0

template <class Signature>
class HandlerList;

template <class R, class... A>
class HandlerList<R(A...)> {
 public:
  HandlerList() = default;
  HandlerList(const HandlerList&) = delete;
  HandlerList& operator=(const HandlerList&) = delete;
  ~HandlerList() { _source.Drop(); }

  template <class F>
  HandlerToken Add(Owner& owner, F handler) {
    const Running running;
    auto* slot = new Handler<F>(std::move(handler));
    owner.Add(*slot);
    if (!slot->HasEnded()) _source.Connect(*slot);
    return slot->Number();
  }
  void Remove(HandlerToken token) { _source.Drop(token); }
  bool IsEmpty() const { return !_source.HasSubscribers(); }

  // Calls the handlers that are there at the start, in order. Returns the last result, or R() without handlers.
  R Call(A... arguments) {
    Calling call{{arguments...}, {}};
    _source.Publish(&call);
    if constexpr (!std::is_void_v<R>) return call.result ? std::move(*call.result) : R();
  }

 private:
  struct Nothing {};
  struct Calling {
    std::tuple<A&...> arguments;
    mutable std::optional<std::conditional_t<std::is_void_v<R>, Nothing, R>> result;
  };
  template <class F>
  struct Handler final : Slot {
    explicit Handler(F f) : handler(std::move(f)) {}
    void OnNext(const void* value) override {
      const auto& call = *static_cast<const Calling*>(value);
      if constexpr (std::is_void_v<R>) {
        std::apply(handler, call.arguments);
      } else {
        call.result = std::apply(handler, call.arguments);
      }
    }
    F handler;
  };

  Source _source;
};

}  // namespace engine
