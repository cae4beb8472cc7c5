/*
 * Builds trees of objects from JSON in two passes. The first creates the objects and components,
 * applies plain settings such as position and layer, and gathers names and ids. Component fields
 * are queued meanwhile and read in the second pass, when each name they may refer to is known.
 * Waking is held until both are done. A child whose prefab cannot be loaded is reported and left
 * out; other errors destroy what was built and go on to the caller.
 */
#include "engine/assets/object_file.h"

#include <fmt/format.h>

#include <map>
#include <nlohmann/json.hpp>

#include "engine/assets/assets.h"
#include "engine/assets/component_type.h"
#include "engine/assets/instantiate.h"
#include "engine/base/log.h"
#include "engine/base/type_name.h"
#include "engine/objects/layers.h"

namespace engine {

namespace {

// The keys of an object begin with a lower-case letter; those with a capital name its components.
bool IsComponentKey(std::string_view key) { return !key.empty() && key[0] >= 'A' && key[0] <= 'Z'; }

template <class T>
T Read(const Json& json, const JsonPlace& place) {
  T value{};
  ReadValue(json, Description<T>::type, &value, place);
  return value;
}

// Follows a path of child names: "panel/lock".
GameObject* FindBelow(GameObject& object, std::string_view path) {
  // "panel/lock" finds the child "panel" and then, with "lock" left, goes on inside it; the empty
  // rest ends the search.
  if (path.empty()) return &object;
  const auto end = std::min(path.find('/'), path.size());
  // The first child with the name decides: if the rest of the path is not below it, a later child
  // of the same name is not tried.
  for (int i = 0; i < object.ChildCount(); ++i) {
    if (object.Child(i).Name() != path.substr(0, end)) continue;
    return FindBelow(object.Child(i), path.substr(std::min(end + 1, path.size())));
  }
  return nullptr;
}

// References in a file: "#panel" is an object or component of this file, "#room/door" a child of one, and anything else
// the address of an asset.
class FileReferences final : public References {
 public:
  // An object can be referred to by its name, if that is unique, or by its id, which takes precedence.
  void AddName(GameObject& object) {
    const auto [place, isNew] = _names.emplace(object.Name(), &object);
    // Null marks the name as ambiguous. The entry stays, so that a third object of this name
    // cannot pass for the one meant. An error follows just when a reference uses the name.
    if (!isNew) place->second = nullptr;
  }
  void AddId(const std::string& id, Object& object, const JsonPlace& place) {
    if (!_ids.emplace(id, &object).second) throw JsonError(place, fmt::format("the id \"{}\" is already taken", id));
  }

  // A missing or broken prefab was left out: unknown names may belong to it.
  void SetIncomplete() { _isIncomplete = true; }

  // A missing asset is reported and passed over, while an unknown name in this file stays an error
  // as long as no prefab was left out.
  bool CanMiss(const std::string& name, const JsonError& error) const override {
    if (name.starts_with('#')) return _isIncomplete;
    Assets::ReportMissing(name, error);
    return true;
  }
  void Point(const ReferenceType& type, void* reference, const std::string& name) const override {
    if (!name.starts_with('#')) return Assets::Point(type, reference, name);
    // "#room/door" has its slash at 5, so FindOne gets the four characters "room" and FindBelow
    // gets "door".
    const auto slash = std::min(name.find('/'), name.size());
    Object* target = &FindOne(name.substr(1, slash - 1));
    if (slash < name.size()) {
      auto* const object = dynamic_cast<GameObject*>(target);
      target = object ? FindBelow(*object, std::string_view(name).substr(slash + 1)) : nullptr;
      if (!target) throw KeyMissingError(fmt::format("there is no \"{}\"", name));
    }
    // A file can name just the object where the field wants one of its components; FindFitting
    // picks it.
    Object* const fitting = FindFitting(type, *target);
    if (!fitting) throw CastError(fmt::format("\"{}\" has no {}", name, TypeName(*type.target)));
    type.point(reference, fitting);
  }

 private:
  Object& FindOne(const std::string& name) const {
    if (const auto found = _ids.find(name); found != _ids.end()) return *found->second;
    const auto found = _names.find(name);
    if (found == _names.end()) throw KeyMissingError(fmt::format("there is no object \"{}\"", name));
    if (!found->second)
      throw KeyMissingError(
          fmt::format("several objects are called \"{0}\": add \"#\": \"...\" to the one meant", name));
    return *found->second;
  }

  std::map<std::string, Object*> _ids;
  std::map<std::string, GameObject*> _names;  // null if not unique
  bool _isIncomplete = false;
};

class ObjectReader {
 public:
  explicit ObjectReader(const std::string& file) : _file(file + ":") {}

  GameObject& ReadPrefab(const Json& json, Transform* parent) {
    return WithFields([&]() -> GameObject& { return ReadObject(json, parent); });
  }

  GameObject& ReadScene(const Json& json, Transform* parent) {
    return WithFields([&]() -> GameObject& {
      if (!json.is_object() || !json.contains("objects")) ThrowUnexpected(_place, "a scene with its \"objects\"", json);
      // Set before the children are read, so that an error among them destroys the whole scene,
      // and so that ReadObject does not take the first child for the root.
      _root = GameObject::Create("scene", parent);
      ReadChildren(json["objects"], *_root, {&_place, "objects"});
      return *_root;
    });
  }

 private:
  // A type of its own lets ReadChildren leave out a child without its prefab while other errors go
  // on to the caller.
  struct MissingPrefab : JsonError {
    MissingPrefab(std::string a, const JsonError& error) : JsonError(error), address(std::move(a)) {}
    std::string address;
  };
  // Fields wait in this form for the second pass. The JSON is referred to, not copied, so the
  // document must outlive the reading.
  struct Fields {
    const Json& json;
    const ComponentType& type;
    Component& component;
  };

  template <class F>
  GameObject& WithFields(F makeObjects) {
    const HoldWaking hold;
    try {
      GameObject& root = makeObjects();
      // Read fields last: they may refer to any object of the file.
      for (const Fields& fields : _fields) ReadFields(fields);
      return root;
    } catch (...) {
      if (_root) {
        _root->SetActive(false);  // so that it never wakes
        _root->Destroy();
      }
      throw;
    }
  }

  GameObject& ReadObject(const Json& json, Transform* parent) {
    if (!json.is_object()) ThrowUnexpected(_place, "an object", json);
    const std::string name = json.contains("name") ? Read<std::string>(json["name"], {&_place, "name"}) : "";
    const JsonPlace place{&_place, name};
    GameObject& object = json.contains("prefab") ? CopyPrefab(json["prefab"], parent, {&place, "prefab"})
                                                 : GameObject::Create(name, parent);
    // The first object read is the root. It is noted before its contents are read, so that an
    // error in them can clean up.
    if (!_root) _root = object;
    // A copied prefab keeps its own name unless the file gives one. AddName must come afterwards,
    // to enter the final name.
    if (!name.empty()) object.SetName(name);
    _references.AddName(object);
    Change(object, json, {&_place, object.Name()});
    return object;
  }

  // Throws a MissingPrefab if there is none.
  static GameObject& CopyPrefab(const Json& json, Transform* parent, const JsonPlace& place) {
    // Outside the try block: an address that is not a string is a mistake in this file, not a
    // missing prefab.
    const auto address = Read<std::string>(json, place);
    Ref<GameObject> prefab;
    try {
      Assets::Point(Description<Ref<GameObject>>::type, &prefab, address);
    } catch (const Error& error) {
      throw MissingPrefab(address, JsonError(place, error.what(), error.Inner()));
    }
    return Instantiate(*prefab, parent);
  }

  // Applies what a file says to an existing object.
  void Change(GameObject& object, const Json& json, const JsonPlace& objectPlace) {
    if (!json.is_object()) ThrowUnexpected(objectPlace, "an object", json);
    Transform& transform = object.GetTransform();
    for (const auto& [key, value] : json.get_ref<const Json::object_t&>()) {
      const JsonPlace place{&objectPlace, key};
      if (IsComponentKey(key)) {
        ReadComponents(object, key, value, objectPlace);
      } else if (key == "#") {
        _references.AddId(Read<std::string>(value, place), object, place);
      } else if (key == "layer") {
        object.SetLayer(FindLayer(value, place));
      } else if (key == "active") {
        object.SetActive(Read<bool>(value, place));
      } else if (key == "position") {
        // Two numbers are a flat position: [3, 0] is read as a Vec2 and turned into a Vec3;
        // anything else must be a Vec3 itself.
        const bool isFlat = value.is_array() && value.size() == 2;
        transform.SetLocalPosition(isFlat ? Vec3(Read<Vec2>(value, place)) : Read<Vec3>(value, place));
      } else if (key == "rotation") {
        transform.SetLocalRotation(Read<float>(value, place));
      } else if (key == "scale") {
        // A single number scales both axes: 2 becomes {2, 2}.
        transform.SetLocalScale(value.is_number() ? Vec2{1, 1} * Read<float>(value, place) : Read<Vec2>(value, place));
      } else if (key == "children") {
        ReadChildren(value, object, place);
      } else if (key == "changes") {
        ChangeBelow(object, value, place);
      } else if (key != "name" && key != "prefab") {
        throw JsonError(objectPlace, fmt::format("objects have no \"{}\"", key));
      }
    }
  }

  static int FindLayer(const Json& json, const JsonPlace& place) {
    try {
      return Layers::Find(Read<std::string>(json, place));
    } catch (const KeyMissingError& error) {
      throw JsonError(place, error.what());
    }
  }

  void ReadChildren(const Json& json, GameObject& object, const JsonPlace& place) {
    if (!json.is_array()) ThrowUnexpected(place, "a list of objects", json);
    for (const Json& child : json) {
      try {
        ReadObject(child, &object.GetTransform());
      } catch (const MissingPrefab& missing) {  // the other children can do without it
        Assets::ReportMissing(missing.address, missing);
        // Takes effect for the whole file, also for references in objects read earlier, because
        // fields are read last.
        _references.SetIncomplete();
      }
    }
  }

  // {"panel/lock": {"active": false}} changes a part of a prefab.
  void ChangeBelow(GameObject& object, const Json& json, const JsonPlace& place) {
    if (!json.is_object()) ThrowUnexpected(place, "changes by the names of children", json);
    for (const auto& [path, change] : json.get_ref<const Json::object_t&>()) {
      const JsonPlace childPlace{&place, path};
      GameObject* const child = FindBelow(object, path);
      if (child) {
        Change(*child, change, childPlace);
      } else {
        Log::Error("{}", childPlace.Message("there is no such child"));  // its own prefab may be missing
      }
    }
  }

  // A component is an object with its fields; several of one type are a list. Those of a prefab are changed.
  void ReadComponents(GameObject& object, const std::string& name, const Json& json, const JsonPlace& objectPlace) {
    const ComponentType* const type = ComponentTypes::Find(name);
    if (!type) throw JsonError(objectPlace, fmt::format("no component \"{}\"", name));
    // Gathered before the loop attaches more. List entries match these by position: with one
    // present and two in the file, the first entry changes it and the second adds another.
    std::vector<Component*> present;
    for (const auto& component : object.Components()) {
      if (ComponentTypes::Of(*component) == type) present.push_back(component.get());
    }
    const JsonPlace place{&objectPlace, name};
    const std::size_t count = json.is_array() ? json.size() : 1;
    for (std::size_t i = 0; i < count; ++i) {
      const Json& fields = json.is_array() ? json[i] : json;
      if (!fields.is_object()) ThrowUnexpected(place, "an object with the component's fields", fields);
      Component& component = i < present.size() ? *present[i] : object.Attach(std::unique_ptr<Component>(type->make()));
      // Handled now and not with the fields: all ids must be known when the first reference is
      // resolved.
      if (fields.contains("#")) _references.AddId(Read<std::string>(fields["#"], place), component, place);
      if (fields.contains("enabled")) component.SetEnabled(Read<bool>(fields["enabled"], {&place, "enabled"}));
      _fields.push_back({fields, *type, component});
    }
  }

  void ReadFields(const Fields& fields) {
    // The places of the first pass lived on its stack and are gone, so the path for messages is
    // built anew.
    const JsonPlace objectPlace{&_place, fields.component.Name()};
    const JsonPlace place{&objectPlace, fields.type.name};
    ReadHandwritten(fields.json, *fields.type.record, dynamic_cast<void*>(&fields.component), place, {"#", "enabled"},
                    &_references);
  }

  const std::string _file;
  // Uses _file and so must be declared after it: members are initialised in the order of their
  // declaration.
  const JsonPlace _place{nullptr, _file};
  Ref<GameObject> _root;
  std::vector<Fields> _fields;
  FileReferences _references;
};

}  // namespace

GameObject& ReadObject(const Json& json, const std::string& file, Transform* parent) {
  return ObjectReader(file).ReadPrefab(json, parent);
}

GameObject& ReadScene(const Json& json, const std::string& file, Transform* parent) {
  return ObjectReader(file).ReadScene(json, parent);
}

}  // namespace engine
