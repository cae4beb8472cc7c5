/*
 * Copies a tree in two passes. The first creates the objects and components and notes which copy
 * belongs to which original; the second copies the component fields and uses these notes to
 * redirect references. Waking is held meanwhile, so that no component wakes with unfilled fields.
 */
#include "engine/assets/instantiate.h"

#include <fmt/format.h>

#include "engine/assets/component_type.h"
#include "engine/base/errors.h"
#include "engine/base/type_name.h"
#include "engine/data/copy.h"
#include "engine/objects/scenes.h"

namespace engine {

namespace {

struct CopiedComponent {
  const Component* original;
  Component* copy;
  const RecordType* record;
};

class TreeCopier {
 public:
  GameObject& Copy(const GameObject& original, Transform* parent) {
    try {
      GameObject& copy = CopyObject(original, parent);
      // Copy fields last: they may point to any object of the tree.
      for (const auto& [from, to, record] : _components) {
        // The cast to void gives the address of the whole component, even where its Component part
        // does not come first.
        CopyValue(*record, dynamic_cast<const void*>(from), dynamic_cast<void*>(to), _copied);
      }
      return copy;
    } catch (...) {
      // The top object is noted as soon as it exists, so that a failure further down can still
      // find it.
      if (auto* const half = static_cast<GameObject*>(_copied.Find(original.Id()))) {
        half->SetActive(false);  // so that it never wakes
        half->Destroy();
      }
      throw;
    }
  }

  Object* Find(ObjectId original) const { return _copied.Find(original); }

 private:
  GameObject& CopyObject(const GameObject& original, Transform* parent) {
    GameObject& copy = GameObject::Create(original.Name(), parent);
    if (!_top) _top = &copy;
    _copied.Add(original.Id(), copy);
    copy.SetLayer(original.Layer());
    copy.SetActive(original.IsActiveSelf());

    const Transform& from = original.GetTransform();
    Transform& to = copy.GetTransform();
    to.SetLocalPosition(from.LocalPosition());
    to.SetLocalRotation(from.LocalRotation());
    to.SetLocalScale(from.LocalScale());
    _copied.Add(from.Id(), to);

    for (const auto& component : original.Components()) {
      // The transform came with the new object and was filled above, so it is not copied as a
      // component.
      if (component.get() != &from && !component->IsDoomed()) CopyComponent(*component, copy);
    }
    for (int i = 0; i < original.ChildCount(); ++i) {
      const GameObject& child = original.Child(i);
      // Without the second test, a copy placed inside the original would meet itself among the
      // children and copy itself without end.
      if (!child.IsDoomed() && &child != _top) CopyObject(child, &to);
    }
    return copy;
  }

  void CopyComponent(const Component& original, GameObject& object) {
    const ComponentType* const type = ComponentTypes::Of(original);
    // An unregistered component has no field record, so it must make its own successor; null means
    // that it cannot. It also skips the second pass.
    std::unique_ptr<Component> made(type ? type->make() : original.MakeAnother().release());
    if (!made) {
      throw NotSupportedError(
          fmt::format("\"{}\" cannot be copied: {} is not registered", original.Name(), TypeName(typeid(original))));
    }
    Component& copy = object.Attach(std::move(made));
    copy.SetEnabled(original.IsEnabled());
    _copied.Add(original.Id(), copy);
    if (type) _components.push_back({&original, &copy, type->record});
  }

  CopiedObjects _copied;
  std::vector<CopiedComponent> _components;
  const GameObject* _top = nullptr;  // of the copy, which may be placed inside the original
};

}  // namespace

GameObject& Instantiate(const GameObject& original, Transform* parent) {
  const HoldWaking hold;
  return TreeCopier().Copy(original, parent);
}

Component& detail::InstantiateObjectOf(const Component& original, Transform* parent) {
  const HoldWaking hold;
  TreeCopier copier;
  copier.Copy(original.GetObject(), parent);
  return dynamic_cast<Component&>(*copier.Find(original.Id()));
}

}  // namespace engine
