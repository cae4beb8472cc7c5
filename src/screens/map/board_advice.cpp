/*
 * Once a second, picks the one text that fits the state of the map and shows or hides the speaker
 * accordingly. FindKey tests its cases in a fixed order and the first match wins; Say touches the
 * speaker only if the text differs from the one shown. A touch stores the text as heard, and an
 * explanation also in Preferences, which outlasts this component.
 */
#include "screens/map/board_advice.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/base/preferences.h"
#include "engine/streams/timer.h"
#include "engine/tween/fade.h"
#include "foundation/ticks/time_shortcut.h"

namespace ui {

using namespace engine;
using app::TimedRecord;

REGISTER_COMPONENT(BoardAdvice);

// An explanation that was read is never shown again. News is shown each time.
static std::string KnownKey(const std::string& key) { return "known " + key; }
static bool IsNews(const std::string& key) { return key == "advice.ready" || key == "advice.rest"; }

void BoardAdvice::Construct(const board::BoardSignals& board, const board::BoardChangeLog& cells,
                            const BoardObjectSignals& things, const app::Wallet& wallet,
                            const foundation::AmountDefaults& prices) {
  _board = &board;
  _cells = &cells;
  _things = &things;
  _wallet = &wallet;
  _prices = &prices;
  _speaker->SetAlpha(0);
  _speaker->GetObject().SetActive(false);
  Interval(RealSeconds(1)).Subscribe(*this, [this] {
    const std::string key = FindKey();
    Say(key == _heard || Preferences::Has(KnownKey(key)) ? "" : key);
  });
  _speaker->Get<Button>().Clicked().Subscribe(*this, [this] {
    // This silences news as well, until another text is touched; only explanations are also stored
    // for good.
    _heard = _said;
    if (!IsNews(_said)) Preferences::Set(KnownKey(_said), true);
    Say("");
  });
}

std::string BoardAdvice::FindKey() const {
  if (_board->Tiles.Count() == 0) return "";                // the map is not built yet
  if (_board->Objects.Count() == 0) return "advice.empty";  // the player's own, and still empty
  const auto isWaitingOver = [now = foundation::TimeShortcut::Now()](const board::TimedCellEntry& chest) {
    return chest.Kind == TimedRecord::Running && chest.EndTime <= now;
  };
  if (std::ranges::any_of(_cells->TimedCells, isWaitingOver)) return "advice.ready";
  const bool hasRubble = _cells->MarkedCells.Count() > 0;
  if (hasRubble && !_wallet->CanAfford(_prices->OpenCell)) return "advice.rest";

  const auto isAnyChest = [this](int kind) {
    return std::ranges::any_of(_cells->TimedCells, [kind](const auto& chest) { return chest.Kind == kind; });
  };
  const auto& flags = _cells->FlagCells;
  const auto& doors = _cells->StatCells;
  if (!hasRubble) {  // what is left to do; the first two lead on
    // all_of is true for an empty list, so a map without flags or doors goes on to the chests.
    if (!std::ranges::all_of(flags, &board::FlagCellEntry::Flag)) return "advice.stars";
    if (!std::ranges::all_of(doors, &board::StatCellEntry::IsComplete)) return "advice.door";
    if (isAnyChest(TimedRecord::Created)) return "advice.coins";
    if (isAnyChest(TimedRecord::Running)) return "advice.gems";
    const int overlooked = _things->StarsOverlooked.Value();
    // A negative count gives no text: the stars are not counted yet.
    return overlooked > 0 ? "advice.overlooked" : overlooked == 0 ? "advice.done" : "";
  }
  // none_of is true for an empty list, hence the count. One set flag among three is enough to skip
  // this text.
  if (flags.Count() > 0 && std::ranges::none_of(flags, &board::FlagCellEntry::Flag)) return "advice.stars";
  if (std::ranges::none_of(doors, &board::StatCellEntry::IsComplete)) {
    // No door is complete here: one or more doors give advice.door, none at all gives
    // advice.energy.
    return doors.Count() > 0 ? "advice.door" : "advice.energy";
  }
  if (isAnyChest(TimedRecord::Completed)) return "";
  return isAnyChest(TimedRecord::Running) ? "advice.gems" : isAnyChest(TimedRecord::Created) ? "advice.coins" : "";
}

void BoardAdvice::Say(const std::string& key) {
  if (key == _said) return;
  _said = key;
  const bool isSpeaking = !key.empty();
  GameObject& speaker = _speaker->GetObject();
  // Without this, the end of an earlier fade out could deactivate the speaker while a new text is
  // shown.
  KillTweens(*_speaker);
  FadeTo(*_speaker, isSpeaking ? 1 : 0, 0.3f).OnComplete([&speaker, isSpeaking] { speaker.SetActive(isSpeaking); });
  if (!isSpeaking) return;
  // Activated at once so that the fade in can be seen; hiding waits for the end of the fade.
  speaker.SetActive(true);
  _words->SetKey(key);
  _character->Play("wave", false);
  _character->Enqueue("rest", true);
}

}  // namespace ui
