/*
 * Using the first zone opens the second one and sets a pointer to the marker; using the second
 * zone ends the errand and takes both away. The second zone's Enabled flag and the marker handle
 * are switched together, on in the start callback and off in Finish.
 */
#include "gameplay/mechanics/two_station_mechanic.h"

#include "engine/assets/component_type.h"
#include "engine/streams/combine.h"

namespace gameplay {

using engine::Vec2;
using engine::Vec3;

REGISTER_COMPONENT(TwoStationMechanic);

void TwoStationMechanic::Construct(world::UpdateDispatcher& dispatcher, ui::KeyedHandlerHost& screen) {
  _dispatcher = &dispatcher;
  _markerHandle.emplace(*this, screen.Markers);
}

void TwoStationMechanic::OnInitialized() {
  DeclareArea("area", OwnCell, Zone());
  engine::CombineLatest(DeclarePoint("marker", {1, 0}), WorldPosition())
      .Subscribe(*this, [this](Vec2 offset, Vec3 place) { _marker->SetPosition(place.XY() + offset); });
  DeclareArea("secondArea", NextCell, *_secondStation);
  DeclarePriority();
  BindZone();
  Model().IsActive.Subscribe(*this, [this] { _secondStation->Enabled.Set(false); });
  _secondStation->Command.Subscribe(*this, [this] { Finish(); });
}

// Starts once the character is free.
void TwoStationMechanic::OnUsed() {
  // Holds a checked reference, because the dispatcher may run this after the mechanic is gone. The
  // logic object is disposed of either way, as it has nothing more to do.
  const auto begin = [self = engine::Ref(*this)](world::WorldObjectLogic& logic) {
    if (self) {
      self->_secondStation->Enabled.Set(true);
      self->_markerHandle->Add(self->_marker);
    }
    logic.Dispose();
  };
  _dispatcher->Run(world::CallbackParams{.KeepDisabled = false, .RegisterWithOwner = false, .OnStart = begin});
}

void TwoStationMechanic::Finish() {
  _secondStation->Enabled.Set(false);
  _markerHandle->Remove();
}

}  // namespace gameplay
