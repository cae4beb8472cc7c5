/*
 * Turns the parameters of a level object into a zone that the character can use, and into the
 * cells that the object occupies. The Declare methods create parameters and keep the areas and
 * points in lists, from which AddOccupiedCells collects the cells. BindZone connects the zone with
 * the mechanism: active opens it, a use closes it and calls OnUsed. Awake must have found the zone
 * before DeclarePriority or BindZone runs.
 */
#include "gameplay/mechanics/area_mechanic.h"

#include "engine/streams/combine.h"
#include "foundation/cells/grid_coords.h"
#include "foundation/params/param_json.h"

namespace gameplay {

using engine::Rect;
using engine::Vec2;
using engine::Vec3;
using foundation::CellKind;
using foundation::EditorKind;
using foundation::GridCoords;
using foundation::JsonSafe;
using foundation::ParamSet;
using foundation::ParamWriter;
using foundation::ShowLabelKey;
using foundation::StepKey;
using foundation::ValuesKey;

void AddNearCells(world::WorldEntity::Cells& cells, const Rect& area, Vec2 place) {
  // Counted from `place` in each direction, so an area reaches over 20 by 20 cells at most. One
  // from -30 to 4 is cut to -10 to 4.
  constexpr float MaxDistance = 10;
  const auto limit = [](Vec2 corner) {
    return Vec2(engine::Clamp(corner.x, -MaxDistance, MaxDistance), engine::Clamp(corner.y, -MaxDistance, MaxDistance));
  };
  GridCoords::PlaceOnGrid(CellKind::Covered, cells, place, Rect::FromCorners(limit(area.Low()), limit(area.High())));
}

void AreaMechanic::DeclareArea(std::string key, const Rect& standard, world::StateZone& zone) {
  ParamSet spec{EditorKind::Rect};
  ParamWriter::SetDefaultTriple(spec);
  if (standard != OwnCell) ParamWriter::SetBool(spec, ShowLabelKey, true);  // shown apart from the object
  auto& area = AddParamDefinition<foundation::RectParamDefinition>(std::move(key), JsonSafe::Serialize(standard),
                                                                   std::move(spec));
  // Listed before the subscription, whose handler updates the occupied cells and needs this area
  // among them.
  _areas.push_back(&area);
  engine::CombineLatest(area.Value, WorldPosition()).Subscribe(*this, [this, &zone](const Rect& now, Vec3 place) {
    // The zone moves to the centre and its Area lies around its own origin. For NextCell on an
    // object at (3, 2), the zone stands at (4, 2) with a 1 by 1 area.
    zone.GetTransform().SetPosition(place.XY() + now.Centre());
    zone.Area.Set(Rect::Around({}, now.Size()));
    UpdateOccupiedCells();
  });
}

const engine::ReadOnlyProperty<Vec2>& AreaMechanic::DeclarePoint(std::string key, Vec2 standard) {
  ParamSet spec{EditorKind::Point};
  ParamWriter::SetBool(spec, ShowLabelKey, true);
  ParamWriter::SetFloat(spec, StepKey, 0.5f);
  auto& point = AddParamDefinition<foundation::Vector2ParamDefinition>(std::move(key), JsonSafe::Serialize(standard),
                                                                       std::move(spec));
  _points.push_back(&point);
  // Nothing but the occupied cells depends on the point here; subclasses read the returned value
  // when they need it.
  point.Value.Subscribe(*this, [this] { UpdateOccupiedCells(); });
  return point.Value;
}

void AreaMechanic::DeclarePriority() {
  DeclareKind("priority", UsePriority::Normal).Subscribe(*this, [this](int priority) { _zone->Priority = priority; });
}

const engine::ReadOnlyProperty<bool>& AreaMechanic::DeclareFlag(std::string key) {
  return AddParamDefinition<foundation::BoolParamDefinition>(
             std::move(key), foundation::ParamFormat::ToInvariant(false), ParamSet{EditorKind::Toggle})
      .Value;
}

void AreaMechanic::Offer(ParamSet& spec, const std::vector<int>& values) {
  foundation::SetJson(spec, ValuesKey, values);
}

void AreaMechanic::BindZone() {
  _zone->Enabled.Follow(*this, Model().IsActive);
  _zone->Command.Subscribe(*this, [this] {
    // Closed before OnUsed, so that whatever OnUsed sets off finds the zone already used. It opens
    // again when IsActive next turns true.
    _zone->Enabled.Set(false);
    OnUsed();
  });
  Model().IsActive.Subscribe(*this, [this](bool isPlayed) {
    // The marks are the reverse of the zone: visible while the mechanism is not active.
    for (const auto& mark : _marks) mark->SetActive(!isPlayed);
  });
}

void AreaMechanic::AddOccupiedCells(Cells& cells) const {
  constexpr Vec2 PointSize{0.2f, 0.2f};
  const Vec2 place = WorldPosition().Value().XY();
  AddAnchorCell(cells);
  for (const auto* area : _areas) AddNearCells(cells, area->Value.Value(), place);
  // A point has no size, so it gets a small square to pass through the same limit as the areas.
  for (const auto* point : _points) AddNearCells(cells, Rect::Around(point->Value.Value(), PointSize), place);
}

}  // namespace gameplay
