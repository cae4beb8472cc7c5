// Calls a handler, if it is set. The handler may replace itself; exceptions are logged.
//
//   Raise(Division, OnError, *this, reason);
#pragma once

#include <functional>
#include <string_view>
#include <type_traits>

#include "net/io/settings.h"

namespace net {

template <class... Parameters>
void Raise(std::string_view division, const std::function<void(Parameters...)>& handler,
           std::type_identity_t<Parameters>... arguments) {
  if (!handler) return;
  const auto copy = handler;
  try {
    copy(arguments...);
  } catch (...) {
    HttpSettings::GetLogger()->Exception(division, "a handler failed", std::current_exception());
  }
}

// For objects in shared pointers that call several handlers in a row while holding a reference to themselves. Returns
// false once a handler has dropped the last other reference: no more handlers may run, because their owner may be gone.
template <class T>
bool IsKept(const T& object) {
  return object.weak_from_this().use_count() > 1;
}

}  // namespace net
