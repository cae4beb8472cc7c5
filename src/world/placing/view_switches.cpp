/*
 * Switches the parts of a prefab by how their object is turned or which variant it has. Two of the
 * switches reduce the orientation to a Facing through their own Classify, then show and hide
 * targets or move one; both share Turned for the last step. The third ignores the rotation and
 * shows one group of objects by number. Each subscribes in BindOrientation and so follows later
 * changes.
 */
#include "world/placing/view_switches.h"

#include <algorithm>
#include <cstdlib>

#include "engine/assets/component_type.h"
#include "engine/base/errors.h"

namespace world {

using foundation::TileOrientation;

REGISTER_COMPONENT(FacingVisibilitySwitch);
REGISTER_COMPONENT(FacingOffsetSwitch);
REGISTER_COMPONENT(LevelGroupSwitch);

namespace {

// Any count other than 0 and 1 is treated as a half turn. A flip swaps the two upright results: 0
// turns flipped is UpsideDown, 2 turns flipped is Upright again. Sideways ignores the flip.
Facing Turned(int quarterTurns, bool isFlipped) {
  if (quarterTurns == 1) return Facing::Sideways;
  return (quarterTurns == 0) == isFlipped ? Facing::UpsideDown : Facing::Upright;
}

}  // namespace

void FacingVisibilitySwitch::BindOrientation(const engine::ReadOnlyProperty<TileOrientation>& orientation) {
  orientation.Subscribe(*this, [this](const TileOrientation& now) { Show(Classify(now)); });
}

void FacingVisibilitySwitch::Show(Facing facing) const {
  for (const FacingVisibilityEntry& entry : _entries) {
    // An entry without facings keeps its target hidden. If two entries share a target, the later
    // one decides.
    entry.Target->SetActive(std::ranges::find(entry.Facings, facing) != entry.Facings.end());
  }
}

Facing FacingVisibilitySwitch::Classify(const TileOrientation& orientation) {
  // A nonzero angle takes precedence, and QuarterTurns is then neither used nor checked.
  if (orientation.Angle != 0) return FacingOffsetSwitch::Classify(orientation);
  const int turns = orientation.QuarterTurns;
  if (turns < 0 || turns > 3) throw engine::OutOfRangeError(std::to_string(turns) + " quarter turns are not 0 to 3");
  // Three quarter turns also lie on the side, so they count as one; Turned would take 3 for a half
  // turn.
  return Turned(turns == 3 ? 1 : turns, orientation.FlipY);
}

void FacingOffsetSwitch::BindOrientation(const engine::ReadOnlyProperty<TileOrientation>& orientation) {
  // Must be read before subscribing, because Apply moves the target and needs its original place
  // to return to.
  _defaultPosition = _target->LocalPosition();
  orientation.Subscribe(*this, [this](const TileOrientation& now) { Apply(Classify(now)); });
}

void FacingOffsetSwitch::Apply(Facing facing) const {
  engine::Vec3 position = _defaultPosition;
  for (const FacingOffsetEntry& entry : _entries) {
    // No early exit: if several entries name this facing, the last one wins.
    if (entry.Facing == facing) position = entry.Position;
  }
  _target->SetLocalPosition(position);
}

engine::Vec3 FacingOffsetSwitch::DefaultPosition() const {
  if (_defaultPosition != engine::Vec3()) return _defaultPosition;
  return _target ? _target->LocalPosition() : engine::Vec3();
}

Facing FacingOffsetSwitch::Classify(const TileOrientation& orientation) {
  // The sign is dropped, so -90 gives 1 and is Sideways just like 90; 40 rounds to 0 and depends
  // on the flip alone.
  return Turned(std::abs(engine::RoundToInt(static_cast<float>(orientation.Angle) / 90)), orientation.FlipY);
}

void LevelGroupSwitch::BindOrientation(const engine::ReadOnlyProperty<TileOrientation>& orientation) {
  Bind(orientation.Select([](const TileOrientation& now) { return now.Variant; }));
}

void LevelGroupSwitch::Bind(const engine::Stream<int>& level) {
  level.DistinctUntilChanged().Subscribe(*this, [this](int now) { ShowLevel(now); });
}

void LevelGroupSwitch::ShowLevel(int level) const {
  // Compares with the number of groups, so levels are expected to count up from 0: with 3 groups,
  // level 3 shows group 0.
  const int shown = level < Count() ? level : 0;
  for (const LevelGroup& group : _groups) {
    // An object listed in several groups ends up as the last of them sets it.
    for (const auto& object : group.Objects) object->SetActive(group.Level == shown);
  }
}

}  // namespace world
