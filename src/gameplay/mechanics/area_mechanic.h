// Base of everything the character uses by entering an area. The editor can move and stretch the area, and the first
// StateZone below the object covers it. It can be used once, until the mechanism is activated again.
//
//   void OnInitialized() override {
//     DeclareArea("area", OwnCell, Zone());
//     DeclarePriority();
//     BindZone();                                  // OnUsed follows
//   }
#pragma once

#include <optional>
#include <vector>

#include "engine/container/resolver.h"
#include "world/deeds/state_zone.h"
#include "world/world_mechanic.h"

namespace gameplay {

// Where zones overlap, the character uses the one with the highest priority.
enum class UsePriority : int { Low = 1, Normal = 2, High = 3 };
constexpr auto NamesOf(UsePriority) {
  return std::to_array<engine::EnumName<UsePriority>>(
      {{UsePriority::Low, "low"}, {UsePriority::Normal, "normal"}, {UsePriority::High, "high"}});
}

// Adds the cells covered by an area around `place`, up to a limit: level files are untrusted, and a single object must
// not exhaust the memory.
void AddNearCells(world::WorldEntity::Cells& cells, const engine::Rect& area, engine::Vec2 place);

class AreaMechanic : public world::WorldMechanic {
 public:
  static auto Fields() {
    return engine::FieldList(WorldMechanic::Fields(), engine::Field("marks", &AreaMechanic::_marks));
  }

  void Awake() override { _zone = GetObject().FindInChildren<world::StateZone>(true); }

 protected:
  static constexpr engine::Rect OwnCell{-0.5f, -0.5f, 1, 1};
  static constexpr engine::Rect NextCell{0.5f, -0.5f, 1, 1};

  world::StateZone& Zone() const { return *_zone; }

  // Areas and points are relative to the object's position. The cells they reach count as occupied by the object.
  void DeclareArea(std::string key, const engine::Rect& standard, world::StateZone& zone);
  const engine::ReadOnlyProperty<engine::Vec2>& DeclarePoint(std::string key, engine::Vec2 standard);
  void DeclarePriority();
  const engine::ReadOnlyProperty<bool>& DeclareFlag(std::string key);
  // Editors offer the values that `isOffered` accepts, or all of them without it.
  template <engine::NamedEnum E>
  const engine::ReadOnlyProperty<int>& DeclareKind(std::string key, E standard, bool (*isOffered)(E) = nullptr) {
    foundation::ParamSet spec{foundation::EditorKind::Enum};
    std::vector<int> offered;
    for (const auto& [value, name] : NamesOf(E())) {
      if (isOffered && isOffered(value)) offered.push_back(static_cast<int>(value));
    }
    if (isOffered) Offer(spec, offered);
    return AddParamDefinition<foundation::EnumParamDefinitionOf<E>>(
               std::move(key), foundation::ParamFormat::ToInvariant(static_cast<int>(standard)), std::move(spec))
        .Value;
  }

  void BindZone();
  virtual void OnUsed() = 0;

  void AddOccupiedCells(Cells& cells) const override;

 private:
  static void Offer(foundation::ParamSet& spec, const std::vector<int>& values);

  engine::Ref<world::StateZone> _zone;
  std::vector<engine::Ref<engine::GameObject>> _marks;  // show its places to level authors only
  std::vector<const foundation::RectParamDefinition*> _areas;
  std::vector<const foundation::Vector2ParamDefinition*> _points;
};

}  // namespace gameplay
