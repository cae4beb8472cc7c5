// A treasure, taken by entering its area. A buried one stays in the ground, given away by a glint, until the character
// has dug it out.
#pragma once

#include "app/sound/audio_service.h"
#include "gameplay/mechanics/area_mechanic.h"
#include "gameplay/particles.h"
#include "world/state_indicator_view.h"

namespace board {
class ObjectCollectionTracker;
}

namespace gameplay {

// Gestures that the character can make; see KindToType in character.h.
enum class Gesture : int { None = 0, Shrug = 1, Joy = 2, Wave = 3, Reach = 4 };
constexpr auto NamesOf(Gesture) {
  return std::to_array<engine::EnumName<Gesture>>({{Gesture::None, "none"},
                                                   {Gesture::Shrug, "shrug"},
                                                   {Gesture::Joy, "joy"},
                                                   {Gesture::Wave, "wave"},
                                                   {Gesture::Reach, "reach"}});
}

class TreasureDefinition final : public app::WorldObjectDefinition {
 public:
  static auto Fields() {
    using engine::Field;
    using T = TreasureDefinition;
    return engine::FieldList(app::WorldObjectDefinition::Fields(), Field("buried", &T::IsBuried),
                             Field("before", &T::Before, engine::SavedAs<engine::ByName>),
                             Field("after", &T::After, engine::SavedAs<engine::ByName>));
  }

  bool IsBuried = false;           // otherwise the ground makes room for it
  Gesture Before = Gesture::None;  // made by the character before it takes the treasure
  Gesture After = Gesture::None;
};

class PressAreaObject final : public AreaMechanic {
 public:
  static auto Fields() {
    using engine::Field;
    using P = PressAreaObject;
    return engine::FieldList(AreaMechanic::Fields(), Field("taken", &P::_taken), Field("sounds", &P::_pressSource),
                             Field("indicator", &P::_indicator), Field("spark", &P::_spark),
                             Field("glints", &P::_children));
  }

  using ConstructFirst = engine::Classes<WorldMechanic>;
  void Construct(board::ObjectCollectionTracker& handler) { _handler = &handler; }

  void OnBoardCells(const world::CellLookup& cells) override;
  void WatchSupportCells(const world::CellLookup& cells) override;

 private:
  void OnInitialized() override;
  void OnUsed() override;
  bool IsBuried() const { return GetDefinitionAs<TreasureDefinition>().IsBuried; }

  engine::Ref<engine::Transform> _taken;  // the part that flies off, and its body
  engine::Ref<app::AudioService> _pressSource;
  engine::Ref<Particles> _spark;                           // emitted when it is touched; may be absent
  engine::Ref<world::StateIndicatorView> _indicator;       // may be absent
  std::vector<engine::Ref<engine::GameObject>> _children;  // shown while the ground holds it
  board::ObjectCollectionTracker* _handler = nullptr;
};

}  // namespace gameplay
