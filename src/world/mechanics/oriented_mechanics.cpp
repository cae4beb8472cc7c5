/*
 * Applies a placed mechanism's orientation to its transforms, either in full or only as a
 * horizontal mirroring, and derives the cells it covers from its colliders. The orientation is
 * subscribed to, so later changes are applied as well.
 */
#include "world/mechanics/oriented_mechanics.h"

#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "engine/physics/collider.h"
#include "foundation/cells/grid_coords.h"
#include "world/hits/hit_dealers.h"

namespace world {

using engine::Rect;
using foundation::CellKind;
using foundation::TileOrientation;

REGISTER_COMPONENT(OrientedMechanic);
REGISTER_COMPONENT(OrientedBlockMechanic);
REGISTER_COMPONENT(MirroredFootprintMechanic);
REGISTER_COMPONENT(FootprintMechanic);

void OrientedMechanic::OnInitialized() {
  Orientation.Subscribe(*this, [this](const TileOrientation& now) { now.Apply(GetTransform()); });
}

void OrientedBlockMechanic::OnInitialized() {
  BindOrientation();
  if (auto* dealer = Find<ContactHitDealer>()) {
    Model().IsActive.Subscribe(*this, [dealer](bool isActive) { dealer->SetEnabled(isActive); });
  }
}

void MirroredFootprintMechanic::OnInitialized() {
  Orientation.Subscribe(*this, [this](TileOrientation now) {
    // Works on a copy: only the horizontal flip reaches the transforms, while the stored
    // orientation keeps its turns and vertical flip.
    now.QuarterTurns = 0;
    now.FlipY = false;
    ScaleRoot().SetLocalScale(now.GetScale().XY());
    RotationRoot().SetLocalRotation(now.GetRotation());
  });
}

void MirroredFootprintMechanic::AddOccupiedCells(Cells& cells) const {
  constexpr float Height = 0.3f;  // stays within one row, wherever the collider is in it
  // Added on its own, so that a mechanism without colliders still occupies a cell.
  AddAnchorCell(cells);
  for (const auto* collider : GetObject().FindAllInChildren<engine::Collider>()) {
    const Rect bounds = collider->Bounds();
    foundation::GridCoords::PlaceBoundsOnGrid(CellKind::Covered, cells,
                                              Rect::Around(bounds.Centre(), {bounds.width, Height}));
  }
}

void FootprintMechanic::OnInitialized() {
  MirroredFootprintMechanic::OnInitialized();
  if (GetRecord().Version > 0) return;
  engine::Log::Warning("{}: \"{}\" was saved in the first format", Name(), GetId());
  // Unless flipped vertically, a record of version 0 is moved down on loading: a height of 2
  // becomes 1.25.
  if (!Orientation.Value().FlipY) Position.Set(Position.Value() - engine::Vec2(0, 0.75f));
}

}  // namespace world
