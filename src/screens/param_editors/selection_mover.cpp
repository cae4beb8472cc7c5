/*
 * Lays marks over the cells of the selected object and turns drags into move commands. Construct
 * picks one of two templates by projection, then joins the object's cells, its position and the
 * camera scale into one subscription that runs ShowCells. Dragging changes no mark directly:
 * OnDrag executes MoveCommand, and the marks are laid out again when the object's streams report a
 * change.
 */
#include "screens/param_editors/selection_mover.h"

#include "engine/assets/component_type.h"
#include "engine/streams/combine.h"
#include "foundation/cells/grid_coords.h"

namespace ui {

using namespace engine;
using foundation::CellKind;
using foundation::GridCoords;
using world::WorldEntity;

REGISTER_COMPONENT(SelectionMoverView);

void SelectionMoverView::Construct(Container& container, LevelEditorModel& editor, CameraRig& cameras) {
  _editor = &editor;
  _cameras = &cameras;
  const bool isMap = editor.Projection == EditorProjection::Isometric;
  _marks.Bind(container, isMap ? _isometricTemplate : _flatTemplate);
  (isMap ? _flatTemplate : _isometricTemplate)->GetObject().SetActive(false);

  // Null selections are dropped here, so these streams stay on the last object; hiding the marks
  // is left to the subscription on Selection and Mode below.
  const auto objects = editor.Selection.WhereNotNull();
  // SwitchLatest lets go of the previous object's stream, so an object no longer selected cannot
  // move the marks.
  const auto places =
      objects.Select([](const auto& object) { return Stream<Vec3>(object->WorldPosition()); }).SwitchLatest();
  const auto cells =
      objects.Select([](const auto& object) { return Stream<WorldEntity::Cells>(object->OccupiedCells()); })
          .SwitchLatest();
  Bind(places, cameras);
  CombineLatest(cells, places, cameras.Scale())
      .Subscribe(*this,
                 [this](const WorldEntity::Cells& now, Vec3 place, float scale) { ShowCells(now, place.XY(), scale); });
  CombineLatest(editor.Selection, editor.Mode).Subscribe(*this, [this](const auto& object, SelectionMode mode) {
    const bool isMoving = object && mode == SelectionMode::Arrange;
    GetObject().SetActive(isMoving);
    _legend->SetActive(isMoving);
  });
}

void SelectionMoverView::ShowCells(const WorldEntity::Cells& cells, Vec2 place, float scale) {
  while (_marks.Values().size() < cells.size()) _marks.Add();
  // The pool only grows. With 5 marks and 3 cells, marks 3 and 4 are switched off and kept for a
  // larger object.
  for (std::size_t i = 0; i < _marks.Values().size(); ++i) {
    Image& mark = *_marks.Values()[i];
    mark.GetObject().SetActive(i < cells.size());
    if (i >= cells.size()) continue;
    const bool isMap = _editor->Projection == EditorProjection::Isometric;
    const Vec2Int cell = cells[i].ToVector2Int();
    const Vec2 middle = (isMap ? GridCoords::ToIsoWorld(cell) : GridCoords::ToWorld(cell)).XY();
    const Vec2 size = isMap ? Vec2(1, GridCoords::ToIsoWorld({1, 1}).y) : Vec2(1, 1);
    // Marks are placed relative to the object: a cell 2 units right of it at scale 50 lands at x =
    // 100.
    mark.GetRect().SetPosition((middle - place) * scale).SetSize(size * scale);
    mark.SetColor(ColorOf(cells[i].Kind));
  }
}

const Color& SelectionMoverView::ColorOf(CellKind kind) const {
  if (kind == CellKind::Solid) return _closesColor;
  return kind == CellKind::Covered ? _reachesColor : _standsColor;
}

void SelectionMoverView::OnBeginDrag(const PointerEvent& event) {
  if (const auto& object = _editor->Selection.Value()) {
    // Keeps the object from jumping to the finger: with the object at (5, 3) and a press at (4,
    // 3), the grip is (1, 0), and dragging to (7, 3) asks for (8, 3).
    _grip = object->WorldPosition().Value().XY() - _cameras->ScreenToWorld(event.start);
  }
}

void SelectionMoverView::OnDrag(const PointerEvent& event) {
  _editor->MoveCommand.Execute(_cameras->ScreenToWorld(event.position) + _grip);
}

}  // namespace ui
