/*
 * Builds the map from a saved area, keeps track of its objects, and answers taps and requests.
 * Construct connects the signals; a build request tears the old map down and runs BuildAsync,
 * which creates tiles, then objects, then applies the saved progress, and announces the map a
 * frame later. Subscriptions that concern a single map belong to _build, so clearing it detaches
 * the board from the old one. Taps and snapshots count only while _isReady is set, which lasts
 * from the end of filling the map to the next teardown.
 */
#include "board/grid_board.h"

#include <algorithm>
#include <functional>

#include "engine/assets/component_type.h"
#include "engine/assets/instantiate.h"
#include "engine/base/log.h"
#include "engine/streams/timer.h"
#include "engine/streams/waits.h"
#include "foundation/cells/grid_coords.h"

namespace board {

using namespace engine;
using app::AreaEntry;
using app::PlacedObjectRecord;
using foundation::GridCoords;
using world::WorldEntity;

REGISTER_COMPONENT(GridBoard);

// Keeps pointers to its arguments, and a reference to `progress` in the handler below, so all of
// them must outlive the board.
void GridBoard::Construct(BoardChangeLog& changeLog, foundation::RectModel& bounds, app::LevelStateHolder& progress,
                          ui::ObjectPointerEvents& pointer, world::EntitySpawner& spawner) {
  _changeLog = &changeLog;
  _bounds = &bounds;
  _spawner = &spawner;
  _tilePrefab->SetActive(false);  // only a template

  _signals.BuildRequests.Subscribe(*this, [this, &progress](const std::shared_ptr<AreaEntry>& area) {
    TearDown();
    // Read anew for each map, since the holder's current progress can change. If it is null,
    // BuildAsync throws, and by then the old map is already gone.
    _progress = progress.Current().Value();
    Run(BuildAsync(_build, area));
  });
  _signals.SnapshotRequests.Subscribe(*this, [this](const auto& request) {
    try {
      request.Publish(CreateSnapshot());
      request.Complete();
    } catch (const Error&) {
      // Hands the error to whoever asked for the snapshot, so it does not escape into the signal.
      request.Fail(std::current_exception());
    }
  });
  _signals.PlaceRequests.Subscribe(*this, [this](const PlacedObjectRecord& record) { PlaceSavedObject(record); });
  _signals.ReleaseRequests.Subscribe(*this, [this](const BoardSignals::Object& object) { ReleaseObject(*object); });
  pointer.Tapped.Subscribe(*this, [this](const ui::PointerSample& tap) { OnTap(tap.position); });
}

Ref<app::ContentLoader> GridBoard::CurrentConfig() const { return _area ? _area->GetConfig() : nullptr; }

// The tile of the object at this position, or of the ground: objects cover the cells behind them.
std::shared_ptr<TileModel> GridBoard::FindTouched(Vec2 position) const {
  const WorldEntity* nearest = nullptr;
  for (const auto& entity : _signals.Objects) {
    const auto* const object = dynamic_cast<const BoardObjectBase*>(entity.Get());
    if (!object || !object->IsTouchedAt(position)) continue;
    // The lowest object wins: of two touched at y = 2 and y = 5, the one at 2. At equal height the
    // one added first stays.
    if (!nearest || object->GetTransform().Position().y < nearest->GetTransform().Position().y) nearest = object;
  }
  return GetTile(nearest ? CellOf(*nearest) : GridCoords::IsoToCell(position));
}

void GridBoard::OnTap(Vec2 position) {
  const auto tile = FindTouched(position);
  if (!_isReady || !tile) return;
  // A tile reacts to a poke even while cells are changing; only the published tap has to wait for
  // rest.
  tile->Pokes.Execute();
  if (IsAtRest()) _signals.TileTapped.Publish(tile);
}

// --- Building

// Ends the subscriptions to the old objects first: the objects exist until the end of the frame.
void GridBoard::TearDown() {
  _build.Clear();
  _isReady = false;
  // These are pointers into _cells, so they must not outlast it.
  _pending.clear();
  _cells.clear();
  _size = {};
  _unplaced.clear();
  for (const auto& parent : {_tileParent, _objectParent}) {
    for (Transform* child : parent->Children()) child->GetObject().Destroy();
  }
  _signals.Tiles.Clear();
  _signals.Objects.Clear();
  _signals.StatObjects.Clear();
  _signals.FlagObjects.Clear();
  _signals.TimedObjects.Clear();
  _changeLog->Clear();
}

// The order matters. The area comes first because the first event of each tile carries its
// configuration, and tiles precede objects because RegisterObject enters each object in the tile
// below it. The progress is bound early, so that changes made to it during the build are followed
// too.
Task<> GridBoard::BuildAsync(Scope& build, std::shared_ptr<AreaEntry> area) {
  constexpr float Pace = 0.05f;  // seconds between two cells that change
  if (!_progress) throw InvalidOperationError("map " + area->GetConfigName() + ": its progress was not loaded");
  _area = std::move(area);
  BindProgress();
  BuildTiles(_area->Content.ComputeSize());
  for (const PlacedObjectRecord& record : _area->Content.Objects) PlaceSavedObject(record);
  ApplySavedProgress();
  SyncStatRecords();
  // Until here the flag is false, which makes ProcessTile show the saved state without animation
  // and keeps ProcessNext from updating the bounds.
  _isReady = true;
  Interval(Pace).SubscribeGuarded(build, [this] { ProcessNext(); });
  co_await Frames(1);
  // Sets the first bounds, which ProcessNext left out while the saved state was applied.
  UpdateBounds();
  _signals.Built.Publish(_area->GetConfigName());
}

void GridBoard::BuildTiles(Vec2Int size) {
  _size = size;
  // Sized once for each map: _pending holds pointers to the elements, and a later resize could
  // move them. The casts come before the product so that it cannot overflow an int.
  _cells.resize(static_cast<std::size_t>(size.x) * static_cast<std::size_t>(size.y));
  // The outer loop runs over x because Tiles is promised column by column; the cells themselves
  // are reached through Find, whatever their order.
  for (int x = 0; x < size.x; ++x) {
    for (int y = 0; y < size.y; ++y) {
      GameObject& object = Instantiate(*_tilePrefab, _tileParent.Get());
      object.SetActive(true);  // wakes it
      Cell& cell = *Find({x, y});
      cell.Tile = foundation::ZerrelExtensions::FromSingle<TileModel>(object);
      cell.Tile->CellPosition.Set({x, y});
      PublishTileEvent(cell, false);
      _signals.Tiles.Add(cell.Tile);
    }
  }
}

// Needs a current map. A record without an id is not spawned but kept, like one of an unknown
// kind.
Ref<WorldEntity> GridBoard::PlaceSavedObject(const PlacedObjectRecord& record) {
  const auto object =
      record.Id.empty() ? nullptr : _spawner->SpawnInGroups(record, *CurrentConfig(), _objectParent.Get());
  if (object) {
    RegisterObject(*object);
  } else {
    // Logs each unknown kind once: three records of the same kind give one error, yet all three
    // are kept.
    const auto known = std::ranges::find(_unplaced, record.DefinitionId, &PlacedObjectRecord::DefinitionId);
    if (known == _unplaced.end()) Log::Error("map {}: there is no \"{}\"", _area->GetConfigName(), record.DefinitionId);
    _unplaced.push_back(record);
  }
  return object;
}

std::shared_ptr<AreaEntry> GridBoard::CreateSnapshot() const {
  if (!_isReady) throw InvalidOperationError("there is no map to save");
  auto snapshot = std::make_shared<AreaEntry>();
  snapshot->Record = _area->Record;
  auto& records = snapshot->Content.Objects;
  for (const auto& object : _signals.Objects) records.push_back(object->ToRecord());
  // Without these, saving the map would lose the objects that it could not place.
  records.insert(records.end(), _unplaced.begin(), _unplaced.end());
  return snapshot;
}

// --- Objects on the board

namespace {

template <class T, class F>
void AddByKey(BoardSignals::ByKey<T>& objects, WorldEntity& object, F getKey) {
  auto* const own = dynamic_cast<T*>(&object);
  // An object of another type gets an empty key and is left out, as is one whose own key is empty.
  // If a key is taken, the later object replaces the earlier one.
  const std::string key = own ? std::invoke(getKey, *own) : "";
  if (key.empty()) return;
  if (objects.Contains(key)) Log::Error("map: {} and {} share \"{}\"", objects[key]->GetId(), own->GetId(), key);
  objects.Set(key, own);
}

// Another object may have taken its key.
template <class T>
void RemoveByKey(BoardSignals::ByKey<T>& objects, const WorldEntity& object) {
  // Searches by identity and not by key. If B has replaced A under "x", removing A finds nothing
  // and B keeps its entry.
  const auto found = std::ranges::find_if(objects, [&](const auto& entry) { return entry.second.Get() == &object; });
  // Copies the key, which belongs to the entry being removed.
  if (found != objects.end()) objects.Remove(std::string(found->first));
}

}  // namespace

void GridBoard::RegisterObject(WorldEntity& object) {
  if (_signals.Objects.Contains(object)) {
    Log::Error("map: {} {} is already registered", object.GetDefinitionId(), object.GetId());
    return;
  }
  object.Destroyed().Subscribe(_build, [this](const Ref<WorldEntity>& gone) { Unregister(*gone); });
  _signals.Objects.Add(object);
  AddByKey(_signals.StatObjects, object, &StatBoardObject::GetStatKey);
  AddByKey(_signals.FlagObjects, object, &FlagBoardObject::GetId);
  AddByKey(_signals.TimedObjects, object, &TimedBoardObject::GetTimedKey);
  // An object outside the map is still listed and saved, but no tile counts it as an occupant.
  if (Cell* const cell = Find(CellOf(object))) cell->Tile->Occupants.Add(object);
}

void GridBoard::Unregister(WorldEntity& object) {
  _signals.Objects.Remove(object);
  RemoveByKey(_signals.StatObjects, object);
  RemoveByKey(_signals.FlagObjects, object);
  RemoveByKey(_signals.TimedObjects, object);
}

void GridBoard::ReleaseObject(WorldEntity& object) {
  Unregister(object);
  object.Despawn();
  if (Cell* const cell = Find(CellOf(object))) {
    // The object may have decided the state of its cell, so the tile is told at once what remains,
    // without the queue and without animation.
    cell->State.Remove(object);
    PublishTileEvent(*cell, false);
  }
}

}  // namespace board
