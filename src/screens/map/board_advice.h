// On the map, the character explains what energy, coins, gems and stars are for, each when it first matters. Only an
// opened chest and a lack of energy are mentioned every time. A touch sends the character away until there is something
// else to say, and what it has explained is not explained again.
#pragma once

#include <string>

#include "app/saved/wallet.h"
#include "app/texts/localized_text.h"
#include "board/board_change_log.h"
#include "board/board_signals.h"
#include "engine/animation/skeleton.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "screens/map/board_object_signals.h"

namespace ui {

class BoardAdvice final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("speaker", &BoardAdvice::_speaker), Field("words", &BoardAdvice::_words),
                             Field("character", &BoardAdvice::_character));
  }

  void Construct(const board::BoardSignals& board, const board::BoardChangeLog& cells, const BoardObjectSignals& things,
                 const app::Wallet& wallet, const foundation::AmountDefaults& prices);

 private:
  std::string FindKey() const;  // of the text that matters now; empty for none
  void Say(const std::string& key);

  engine::Ref<engine::CanvasGroup> _speaker;
  engine::Ref<app::LocalizedKeyText> _words;
  engine::Ref<engine::Skeleton> _character;

  const board::BoardSignals* _board = nullptr;
  const board::BoardChangeLog* _cells = nullptr;
  const BoardObjectSignals* _things = nullptr;
  const app::Wallet* _wallet = nullptr;
  const foundation::AmountDefaults* _prices = nullptr;
  std::string _said, _heard;
};

}  // namespace ui
