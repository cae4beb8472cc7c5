// What the result windows of a level offer: to continue, to pay for another try, and to double the reward.
#pragma once

#include <memory>

#include "app/saved/wallet.h"
#include "engine/streams/command.h"

namespace app {
class CellArea;
}

namespace flow {

class ResultWindowModel {
 public:
  explicit ResultWindowModel(const app::Wallet& wallet)
      : Balance(Price
                    .Select([&wallet](const foundation::AmountPair& price) {
                      return engine::Stream<foundation::AmountTriple>(wallet.Get(price.Kind));
                    })
                    .SwitchLatest()) {}

  engine::Property<std::shared_ptr<app::CellArea>> Area;  // the one to try again
  engine::Property<bool> IsOpen;
  engine::Property<bool> CanLeave{true};  // the first levels lead nowhere else
  engine::Command<> ContinueCommand, PayCommand;
  engine::Property<foundation::AmountPair> Price;
  const engine::Stream<foundation::AmountTriple> Balance;  // the player's amount of the price's kind

  engine::Property<bool> BonusAvailability;
  engine::Command<> BonusCommand{BonusAvailability, false};
};

}  // namespace flow
