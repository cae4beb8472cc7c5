/*
 * Keeps the usable zones sorted by priority as they are inserted, so that a search from the front
 * finds the most important one. Suspended zones leave the list and are added again by a timer.
 */
#include "world/deeds/priority_registry.h"

#include <algorithm>

#include "engine/streams/timer.h"

namespace world {

PriorityRegistry::Zone PriorityRegistry::FindFirst(const std::function<bool(const StateZone&)>& isWanted) const {
  const auto found = std::ranges::find_if(_zones, [&](const Zone& zone) { return !isWanted || isWanted(*zone); });
  return found == _zones.end() ? nullptr : *found;
}

void PriorityRegistry::UseInPassing() const {
  if (const auto zone = FindFirst([](const StateZone& z) { return z.IsInPassing && z.Enabled.Value(); })) {
    zone->Command.Execute();
  }
}

void PriorityRegistry::Insert(StateZone& zone) {
  if (_zones.Contains(zone)) return;
  // Into priorities 3, 2, 1 a new 2 goes at index 1, ahead of its equal.
  const auto next = std::ranges::find_if(_zones, [&](const Zone& other) { return other->Priority <= zone.Priority; });
  _zones.Insert(static_cast<int>(next - _zones.begin()), zone);
}

void PriorityRegistry::Remove(StateZone& zone) {
  // Destroying the scope ends the timer's subscription; otherwise a suspended zone would come back
  // after its removal.
  _returns.erase(zone.Id());
  _zones.Remove(zone);
}

void PriorityRegistry::Suspend(StateZone& zone, float seconds) {
  _zones.Remove(zone);
  auto& untilRemoved = _returns.try_emplace(zone.Id(), *this).first->second;
  engine::Timer(seconds).Subscribe(untilRemoved, [this, back = Zone(zone)] {
    // By then the zone may have been destroyed, or inserted again by a new visit.
    if (back && !_zones.Contains(back)) _zones.Add(back);
  });
}

}  // namespace world
