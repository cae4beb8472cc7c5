// Access to the cameras: what the world camera sees, and conversions between points of the world, the screen and the
// controls. There is one for the whole program; each scene sets its cameras.
//
//   Vec2 place = rig.ScreenToWorld(touch.position);
//   label.SetPosition(rig.WorldToOverlay(door));      // on the overlay, exactly above the door
//   rig.View().Subscribe(*this, [this] { Redraw(); });  // the camera has moved or zoomed
//
// Without the cameras that it needs, a conversion returns zero.
#pragma once

#include <memory>
#include <vector>

#include "engine/base/enum_names.h"
#include "engine/graphics/camera.h"
#include "engine/streams/property.h"
#include "engine/ui/rect_transform.h"

namespace ui {

// The position of a camera, and how much it sees.
struct CameraStateHolder {
  engine::Property<engine::Vec3> Position;
  engine::Property<float> OrthographicSize{1};
};

// What a view shows: the world, or the controls over it.
enum class CameraLayer { World, Overlay };
constexpr auto NamesOf(CameraLayer) {
  return std::to_array<engine::EnumName<CameraLayer>>(
      {{CameraLayer::World, "world"}, {CameraLayer::Overlay, "overlay"}});
}

struct CameraView {
  engine::Vec3 position;
  float orthographicSize = 1;
};

class CameraRig final : public engine::Owner {
 public:
  CameraRig();
  ~CameraRig() { End(); }

  engine::Property<engine::Ref<engine::Camera>> WorldCamera, OverlayCamera;
  engine::Property<engine::Ref<engine::RectTransform>> InterfaceRoot;  // the area of all controls

  // The view of the world: that of the holder registered last, or that of the world camera itself.
  const engine::Stream<CameraView>& View() const { return _view; }
  // How many units of the interface root one unit of the world covers.
  const engine::ReadOnlyProperty<float>& Scale() const { return _scale; }

  // For as long as `owner` lives.
  void Register(engine::Owner& owner, std::shared_ptr<CameraStateHolder> holder,
                CameraLayer layer = CameraLayer::World);
  // Numbers start at 1; for others, these throw an OutOfRangeError. The overlay's first holder is at the origin and
  // sees one unit.
  const CameraStateHolder& GetWorldHolder(int number) const { return GetHolder(CameraLayer::World, number); }
  const CameraStateHolder& GetHolder(CameraLayer layer, int number) const;

  engine::Vec2 WorldToScreen(engine::Vec2 point) const;
  engine::Vec2 WorldToViewport(engine::Vec2 point) const;
  engine::Vec2 ViewportToWorld(engine::Vec2 place) const;
  engine::Vec2 ScreenToWorld(engine::Vec2 place) const;
  engine::Vec2 OverlayViewportToWorld(engine::Vec2 place) const;
  engine::Vec2 OverlayScreenToWorld(engine::Vec2 place) const;
  engine::Vec2 WorldToOverlay(engine::Vec2 point) const;

  engine::Vec2 ScreenToRectLocal(const engine::RectTransform& rect, engine::Vec2 place) const;
  bool IsScreenPointInRect(const engine::RectTransform& rect, engine::Vec2 place) const;

  engine::Rect VisibleWorldRect() const;
  float WorldUnitInInterface() const;  // 100 without cameras

 private:
  using Holders = std::vector<std::shared_ptr<CameraStateHolder>>;

  Holders& HoldersOf(CameraLayer layer) { return layer == CameraLayer::World ? _holders : _overlayHolders; }

  Holders _holders, _overlayHolders{std::make_shared<CameraStateHolder>()};
  engine::Property<std::shared_ptr<CameraStateHolder>> _shown;  // the last of them
  engine::Stream<CameraView> _view;
  engine::Property<float> _scale;
};

}  // namespace ui
