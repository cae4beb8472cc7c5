// The player's stars, out of all that the levels and flags of the present map give: "6/86", or "6" until those are
// counted.
#pragma once

#include "app/saved/wallet.h"
#include "board/board_signals.h"
#include "engine/ui/graphic.h"
#include "screens/map/board_object_signals.h"

namespace ui {

class StarProgressText final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("label", &StarProgressText::_label)); }

  void Construct(board::BoardSignals& board, BoardObjectSignals& signals, app::Wallet& wallet);

 private:
  engine::Ref<engine::Label> _label;
  engine::Scope _watching{*this};
};

}  // namespace ui
