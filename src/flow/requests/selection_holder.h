// The boost that the player is looking at.
#pragma once

#include <cstdint>

#include "app/saved/wallet.h"
#include "engine/streams/command.h"

namespace flow {

class SelectionHolder : public engine::Owner {
 public:
  explicit SelectionHolder(app::Wallet& wallet);  // starts with the first one
  ~SelectionHolder() { End(); }

  engine::Command<> ShowRequests, CloseCommand;
  engine::Property<std::uint8_t> SelectedKind;
  const engine::ReadOnlyProperty<app::RechargeState>& Selected() const { return _selected; }

 private:
  engine::Held<app::RechargeState> _selected;
};

}  // namespace flow
