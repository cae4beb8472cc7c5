// One list of fields serves files, prefabs and copies. A record or component names its fields once; JSON, scene files
// and cloning all follow that list, in its order. This header is light: it only notes the fields. Whoever reads or
// writes includes json.h, in a .cpp file.
//
//   struct Timer {
//     std::string id;
//     int seconds = 60;
//     bool isNew = false;
//     static auto Fields() {
//       return FieldList(Field("i", &Timer::id), Field("mt", &Timer::seconds), Field("new", &Timer::isNew, NotSaved));
//     }
//   };
//
// A type that derives from one with fields begins with that one's list: FieldList(Base::Fields(), Field(...)).
// Without a list of its own it has its base's.
#pragma once

#include "engine/base/field_list.h"

namespace engine {

// As an option of a field: copied, but left out of files.
struct NotSavedOption {};
inline constexpr NotSavedOption NotSaved;

// As an option of a field: files hold another form of the value, which `Form` makes and takes.
//
//   struct ItemByKey {
//     static std::string Write(const Ref<Item>& item) { return item->Key(); }
//     static void Read(const std::string& key, Ref<Item>& item) { item = Item::Find(key); }
//   };
//   Field("item", &Offer::item, SavedAs<ItemByKey>)
//
// A type that always has another form names it itself: `using SavedForm = ItemByKey;`.
template <class Form>
struct SavedAsOption {};
template <class Form>
inline constexpr SavedAsOption<Form> SavedAs;

template <class T, class M, class Option>
constexpr FieldOf<T, M, Option> Field(const char* key, M T::* member, Option) {
  return {key, member};
}

}  // namespace engine
