/*
 * Applies drawing orders when objects awake, when a base order is set and, for map objects, again
 * in each LateUpdate.
 */
#include "world/placing/sorting_order_groups.h"

#include "engine/assets/component_type.h"

namespace world {

REGISTER_COMPONENT(LayerOrderGroups);
REGISTER_COMPONENT(SortingOrderComponent);
REGISTER_COMPONENT(CellOrderGroups);

void LayerOrderGroups::Awake() {
  for (const auto& group : _groups) group.Apply();
}

void SortingOrderComponent::Refresh(bool isRecursive) const {
  Apply(_baseOrder);
  // A part without a layer stops here too, so its children are not refreshed through it.
  if (!isRecursive || !InLayer) return;
  for (const auto& child : _children) {
    if (child) child->Refresh(true);
  }
}

void SortingOrderComponent::SetBaseOrder(int order) {
  _baseOrder = order;
  // Not recursive: the children keep the orders they have.
  Refresh();
}

void CellOrderGroups::SetBaseOrder(int order) {
  _baseOrder = order;
  Apply();
}

void CellOrderGroups::Apply() const {
  for (const auto& group : _groups) group.Apply(_baseOrder, group.HasHeights);
}

}  // namespace world
