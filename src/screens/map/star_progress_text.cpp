/*
 * Recounts the available stars whenever the board is built or the level total changes, then lets
 * the wallet's current amount drive the label.
 */
#include "screens/map/star_progress_text.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/assets/component_type.h"

namespace ui {

REGISTER_COMPONENT(StarProgressText);

void StarProgressText::Construct(board::BoardSignals& board, BoardObjectSignals& signals, app::Wallet& wallet) {
  const auto count = [this, &board, &signals, &wallet] {
    const int inLevels = signals.StarsInLevels.Value();
    int all = inLevels;
    for (const auto& [id, flag] : board.FlagObjects) all += flag->GetAmount();
    // Ends the subscription that holds the previous total. With kind None nothing replaces it, and
    // the label keeps its last text.
    _watching.Clear();
    if (wallet.CurrentKind == foundation::AmountKind::None) return;
    wallet.GetCurrent().Subscribe(_watching, [this, inLevels, all](const foundation::AmountTriple& stars) {
      // A negative level total means not counted yet. Otherwise the amount is capped: 90 stars of
      // 86 show as 86/86.
      _label->SetText(inLevels < 0 ? engine::ToText(stars.Amount)
                                   : fmt::format("{}/{}", std::min(stars.Amount, all), all));
    });
  };
  board.Built.Subscribe(*this, count);
  signals.StarsInLevels.Subscribe(*this, count);
}

}  // namespace ui
