// Marks all cells that the thing in hand occupies, colored by what it does there. Dragging a mark moves the thing.
#pragma once

#include "engine/ui/event_system.h"
#include "engine/ui/graphic.h"
#include "screens/editors/entry_list.h"
#include "screens/editors/level_editor_model.h"
#include "ui/gestures/world_anchored_element.h"

namespace ui {

class SelectionMoverView final : public WorldAnchoredElement, public engine::TakesDrag {
 public:
  static auto Fields() {
    using engine::Field;
    using S = SelectionMoverView;
    return engine::FieldList(Field("cell", &S::_flatTemplate), Field("mapCell", &S::_isometricTemplate),
                             Field("stands", &S::_standsColor), Field("reaches", &S::_reachesColor),
                             Field("closes", &S::_closesColor), Field("legend", &S::_legend));
  }

  void Construct(engine::Container& container, LevelEditorModel& editor, CameraRig& cameras);

  void OnBeginDrag(const engine::PointerEvent& event) override;
  void OnDrag(const engine::PointerEvent& event) override;

 private:
  void ShowCells(const world::WorldEntity::Cells& cells, engine::Vec2 place, float scale);
  const engine::Color& ColorOf(foundation::CellKind kind) const;

  engine::Ref<engine::Image> _flatTemplate, _isometricTemplate;  // a cell of a level; one of a map
  engine::Color _standsColor, _reachesColor, _closesColor;
  engine::Ref<engine::GameObject> _legend;  // says what the colors mean

  LevelEditorModel* _editor = nullptr;
  CameraRig* _cameras = nullptr;
  EntryList<engine::Image> _marks;
  engine::Vec2 _grip;  // from the finger to the thing
};

}  // namespace ui
