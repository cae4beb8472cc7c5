// Shows the part of the world around its object on the screen. Cameras draw one after another, by depth: first the
// world's, then the overlay's.
//
// Viewport coordinates run from (0, 0) in the lower left corner to (1, 1); screen coordinates are pixels from there.
#pragma once

#include <optional>

#include "engine/data/fields.h"
#include "engine/graphics/affine.h"
#include "engine/objects/component.h"
#include "engine/objects/layers.h"

namespace engine {

class Camera final : public Component {
 public:
  static auto Fields() {
    return FieldList(Field("size", &Camera::_orthographicSize), Field("depth", &Camera::_depth),
                     Field("culling", &Camera::_cullingMask), Field("clears", &Camera::_clears),
                     Field("background", &Camera::_background));
  }

  static Camera* Main();  // the enabled one with the least depth; null when there is none

  float OrthographicSize() const { return _orthographicSize; }  // half the height of its view, in units
  void SetOrthographicSize(float size) { _orthographicSize = size; }
  float Aspect() const;  // width / height of the screen
  int PixelWidth() const;
  int PixelHeight() const;

  float Depth() const { return _depth; }
  void SetDepth(float depth) { _depth = depth; }
  LayerMask CullingMask() const { return _cullingMask; }  // the layers of objects that it sees
  void SetCullingMask(LayerMask mask) { _cullingMask = mask; }
  // Without a color it draws over what earlier cameras have drawn.
  void SetBackground(std::optional<Color> color);
  std::optional<Color> Background() const { return _clears ? std::optional(_background) : std::nullopt; }

  Vec2 WorldToViewport(Vec2 point) const;
  Vec2 WorldToScreen(Vec2 point) const { return ToScreen()(point); }
  Vec2 ViewportToWorld(Vec2 place) const { return ScreenToWorld(place * ScreenSize()); }
  Vec2 ScreenToWorld(Vec2 place) const { return ToWorld()(place); }

  Affine ToScreen() const;  // from the world to pixels
  Affine ToWorld() const;   // and back
  Rect View() const;        // the part of the world that it sees; its bounds, if the camera is turned

  void OnEnable() override;
  void OnDisable() override;

 private:
  Vec2 ScreenSize() const;

  float _orthographicSize = 5;
  float _depth = 0;
  LayerMask _cullingMask;
  bool _clears = true;
  Color _background = Color::FromHex(0x14182b);
};

}  // namespace engine
