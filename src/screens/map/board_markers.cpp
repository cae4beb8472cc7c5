/*
 * Shows small signs above cells and keeps them in step with the lists of the BoardChangeLog.
 * BoardMarkerManager::Follow subscribes to one list, copies a template for an added entry, lets
 * Bind fill the copy and remembers it by cell. Bind ends with ShowAt, which fades the marker in,
 * and Hide fades it out and destroys it. Markers with changing content subscribe to the wallet or
 * to a timer themselves, so the manager only acts when an entry is added or removed or the list is
 * cleared.
 */
#include "screens/map/board_markers.h"

#include <fmt/format.h>

#include "app/texts/amount_text.h"
#include "app/texts/duration_text.h"
#include "engine/assets/component_type.h"
#include "engine/streams/timer.h"
#include "engine/tween/fade.h"
#include "engine/tween/transform_tweens.h"
#include "foundation/cells/grid_coords.h"
#include "foundation/cells/sorting_order_rules.h"
#include "foundation/ticks/time_shortcut.h"

namespace ui {

using namespace engine;
using app::AmountText;
using app::TimedRecord;
using board::FlagCellEntry;
using board::MarkedCellEntry;
using board::StatCellEntry;
using board::TimedCellEntry;

REGISTER_COMPONENT(AmountPopupMarker);
REGISTER_COMPONENT(FlagsMarker);
REGISTER_COMPONENT(GoalCounterMarker);
REGISTER_COMPONENT(TimedMarker);
REGISTER_COMPONENT(BoardMarkerManager);

// --- All markers

void BoardMarker::ShowAt(Vec2Int cell, float delay) {
  GetTransform().SetPosition(foundation::GridCoords::ToIsoWorld(cell));
  // The order follows from the cell, so markers sort among the things on the map by where they
  // stand, within their own layer.
  Get<Canvas>().SetSortingOrder(foundation::SortingOrderRules::FromPosition(cell) +
                                static_cast<int>(foundation::CellOrderLayer::MarkerText));
  // Invisible and a tenth too large from the start, so that nothing flashes up during the delay.
  _group->SetAlpha(0);
  GetTransform().SetLocalScale({1.1f, 1.1f});
  Sequence& coming = NewSequence(*this);
  coming.AppendInterval(delay);
  Move(1, 1, Ease::InQuad, coming);
}

void BoardMarker::Hide() {
  // The marker may still be coming, or waiting for its delay; without this both motions would pull
  // at the same alpha and scale.
  Kill(_motion);
  Sequence& going = NewSequence(*this);
  Move(0, 1.2f, Ease::OutQuad, going);
  // Only now is the object destroyed, so a hidden marker still exists for the 0.2 seconds of the
  // fade.
  going.OnComplete([this] { GetObject().Destroy(); });
}

void BoardMarker::Move(float alpha, float scale, Ease ease, Sequence& sequence) {
  constexpr float MoveSeconds = 0.2f;
  sequence.Append(FadeTo(*_group, alpha, MoveSeconds)).Join(ScaleTo(GetTransform(), scale, MoveSeconds).SetEase(ease));
  // Keeps the whole sequence, including a delay appended before, so that Hide can stop a marker
  // that has not yet begun to appear.
  _motion = sequence;
}

// --- Each kind

void AmountPopupMarker::Bind(const MarkedCellEntry& entry, const app::Wallet& wallet) {
  // The price is copied, but the wallet is held by reference and has to outlive the marker. A
  // change of the amount writes the text anew, because its look depends on whether the player can
  // pay.
  wallet.Get(entry.Stamp.Kind).Subscribe(*this, [this, &wallet, price = entry.Stamp] {
    _text->SetText(AmountText::FormatPrice(price, wallet.CanAfford(price)));
  });
  ShowAt(entry.Cell, 0.5f);
}

void FlagsMarker::Bind(const StatCellEntry& entry) {
  _offObject->SetActive(!entry.IsComplete);
  _onObject->SetActive(entry.IsComplete);
  _extraObject->SetActive(!entry.Flag);
  // With a Value of 2, the pips 0 and 1 are shown and the third is not; before the level is
  // complete, none are.
  for (std::size_t i = 0; i < _pips.size(); ++i) {
    _pips[i]->SetActive(entry.IsComplete && static_cast<int>(i) < entry.Value);
  }
  ShowAt(entry.Cell);
}

void GoalCounterMarker::Bind(const FlagCellEntry& entry, const app::Wallet::Amount& progress) {
  // Subscribed in a scope of its own instead of the component, so that Hide can end the counting
  // before the marker is destroyed.
  progress.Subscribe(
      _counting, [this, target = entry.Value](const foundation::AmountTriple& now) { ShowCount(now.Amount, target); });
  ShowAt(entry.Cell);
}

void GoalCounterMarker::Hide() {
  // Otherwise a change of the amount during the fade could start the pulse again on a marker that
  // is about to go.
  _counting.Clear();
  Kill(_pulse);
  BoardMarker::Hide();
}

static std::string Colored(int number, const Color& color) {
  // Clamped to 0 to 255, so that a part never needs more than two hex digits: 1 gives ff, and so
  // does 1.2.
  const auto byte = [](float part) { return RoundToInt(Clamp01(part) * 255); };
  return fmt::format("<color=#{:02x}{:02x}{:02x}>{}</color>", byte(color.r), byte(color.g), byte(color.b), number);
}

void GoalCounterMarker::ShowCount(int count, int target) {
  const bool isReached = count >= target;
  _inProgressObject->SetActive(!isReached);
  _reachedObject->SetActive(isReached);
  _text->SetText(Colored(count, isReached ? _goalColor : _countColor) + "/" + Colored(target, _goalColor));
  // Runs at every change of the amount, so the old pulse is stopped and the size reset; a second
  // pulse would otherwise start from wherever the first one was.
  Kill(_pulse);
  _pulseTarget->SetLocalScale({1, 1});
  if (!isReached) return;
  _pulse = ScaleTo(*_pulseTarget, 1.15f, 0.9f).SetEase(Ease::InOutSine).SetLoops(-1, LoopStyle::Yoyo);
}

void TimedMarker::Bind(const TimedCellEntry& entry) {
  ShowTimer(entry);
  // Only a started timer changes by itself. The entry is copied into the callback, since the one
  // in the list may be gone by the next second.
  if (entry.Kind == TimedRecord::Running) {
    Interval(RealSeconds(1)).Subscribe(*this, [this, entry] { ShowTimer(entry); });
  }
  ShowAt(entry.Cell);
}

void TimedMarker::ShowTimer(const TimedCellEntry& entry) {
  const TimeSpan left = entry.EndTime - foundation::TimeShortcut::Now();
  const bool isStarted = entry.Kind == TimedRecord::Running;
  // The record stays Running after its time is up, so the clock decides: with nothing left, the
  // marker turns from running to ready. Just one of the three objects is active at a time.
  const bool isRunning = isStarted && left > TimeSpan();
  _waitingObject->SetActive(!isStarted);
  _runningObject->SetActive(isRunning);
  _expiredObject->SetActive(isStarted && !isRunning);
  SetRunning(isRunning);
  // Below zero once the time is up, hence the lower bound of 0.
  _timeText->SetText(app::DurationText::Format(std::max(0, app::TimeUtil::ToWholeSeconds(left))));
}

void TimedMarker::SetRunning(bool isRunning) {
  // The object has to be active before the animator is told to run; an inactive one is not told
  // anything.
  if (isRunning) _animator->GetObject().SetActive(true);
  if (_animator->GetObject().IsActive()) _animator->SetBool("running", isRunning);
}

// --- Their manager

void BoardMarkerManager::Construct(board::BoardChangeLog& log, app::Wallet& wallet) {
  Follow(log.MarkedCells, _amounts, _amountTemplate,
         [&wallet](AmountPopupMarker& marker, const MarkedCellEntry& entry) { marker.Bind(entry, wallet); });
  Follow(log.StatCells, _levels, _flagsTemplate,
         [](FlagsMarker& marker, const StatCellEntry& entry) { marker.Bind(entry); });
  Follow(log.FlagCells, _goals, _goalTemplate,
         [&wallet](GoalCounterMarker& marker, const FlagCellEntry& entry) { marker.Bind(entry, wallet.GetCurrent()); });
  Follow(log.TimedCells, _timers, _timedTemplate,
         [](TimedMarker& marker, const TimedCellEntry& entry) { marker.Bind(entry); });
}

// Completed entries need no marker.
static bool IsShown(const MarkedCellEntry&) { return true; }
static bool IsShown(const StatCellEntry&) { return true; }
static bool IsShown(const FlagCellEntry& entry) { return !entry.Flag; }
static bool IsShown(const TimedCellEntry& entry) { return entry.Kind != TimedRecord::Completed; }

template <class Entry, class Marker, class F>
void BoardMarkerManager::Follow(const ObservableList<Entry>& entries, Markers& markers, Ref<Marker> pattern, F bind) {
  // The template stays hidden and serves only to be copied, which is why each copy is switched on
  // below.
  pattern->GetObject().SetActive(false);
  entries.Added().Subscribe(*this, [&markers, pattern, bind](int, const Entry& entry) {
    // A changed entry arrives as an added one, so the old marker of the cell goes first. This
    // comes before the check below, so that a completed entry still removes its marker.
    Hide(markers, entry.Cell);
    if (!IsShown(entry)) return;
    Marker& marker = Instantiate(*pattern, pattern->GetTransform().Parent());
    marker.GetObject().SetActive(true);
    bind(marker, entry);
    markers[entry.Cell] = marker;
  });
  entries.Removed().Subscribe(*this, [&markers](int, const Entry& entry) { Hide(markers, entry.Cell); });
  // Hide erases the entry, so the first one is taken anew each time until the map is empty.
  entries.Cleared().Subscribe(*this, [&markers] {
    while (!markers.empty()) Hide(markers, markers.begin()->first);
  });
}

// Does nothing for a cell without a marker. The entry is erased at once while the marker still
// fades, so a new marker can take the same cell meanwhile. The cell is passed by value because a
// key of the map itself may be given, which the erasing destroys.
void BoardMarkerManager::Hide(Markers& markers, Vec2Int cell) {
  const auto found = markers.find(cell);
  if (found == markers.end()) return;
  if (found->second) found->second->Hide();
  markers.erase(found);
}

}  // namespace ui
