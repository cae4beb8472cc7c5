/*
 * Lets the player move and resize a rectangle that is stored relative to an object. Setup makes a
 * knob for each side and corner that is not locked, and all of them lead to Drag, which changes
 * the stored rectangle or leaves it alone. Place then follows from the new value and puts the
 * knobs back on the outline, so a refused drag moves nothing.
 */
#include "screens/param_editors/rect_area_gizmo.h"

#include <limits>

#include "engine/assets/component_type.h"
#include "engine/assets/instantiate.h"
#include "engine/streams/combine.h"

namespace ui {

using namespace engine;
using foundation::LockedSidesKey;
using foundation::MaxKey;
using foundation::MinKey;
using foundation::ShowLabelKey;
using foundation::StepKey;

REGISTER_COMPONENT(RectAreaGizmo);

namespace {

enum LockedSide { Left = 1, Right = 2, Bottom = 4, Top = 8, AllSides = 15 };

// The result is tested against the locked sides. The bottom left corner gives 1 | 4 = 5, so
// locking either side removes that corner; the middle needs all four sides free.
int SidesMovedBy(Vec2Int side) {
  if (side == Vec2Int()) return AllSides;
  return (side.x < 0 ? Left : 0) | (side.x > 0 ? Right : 0) | (side.y < 0 ? Bottom : 0) | (side.y > 0 ? Top : 0);
}

// Along one axis.
void MoveSide(int side, float way, float& start, float& length) {
  // The opposite side must stay put, so the start moves and the length shrinks by the same amount:
  // start 1 and length 4, moved by 2, become 3 and 2, and the end stays at 5.
  if (side < 0) start += way;
  length += way * static_cast<float>(side);
}

}  // namespace

bool RectAreaGizmo::Setup(foundation::ParamDefinition& param) {
  _area = ParamAs<foundation::RectParamDefinition>(param);
  if (!_area) return false;
  _step = OptionOr(param, StepKey, 0.f);
  _minSize = OptionOr(param, MinKey, 0.f);
  _maxSize = OptionOr(param, MaxKey, std::numeric_limits<float>::max());
  // The last test also catches a maximum below the minimum, as the difference is then negative and
  // the step is not.
  if (_minSize < 0 || _step < 0 || _step > _maxSize - _minSize) return LogInvalidParams(param), false;
  _hasName = OptionOr(param, ShowLabelKey, false);
  _name->SetText(DisplayName("param." + param.Key));

  _edgeTemplate->GetObject().SetActive(false);
  _cornerTemplate->GetObject().SetActive(false);
  _whole->Init(Cameras());
  const int locked = OptionOr(param, LockedSidesKey, 0);
  for (const int y : {-1, 0, 1}) {
    for (const int x : {-1, 0, 1}) {
      const Vec2Int side{x, y};
      if (SidesMovedBy(side) & locked) continue;
      AddHandle(side, side == Vec2Int() ? *_whole : CopyKnob(side));
    }
  }
  // Comes after the loop, so that Place finds all the knobs.
  CombineLatest(_area->Value, ObjectPosition(), Cameras().Scale()).Subscribe(*this, [this] { Place(); });
  return true;
}

GizmoHandle& RectAreaGizmo::CopyKnob(Vec2Int side) const {
  const bool isEdge = side.x == 0 || side.y == 0;
  const GizmoHandle& pattern = isEdge ? *_edgeTemplate : *_cornerTemplate;
  // The edge is drawn as the top one and the corner as the top left one; the others are turned
  // from there.
  const Vec2 drawnFor = isEdge ? Vec2(0, 1) : Vec2(-1, 1);
  auto& knob = Instantiate(pattern, pattern.GetTransform().Parent());
  knob.GetObject().SetActive(true);
  knob.GetTransform().SetLocalRotation(SignedAngle(drawnFor, Vec2(side)));
  knob.Init(Cameras());
  return knob;
}

void RectAreaGizmo::AddHandle(Vec2Int side, GizmoHandle& knob) {
  const Handle handle{side, knob};
  // Captures a copy of the handle, since a reference into the vector would dangle once it grows.
  knob.DragTargets.Subscribe(*this, [this, handle](Vec2 target) { Drag(handle, target); });
  _handles.push_back(handle);
}

void RectAreaGizmo::Drag(const Handle& handle, Vec2 target) {
  // Measured from where the knob was last placed, so what is rounded is the change and not the
  // resulting side.
  const Vec2 way = Snap(target - handle.knob->Position.Value().XY(), _step);
  Rect area = _area->Value.Value();
  if (handle.side == Vec2Int()) {
    area.x += way.x;
    area.y += way.y;
  } else {
    MoveSide(handle.side.x, way.x, area.x, area.width);
    MoveSide(handle.side.y, way.y, area.y, area.height);
  }
  const auto fits = [this](float size) { return size >= _minSize && size <= _maxSize; };
  // A size out of range is refused, not clamped, and for a corner one bad axis stops both. With a
  // minimum of 1, a width of 2 cannot shrink by 1.5.
  if (fits(area.width) && fits(area.height)) _area->Value.Set(area);
}

void RectAreaGizmo::Place() {
  const Rect& area = _area->Value.Value();
  const Vec2 centre = ObjectPosition().Value().XY() + area.Centre();
  _whole->Position.Set(centre);
  // The outline is sized in screen units, which is why Place also runs when the zoom changes.
  _whole->Get<RectTransform>().SetSize(area.Size() * Cameras().Scale().Value());
  for (const Handle& handle : _handles) handle.knob->Position.Set(centre + Vec2(handle.side) * area.Size() / 2);
}

void RectAreaGizmo::Refresh() {
  _whole->SetColor(GetColor());
  _name->GetObject().SetActive(_hasName && IsShown());
  for (const Handle& handle : _handles) {
    handle.knob->SetInteractable(CanEdit());
    // The whole stays visible in its idle color, while the other knobs disappear.
    if (handle.side != Vec2Int()) handle.knob->GetObject().SetActive(CanEdit());
  }
}

}  // namespace ui
