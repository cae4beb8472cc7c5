/*
 * Builds the visible level from a CellArea and serves the requests that arrive through _signals.
 * Show clears the previous level and runs BuildAsync, which creates blocks, border, ground edges,
 * objects and finally the rock. Blocks report their state to _signals.CellInfos, from which the
 * ground edges and the rock are drawn. Spawned objects are listed in _signals.Objects, records
 * without an object in _missing, and records not yet handled in _waiting; Resize reads all three
 * to write the level back as a new area. Subscriptions and tasks of one level hang on _build, so
 * clearing it ends them together.
 */
#include "board/tile_world_view.h"

#include <algorithm>
#include <utility>

#include "app/content/tile_content_library.h"
#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/streams/waits.h"
#include "foundation/cells/grid_coords.h"

namespace board {

using app::CellArea;
using app::CellBlockRecord;
using app::PlacedObjectRecord;
using engine::Log;
using engine::Scope;
using engine::Vec2;
using engine::Vec2Int;
using foundation::BlockKind;
using foundation::CellBlockState;
using foundation::GridCoords;
using world::CellBlockModel;

REGISTER_COMPONENT(TileWorldView);

void TileWorldView::Construct(ui::ObjectPointerEvents& pointer, foundation::RectModel& cameraBounds,
                              ui::CameraRig& cameras, world::EntitySpawner& spawner) {
  _cameraBounds = &cameraBounds;
  _cameras = &cameras;
  _spawner = &spawner;

  pointer.Tapped.Subscribe(
      *this, [this](const ui::PointerSample& tap) { _signals.CellTapped.Publish(GridCoords::ToCell(tap.position)); });
  _signals.Paint.Subscribe(*this, [this](Vec2Int cell, const CellBlockRecord& record) {
    // Cells outside the level are ignored, because TileAt would look beyond the tiles.
    if (_signals.IsInside(cell)) InitTile(TileAt(cell), cell, record);
  });
  _signals.Spawn.Subscribe(*this, [this](const PlacedObjectRecord& record) {
    // Spawning reads the look of the area, so it needs a level. With the empty registry nothing
    // counts as collected.
    if (_area) SpawnObject(record, ObjectStateRegistry::Empty());
  });
  _signals.Release.Subscribe(*this, [this](const auto& object) { ReleaseObject(object); });
  _signals.Load.Subscribe(*this, [this](const LevelLoad& load) { Show(load.Area, *load.Registry); });
  _signals.ResizeRequests.Subscribe(*this, [this](const auto& request) {
    request.Publish(Resize(request.GetRequest()));
    request.Complete();
  });
}

void TileWorldView::Show(std::shared_ptr<CellArea> area, const ObjectStateRegistry& registry) {
  Clear();
  _area = std::move(area);
  // Has to be set before the build: IsInside and TileAt work with this size.
  _signals.Size.Set(_area->GetSize());
  // The registry is passed on by reference and read over several frames, so it must outlive the
  // build.
  Run(BuildAsync(_build, registry));
}

engine::Task<> TileWorldView::BuildAsync(Scope& build, const ObjectStateRegistry& registry) {
  ApplyBackground();
  CreateTiles();
  // After the tiles, since a border block below the level takes the tile above it as its
  // neighbour.
  CreateBorder();
  _groundEdges->Follow(_signals.CellInfos,
                       [look = _area->GetConfig()](BlockKind kind) { return look->GetSet(kind).Edges; });
  const app::AreaCells& cells = *_area->Cells;
  // Clear has emptied the queue, so without BoardItems it holds just the Items; otherwise the
  // BoardItems are spawned first.
  if (cells.BoardItems) _waiting.assign(cells.BoardItems->begin(), cells.BoardItems->end());
  _waiting.insert(_waiting.end(), cells.Items.begin(), cells.Items.end());
  co_await SpawnObjectsAsync(build, registry);
  PlaySounds();
  // Needs the states of the blocks in CellInfos, those of the border included.
  ShowRock();
  co_await engine::Frames(1);
  _cameraBounds->Value.Set(engine::Rect::FromCorners({}, Vec2(_area->GetSize())));
  _signals.Built.Publish();
}

void TileWorldView::Clear() {
  // Comes first, so that the handlers bound to this level no longer react while its objects and
  // blocks are taken away.
  _build.Clear();  // also stops a build in progress
  // Works on a copy, because removing an object can destroy others; their references are then
  // empty and Remove skips them.
  const auto objects = _signals.Objects.Values();
  _signals.Objects.Clear();
  for (const auto& object : objects) Remove(object);
  _missing.clear();
  _waiting.clear();

  if (_edgeLayer) _edgeLayer->Clear();
  _groundEdges->Clear();
  _signals.CellInfos.Clear();
  for (const auto* blocks : {&_tiles, &_borderTiles}) {
    // Blocks come from a pool, so they are told to release themselves and are not destroyed here.
    for (const Block& block : *blocks) block->Model()->ReleaseSignal.Publish();
  }
  _tiles.clear();
  _borderTiles.clear();
}

void TileWorldView::ApplyBackground() {
  const app::TileContentLibrary& look = *_area->GetConfig();
  if (const auto& camera = _cameras->WorldCamera.Value()) camera->SetBackground(look.Background);
  for (const auto& picture : _decorRenderers) picture->SetSprite(look.GetBackdrop());
  // Cells are centred on whole numbers, so the middle of a level of 3 by 2 is (1, 0.5).
  _backdrop->SetPosition(Vec2(_area->GetSize()) / 2 - Vec2{0.5f, 0.5f});
  const auto layers = _backdrop->GetObject().FindAllInChildren<foundation::ParallaxOffset>();
  // Remembered once, before the first level moves the layers. The loop below relies on finding the
  // same layers in the same order each time.
  if (_layerPlaces.empty()) {
    for (const auto* layer : layers) _layerPlaces.push_back(layer->GetTransform().LocalPosition());
  }
  for (std::size_t i = 0; i < layers.size(); ++i) {
    layers[i]->GetTransform().SetLocalPosition(_layerPlaces[i]);  // the previous level has moved them
    layers[i]->Bind(ViewPoints());
  }
}

foundation::ParallaxOffset::Points TileWorldView::ViewPoints() const {
  return _cameras->View().Select([](const ui::CameraView& view) { return view.position; });
}

// --- Blocks

void TileWorldView::CreateTiles() {
  const Vec2Int size = _area->GetSize();
  const auto& records = _area->Cells->Seeds;
  // Given its full length at once, because the tiles are filled in from the end and looked up by
  // index meanwhile.
  _tiles.resize(records.size());
  // From the top row down: each block needs the one above it.
  for (int i = static_cast<int>(records.size()) - 1; i >= 0; --i) {
    const auto place = static_cast<std::size_t>(i);
    _tiles[place] = AddBlock(*_tilePrefab, GridCoords::IndexToCell(size, i), records[place]);
  }
}

void TileWorldView::CreateBorder() {
  CellBlockView& prefab = _borderPrefab ? *_borderPrefab : *_tilePrefab;
  const Vec2Int size = _area->GetSize();
  // One ring around the level: a size of 3 by 2 gives 5 * 4 - 6 = 14 blocks.
  for (int y = size.y; y >= -1; --y) {
    for (int x = -1; x <= size.x; ++x) {
      if (_signals.IsInside({x, y})) continue;
      // Varies the blocks by position. Negative results wrap around: (-1, 0) gives -1, stored as
      // 255.
      const auto variant = static_cast<std::uint8_t>(x ^ y);
      _borderTiles.push_back(
          AddBlock(prefab, {x, y}, {.Kind = static_cast<int>(BlockKind::Bedrock), .Variant = variant}));
    }
  }
}

CellBlockView& TileWorldView::AddBlock(CellBlockView& prefab, Vec2Int cell, const CellBlockRecord& record) {
  CellBlockView& block = _poolSettings->GetRunner().GetOrCreatePool(prefab).Spawn();
  InitTile(block, cell, record);
  // Later changes, such as painting, reach CellInfos this way too. Border blocks are included, so
  // the map also knows the bedrock around the level.
  block.Model()->State.Subscribe(_build,
                                 [this](const CellBlockState& state) { _signals.CellInfos.Set(state.Cell, state); });
  return block;
}

void TileWorldView::InitTile(const CellBlockView& block, Vec2Int cell, const CellBlockRecord& record) {
  block.Model()->Setups.Publish({.Config = _area->GetConfig(),
                                 .Kind = BlockKind{record.Kind},
                                 .Variant = record.Variant,
                                 .Above = GetModelAt(Vec2(cell + Vec2Int{0, 1})),
                                 .Cell = cell});
}

std::shared_ptr<CellBlockModel> TileWorldView::GetModelAt(Vec2 position) const {
  const Vec2Int cell = GridCoords::ToCell(position);
  // Outside the level the neighbour counts as bedrock, so the top row needs no special case.
  return _signals.IsInside(cell) ? TileAt(cell).Model() : CellBlockModel::Bedrock();
}

const CellBlockView& TileWorldView::TileAt(Vec2Int cell) const {
  // The cell must be inside the level; callers check this first.
  return *_tiles[static_cast<std::size_t>(GridCoords::CellToIndex(_signals.Size.Value(), cell))];
}

// --- Objects

engine::Task<> TileWorldView::SpawnObjectsAsync(Scope& /*build*/, const ObjectStateRegistry& registry) {
  constexpr double Budget = 0.1;  // per frame, in seconds: nearly all levels are complete after one
  double start = engine::Clock::SteadySeconds();
  while (!_waiting.empty()) {
    // Taken off the queue before it is spawned, so that Resize does not find the same object in
    // two places.
    const PlacedObjectRecord record = std::move(_waiting.front());
    _waiting.pop_front();
    SpawnObject(record, registry);
    // Checked after each object, so at least one is spawned per frame, however long it takes.
    if (engine::Clock::SteadySeconds() - start < Budget) continue;
    co_await engine::Frames(1);
    start = engine::Clock::SteadySeconds();
  }
}

void TileWorldView::SpawnObject(const PlacedObjectRecord& record, const ObjectStateRegistry& registry) {
  const app::TileContentLibrary& look = *_area->GetConfig();
  world::SpawnResult result;
  // A failing object is logged and the build goes on with the next one.
  try {
    // A record without an Id is not spawned, but is still kept in _missing below.
    if (!record.Id.empty()) {
      result = _spawner->Spawn(record, {.Library = look,
                                        .IsCollected = [&](const std::string& id) { return registry.HasAnyFlag(id); },
                                        .Parent = _spawnParent.Get()});
    }
  } catch (const std::exception& error) {
    Log::Error("level \"{}\": {}", _area->GetLabel(), error.what());
  }
  if (result.Status == world::SpawnStatus::NotFound) {
    Log::Error("look \"{}\": \"{}\" cannot be placed here", look.Key, record.DefinitionId);
  }
  if (!result.Entity) {
    // Kept so that Resize can write the record back although nothing is shown for it.
    _missing.push_back(record);
    return;
  }
  // Bound to the build, so it no longer fires once Clear has begun.
  result.Entity->Destroyed().Subscribe(_build, [this](const auto& object) { _signals.Objects.Remove(object); });
  _signals.Objects.Add(result.Entity);
}

void TileWorldView::ReleaseObject(TileWorldSignals::Entity object) {
  // Only objects still on the list are removed, so releasing one twice does nothing.
  if (_signals.Objects.Remove(object)) Remove(object);
}

// An object that throws while it is removed must not break the level.
void TileWorldView::Remove(const TileWorldSignals::Entity& object) {
  if (!object) return;  // destroyed along with another one
  try {
    object->Despawn();
  } catch (const std::exception& error) {
    Log::Error("{}: {}", object->Name(), error.what());
    // Despawn may have stopped halfway, so the object is destroyed directly.
    object->GetObject().Destroy();
  }
}

// --- Surroundings

void TileWorldView::PlaySounds() {
  if (!_audio) return;
  const app::TileContentLibrary& look = *_area->GetConfig();
  _audio->Events.Requests.Publish({.Id = app::SoundId::Air, .Clips = look.GetAir(), .IsPlayed = true});
  _audio->Events.Requests.Publish({.Id = app::SoundId::Depth, .Clips = look.GetDepth(), .IsPlayed = true});
}

void TileWorldView::ShowRock() {
  const auto& look = _area->GetConfig();
  // Before Build, which places the decorations.
  _edgeOwner->SetDecorations(look->GetEdgeDecorations(), ViewPoints());
  if (!_edgeLayer) _edgeLayer = _edgeOwner->AddLayer(look->EdgeColor);
  // The layer is created once and reused, so it may still have the colour of the previous level.
  _edgeLayer->SetColor(look->EdgeColor);
  constexpr float Furthest = 40;  // as far as editors can see
  _edgeLayer->Build(
      {.Cells = _signals.CellInfos, .Size = _area->GetSize(), .WithDecorations = true, .Surroundings = Furthest});
}

// --- For editors

std::shared_ptr<CellArea> TileWorldView::Resize(const AreaResizeRequest& request) const {
  if (!_area) throw engine::InvalidOperationError("there is no level to resize");
  const Vec2Int size = _area->GetSize() + request.FirstDelta + request.SecondDelta;
  const auto isInside = [size](Vec2Int cell) {
    return cell.x >= 0 && cell.y >= 0 && cell.x < size.x && cell.y < size.y;
  };

  auto result = std::make_shared<CellArea>();
  result->Record = _area->Record.WithSize(size);
  auto& [blocks, boardItems, items] = *result->Cells;
  blocks.resize(static_cast<std::size_t>(size.x) * static_cast<std::size_t>(size.y));
  // Cells that no old tile covers keep this default.
  for (CellBlockRecord& block : blocks) block = CellBlockRecord::Create();
  for (const Block& tile : _tiles) {
    // Read from the models and not from _area, so painted changes are included.
    const Vec2Int cell = tile->Model()->GetCell() + request.FirstDelta;
    if (isInside(cell))
      blocks[static_cast<std::size_t>(GridCoords::CellToIndex(size, cell))] = tile->Model()->ToRecord();
  }

  const auto keep = [&](PlacedObjectRecord record) {
    // Expects a position that has already been moved; objects outside the new size are left out.
    if (isInside(GridCoords::ToCell(record.Position))) items.push_back(std::move(record));
  };
  // ToRecord is given the shift, while stored records are moved by keepRecord.
  for (const auto& object : _signals.Objects) keep(object->ToRecord(request.FirstDelta));
  const auto keepRecord = [&](PlacedObjectRecord record) {
    record.Position += Vec2(request.FirstDelta);
    keep(std::move(record));
  };
  std::ranges::for_each(_missing, keepRecord);
  // Not empty while a build is still spawning; without this, a resize at that time would lose the
  // rest.
  std::ranges::for_each(_waiting, keepRecord);
  return result;
}

}  // namespace board
