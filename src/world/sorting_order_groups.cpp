/*
 * Passes sorting orders on to groups: layer groups apply once on waking, cell groups again
 * whenever their base order is set.
 */
#include "world/sorting_order_groups.h"

#include "engine/assets/component_type.h"

namespace world {

REGISTER_COMPONENT(LayerOrderGroups);
REGISTER_COMPONENT(CellOrderGroups);

void LayerOrderGroups::Awake() {
  for (const auto& group : _groups) group.Apply();
}

void CellOrderGroups::SetBaseOrder(int order) {
  _baseOrder = order;
  Apply();
}

void CellOrderGroups::Apply() const {
  for (const auto& group : _groups) group.Apply(_baseOrder, _hasHeights);
}

}  // namespace world
