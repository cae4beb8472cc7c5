/*
 * Keeps a component's own flags and tells the ObjectWorld when they change. The flags are set
 * first, so that repeated calls return early.
 */
#include "engine/objects/component.h"

#include <fmt/format.h>

#include "engine/base/log.h"
#include "engine/base/type_name.h"
#include "engine/objects/object_world.h"

namespace engine {

Transform& Component::GetTransform() const { return _object->GetTransform(); }

const std::string& Component::Name() const { return _object->Name(); }

void Component::SetEnabled(bool isEnabled) {
  if (_isEnabled == isEnabled) return;
  _isEnabled = isEnabled;
  // Before Attach there is no object, so a constructor's choice is only stored.
  if (_object) ObjectWorld::Get().EnabledChanged(*this);
}

bool Component::IsRunning() const { return _isOn; }

void Component::Destroy() {
  if (std::exchange(_isDoomed, true)) return;
  ObjectWorld::Get().Doom(*this);
}

void Component::ReportOnce(std::string_view what) {
  if (std::exchange(_isReported, true)) return;
  Log::Exception(std::current_exception(), fmt::format("{} of {} on \"{}\"", what, TypeName(typeid(*this)), Name()));
}

std::unique_ptr<Component> Component::MakeAnother() const {
  std::unique_ptr<Component> another(_makeAnother ? _makeAnother() : nullptr);
  // Lets the copy be copied in turn.
  if (another) another->_makeAnother = _makeAnother;
  return another;
}

// An override must not call its base version, which would mark the component as having no such
// update.
void Component::FixedUpdate() { _fixedUpdate = Updates::None; }
void Component::Update() { _update = Updates::None; }
void Component::LateUpdate() { _lateUpdate = Updates::None; }

}  // namespace engine
