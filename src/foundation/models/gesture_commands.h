// The command that the player's last gesture gives to the character. Each gesture creates a new one of its type; the
// code that carries it out increments it, so that it is not carried out twice.
//
//   if (auto* tap = dynamic_cast<TapCommand*>(command.get()); tap && !tap->HasPending()) ...
#pragma once

#include <memory>

#include "foundation/models/reactive_init_object.h"

namespace foundation {

using GestureCommand = std::shared_ptr<ReactiveInitObject>;

class UpCommand : public ReactiveInitObject {};
class DownCommand : public ReactiveInitObject {};
class LeftCommand : public ReactiveInitObject {};
class RightCommand : public ReactiveInitObject {};

// Expires after half a second: it then counts as carried out.
class TapCommand : public ReactiveInitObject {
 public:
  TapCommand() : ReactiveInitObject(0.5f) {}
};

// Stands for the absence of a gesture.
class NoCommand : public ReactiveInitObject {
 public:
  static const GestureCommand& Shared();
};

}  // namespace foundation
