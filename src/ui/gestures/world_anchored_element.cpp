/*
 * Places the element anew whenever the point, the view or the world camera changes, and optionally
 * turns it.
 */
#include "ui/gestures/world_anchored_element.h"

#include "engine/assets/component_type.h"
#include "engine/streams/combine.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(WorldAnchoredElement);

void WorldAnchoredElement::Bind(const Stream<Vec3>& positions, CameraRig& rig,
                                const std::optional<Stream<float>>& angles) {
  _subscriptions.Clear();
  CombineLatest(positions, rig.View(), rig.WorldCamera)
      .Subscribe(_subscriptions,
                 [this, &rig](Vec3 position, const CameraView&, const Ref<Camera>&) { PlaceAt(rig, position.XY()); });
  if (!angles) return;
  // The rotation at the time of binding is kept as the base, so angles do not add up: 10 and then
  // 20 gives base + 20.
  angles->Subscribe(_subscriptions, [this, base = GetTransform().LocalRotation()](float angle) {
    GetTransform().SetLocalRotation(base + angle);
  });
}

void WorldAnchoredElement::PlaceAt(const CameraRig& rig, Vec2 point) {
  if (!rig.WorldCamera.Value() || !rig.OverlayCamera.Value()) return;
  // Only x and y follow the point; the element keeps its depth.
  GetTransform().SetPosition(Vec3(rig.WorldToOverlay(point), GetTransform().Position().z));
}

}  // namespace ui
