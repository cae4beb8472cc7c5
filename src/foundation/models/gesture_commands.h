// What the player's last gesture asks the character to do. Each gesture makes a new command of its type; who carries it
// out increments it, so that nobody does it twice.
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

// Too late after half a second: it then counts as carried out.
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
