// References that can tell whether their object is alive. A Ref is absent if it was never set or its object was
// destroyed; using an absent one throws instead of reading freed memory.
//
//   Ref<Door> door = room.Find<Door>();
//   if (door) door->Open();
//
// Game objects, components and assets are Objects. A Ref may also refer to an interface that some of them implement.
#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <vector>

namespace engine {

using ObjectId = std::uint64_t;  // never reused for another object; 0 is none

class Object {
 public:
  Object();
  virtual ~Object();
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;

  ObjectId Id() const { return _id; }
  static bool IsAlive(ObjectId id) {
    const auto place = static_cast<std::uint32_t>(id);
    return place < _ids.size() && _ids[place] == id && id != 0;
  }

 protected:
  void Forget();  // from now on every Ref to this object is absent

 private:
  // The low half of an id is its place in this list, the high half counts how often that place was used.
  static inline std::vector<ObjectId> _ids{0};
  const ObjectId _id;
};

namespace detail {
[[noreturn]] void ThrowMissing(const std::type_info& type);
}

template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* object) : _object(object), _id(object ? IdOf(*object) : 0) {}
  Ref(T& object) : Ref(&object) {}
  template <class U>
    requires std::convertible_to<U*, T*> && (!std::same_as<U, T>)
  Ref(const Ref<U>& other) : _object(other.Get()), _id(other.Id()) {}

  T* Get() const { return Object::IsAlive(_id) ? _object : nullptr; }
  T& operator*() const {
    if (!Object::IsAlive(_id)) detail::ThrowMissing(typeid(T));
    return *_object;
  }
  T* operator->() const { return &**this; }
  explicit operator bool() const { return Object::IsAlive(_id); }

  ObjectId Id() const { return _id; }  // kept after the object is destroyed

  // Absent references are equal. To tell dead objects apart, compare ids (see SameRef).
  bool operator==(const Ref& other) const { return _id == other._id || (!*this && !other); }
  bool operator==(std::nullptr_t) const { return !*this; }

 private:
  static ObjectId IdOf(const T& object) {
    if constexpr (std::derived_from<T, Object>) {
      return object.Id();
    } else {
      return dynamic_cast<const Object&>(object).Id();
    }
  }

  T* _object = nullptr;
  ObjectId _id = 0;
};

// For streams, sets and maps, where stored references must tell dead objects apart.
template <class T>
bool Same(const Ref<T>& a, const Ref<T>& b) {
  return a.Id() == b.Id();
}
struct SameRef {
  template <class T>
  bool operator()(const Ref<T>& a, const Ref<T>& b) const {
    return a.Id() == b.Id();
  }
};

}  // namespace engine

template <class T>
struct std::hash<engine::Ref<T>> {
  std::size_t operator()(const engine::Ref<T>& ref) const { return std::hash<engine::ObjectId>()(ref.Id()); }
};
