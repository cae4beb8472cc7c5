/*
 * Runs the map: opens it, answers taps and payments, and hands over to a level. Opened leads to
 * EnterMapAsync, which loads the map, starts its level state and asks for the build; Built then
 * publishes Ready and, a second after the first build, starts the star count. A tap opens a cell
 * or goes through ObjectActivated to a door or a flag. A door's level is loaded and announced with
 * AreaOpened, and the answer comes back as OpenAreaCommand or CompleteAreaCommand. EnterMapAsync
 * must come first, since star counting and flag payments read _areaConfig.
 */
#include "screens/map/board_interaction_controller.h"

#include <algorithm>

#include "app/requests.h"
#include "app/texts/localization.h"
#include "engine/assets/component_type.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/streams/waits.h"
#include "flow/area_context.h"
#include "flow/screen_signals.h"
#include "screens/map/timed_object_controller.h"
#include "services/shortfall_offer.h"

namespace ui {

using namespace engine;
using app::FlagRecord;
using app::StatRecord;
using board::BoardObjectBase;
using board::FlagBoardObject;
using board::StatBoardObject;
using foundation::AmountKind;
using foundation::AmountPair;
using foundation::CellState;

REGISTER_COMPONENT(BoardInteractionController);

void BoardInteractionController::Construct(board::BoardSignals& board, BoardObjectSignals& signals,
                                           flow::AreaSetupSignals& map, flow::AreaContext& areas, app::Wallet& wallet,
                                           app::LevelStateHolder& levels, app::ProgressService& progress,
                                           const foundation::AmountDefaults& prices, services::ShortfallOffer& payment,
                                           app::MessageService& messages,
                                           Named<app::AreaLoader, "Tutorial"> firstLevels) {
  _board = &board;
  _signals = &signals;
  _map = &map;
  _areas = &areas;
  _wallet = &wallet;
  _levels = &levels;
  _progress = &progress;
  _prices = &prices;
  _payment = &payment;
  _messages = &messages;
  _firstLevels = &*firstLevels;
  BindEntry();
  BindBoard();
  BindCommands();
}

void BoardInteractionController::OnDestroy() {
  // Still null if no map was entered.
  if (_areaConfig) _areaConfig->Clear();
  for (const auto& look : _looks) look->Clear();
}

// --- The map

void BoardInteractionController::BindEntry() {
  _map->Opened.Subscribe(*this, [this] { Run(EnterMapAsync()); });
  _board->Built.Subscribe(*this, [this] { _map->Ready.Publish(); });
  // The result of the last level is shown once the player sees the map.
  _board->Built.Take(1).Delay(Seconds(1)).Subscribe(*this, [this] {
    // Committed first, because the count started next reads the results through GetStat.
    _progress->CommitPendingStat();
    Run(PrepareDoorsAsync());
  });
}

Task<> BoardInteractionController::PrepareDoorsAsync() {
  std::vector<std::string> levels;  // a copy: some doors may be removed in the meantime
  for (const auto& [id, door] : _board->StatObjects) levels.push_back(id);
  StarCount stars = co_await CountStarsAsync(*_areas->Loader, std::move(levels), true);
  // Set before chests and first levels are added, so it covers only stars missing from completed
  // levels of this map.
  _signals->StarsOverlooked.Set(stars.Overlooked);
  if (_areas->Loader->CanSave()) {
    for (const auto& [key, chest] : _board->TimedObjects) {
      stars.All += TimedObjectController::StarsInOwnChest;
      if (chest->IsDone(*_levels->Current().Value())) stars.Reached += TimedObjectController::StarsInOwnChest;
    }
  } else {  // the way to the game's map leads through the first levels
    std::vector<std::string> first;
    for (const app::AreaRecord& level : co_await _firstLevels->ListAreas()) first.push_back(level.Id);
    const StarCount inFirst = co_await CountStarsAsync(*_firstLevels, std::move(first), false);
    stars.All += inFirst.All;
    stars.Reached += inFirst.Reached;
  }
  SettleStars(stars.Reached);
  _signals->StarsInLevels.Set(stars.All);
}

// Levels of a map give a star for each third of their coins, besides those that lie in them. Players cannot return to
// the first levels, so stars left there do not count; otherwise the counter could never be full.
Task<BoardInteractionController::StarCount> BoardInteractionController::CountStarsAsync(app::AreaLoader& levels,
                                                                                        std::vector<std::string> ids,
                                                                                        bool isOfMap) {
  constexpr int StarsForCoins = 3;
  StarCount stars;
  for (const std::string& id : ids) {
    const Area area = co_await levels.LoadArea(id, false);
    if (!area) continue;
    const auto things = co_await FindObjectsAsync(area);
    const StatRecord result = _progress->GetStat(id);
    // The gap before this level, so that only its own missing stars are added to Overlooked below.
    const int missingBefore = stars.All - stars.Reached;
    bool hasCoins = false;
    for (const auto& [thing, record] : things->GetRecords()) {
      hasCoins |= record.PaysCoins();
      if (record.Content->Reward.Kind != _areaConfig->FlagReward) continue;
      const int amount = record.Content->Reward.Amount;
      if (isOfMap || record.WasCollected) stars.All += amount;
      // In a level of the map, collected stars count as reached only once it is completed; until
      // then they widen the gap but are not overlooked.
      if (record.WasCollected && (!isOfMap || result.IsCompleted())) stars.Reached += amount;
    }
    if (isOfMap && hasCoins) {
      stars.All += StarsForCoins;
      stars.Reached += result.Value;
    }
    // Say a completed level of the map holds 2 stars, 1 of them collected, and has coins with a
    // result of 2: All grows by 2 + 3 = 5, Reached by 1 + 2 = 3, and Overlooked by 5 - 3 = 2.
    if (result.IsCompleted()) stars.Overlooked += stars.All - stars.Reached - missingBefore;
  }
  co_return stars;
}

// Flags and levels may have changed since the last visit, and stars found in a level through another map cannot be
// found again here. Earlier versions kept the stars of all maps in one place, so the game's own map never takes stars
// away.
void BoardInteractionController::SettleStars(int inLevels) {
  if (_areaConfig->FlagReward == AmountKind::None) return;
  // With 7 stars in levels, set flags worth 2 and 6 stars in the wallet, 7 - 6 + 2 = 3 are paid.
  // With 10 in the wallet the result is -1, which is applied only if the loader can save.
  int missing = inLevels - _wallet->GetCurrent().Value().Amount;
  for (const auto& [id, flag] : _board->FlagObjects) missing += _progress->GetFlag(id).IsSet ? flag->GetAmount() : 0;
  if (missing > 0 || _areas->Loader->CanSave()) _wallet->PayCurrent(missing);
}

Task<> BoardInteractionController::EnterMapAsync() {
  _areaConfig = _areas->CurrentArea->GetConfig();
  if (!_areaConfig) co_return LeaveMap();
  co_await _areaConfig->LoadAsync();
  std::shared_ptr<app::AreaEntry> map = _areas->CurrentArea;
  const bool isShared = map->IsShared;
  try {
    // A map that is not shared is loaded again by its key. An exception leaves the map, whereas an
    // empty result is decided below: a loader that can save goes on with CurrentArea, another one
    // leaves.
    if (!isShared) map = co_await _areas->Loader->LoadEntry(_areaConfig->Key);
  } catch (const Error&) {
    Log::Exception(std::current_exception(), "opening the map");
    co_return LeaveMap();
  }
  if (!map && !_areas->Loader->CanSave()) co_return LeaveMap();
  if (!map) map = _areas->CurrentArea;  // a new one of the player's own
  // Started before the build, because taps on the new tiles and the chest check work on Current().
  _levels->Start(_areaConfig, isShared ? map->GetSharedKey() : _areas->Loader->Key());
  _board->BuildRequests.Execute(map);
}

// The map is missing or broken. Replacing it by an empty one would cost the player the progress on it.
void BoardInteractionController::LeaveMap() {
  // Set before Return, so that whoever handles it can already read the flag. Ready otherwise
  // follows Built, and no board is built here.
  _areas->IsMapBroken = true;
  _map->Ready.Publish();
  _map->Return.Execute();
}

void BoardInteractionController::BindBoard() {
  _board->TileTapped.Subscribe(*this, [this](const board::BoardSignals::Tile& tile) {
    const CellState state = tile->CellState.Value();
    if (state == CellState::Marked) OpenCell(tile->CellPosition.Value());
    if (state == CellState::Near) _messages->Show.Execute(app::Localization::Get("notice.notYet"));
    if (!foundation::CellStateStack::IsBlocking(state)) return;
    if (const auto object = FindBoardObject(*tile)) _signals->ObjectActivated.Publish(object);
  });
  _signals->ObjectActivated.Subscribe(*this, [this](const Ref<BoardObjectBase>& object) { UseBoardObject(*object); });
}

void BoardInteractionController::OpenCell(Vec2Int cell) {
  if (_board->Objects.Count() == 0) {  // a player's own map that is still empty: there is nothing to find
    _messages->Show.Execute(app::Localization::Get("advice.empty"));
    return;
  }
  // The cell is held by value, as the answer to the payment may come after this call; nothing is
  // opened unless it is paid.
  _payment->Request(_prices->OpenCell).Subscribe(*this, [this, cell](bool isPaid) {
    if (isPaid) _levels->Current().Value()->AddCell(cell);
  });
}

void BoardInteractionController::BindCommands() {
  _signals->OpenAreaCommand.Subscribe(*this, [this](const Area& area) { EnterArea(area); });
  _signals->CompleteAreaCommand.Subscribe(*this, [this](const Area& area) { Run(CompleteAreaAsync(area)); });
}

void BoardInteractionController::EnterArea(const Area& area) {
  if (_isLeaving) return;  // a double tap pays once
  _payment->Request(_prices->StartArea).Subscribe(*this, [this, area](bool isPaid) {
    if (!isPaid) return;
    // Set once the payment has succeeded, so a refused one leaves the area open to another try.
    _isLeaving = true;
    _progress->MergeStat(StatRecord::CreateStarted(area->GetId()));
    _map->Enter.Execute(area->GetId());
  });
}

// --- Things on the map

Ref<BoardObjectBase> BoardInteractionController::FindBoardObject(const board::TileModel& tile) {
  // Other occupants may share the tile; the first board object with progress is taken, and null
  // means there is nothing to use.
  for (const auto& occupant : tile.Occupants) {
    auto* object = dynamic_cast<BoardObjectBase*>(occupant.Get());
    if (object && object->HasProgress()) return *object;
  }
  return nullptr;
}

void BoardInteractionController::UseBoardObject(BoardObjectBase& object) {
  if (auto* door = dynamic_cast<StatBoardObject*>(&object)) Run(OpenAreaAsync(*door));
  if (auto* flag = dynamic_cast<FlagBoardObject*>(&object)) PayFlagObject(*flag);
}

Task<> BoardInteractionController::OpenAreaAsync(Ref<StatBoardObject> object) {
  const Area area = co_await _areas->Loader->LoadArea(object->GetStatKey(), true);
  if (!area) {
    _messages->Show.Execute(app::Localization::Get("notice.noLevel"));
    co_return;
  }
  const auto states = co_await FindObjectsAsync(area);
  // The states are complete before this is published, so the window can fill itself at once; the
  // start price travels as the first extra.
  _signals->AreaOpened.Publish({object, area, _progress->GetStat(area->GetId()), states, {_prices->StartArea}});
}

// The area comes by value, because the task can outlive the signal's call that started it.
Task<> BoardInteractionController::CompleteAreaAsync(Area area) {
  const auto states = co_await FindObjectsAsync(area);
  // The value 0 claims no stars for coins, as CountStarsAsync adds Value to the stars reached.
  _progress->MergeStat(StatRecord::CreateCompleted(area->GetId(), 0, states->AllFlaggedOrEmpty()));
}

Task<> BoardInteractionController::LoadLookAsync(Ref<app::TileContentLibrary> look) {
  if (!look) throw MissingReferenceError("a level has no look");
  // Listed once and before loading, so OnDestroy clears it even if that happens meanwhile. A known
  // look is awaited again, as an earlier call may still be loading it.
  if (std::ranges::find(_looks, look) == _looks.end()) _looks.push_back(look);
  co_await look->LoadAsync();
}

Task<std::shared_ptr<board::ObjectStateRegistry>> BoardInteractionController::FindObjectsAsync(Area area) {
  co_await LoadLookAsync(area->GetConfig());
  auto states = std::make_shared<board::ObjectStateRegistry>();
  states->AddFromProgress(*_wallet, *area);
  co_return states;
}

void BoardInteractionController::PayFlagObject(FlagBoardObject& flag) {
  const FlagRecord record = _progress->GetFlag(flag.GetId());
  if (record.IsSet) return;
  // Published for a full store, too, but not for a flag that is already set.
  _signals->FlagObjectUsed.Publish({flag, record});

  const AmountPair gift{_areaConfig->FlagReward, flag.GetAmount()};
  if (gift.Kind != AmountKind::None) {
    const foundation::AmountTriple store = _wallet->GetCurrent().Value();
    // A capacity of 0 sets no limit. At 5 of 5 the gift is refused and the flag stays unset, so it
    // can be used later; 4 of 5 passes whatever the size of the gift.
    if (store.Capacity > 0 && store.Amount >= store.Capacity) {
      _messages->Show.Execute(app::Localization::Get("notice.storeFull"));
      return;
    }
    _wallet->PayCurrent(gift.Amount);
    if (_effects) _effects->Show({gift}, flag.GetTransform().Position());
  }
  // Also reached when the map has no flag reward: then the flag is set without a payment.
  _progress->MergeFlag(FlagRecord::CreateSet(flag.GetId()));
}

}  // namespace ui
