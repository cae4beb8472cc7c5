// Tracks which of the collectible objects in a level are still there. The level's LevelObjectStates combines the
// registry with the requests about it, which the ObjectCollectionTracker answers.
//
//   states.Reset.Publish();
//   states.Registry.AddFromProgress(wallet, *area);
//   tracker.StartCollect(coin, {.Object = coin.GetTransform()});          // marked once it has been picked up
//   const LevelSummary summary = co_await states.SummaryRequests.Add();  // what was collected in this attempt
#pragma once

#include <functional>
#include <map>
#include <string>
#include <utility>

#include "app/content/world_object_definition.h"
#include "app/saved/cell_area.h"
#include "app/saved/wallet.h"
#include "engine/streams/observable_map.h"
#include "foundation/models/zerrel_pair_map.h"
#include "world/deeds/update_dispatcher.h"

namespace world {
class WorldEntity;
}

namespace board {

struct ObjectStateRecord {
  std::string Id;
  engine::Ref<app::WorldObjectDefinition> Content;
  bool WasCollected = false;    // in an earlier attempt
  bool IsCollectedNow = false;  // in this one

  bool HasAnyFlag() const { return WasCollected || IsCollectedNow; }
  bool PaysCoins() const;  // such objects count for stars
};

class ObjectStateRegistry {
 public:
  using Records = engine::ObservableMap<std::string, ObjectStateRecord>;
  using Test = std::function<bool(const ObjectStateRecord&)>;

  static const ObjectStateRegistry& Empty();

  const Records& GetRecords() const { return _records; }

  // The look of the level must be loaded. Both keep existing records, unless the wallet says otherwise.
  void AddPlaced(const app::CellArea& area);
  void AddFromProgress(const app::Wallet& wallet, const app::CellArea& area);
  void MarkCollectedNow(const std::string& id);
  void Clear() { _records.Clear(); }

  bool HasAnyFlag(const std::string& id) const;
  bool AnyIsCollectedNow() const;
  std::pair<int, int> CountMatching(const Test& test) const;  // all of them, and the collected ones
  // These are also true if the level has none.
  bool AllMainFlaggedOrEmpty() const;  // the coins
  bool AllFlaggedOrEmpty() const;      // everything else
  // For the special object that a level may hide: 0 there is none, 1 it is still there, 2 it has been collected.
  int CountState() const;

 private:
  using Use = std::function<void(const std::string& id, app::WorldObjectDefinition& content)>;
  static void ForEachPlaced(const app::CellArea& area, const Use& use);

  Records _records;
};

// The rewards and objects collected in one attempt.
struct LevelSummary {
  std::map<foundation::AmountKind, foundation::AmountPair> RewardsByKind;
  std::map<std::string, engine::Ref<app::WorldObjectDefinition>> CollectedObjects;  // by id
};

struct LevelObjectStates {
  engine::Subject<engine::Unit> Reset;
  engine::Subject<engine::Vec2> Taken;  // where an object was taken; it is marked as collected a moment later
  foundation::ZerrelPairMap<engine::Unit, LevelSummary> SummaryRequests;
  ObjectStateRegistry Registry;
};

class ObjectCollectionTracker : public engine::Owner {
 public:
  ObjectCollectionTracker(LevelObjectStates& states, world::UpdateDispatcher& dispatcher);
  ~ObjectCollectionTracker() { End(); }

  // The character picks it up: immediately, unless it takes a pose to do so.
  void StartCollect(const world::WorldEntity& object, world::PickupParams pickup);

  static LevelSummary BuildSummary(const ObjectStateRegistry& registry);

 private:
  LevelObjectStates& _states;
  world::UpdateDispatcher& _dispatcher;
};

}  // namespace board
