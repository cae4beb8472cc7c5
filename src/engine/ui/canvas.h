// Where controls are drawn. A canvas without a camera covers the whole screen; one with a camera moves with its view;
// one in the world is placed like any object. Its units are chosen so that at least 1280 x 720 of them are visible, or
// 720 x 1280 on an upright screen.
//
//   auto& canvas = GameObject::Create("windows").Add<Canvas>();
//   auto& label = AddRect(canvas, "title").GetObject().Add<Label>();
//
// A canvas below another one is drawn in its place among its siblings, unless it has an order of its own.
#pragma once

#include <vector>

#include "engine/base/enum_names.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/fadable.h"
#include "engine/ui/rect_transform.h"

namespace engine {

class Graphic;

enum class CanvasPlace { Screen, World };
constexpr auto NamesOf(CanvasPlace) {
  return std::to_array<EnumName<CanvasPlace>>({{CanvasPlace::Screen, "screen"}, {CanvasPlace::World, "world"}});
}

class Canvas final : public Component {
 public:
  static constexpr Vec2 MinSize{1280, 720};  // swapped on upright screens
  static constexpr float MinHit = 72;        // a fingertip: smaller controls also respond to touches beside them

  static auto Fields() {
    return FieldList(Field("place", &Canvas::_place, SavedAs<ByName>), Field("camera", &Canvas::_camera),
                     Field("sortingLayer", &Canvas::_layer), Field("order", &Canvas::_order),
                     Field("ownOrder", &Canvas::_hasOwnOrder), Field("takesHits", &Canvas::_takesHits));
  }

  CanvasPlace Place() const { return _place; }
  Ref<Camera> GetCamera() const { return _camera; }
  void SetCamera(Ref<Camera> camera) { _camera = camera; }

  SortingLayer GetSortingLayer() const { return _layer; }
  void SetSortingLayer(SortingLayer layer) { _layer = layer; }
  int SortingOrder() const { return _order; }
  void SetSortingOrder(int order) { _order = order; }
  bool HasOwnOrder() const { return _hasOwnOrder || !ParentCanvas(); }
  void SetOwnOrder(bool hasOwnOrder) { _hasOwnOrder = hasOwnOrder; }
  bool TakesHits() const { return _takesHits; }
  void SetTakesHits(bool takesHits) { _takesHits = takesHits; }

  const Canvas* ParentCanvas() const;  // null for a root
  const Canvas& Root() const;
  RectTransform& GetRect() const { return Get<RectTransform>(); }

  Affine ToScreen() const;      // from the world to pixels of the screen
  float PixelsPerUnit() const;  // for its own units

  void Awake() override;
  void OnEnable() override;
  void OnDisable() override;
  void FitScreen();  // for the layout

 private:
  CanvasPlace _place = CanvasPlace::Screen;
  Ref<Camera> _camera;
  SortingLayer _layer;
  int _order = 0;
  bool _hasOwnOrder = false;
  bool _takesHits = true;
};

// Fades and locks all controls below.
class CanvasGroup final : public Component, public Fadable {
 public:
  static auto Fields() {
    return FieldList(Field("alpha", &CanvasGroup::_alpha), Field("interactable", &CanvasGroup::_isInteractable),
                     Field("blocksHits", &CanvasGroup::_blocksHits),
                     Field("ignoresParents", &CanvasGroup::_ignoresParents));
  }

  float Alpha() const override { return _alpha; }
  void SetAlpha(float alpha) override { _alpha = Clamp01(alpha); }
  bool IsInteractable() const { return _isInteractable; }
  void SetInteractable(bool isInteractable) { _isInteractable = isInteractable; }
  bool BlocksHits() const { return _blocksHits; }
  void SetBlocksHits(bool blocksHits) { _blocksHits = blocksHits; }
  bool IgnoresParents() const { return _ignoresParents; }

  // The combined state of all groups around an object.
  static bool IsInteractable(const GameObject& object);

 private:
  float _alpha = 1;
  bool _isInteractable = true;
  bool _blocksHits = true;
  bool _ignoresParents = false;
};

// Clips its children to its rectangle, for drawing and for hits.
class ClipArea final : public Component {};

// A graphic under a point of the screen. HitsAt returns the topmost one first.
struct Hit {
  Ref<Graphic> graphic;
  Ref<GameObject> object;
};
std::vector<Hit> HitsAt(Vec2 screenPoint);

// Converts between points of the screen and a rectangle's own units.
bool IsPointIn(const RectTransform& rect, Vec2 screenPoint);
Vec2 ScreenToRect(const RectTransform& rect, Vec2 screenPoint);
Vec2 RectToScreen(const RectTransform& rect, Vec2 point);

}  // namespace engine
