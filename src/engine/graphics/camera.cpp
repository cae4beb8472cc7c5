/*
 * Draws the enabled cameras by depth into one picture and converts between world units and pixels.
 * In a frame, WorldPicture first lets the screen follow its size, then begins the picture and adds
 * each camera's view; Presenter shows the result. Cameras join and leave the shared list when
 * enabled and disabled, and ToWorld and ToScreen are inverse to each other.
 */
#include "engine/graphics/camera.h"

#include <algorithm>
#include <vector>

#include "engine/assets/component_type.h"
#include "engine/graphics/draw_list.h"
#include "engine/graphics/screen.h"
#include "engine/objects/system.h"
#include "engine/objects/transform.h"

namespace engine {
namespace {

// The enabled cameras, in drawing order.
std::vector<Camera*>& Cameras() {
  // Created on first use, so it does not depend on the order in which static objects are
  // initialized. The pointers do not own the cameras.
  static std::vector<Camera*> cameras;
  return cameras;
}

// Sorted at each use, since a depth may have changed since the last time. Cameras of equal depth
// keep their relative order.
void SortCameras() { std::ranges::stable_sort(Cameras(), {}, &Camera::Depth); }

// Draws what the cameras see. Systems that draw on top of it rank between this and the Presenter.
class WorldPicture final : public System {
 public:
  void ReadInput() override {
    if (Screen* screen = Screen::Current()) screen->FollowSize();
  }

  void Draw() override {
    Screen* screen = Screen::Current();
    // Presenter tests the same condition, so that a picture is presented only when it may have
    // been begun.
    if (!screen || !screen->IsSeen()) return;
    SortCameras();
    auto& painter = screen->GetPainter();
    const auto& cameras = Cameras();
    screen->Begin(cameras.empty() ? Color(0, 0, 0) : cameras.front()->Background().value_or(Color(0, 0, 0)));
    for (const auto* camera : cameras) {
      const auto background = camera->Background();
      const Vec2 size = painter.Size();
      // The first camera's colour has already been used by Begin. A later camera without a
      // background draws over what is there.
      if (background && camera != cameras.front()) painter.Fill({0, 0, size.x, size.y}, *background);
      DrawList::Get().Draw(*camera, painter);
    }
  }
};
REGISTER_SYSTEM(WorldPicture, World);

class Presenter final : public System {
 public:
  void Draw() override {
    Screen* screen = Screen::Current();
    if (screen && screen->IsSeen()) screen->Present();
  }
};
REGISTER_SYSTEM(Presenter, Presentation);

REGISTER_COMPONENT(Camera);

}  // namespace

Camera* Camera::Main() {
  // The main camera is the one with the lowest depth, which is also drawn first; without enabled
  // cameras the result is null.
  SortCameras();
  return Cameras().empty() ? nullptr : Cameras().front();
}

void Camera::OnEnable() { Cameras().push_back(this); }
void Camera::OnDisable() { std::erase(Cameras(), this); }

void Camera::SetBackground(std::optional<Color> color) {
  // An empty value only switches clearing off; the previous colour is kept.
  _clears = color.has_value();
  if (color) _background = *color;
}

float Camera::Aspect() const { return Screen::Aspect(); }
int Camera::PixelWidth() const { return Screen::Size().x; }
int Camera::PixelHeight() const { return Screen::Size().y; }
Vec2 Camera::ScreenSize() const { return Vec2(Screen::Size()); }

Vec2 Camera::WorldToViewport(Vec2 point) const {
  const Vec2 place = WorldToScreen(point), screen = ScreenSize();
  // Scales pixels to fractions of the screen: x = 960 on a width of 1920 gives 0.5.
  return {place.x / screen.x, place.y / screen.y};
}

// Only the camera's position and rotation count, not its scale.
Affine Camera::ToWorld() const {
  const Vec2 screen = ScreenSize();
  // The orthographic size is half the visible height: with size 5 and 1000 pixels, a pixel covers
  // 0.01 units. The height sets the scale for both axes, so a wider screen shows more at the
  // sides.
  const float unitsPerPixel = 2 * _orthographicSize / screen.y;
  const float turn = GetTransform().Rotation();
  Affine map{Vec2{unitsPerPixel, 0}.Rotated(turn), Vec2{0, unitsPerPixel}.Rotated(turn), {}};
  // Chosen so that the middle of the screen falls on the camera's position.
  map.shift = GetTransform().Position().XY() - map.Direction(screen / 2);
  return map;
}

Affine Camera::ToScreen() const {
  const Vec2 screen = ScreenSize();
  const float pixelsPerUnit = screen.y / (2 * _orthographicSize);
  // The world turns against the camera on the screen, hence the opposite sign to ToWorld.
  const float turn = -GetTransform().Rotation();
  Affine map{Vec2{pixelsPerUnit, 0}.Rotated(turn), Vec2{0, pixelsPerUnit}.Rotated(turn), {}};
  map.shift = screen / 2 - map.Direction(GetTransform().Position().XY());
  return map;
}

Rect Camera::View() const {
  const Vec2 screen = ScreenSize();
  // For a turned camera this is the upright box around the visible area, so it also contains
  // corners that are not on the screen.
  return ToWorld().Bounds({0, 0, screen.x, screen.y});
}

}  // namespace engine
