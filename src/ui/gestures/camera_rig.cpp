/*
 * Publishes the world camera's view as a stream and converts points by way of the two cameras. A
 * refresh, run when the world camera is replaced and at each late tick, copies the camera's state
 * into the rig's own holder and recomputes the scale. Other holders are stacked above that one;
 * _shown names the top of the world stack, and the view stream follows it. The conversions bypass
 * the holders and ask the cameras directly.
 */
#include "ui/gestures/camera_rig.h"

#include "engine/base/errors.h"
#include "engine/graphics/screen.h"
#include "engine/streams/combine.h"
#include "engine/ui/canvas.h"
#include "foundation/ticks/startup_services.h"

namespace ui {

using namespace engine;

namespace {

Stream<CameraView> ViewOf(const std::shared_ptr<CameraStateHolder>& holder) {
  // The lambda holds the shared pointer, so the holder lives as long as the stream that reads its
  // properties.
  return CombineLatest(holder->Position, holder->OrthographicSize).Select([holder](Vec3 position, float size) {
    return CameraView{position, size};
  });
}

template <class F>
Vec2 Convert(const Ref<Camera>& camera, F convert) {
  return camera ? convert(*camera) : Vec2();
}

}  // namespace

// _view is built from _shown, so _shown must stay declared before it. WhereNotNull passes over the
// empty value from before the first Set, and SwitchLatest drops the former holder when another is
// shown.
CameraRig::CameraRig() : _view(_shown.WhereNotNull().Select(&ViewOf).SwitchLatest()) {
  const auto own = std::make_shared<CameraStateHolder>();
  _holders.push_back(own);
  _shown.Set(own);
  const auto refresh = [this, own] {
    const auto* camera = WorldCamera.Value().Get();
    own->Position.Set(camera ? camera->GetTransform().Position() : Vec3());
    if (camera) own->OrthographicSize.Set(camera->OrthographicSize());
    _scale.Set(WorldUnitInInterface());
  };
  WorldCamera.Subscribe(*this, refresh);
  // After everything has moved the camera, before the picture is drawn.
  foundation::StartupServices::LateUpdateTick().SubscribeGuarded(*this, refresh);
}

void CameraRig::Register(Owner& owner, std::shared_ptr<CameraStateHolder> holder, CameraLayer layer) {
  HoldersOf(layer).push_back(holder);
  // For the overlay this sets the same world holder again. back() is valid even after the last
  // owner ends, because the rig's own holder stays at the bottom.
  _shown.Set(_holders.back());
  owner.WhenEnded([this, holder, layer] {
    std::erase(HoldersOf(layer), holder);
    _shown.Set(_holders.back());
  });
}

const CameraStateHolder& CameraRig::GetHolder(CameraLayer layer, int number) const {
  const Holders& holders = layer == CameraLayer::World ? _holders : _overlayHolders;
  if (number < 1 || number > std::ssize(holders)) throw OutOfRangeError("no such camera");
  return *holders[static_cast<std::size_t>(number - 1)];
}

Vec2 CameraRig::WorldToScreen(Vec2 point) const {
  return Convert(WorldCamera.Value(), [&](const Camera& c) { return c.WorldToScreen(point); });
}
Vec2 CameraRig::WorldToViewport(Vec2 point) const {
  return Convert(WorldCamera.Value(), [&](const Camera& c) { return c.WorldToViewport(point); });
}
Vec2 CameraRig::ViewportToWorld(Vec2 place) const {
  return Convert(WorldCamera.Value(), [&](const Camera& c) { return c.ViewportToWorld(place); });
}
Vec2 CameraRig::ScreenToWorld(Vec2 place) const {
  return Convert(WorldCamera.Value(), [&](const Camera& c) { return c.ScreenToWorld(place); });
}
Vec2 CameraRig::OverlayViewportToWorld(Vec2 place) const {
  return Convert(OverlayCamera.Value(), [&](const Camera& c) { return c.ViewportToWorld(place); });
}
Vec2 CameraRig::OverlayScreenToWorld(Vec2 place) const {
  return Convert(OverlayCamera.Value(), [&](const Camera& c) { return c.ScreenToWorld(place); });
}
Vec2 CameraRig::WorldToOverlay(Vec2 point) const {
  // Viewport coordinates are fractions of the picture, so they mean the same place for both
  // cameras.
  return WorldCamera.Value() ? OverlayViewportToWorld(WorldToViewport(point)) : Vec2();
}

Vec2 CameraRig::ScreenToRectLocal(const RectTransform& rect, Vec2 place) const {
  return OverlayCamera.Value() ? ScreenToRect(rect, place) : Vec2();
}
bool CameraRig::IsScreenPointInRect(const RectTransform& rect, Vec2 place) const {
  return OverlayCamera.Value() && IsPointIn(rect, place);
}

Rect CameraRig::VisibleWorldRect() const {
  return Rect::FromCorners(ScreenToWorld({}), ScreenToWorld(Vec2(Screen::Size())));
}

float CameraRig::WorldUnitInInterface() const {
  const auto* root = InterfaceRoot.Value().Get();
  if (!root || !WorldCamera.Value() || !OverlayCamera.Value()) return 100;
  // The difference cancels the camera's position: if the origin lands at 0 and (1, 1) at 72, the
  // scale is 72.
  return ScreenToRect(*root, WorldToScreen({1, 1})).x - ScreenToRect(*root, WorldToScreen({})).x;
}

}  // namespace ui
