// The path of a thing, such as the track of a lift: each point can be dragged, and both ends can grow and shrink.
#pragma once

#include "engine/ui/controls.h"
#include "screens/editors/entry_list.h"
#include "screens/param_editors/gizmo_handle.h"
#include "screens/param_editors/param_gizmo.h"
#include "ui/lines/line_renderer.h"

namespace ui {

// A handle with two more buttons, which matter at the ends of a path. It only reports the clicks
// and does not know its index; the editor adds that when it subscribes.
class PathPointHandle final : public GizmoHandle {
 public:
  static auto Fields() {
    using engine::Field;
    // The fields of the base class have to be listed along with its own.
    return engine::FieldList(GizmoHandle::Fields(), Field("add", &PathPointHandle::_addButton),
                             Field("remove", &PathPointHandle::_removeButton));
  }

  const engine::Stream<engine::Unit>& Added() const { return _addButton->Clicked(); }
  const engine::Stream<engine::Unit>& Removed() const { return _removeButton->Clicked(); }
  // `ahead` is where the path would continue.
  void Offer(bool canAdd, bool canRemove, engine::Vec2 ahead);

 private:
  engine::Ref<engine::Button> _addButton, _removeButton;
};

// Keeps no points of its own: it reads and writes the list of the parameter, so a change made
// elsewhere shows up as well.
class PathPointEditor final : public ParamGizmo {
 public:
  // Caps the maximum from the options; Setup also refuses a path that already has more points.
  static constexpr int MaxPoints = 20;

  static auto Fields() {
    using engine::Field;
    using P = PathPointEditor;
    return engine::FieldList(Field("handle", &P::_handleTemplate), Field("line", &P::_line),
                             Field("lineAnchor", &P::_lineAnchor));
  }

  // Has to come before Setup, whose first Refresh may already add handles.
  void Construct(engine::Container& container) { _handles.Bind(container, _handleTemplate); }

 private:
  // Bits that can be combined: 5 allows moving and removing, but not adding.
  enum Action { Move = 1, Add = 2, Remove = 4 };

  bool Setup(foundation::ParamDefinition& param) override;
  void Refresh() override;
  bool Allows(Action action) const { return (_actions & action) != 0; }
  engine::Vec2 DirectionAt(int end) const;
  void AddHandle();
  void DrawLine();

  void AddPoint(int index);
  void RemovePoint(int index);
  void MovePoint(int index, engine::Vec2 place);
  void SetPoints(foundation::PointList::Points points);

  engine::Ref<PathPointHandle> _handleTemplate;
  engine::Ref<UiLineRenderer> _line;
  engine::Ref<WorldAnchoredElement> _lineAnchor;

  // Belongs to the parameter; null until Setup has found the right type.
  foundation::PointList* _path = nullptr;
  int _minCount = 1, _maxCount = MaxPoints;
  float _step = 1;
  bool _isFirstFixed = false, _isLastFixed = false;
  // Has all three action bits set, so everything is allowed unless the options say otherwise.
  int _actions = 255;
  EntryList<PathPointHandle> _handles;
};

}  // namespace ui
