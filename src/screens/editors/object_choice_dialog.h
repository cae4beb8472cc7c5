// Takes up a thing on a long press. If several lie on top of each other, it asks which one.
#pragma once

#include "engine/container/container.h"
#include "engine/ui/controls.h"
#include "screens/editors/entry_list.h"
#include "screens/editors/object_choice_model.h"
#include "ui/framework/view.h"
#include "ui/gestures/hold_progress_marker.h"

namespace ui {

// One of the things to choose from, with its icon and name.
class ObjectChoiceEntry final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("button", &ObjectChoiceEntry::_button), Field("icon", &ObjectChoiceEntry::_icon),
                             Field("name", &ObjectChoiceEntry::_nameLabel));
  }

  // Called once for each fresh copy, since OnOffers discards old entries instead of reusing them.
  void Setup(const ObjectChoiceModel::Entity& object, engine::Command<ObjectChoiceModel::Entity>& choose);

 private:
  engine::Ref<engine::Button> _button;
  engine::Ref<engine::Image> _icon;
  engine::Ref<engine::Label> _nameLabel;
};

// Listens for long presses while it is closed, so it has to exist before there is anything to ask.
class ObjectChoiceDialog final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using O = ObjectChoiceDialog;
    return engine::FieldList(UiViewBase::Fields(), Field("entry", &O::_entryTemplate), Field("cancel", &O::_cancel),
                             Field("hold", &O::_holdMarker));
  }
  ObjectChoiceDialog();

  // Places the hold marker beside the dialog and connects it to the editor's queries.
  void Construct(engine::Container& container, ObjectChoiceModel& editor, CameraRig& cameras);

 private:
  // Decides by the number of things whether to ask at all.
  void OnOffers(const ObjectChoiceModel::Entities& objects);

  // Lies within the dialog and is hidden; only its copies are shown.
  engine::Ref<ObjectChoiceEntry> _entryTemplate;
  engine::Ref<engine::Button> _cancel;
  engine::Ref<engine::GameObject> _holdMarker;  // a prefab

  // Entries remain after closing, until the next question replaces them.
  EntryList<ObjectChoiceEntry> _entries;
  engine::Command<ObjectChoiceModel::Entity> _choose;  // not while the dialog is moving
};

}  // namespace ui
