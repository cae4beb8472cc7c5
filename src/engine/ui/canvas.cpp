/*
 * Draws trees of interface objects and finds the graphics under a point of the screen. Canvases
 * are listed in the system while enabled; those with an order of their own are sorted, and each
 * starts a walk through the objects below it. Drawing and hit search walk in the same order and
 * treat groups, clips and nested canvases alike, so a change to one walk usually belongs in the
 * other, too. Layout has to fit root canvases to the screen, because the maps between their units
 * and pixels depend on the resulting scale.
 */
#include "engine/ui/canvas.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "engine/assets/component_type.h"
#include "engine/graphics/screen.h"
#include "engine/ui/controls.h"
#include "engine/ui/graphic.h"
#include "engine/ui/layout.h"
#include "engine/ui/ui_system.h"

namespace engine {

REGISTER_COMPONENT(Canvas);
REGISTER_COMPONENT(CanvasGroup);
REGISTER_COMPONENT(ClipArea);
REGISTER_SYSTEM(UiSystem, Windows);

namespace {

// The components of an object that matter for drawing and hits.
struct Parts {
  explicit Parts(const GameObject& object) {
    for (auto& component : object.Components()) {
      // A component that is not running counts as absent here, so a disabled ClipArea does not
      // clip.
      if (!component->IsRunning()) continue;
      if (auto* asRect = dynamic_cast<RectTransform*>(component.get())) {
        rect = asRect;
      } else if (auto* asGraphic = dynamic_cast<Graphic*>(component.get())) {
        graphic = asGraphic;
      } else if (auto* asGroup = dynamic_cast<CanvasGroup*>(component.get())) {
        group = asGroup;
      } else if (auto* asCanvas = dynamic_cast<Canvas*>(component.get())) {
        canvas = asCanvas;
      } else if (dynamic_cast<ClipArea*>(component.get())) {
        clips = true;
      } else if (dynamic_cast<Control*>(component.get())) {
        isControl = true;
      }
    }
  }

  RectTransform* rect = nullptr;
  Graphic* graphic = nullptr;
  CanvasGroup* group = nullptr;
  Canvas* canvas = nullptr;
  bool clips = false;
  bool isControl = false;
};

// Passed by value down the walks, so a group affects what is below it but not its siblings. Two
// nested groups with alpha 0.5 give 0.25.
struct GroupState {
  float alpha = 1;
  bool blocksHits = true;

  void Apply(const CanvasGroup* group) {
    if (!group) return;
    // The reset comes before the group's own values are applied, which therefore still count.
    if (group->IgnoresParents()) *this = {};
    alpha *= group->Alpha();
    blocksHits = blocksHits && group->BlocksHits();
  }
};

// Collects the groups from the outermost inwards. The object's own group is left out, because the
// walks apply it themselves and it would count twice.
GroupState StateAbove(const GameObject& object) {
  auto* parent = object.Parent();
  if (!parent) return {};
  auto state = StateAbove(*parent);
  state.Apply(parent->Find<CanvasGroup>());
  return state;
}

// Whether an object with its own canvas is drawn elsewhere, or not at all.
bool IsApart(const GameObject& object, const Canvas* canvas) {
  // A canvas with its own order starts a walk of its own from the sorted list; walking it here as
  // well would draw it twice.
  if (canvas) return canvas->HasOwnOrder();
  const auto* disabled = object.Find<Canvas>();
  return disabled && !disabled->IsEnabled();
}

// A graphic that throws must not keep the others from being drawn.
void DrawGraphic(Painter& painter, Graphic& graphic, const Rect& area, const Color& tint) {
  // Remembers the depth so that only clips left behind by the failed graphic are dropped, while
  // those of the objects around it stay.
  const auto clips = painter.ClipCount();
  try {
    graphic.Draw(painter, area, tint);
  } catch (...) {
    graphic.ReportOnce("drawing");
    painter.DropClips(clips);
    painter.SetBlend(Blend::Normal);
  }
}

bool Accepts(Graphic& graphic, Vec2 point) {
  try {
    return graphic.Accepts(point);
  } catch (...) {
    graphic.ReportOnce("a hit test");
    return false;
  }
}

void DrawTree(Painter& painter, const Affine& toScreen, const GameObject& object, GroupState state, bool isTop) {
  if (!object.IsActive()) return;
  const Parts parts(object);
  // The canvas that starts the walk is exempt, or one with its own order would never be drawn.
  if (!isTop && IsApart(object, parts.canvas)) return;
  state.Apply(parts.group);
  if (state.alpha <= 0) return;
  if (parts.rect) {
    // The area is in the object's own units, so the map must be set before both the drawing and
    // the clip.
    painter.SetMap(toScreen * Affine::Of(object.GetTransform()));
    const Rect area = parts.rect->Area();
    if (parts.graphic) {
      Color tint = parts.graphic->GetColor();
      tint.a *= state.alpha;
      if (tint.a > 0) DrawGraphic(painter, *parts.graphic, area, tint);
    }
    // Pushed after the object's own graphic, which is thus not clipped by its own area.
    if (parts.clips) painter.PushClip(area);
  }
  Affine forChildren = toScreen;
  if (parts.graphic) {
    // The shift is given in the object's units and is turned into pixels as a direction, without
    // any offset. It adds up from level to level. The hit search does not apply it.
    forChildren.shift += toScreen.Direction(Affine::Of(object.GetTransform()).Direction(parts.graphic->ChildShift()));
  }
  for (int i = 0; i < object.ChildCount(); ++i) DrawTree(painter, forChildren, object.Child(i), state, false);
  if (parts.rect && parts.clips) painter.PopClip();
}

// A small control also responds to a finger beside it, unless another control is there.
bool IsBeside(const RectTransform& rect, Vec2 point) {
  const auto& canvas = rect.GetObject().FindInParents<Canvas>()->Root();
  if (canvas.Place() == CanvasPlace::World) return false;
  const auto scale = [](const Component& of) { return Affine::Of(of.GetTransform()).right.Length(); };
  // Converts the least size from units of the root canvas to those of the rectangle. With a canvas
  // scale of 1.5 and a rectangle scale of 0.75, 72 becomes 144. The lower limit avoids a division
  // by zero for a control scaled to nothing.
  const float least = Canvas::MinHit * scale(canvas) / Max(scale(rect), 1e-6f);
  const Rect area = rect.Area();
  const Vec2 off = point - area.Centre();
  // Each axis grows by itself: at equal scales, a control of 200 x 40 responds up to 100 units
  // sideways and 36 units up or down from its centre.
  return std::abs(off.x) <= Max(area.width, least) / 2 && std::abs(off.y) <= Max(area.height, least) / 2;
}

void AddBelowControls(std::vector<Hit>& hits, const Hit& hit) {
  const auto isFree = [](const Hit& other) { return !other.object->FindInParents<Control>(); };
  // Inserts behind the last hit that belongs to no control, hence under the controls found above
  // it. With a background and button A found, a near miss of B gives background, B, A. If all hits
  // belong to controls, it goes to the very front.
  hits.insert(std::find_if(hits.rbegin(), hits.rend(), isFree).base(), hit);
}

// Adds the graphics under the point, in drawing order.
void SearchTree(std::vector<Hit>& hits, Vec2 worldPoint, const GameObject& object, GroupState state, bool isTop) {
  if (!object.IsActive()) return;
  const Parts parts(object);
  if (!isTop && IsApart(object, parts.canvas)) return;
  // Alpha plays no part in this walk, so an image with alpha 0 can still take hits; Dropdown
  // relies on that.
  state.Apply(parts.group);
  if (parts.rect) {
    const Vec2 point = object.GetTransform().ToLocal(worldPoint).XY();
    const bool isInside = parts.rect->Area().Contains(point);
    if (parts.graphic && state.blocksHits && parts.graphic->TakesHits()) {
      const Hit hit{parts.graphic, parts.graphic->GetObject()};
      if (isInside && Accepts(*parts.graphic, point)) {
        hits.push_back(hit);
      } else if (!isInside && parts.isControl && IsBeside(*parts.rect, point)) {
        AddBelowControls(hits, hit);
      }
    }
    // What is clipped away cannot be hit. The object's own graphic has been tested before, as it
    // is not clipped either.
    if (parts.clips && !isInside) return;
  }
  for (int i = 0; i < object.ChildCount(); ++i) SearchTree(hits, worldPoint, object.Child(i), state, false);
}

}  // namespace

// --- Canvas

const Canvas* Canvas::ParentCanvas() const {
  // Starts at the parent, since a search from the object itself would find this canvas.
  auto* parent = GetObject().Parent();
  return parent ? parent->FindInParents<Canvas>() : nullptr;
}

const Canvas& Canvas::Root() const {
  const auto* parent = ParentCanvas();
  return parent ? parent->Root() : *this;
}

Affine Canvas::ToScreen() const {
  // Only the camera and place of the root count, not those of nested canvases. A camera takes
  // precedence over the place; without one, the world units of a screen canvas are pixels.
  const auto& root = Root();
  if (root._camera) return root._camera->ToScreen();
  if (root._place == CanvasPlace::Screen) return {};
  const auto* camera = Camera::Main();
  return camera ? camera->ToScreen() : Affine();
}

float Canvas::PixelsPerUnit() const { return (ToScreen() * Affine::Of(GetTransform())).right.Length(); }

void Canvas::Awake() {
  // FitScreen needs the rectangle, so it is added first.
  if (!Find<RectTransform>()) GetObject().Add<RectTransform>();
  FitScreen();
}

void Canvas::OnEnable() { GetSystem<UiSystem>().canvases.push_back(this); }
void Canvas::OnDisable() { std::erase(GetSystem<UiSystem>().canvases, this); }

void Canvas::FitScreen() {
  auto& rect = GetRect();
  if (_place == CanvasPlace::World || ParentCanvas()) return;
  const Vec2 screen = Vec2(Screen::Size());
  // For 2400 x 1080 pixels the scale is the smaller of 1.875 and 1.5, so the canvas measures 1600
  // x 720 units: the tighter axis gets its minimum and the other one more.
  const Vec2 least = screen.x < screen.y ? Vec2{MinSize.y, MinSize.x} : MinSize;
  const float scale = Min(screen.x / least.x, screen.y / least.y);
  // The root's own units become pixels or, with a camera, units of the world that fill its view.
  const Affine toWorld = _camera ? _camera->ToWorld() : Affine();
  auto& transform = GetTransform();
  const float worldScale = scale * toWorld.right.Length();
  const Vec2 middle = toWorld(screen / 2);
  // Layout calls this again and again, so values are only set when they differ.
  if (!(transform.LocalScale() == Vec2{worldScale, worldScale})) transform.SetLocalScale({worldScale, worldScale});
  if (!(transform.Position().XY() == middle)) transform.SetPosition({middle, transform.Position().z});
  if (!Same(rect.Size(), screen / scale)) rect.SetSize(screen / scale);
}

bool CanvasGroup::IsInteractable(const GameObject& object) {
  for (const auto* o = &object; o; o = o->Parent()) {
    const auto* group = o->Find<CanvasGroup>();
    if (!group || !group->IsEnabled()) continue;
    // Tested before IgnoresParents: a group that ignores its parents can still lock what is below
    // it.
    if (!group->IsInteractable()) return false;
    if (group->IgnoresParents()) return true;
  }
  return true;
}

// --- UiSystem

std::vector<Canvas*> UiSystem::InDrawingOrder() const {
  std::vector<Canvas*> ordered;
  for (auto* canvas : canvases) {
    if (canvas->HasOwnOrder()) ordered.push_back(canvas);
  }
  // Canvases that a camera sees lie under those that cover the screen, unless the camera itself draws over others.
  const auto key = [](const Canvas* canvas) {
    const auto& root = canvas->Root();
    const bool isOverlay =
        root.Place() == CanvasPlace::Screen && (!root.GetCamera() || !root.GetCamera()->Background());
    // Compared from left to right, so the order only decides within the same layer: order 30000 on
    // a lower layer stays below order 0 on a higher one.
    return std::tuple(isOverlay, canvas->GetSortingLayer().Rank(), canvas->SortingOrder());
  };
  // Stable, so canvases with equal keys keep the order in which they were enabled.
  std::ranges::stable_sort(ordered, {}, key);
  return ordered;
}

void UiSystem::Draw() {
  auto* screen = Screen::Current();
  if (!screen || !screen->IsSeen()) return;
  auto& painter = screen->GetPainter();
  for (auto* canvas : InDrawingOrder()) {
    // A nested canvas with its own order is drawn outside its parent's walk. The groups above it
    // still apply through StateAbove, but the clips above it do not.
    DrawTree(painter, canvas->ToScreen(), canvas->GetObject(), StateAbove(canvas->GetObject()), true);
  }
  painter.SetMap({});
}

std::vector<Hit> UiSystem::HitsAt(Vec2 screenPoint) {
  std::vector<Hit> hits;
  for (auto* canvas : InDrawingOrder()) {
    if (!canvas->TakesHits()) continue;
    const Vec2 point = canvas->ToScreen().Inverse()(screenPoint);
    SearchTree(hits, point, canvas->GetObject(), StateAbove(canvas->GetObject()), true);
  }
  // Found in drawing order, while callers expect the topmost first.
  std::ranges::reverse(hits);
  return hits;
}

void UiSystem::Layout() {
  // Sizes come first, because the rectangles and layouts below are worked out from them.
  for (auto* canvas : canvases) canvas->FitScreen();
  for (auto* canvas : canvases) {
    if (!canvas->ParentCanvas()) canvas->GetRect().Refresh();
  }
  ArrangeAll(layouts);
}

std::vector<Hit> HitsAt(Vec2 screenPoint) { return GetSystem<UiSystem>().HitsAt(screenPoint); }

// --- Points

static Affine RectMap(const RectTransform& rect) {
  const auto* canvas = rect.GetObject().FindInParents<Canvas>();
  // The right factor applies first: from the rectangle's units to the world, then to pixels.
  // Without a canvas, world units are taken as pixels.
  return (canvas ? canvas->ToScreen() : Affine()) * Affine::Of(rect.GetTransform());
}

bool IsPointIn(const RectTransform& rect, Vec2 screenPoint) {
  return rect.Area().Contains(ScreenToRect(rect, screenPoint));
}
Vec2 ScreenToRect(const RectTransform& rect, Vec2 screenPoint) { return RectMap(rect).Inverse()(screenPoint); }
Vec2 RectToScreen(const RectTransform& rect, Vec2 point) { return RectMap(rect)(point); }

}  // namespace engine
