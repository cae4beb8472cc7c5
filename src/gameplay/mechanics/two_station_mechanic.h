// An errand that begins at one place and ends at another; a pointer shows the way there.
#pragma once

#include "gameplay/mechanics/area_mechanic.h"
#include "ui/framework/keyed_handlers.h"
#include "world/deeds/update_dispatcher.h"

namespace gameplay {

class TwoStationMechanic final : public AreaMechanic {
 public:
  static auto Fields() {
    using engine::Field;
    using T = TwoStationMechanic;
    return engine::FieldList(AreaMechanic::Fields(), Field("second", &T::_secondStation), Field("marker", &T::_marker));
  }

  using ConstructFirst = engine::Classes<WorldMechanic>;
  void Construct(world::UpdateDispatcher& dispatcher, ui::KeyedHandlerHost& screen);

 private:
  void OnInitialized() override;
  void OnUsed() override;
  void Finish();

  engine::Ref<world::StateZone> _secondStation;
  engine::Ref<engine::Transform> _marker;  // where the pointer leads
  std::optional<ui::KeyedHandlerHandle> _markerHandle;
  world::UpdateDispatcher* _dispatcher = nullptr;
};

}  // namespace gameplay
