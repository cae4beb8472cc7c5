// The base of all that the character uses by being somewhere: each has an area, which the editor can move and stretch,
// and the first StateZone below the object lies over it. It can be used once, until the mechanism is activated anew.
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

// Of several zones in one place, the character uses the one with the highest.
enum class UsePriority : int { Low = 1, Normal = 2, High = 3 };
constexpr auto NamesOf(UsePriority) {
  return std::to_array<engine::EnumName<UsePriority>>(
      {{UsePriority::Low, "low"}, {UsePriority::Normal, "normal"}, {UsePriority::High, "high"}});
}

// The cells that an area about `place` covers, as far as they are near: anybody may have written the file of a level,
// and a single object must not fill the memory.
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

  // Areas and points lie about the object's place; what they reach belongs to its cells.
  void DeclareArea(std::string key, const engine::Rect& standard, world::StateZone& zone);
  const engine::ReadOnlyProperty<engine::Vec2>& DeclarePoint(std::string key, engine::Vec2 standard);
  void DeclarePriority();
  const engine::ReadOnlyProperty<bool>& DeclareFlag(std::string key);
  // Editors offer what `isOffered` admits, or else all.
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
  std::vector<engine::Ref<engine::GameObject>> _marks;  // of places that only authors of levels see
  std::vector<const foundation::RectParamDefinition*> _areas;
  std::vector<const foundation::Vector2ParamDefinition*> _points;
};

}  // namespace gameplay
