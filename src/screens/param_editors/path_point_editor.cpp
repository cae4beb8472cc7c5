/*
 * Lets the player edit a list of points that lie relative to an object, with one handle for each
 * point and a line through them. The handlers do not move anything on screen: each changes a copy
 * of the points and hands it to SetPoints, and the changed list then leads to Refresh, which
 * places handles and line anew. Handles are added but never taken away, so handle i stands for
 * point i throughout. Refresh alone decides what a handle may do, and the handlers rely on it.
 */
#include "screens/param_editors/path_point_editor.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/streams/combine.h"
#include "foundation/views/tween_visibility.h"

namespace ui {

using namespace engine;
using foundation::ActionsKey;
using foundation::FirstFixedKey;
using foundation::LastFixedKey;
using foundation::MaxKey;
using foundation::MinKey;
using foundation::PointList;
using foundation::StepKey;
using foundation::TweenVisibility;

REGISTER_COMPONENT(PathPointHandle);
REGISTER_COMPONENT(PathPointEditor);

void PathPointHandle::Offer(bool canAdd, bool canRemove, Vec2 ahead) {
  const auto show = [](Button& button, bool isOffered, Vec2 direction) {
    constexpr float Distance = 54;
    button.GetRect().SetPosition(direction * Distance);
    // Refresh comes through here on each step of a drag, and without this check the animation
    // would start over each time.
    if (button.GetObject().IsActiveSelf() == isOffered) return;
    button.GetObject().SetActive(isOffered);
    if (isOffered) TweenVisibility::ScaleShow(button.GetObject());
  };
  show(*_addButton, canAdd, ahead);
  show(*_removeButton, canRemove, ahead.Rotated(90));
}

bool PathPointEditor::Setup(foundation::ParamDefinition& param) {
  auto* const path = ParamAs<foundation::PointListParamDefinition>(param);
  if (!path) return false;
  _path = &path->Value;
  _minCount = OptionOr(param, MinKey, _minCount);
  // The options can lower the limit but not raise it: 50 becomes 20.
  _maxCount = std::min(OptionOr(param, MaxKey, _maxCount), MaxPoints);
  _step = OptionOr(param, StepKey, _step);
  _isFirstFixed = OptionOr(param, FirstFixedKey, false);
  _isLastFixed = OptionOr(param, LastFixedKey, false);
  _actions = OptionOr(param, ActionsKey, _actions);
  // A longer path would need more handles than a player can tell apart, so it cannot be edited.
  if (_maxCount < 2 || _minCount < 1 || _maxCount < _minCount || _step < 0 || _actions == 0 ||
      _path->Count() > MaxPoints) {
    return LogInvalidParams(param), false;
  }
  _lineAnchor->Bind(ObjectPosition(), Cameras());
  CombineLatest(*_path, ObjectPosition()).Subscribe(*this, [this] { Refresh(); });
  Cameras().Scale().Subscribe(*this, [this] { DrawLine(); });
  return true;
}

void PathPointEditor::Refresh() {
  const int count = _path->Count();
  while (std::ssize(_handles.Values()) < count) AddHandle();
  // Runs over surplus handles too, so that those left from a longer path are hidden.
  for (int i = 0; i < std::ssize(_handles.Values()); ++i) {
    PathPointHandle& handle = *_handles.Values()[static_cast<std::size_t>(i)];
    const bool isThere = IsShown() && i < count;
    handle.GetObject().SetActive(isThere);
    if (!isThere) continue;
    const bool isFirst = i == 0, isLast = i == count - 1;
    const bool canMove = CanEdit() && Allows(Move) && !(isFirst && _isFirstFixed) && !(isLast && _isLastFixed);
    // A lone point is both first and last, so it counts as an end unless both are fixed.
    const bool isEnd = CanEdit() && ((isFirst && !_isFirstFixed) || (isLast && !_isLastFixed));
    handle.SetInteractable(canMove);
    handle.Offer(isEnd && Allows(Add) && count < _maxCount, isEnd && Allows(Remove) && count > _minCount,
                 DirectionAt(i));
    handle.SetColor(GetColor());
    handle.Position.Set(ObjectPosition().Value() + _path->GetPoints()[static_cast<std::size_t>(i)]);
  }
  DrawLine();
}

// Away from the next point of the path.
Vec2 PathPointEditor::DirectionAt(int end) const {
  const PointList::Points& points = _path->GetPoints();
  if (points.size() < 2) return {1, 0};
  const Vec2 way = end == 0 ? points[0] - points[1] : points.back() - points[points.size() - 2];
  // Two points in the same place give no direction to normalize. For a path from (0, 0) to (3, 0)
  // the start gives (-1, 0) and the end (1, 0).
  return way == Vec2() ? Vec2(1, 0) : way.Normalized();
}

void PathPointEditor::AddHandle() {
  const int index = static_cast<int>(_handles.Values().size());
  PathPointHandle& handle = _handles.Add();
  handle.Init(Cameras());
  handle.DragTargets.Subscribe(*this, [this, index](Vec2 place) { MovePoint(index, place); });
  handle.Added().Subscribe(*this, [this, index] { AddPoint(index); });
  handle.Removed().Subscribe(*this, [this, index] { RemovePoint(index); });
}

void PathPointEditor::DrawLine() {
  PointList::Points points = _path->GetPoints();
  // The anchor follows the object but the offsets must grow with the zoom: 3 at a scale of 50
  // becomes 150.
  for (Vec2& point : points) point = point * Cameras().Scale().Value();
  _line->SetPoints(std::move(points));
  _line->SetColor(GetColor().WithAlpha(0.5f));
}

void PathPointEditor::AddPoint(int index) {
  PointList longer(*_path);
  // With a single point, index 0 is also the end, and the path grows there.
  if (index == 0 && longer.Count() > 1) {
    longer.AddPointAtStart();
  } else {
    longer.AddPoint();
  }
  SetPoints(longer.GetPoints());
}

// Does not check the minimum itself: the button is only offered while there are more points than
// that.
void PathPointEditor::RemovePoint(int index) {
  PointList::Points points = _path->GetPoints();
  points.erase(points.begin() + index);
  SetPoints(std::move(points));
}

void PathPointEditor::MovePoint(int index, Vec2 place) {
  PointList::Points points = _path->GetPoints();
  // With the object at (10, 5), a drag to (12.4, 5) gives the offset (2.4, 0), which a step of 1
  // rounds to (2, 0).
  points.at(static_cast<std::size_t>(index)) = place - ObjectPosition().Value().XY();
  SetPoints(std::move(points));
}

void PathPointEditor::SetPoints(PointList::Points points) {
  // Rounds all points, not only the one that was changed.
  for (Vec2& point : points) point = Snap(point, _step);
  _path->SetPoints(points);
}

}  // namespace ui
