// The zones that an object, the character, can use at the moment. Zones add and remove themselves.
//
//   const auto zones = ZerrelExtensions::FromComponent<PriorityRegistry>(*this);
//   zones->Zones().Added().Subscribe(*this, [this](int, Ref<StateZone> zone) { ShowHint(zone->GetStateCode()); });
//   if (const auto zone = zones->FindFirst()) zone->Command.Execute();
#pragma once

#include <functional>
#include <map>

#include "engine/streams/observable_list.h"
#include "foundation/models/zerrel_composite.h"
#include "world/deeds/state_zone.h"

namespace world {

class PriorityRegistry final : public foundation::ZerrelCompositeOf<PriorityRegistry> {
 public:
  using Zone = engine::Ref<StateZone>;

  const engine::ObservableList<Zone>& Zones() const { return _zones; }  // highest priority first
  // Absent if there is none.
  Zone FindFirst(const std::function<bool(const StateZone&)>& isWanted = nullptr) const;
  void UseInPassing() const;  // such as a coin in the air

  void Insert(StateZone& zone);                  // before others of the same priority
  void Remove(StateZone& zone);                  // permanently, even if it is suspended
  void Suspend(StateZone& zone, float seconds);  // it returns at the end of the list

 private:
  engine::ObservableList<Zone> _zones;
  std::map<engine::ObjectId, engine::Scope> _returns;  // of suspended zones
};

}  // namespace world
