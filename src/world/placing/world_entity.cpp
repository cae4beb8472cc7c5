/*
 * Turns a saved record into a live object and back. Initialize sets Position and Orientation from
 * the record; subscriptions then carry changes on to the transform, the parts and the occupied
 * cells. Position reaches the transform by way of _worldPosition, and a change of either value
 * rebuilds the footprint before the occupied cells. ToRecord reads the current values, not the old
 * record.
 */
#include "world/placing/world_entity.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/assets/instantiate.h"
#include "engine/streams/combine.h"
#include "engine/streams/timer.h"
#include "foundation/cells/grid_coords.h"
#include "world/bodies/falling_remains.h"
#include "world/placing/cell_block_model.h"
#include "world/placing/entity_part.h"

namespace world {

using engine::Vec2;
using engine::Vec2Int;
using engine::Vec3;
using foundation::CellCoord;
using foundation::CellKind;
using foundation::ParamDefinition;
using foundation::TileOrientation;

REGISTER_COMPONENT(WorldEntity);

void WorldEntity::Initialize(app::WorldObjectDefinition& definition, app::PlacedObjectRecord record,
                             app::WorldObjectDefinition& look, engine::Transform* parent) {
  if (_isInitialized) throw engine::InvalidOperationError(Name() + " is already initialized");
  _isInitialized = true;
  _definition = definition;
  _look = look;
  _record = std::move(record);

  Position.Set(_record.Position);
  Position.Subscribe(*this, [this](Vec2 position) { _worldPosition.Set(ToWorldPosition(position)); });
  _worldPosition.Subscribe(*this, [this](Vec3 position) { GetTransform().SetPosition(position); });
  if (parent) GetTransform().SetParent(parent, false);

  Orientation.Set(ReadOrientation());
  // The parts bind after Orientation has its saved value, so they do not start from a default one.
  // _variantCount begins at 1 and takes the highest count: a part with two looks makes it 2.
  for (auto* part : GetObject().FindAllInChildren<EntityPart>(true)) {
    part->BindOrientation(Orientation);
    _variantCount = std::max(_variantCount, part->VariantCount());
  }
  OnInitialized();
  // Comes last because RebuildFootprint reads the transform, which must be placed by then, and
  // because overrides of AddOccupiedCells may need what OnInitialized has set up.
  engine::CombineLatest(Position, Orientation).Subscribe(*this, [this] {
    RebuildFootprint();
    UpdateOccupiedCells();
  });
}

// What the look forbids becomes neutral: no flip, no turn, scale 1. A saved scale of 0 is read as
// 1 too. The variant needs no permission.
TileOrientation WorldEntity::ReadOrientation() const {
  return {.FlipX = _look->AllowFlipX && _record.FlipX,
          .FlipY = _look->AllowFlipY && _record.FlipY,
          .QuarterTurns = _look->AllowRotationSteps ? _record.RotationSteps : 0,
          .Angle = _look->AllowFreeRotation ? _record.Angle : 0,
          .Scale = _look->AllowScale && _record.Scale != 0 ? _record.Scale : 1,
          .Variant = _record.VariantIndex};
}

// What the look forbade in the old record is not written back: a saved angle of 30 without
// AllowFreeRotation becomes 0, unless Orientation was changed since. With an offset of (10, 0), an
// object at (1, 1) is saved at (11, 1).
app::PlacedObjectRecord WorldEntity::ToRecord(Vec2Int offset) const {
  const TileOrientation& orientation = Orientation.Value();
  return {.Version = 1,
          .Id = GetId(),
          .DefinitionId = GetDefinitionId(),
          .VariantIndex = orientation.Variant,
          .Position = Position.Value() + Vec2(offset),
          .FlipX = orientation.FlipX,
          .FlipY = orientation.FlipY,
          .Angle = orientation.Angle,
          .Scale = orientation.Scale,
          .RotationSteps = orientation.QuarterTurns,
          .Params = BuildParamValues()};
}

// (2, 3) gives a depth of 5 / -1000 = -0.005, and so does (4, 1).
Vec3 WorldEntity::ToWorldPosition(Vec2 position) const {
  return {position, (position.x + position.y) / -1000};  // objects further up and to the right are nearer
}

void WorldEntity::BindOrientation() {
  Orientation.Subscribe(*this, [this](const TileOrientation& now) {
    ScaleRoot().SetLocalScale(now.GetScale().XY());
    RotationRoot().SetLocalRotation(now.GetRotation());
  });
}

engine::Task<bool> WorldEntity::CreateViewAsync() {
  if (!_look->Prefab) throw engine::MissingReferenceError("object \"" + _look->Key + "\": no prefab");
  engine::GameObject& view = engine::Instantiate(*_look->Prefab, &GetTransform());
  view.GetTransform().SetLocalPosition({});
  _view = view;
  co_return true;
}

// --- Destruction

void WorldEntity::ScheduleDestroy(bool isDue) {
  // The flag is set only if isDue is true, so a call with false does not use up the one
  // destruction. From the second due call on, nothing more is scheduled.
  if (!isDue || std::exchange(_isDestroyScheduled, true)) return;
  engine::NextFrame().Subscribe(*this, [this] {
    if (auto* const remains = GetObject().Find<FallingRemains>()) remains->Leave();
    GetObject().Destroy();
  });
}

void WorldEntity::OnDestroy() {
  Clear();  // nothing that it has started continues while subscribers hear of its end
  _destroyed.Publish(*this);
}

void WorldEntity::WatchSupportCells(const CellLookup& cells) {
  // Below is meant in the object's own frame, so the direction (0, -1) turns with the orientation.
  // Upright at (2, 1), the object protects (2, 0).
  if (_keepsGround) cells(Position.Value() + Orientation.Value().TransformPoint(Vec2(0, -1)))->IsKept.Set(true);
  for (const CellCoord& cell : _footprintCells) {
    const auto block = cells(cell.ToVector2());
    // A block that has already gone would report so at once and destroy the object at the start.
    if (block->IsPastStanding.Value()) continue;
    block->IsPastStanding.Subscribe(*this, [this](bool isGoing) { ScheduleDestroy(isGoing); });
  }
}

// --- Cells

bool WorldEntity::OccupiesCell(Vec2Int cell) const {
  return std::ranges::find(_occupiedCells.Value(), CellCoord(cell)) != _occupiedCells.Value().end();
}

void WorldEntity::UpdateOccupiedCells() {
  Cells cells;
  AddOccupiedCells(cells);
  _occupiedCells.Set(std::move(cells));
}

void WorldEntity::AddOccupiedCells(Cells& cells) const {
  // The footprint comes first: AddCell compares places without their kind, so where the footprint
  // covers the anchor, the cell stays Solid.
  AddFootprintCells(cells);
  AddAnchorCell(cells);
}

void WorldEntity::AddFootprintCells(Cells& cells) const {
  for (const CellCoord& cell : _footprintCells) AddCell(cells, cell);
}

void WorldEntity::AddAnchorCell(Cells& cells) const { AddCell(cells, {CellKind::Anchor, Position.Value()}); }

void WorldEntity::AddCell(Cells& cells, const CellCoord& cell) {
  if (std::ranges::find(cells, cell) == cells.end()) cells.push_back(cell);
}

void WorldEntity::RebuildFootprint() {
  _footprintCells.clear();
  for (const foundation::PointSet& footprint : _footprints) {
    // CellsAlong reads the first point, so an empty outline must not get there.
    if (footprint.Points.empty()) continue;
    const Vec2 place = GetTransform().Position().XY();
    // Without separate roots, both offsets are 0.
    const auto outline = footprint.CloneScaled(Orientation.Value(), RotationRoot().Position().XY() - place,
                                               ScaleRoot().Position().XY() - place);
    for (const CellCoord& cell : CellsAlong(outline.Points)) AddCell(_footprintCells, cell);
  }
}

// The cells that the outline touches. If there is room for cells inside, it is filled.
WorldEntity::Cells WorldEntity::CellsAlong(const std::vector<Vec2>& outline) const {
  constexpr float Step = 0.1f;
  Cells cells;
  Vec2Int low = foundation::GridCoords::ToCell(Position.Value() + outline[0]), high = low;
  for (std::size_t i = 0; i < outline.size(); ++i) {
    const Vec2 from = Position.Value() + outline[i];
    const Vec2 way = outline[(i + 1) % outline.size()] - outline[i];
    const Vec2Int corner = foundation::GridCoords::ToCell(from);
    low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
    high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
    // Rounded down, the last sample may fall short of the edge's end, but the next edge starts
    // exactly there; the last edge leads back to the first point. An edge of length 2 has 20
    // steps.
    const int steps = engine::FloorToInt(way.Length() / Step);
    for (int step = 0; step <= steps; ++step) {
      AddCell(cells, {CellKind::Solid, from + way.Normalized() * (static_cast<float>(step) * Step)});
    }
  }
  // A difference of 2 means three cells in a row. A square from (4, 4) to (6, 6) gets its centre
  // (5, 5) this way, which its edges do not touch.
  if (high.x - low.x > 1 && high.y - low.y > 1) foundation::GridCoords::FillStraightGaps(cells);
  return cells;
}

// --- Parameters

std::string WorldEntity::GetParamOrDefault(const std::string& key, std::string standard) const {
  if (!_isInitialized) throw engine::InvalidOperationError(Name() + " has no record yet");
  const auto found = _record.Params.find(key);
  // A missing key and a saved null both give the default; a saved empty text counts as a value.
  return found != _record.Params.end() && found->second ? *found->second : std::move(standard);
}

ParamDefinition* WorldEntity::FindParamDefinition(std::string_view key) const {
  if (_params.empty()) return nullptr;
  const auto found = std::ranges::find_if(_params, [key](const auto& param) { return param->Key == key; });
  if (found == _params.end()) throw engine::KeyMissingError(Name() + ": no parameter \"" + std::string(key) + "\"");
  return found->get();
}

bool WorldEntity::TrySetParamSpec(std::string_view key, foundation::ParamSet spec) {
  ParamDefinition* const param = FindParamDefinition(key);
  if (param) param->Spec = std::move(spec);
  return param != nullptr;
}

std::map<std::string, std::optional<std::string>> WorldEntity::BuildParamValues() const {
  std::map<std::string, std::optional<std::string>> values;
  for (const auto& param : _params) {
    // emplace reports false for a key that is there already, so only a second persistent parameter
    // of the same name reaches the throw. It is noticed when saving, not when declared.
    if (!param->IsPersistent || values.emplace(param->Key, param->Text.Value()).second) continue;
    throw engine::InvalidOperationError(Name() + ": two parameters \"" + param->Key + "\"");
  }
  return values;
}

}  // namespace world
