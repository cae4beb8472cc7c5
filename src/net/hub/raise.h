// Calls handlers and logs their exceptions.
//
//   Raise(Division, OnError, *this, reason);
//
// A sender in shared pointers must hold a reference to itself. Once that is the last one, no more handlers run, because
// their owner may be gone.
#pragma once

#include <functional>
#include <string_view>
#include <type_traits>

#include "net/http/event.h"

namespace net {

// The handler may replace itself.
template <class... Parameters>
void Raise(std::string_view division, const std::function<void(Parameters...)>& handler,
           std::type_identity_t<Parameters>... arguments) {
  if (const auto copy = handler) Guard(division, [&] { copy(arguments...); });
}

template <class Sender>
bool IsKept(const Sender& sender) {
  if constexpr (requires { sender.weak_from_this(); }) return sender.weak_from_this().use_count() > 1;
  return true;
}

template <class Sender, class... Parameters>
void Raise(std::string_view division, const Event<std::function<void(Sender&, Parameters...)>>& event,
           std::type_identity_t<Sender>& sender, std::type_identity_t<Parameters>... arguments) {
  event.ForEach([&](const auto& handler) {
    if (IsKept(sender)) Guard(division, [&] { handler(sender, arguments...); });
  });
}

}  // namespace net
