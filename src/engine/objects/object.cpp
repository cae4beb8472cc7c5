#include "engine/objects/object.h"

#include <fmt/format.h>

#include "engine/base/errors.h"
#include "engine/base/type_name.h"

namespace engine {
namespace {

constexpr ObjectId OneUse = ObjectId(1) << 32;

std::vector<std::uint32_t>& FreePlaces() {
  static auto& places = *new std::vector<std::uint32_t>;  // never destroyed: static objects may end after it
  return places;
}

ObjectId NewId(std::vector<ObjectId>& ids) {
  auto& free = FreePlaces();
  if (free.empty()) {
    ids.push_back(OneUse | ids.size());
    return ids.back();
  }
  const auto place = free.back();
  free.pop_back();
  // A free place holds its last id with the low half cleared.
  return ids[place] = (ids[place] + OneUse) | place;
}

}  // namespace

Object::Object() : _id(NewId(_ids)) {}

Object::~Object() { Forget(); }

void Object::Forget() {
  if (!IsAlive(_id)) return;
  const auto place = static_cast<std::uint32_t>(_id);
  _ids[place] = _id - place;
  FreePlaces().push_back(place);
}

void detail::ThrowMissing(const std::type_info& type) {
  throw MissingReferenceError(
      fmt::format("a reference to a {} is not set, or its object was destroyed", TypeName(type)));
}

}  // namespace engine
