/*
 * Keeps a record for each placed object whose definition is known, and works out from two
 * collected flags what is left in a level. The registry has to be filled from an area first, as
 * marks for unknown ids are dropped. The tracker then runs pickups through the dispatcher, marks
 * an object when its pickup completes, and answers summary requests from the same records. A reset
 * empties them, so they must be filled again for the next attempt.
 */
#include "board/object_state_registry.h"

#include <algorithm>

#include "app/content/tile_content_library.h"
#include "world/placing/world_entity.h"

namespace board {

using app::CellArea;
using app::WorldObjectDefinition;
using foundation::AmountKind;
using foundation::AmountPair;

namespace {

constexpr int PaysReward = 1;
constexpr AmountKind SpecialKind{120};

bool Pays(const ObjectStateRecord& record, AmountKind kind) {
  return record.Content->Category == PaysReward && record.Content->Reward.Kind == kind;
}

}  // namespace

bool ObjectStateRecord::PaysCoins() const { return Pays(*this, AmountKind::Coins); }

const ObjectStateRegistry& ObjectStateRegistry::Empty() {
  static const ObjectStateRegistry empty;
  return empty;
}

// Objects whose DefinitionId is not in the look get no call, and thus no record: they count
// neither as left nor as collected.
void ObjectStateRegistry::ForEachPlaced(const CellArea& area, const Use& use) {
  for (const app::PlacedObjectRecord& object : area.Cells->Items) {
    if (const auto content = area.GetConfig()->FindFirst(object.DefinitionId)) use(object.Id, *content);
  }
}

void ObjectStateRegistry::AddPlaced(const CellArea& area) {
  ForEachPlaced(area, [this](const std::string& id, WorldObjectDefinition& content) {
    // An existing record stays as it is, with its flags; a new one starts without flags, whatever
    // a wallet says.
    if (!_records.Contains(id)) _records.Add(id, {.Id = id, .Content = content});
  });
}

void ObjectStateRegistry::AddFromProgress(const app::Wallet& wallet, const CellArea& area) {
  ForEachPlaced(area, [&](const std::string& id, WorldObjectDefinition& content) {
    const bool wasCollected = wallet.IsCollected(area.GetId(), id);
    const auto* const known = _records.Find(id);
    if (known && known->WasCollected == wasCollected) return;
    // Set replaces the whole record and so drops IsCollectedNow: once the wallet holds a coin
    // taken in this attempt, it counts as collected earlier. With an unchanged wallet the return
    // above keeps the flag.
    _records.Set(id, {.Id = id, .Content = content, .WasCollected = wasCollected});
  });
}

// An unknown id is ignored, for instance when a pickup completes after a reset has cleared the
// records.
void ObjectStateRegistry::MarkCollectedNow(const std::string& id) {
  const auto* const known = _records.Find(id);
  if (!known) return;
  auto record = *known;
  record.IsCollectedNow = true;
  _records.Set(id, std::move(record));
}

bool ObjectStateRegistry::HasAnyFlag(const std::string& id) const {
  const auto* const record = _records.Find(id);
  return record && record->HasAnyFlag();
}

bool ObjectStateRegistry::AnyIsCollectedNow() const {
  return std::ranges::any_of(_records, [](const auto& entry) { return entry.second.IsCollectedNow; });
}

std::pair<int, int> ObjectStateRegistry::CountMatching(const Test& test) const {
  int matching = 0, collected = 0;
  for (const auto& [id, record] : _records) {
    if (!test(record)) continue;
    ++matching;
    collected += record.HasAnyFlag();
  }
  return {matching, collected};
}

bool ObjectStateRegistry::AllMainFlaggedOrEmpty() const {
  const auto [matching, collected] = CountMatching(&ObjectStateRecord::PaysCoins);
  return matching == collected;
}

bool ObjectStateRegistry::AllFlaggedOrEmpty() const {
  const auto [matching, collected] = CountMatching(std::not_fn(&ObjectStateRecord::PaysCoins));
  return matching == collected;
}

// Tells the cases apart for at most one special object: 0 + 0 without one, 1 + 0 while it is
// there, 1 + 1 once it is collected.
int ObjectStateRegistry::CountState() const {
  const auto [matching, collected] = CountMatching([](const auto& record) { return Pays(record, SpecialKind); });
  return std::min(matching + collected, 2);
}

ObjectCollectionTracker::ObjectCollectionTracker(LevelObjectStates& states, world::UpdateDispatcher& dispatcher)
    : _states(states), _dispatcher(dispatcher) {
  states.Reset.Subscribe(*this, [this] { _states.Registry.Clear(); });
  states.SummaryRequests.Subscribe(*this, [this](const auto& request) {
    request.Publish(BuildSummary(_states.Registry));
    request.Complete();
  });
}

void ObjectCollectionTracker::StartCollect(const world::WorldEntity& object, world::PickupParams pickup) {
  // The position is read when the sound plays, not when the pickup starts, and the object may be
  // gone by then.
  pickup.PlaySound = [this, object = pickup.Object, play = std::move(pickup.PlaySound)](int sound) {
    if (play) play(sound);
    if (object) _states.Taken.Publish(object->Position().XY());
  };
  // Must be read before pickup is moved from in the next statement.
  const bool takesPose = pickup.StartState != 0 || pickup.EndState != 0;
  const auto logic =
      _dispatcher.Run(std::move(pickup), takesPose ? world::RegisterMode::Queued : world::RegisterMode::Immediate);
  logic->Completed().Subscribe(*this, [this, id = object.GetId()] { _states.Registry.MarkCollectedNow(id); });
}

LevelSummary ObjectCollectionTracker::BuildSummary(const ObjectStateRegistry& registry) {
  LevelSummary summary;
  for (const auto& [id, record] : registry.GetRecords()) {
    if (!record.IsCollectedNow) continue;
    summary.CollectedObjects[id] = record.Content;
    // The special object of a level is not an amount that a player can own.
    if (record.Content->Category != PaysReward || Pays(record, SpecialKind)) continue;
    const AmountPair& reward = record.Content->Reward;
    // The first reward of a kind is stored as it is and later ones are added: two coins of 5 give
    // 5, then 10.
    const auto [sum, isNew] = summary.RewardsByKind.try_emplace(reward.Kind, reward);
    if (!isNew) sum->second = sum->second + reward;
  }
  return summary;
}

}  // namespace board
