// Calls the handler that somebody set, if any. It may replace itself meanwhile; what it throws is logged.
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

// For objects that live in shared pointers and call several handlers in a row, each time under one reference of their
// own: false once a handler has dropped the last other one. Whoever did that may be gone, and hears no more.
template <class T>
bool IsKept(const T& object) {
  return object.weak_from_this().use_count() > 1;
}

}  // namespace net
