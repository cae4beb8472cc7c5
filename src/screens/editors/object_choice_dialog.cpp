/*
 * Turns a long press into a thing to edit. The hold marker first asks whether anything lies under
 * the finger, and its completion asks again for the things themselves. One thing goes straight to
 * the editor, several are listed in the dialog, and both paths end in _choose.
 */
#include "screens/editors/object_choice_dialog.h"

#include "engine/assets/component_type.h"
#include "screens/editors/catalog_model.h"

namespace ui {

using namespace engine;
using Entity = ObjectChoiceModel::Entity;

REGISTER_COMPONENT(ObjectChoiceEntry);
REGISTER_COMPONENT(ObjectChoiceDialog);

void ObjectChoiceEntry::Setup(const Entity& object, Command<Entity>& choose) {
  const auto& look = *object->GetLook();
  _icon->SetSprite(look.Icon);
  _nameLabel->SetText(NameOf(look));
  _button->Bind(*this, choose, object);
}

// A closed dialog may choose too, as a single thing is taken without opening it.
ObjectChoiceDialog::ObjectChoiceDialog()
    : _choose(State().State.Select(
          [](WindowState now) { return now == WindowState::Opened || now == WindowState::Closed; })) {}

void ObjectChoiceDialog::Construct(Container& container, ObjectChoiceModel& editor, CameraRig& cameras) {
  _entries.Bind(container, _entryTemplate);
  // The ring is visible while the dialog is closed, so it is a sibling of the dialog.
  auto& marker = MakeFromPrefab<HoldProgressMarker>(container, *_holdMarker, GetTransform().Parent());
  const auto hold = foundation::ZerrelExtensions::FromComponent<ViewPresenter>(marker);

  const auto query = [&editor, &cameras](const PointerSample& touch) {
    return editor.ObjectQueries.Add(cameras.ScreenToWorld(touch.position));
  };
  hold->Enabled.Follow(*this, editor.CanEditObjects);
  // The gate must be answered and completed in either case; over an empty place the answer is
  // false.
  hold->Gates.Subscribe(*this, [this, query](const auto& gate) {
    query(gate.GetRequest()).Subscribe(*this, [gate](const ObjectChoiceModel::Entities& objects) {
      gate.Publish(!objects.empty());
      gate.Complete();
    });
  });
  hold->Completed.Subscribe(*this, [this, query](const PointerSample& touch) {
    query(touch).Subscribe(*this, [this](const ObjectChoiceModel::Entities& objects) { OnOffers(objects); });
  });

  _choose.Subscribe(*this, [this, &editor](const Entity& object) {
    State().CloseCommand.Execute();
    editor.EditObjectCommand.Execute(object);
  });
  // Null takes nothing up; the editor then only starts to arrange.
  _cancel->Clicked().Subscribe(*this, [this] { _choose.Execute(nullptr); });
}

void ObjectChoiceDialog::OnOffers(const ObjectChoiceModel::Entities& objects) {
  // None: nothing happens. One: no question. From two on, the entries of the last question are
  // replaced before the dialog opens.
  if (objects.size() == 1) _choose.Execute(objects.front());
  if (objects.size() < 2) return;
  _entries.Clear();
  for (const Entity& object : objects) _entries.Add().Setup(object, _choose);
  State().OpenCommand.Execute();
}

}  // namespace ui
