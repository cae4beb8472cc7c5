// The way to a level in the editor: the menu, the list of levels, and the size of a new one. Each window is open in its
// own EditorMode of the AreaSelection.
#pragma once

#include "engine/container/container.h"
#include "flow/screen_signals.h"
#include "screens/editors/area_exporter.h"
#include "screens/editors/area_list_entry.h"
#include "screens/editors/entry_list.h"
#include "ui/framework/view.h"

namespace flow {
// A declaration is enough, since this header uses the class only through a pointer and references.
class AreaListCommands;
}

namespace ui {

// Keeps neither the menu nor the exporter as a member, but its click handlers refer to both, so
// they must live as long as these subscriptions.
class AreaMenuWindow final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using A = AreaMenuWindow;
    return engine::FieldList(UiViewBase::Fields(), Field("new", &A::_newButton), Field("own", &A::_ownButton),
                             Field("tutorial", &A::_tutorialButton), Field("production", &A::_productionButton),
                             Field("leave", &A::_leaveButton), Field("share", &A::_shareButton));
  }

  // Call it once per window: a second call would subscribe again, and each click would then act
  // twice.
  void Construct(flow::AreaSelection& menu, AreaExporter& exporter);

 private:
  engine::Ref<engine::Button> _shareButton, _newButton, _ownButton, _tutorialButton, _productionButton, _leaveButton;
};

// Shows one row per level of the command object's list. The rows are a copy made by Rebuild, and
// later removals are applied to them one by one.
class AreaListWindow final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using A = AreaListWindow;
    return engine::FieldList(UiViewBase::Fields(), Field("entry", &A::_entryTemplate), Field("back", &A::_backButton),
                             Field("scroll", &A::_scroll), Field("empty", &A::_empty));
  }

  void Construct(engine::Container& container, flow::AreaSelection& menu, flow::AreaListCommands& list);

 private:
  // Needs the list and the bound row template, both of which Construct sets up first.
  void Rebuild();
  void RemoveEntry(const std::string& id);

  // The pattern from which _entries makes its rows.
  engine::Ref<AreaListEntry> _entryTemplate;
  engine::Ref<engine::Button> _backButton;
  engine::Ref<engine::ScrollArea> _scroll;
  engine::Ref<engine::GameObject> _empty;  // shown while there is no level

  // Null until Construct; Rebuild and the handlers of the rows use it without a check.
  flow::AreaListCommands* _list = nullptr;
  EntryList<AreaListEntry> _entries;
};

// Lets the player choose the sides of a new level, cell by cell or in square steps. The size
// itself is kept in the AreaSelection, so it outlasts the closing of this window.
class NewAreaWindow final : public UiViewBase {
 public:
  // The range, 40 - 5 = 35, is a multiple of the step, so the largest side is itself one of the
  // quick sizes. Keep it so when changing any of the three.
  static constexpr int MinSide = 5, MaxSide = 40, CellsPerStep = 5;  // sides of a level, in cells

  static auto Fields() {
    using engine::Field;
    using N = NewAreaWindow;
    return engine::FieldList(UiViewBase::Fields(), Field("create", &N::_createButton), Field("taller", &N::_taller),
                             Field("shorter", &N::_shorter), Field("wider", &N::_wider),
                             Field("narrower", &N::_narrower), Field("preview", &N::_preview),
                             Field("size", &N::_sizeText), Field("back", &N::_backButton),
                             Field("next", &N::_nextButton));
  }

  // Sizes offered for a quick choice: every five cells.
  static int SizeToStep(int size);
  // Step 0 gives 5, step 3 gives 20 and step 7 gives 40. The result is not limited, so the caller
  // has to keep the step between 0 and 7.
  static int StepToSize(int step) { return MinSide + step * CellsPerStep; }

  void Construct(flow::AreaSelection& menu);

 private:
  // The change is added to the current size, and the sum is then limited to the allowed sides.
  void ChangeSize(engine::Vec2Int change);
  void TakeNextSize();
  void CreateArea();

  engine::Ref<engine::Button> _createButton, _taller, _shorter, _wider, _narrower, _backButton, _nextButton;
  engine::Ref<engine::RectTransform> _preview;
  engine::Ref<engine::Label> _sizeText;
  // Null until Construct; the size and create handlers read the current size through it.
  flow::AreaSelection* _menu = nullptr;
};

}  // namespace ui
