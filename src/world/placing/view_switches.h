// Parts of a prefab that show, hide or move others, as the orientation and variant of their object say.
//
//   "FacingVisibilitySwitch": {"entries": [{"target": "#bracket", "facings": [1]}]}   // only when turned sideways
#pragma once

#include <vector>

#include "world/placing/entity_part.h"

namespace world {

enum class Facing : int { Upright = 0, Sideways = 1, UpsideDown = 2 };

struct FacingVisibilityEntry {
  engine::Ref<engine::GameObject> Target;
  std::vector<Facing> Facings;  // in which it is shown

  static auto Fields() {
    return engine::FieldList(engine::Field("target", &FacingVisibilityEntry::Target),
                             engine::Field("facings", &FacingVisibilityEntry::Facings));
  }
};

class FacingVisibilitySwitch final : public EntityPart {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("entries", &FacingVisibilitySwitch::_entries)); }

  void BindOrientation(const engine::ReadOnlyProperty<foundation::TileOrientation>& orientation) override;
  void Show(Facing facing) const;
  // An angle is rounded to quarter turns, and 270 degrees counts as upside down. Throws unless QuarterTurns is 0 to 3.
  static Facing Classify(const foundation::TileOrientation& orientation);

 private:
  std::vector<FacingVisibilityEntry> _entries;
};

struct FacingOffsetEntry {
  world::Facing Facing = world::Facing::Upright;
  engine::Vec3 Position;

  static auto Fields() {
    return engine::FieldList(engine::Field("facing", &FacingOffsetEntry::Facing),
                             engine::Field("position", &FacingOffsetEntry::Position));
  }
};

// If a facing has no entry, the target returns to where it was when this was bound.
class FacingOffsetSwitch final : public EntityPart {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("target", &FacingOffsetSwitch::_target),
                             engine::Field("entries", &FacingOffsetSwitch::_entries));
  }

  void BindOrientation(const engine::ReadOnlyProperty<foundation::TileOrientation>& orientation) override;
  void Apply(Facing facing) const;
  engine::Vec3 DefaultPosition() const;
  // Uses the angle only: quarter turns do not move the target.
  static Facing Classify(const foundation::TileOrientation& orientation);

 private:
  engine::Ref<engine::Transform> _target;
  std::vector<FacingOffsetEntry> _entries;
  engine::Vec3 _defaultPosition;
};

struct LevelGroup {
  int Level = 0;
  std::vector<engine::Ref<engine::GameObject>> Objects;

  static auto Fields() {
    return engine::FieldList(engine::Field("level", &LevelGroup::Level),
                             engine::Field("objects", &LevelGroup::Objects));
  }
};

// Shows the group whose level is the object's variant. Levels beyond the last group show group 0.
class LevelGroupSwitch final : public EntityPart {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("groups", &LevelGroupSwitch::_groups)); }

  void BindOrientation(const engine::ReadOnlyProperty<foundation::TileOrientation>& orientation) override;
  int VariantCount() const override { return Count(); }
  void Bind(const engine::Stream<int>& level);
  void ShowLevel(int level) const;
  int Count() const { return static_cast<int>(_groups.size()); }

 private:
  std::vector<LevelGroup> _groups;
};

}  // namespace world
