/*
 * Shows the player's stars against the total that the board offers, and counts that total anew
 * whenever the board is built.
 */
#include "ui/screens/star_progress_text.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/assets/component_type.h"

namespace ui {

REGISTER_COMPONENT(StarProgressText);

void StarProgressText::Construct(board::BoardSignals& board, app::Wallet& wallet) {
  const auto count = [this, &board, &wallet] {
    constexpr int StarsOfALevel = 3;
    // Five stat objects and one flag with an amount of 2 make 5 * 3 + 2 = 17.
    int all = board.StatObjects.Count() * StarsOfALevel;
    for (const auto& [id, flag] : board.FlagObjects) all += flag->GetAmount();
    // Without this, the subscription from the previous count would go on writing its old total
    // into the label.
    _watching.Clear();
    wallet.Get(foundation::AmountKind::Stars).Subscribe(_watching, [this, all](const foundation::AmountTriple& stars) {
      // The wallet may hold more than this board offers: 20 stars of 17 are shown as 17/17.
      _label->SetText(fmt::format("{}/{}", std::min(stars.Amount, all), all));
    });
  };
  count();
  board.Built.Subscribe(*this, count);
}

}  // namespace ui
