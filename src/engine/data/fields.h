// A record or component lists its fields once; JSON, scene files and copying all follow that list, in its order. This
// header is light, as it only declares the fields. To read or write them, include json.h in a .cpp file.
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
// A derived type starts with the list of its base: FieldList(Base::Fields(), Field(...)). Without a list of its own it
// inherits the base's.
#pragma once

#include "engine/base/field_list.h"

namespace engine {

// Field option: copied, but not saved to files.
struct NotSavedOption {};
inline constexpr NotSavedOption NotSaved;

// Field option: files hold the value in another form, which `Form` converts.
//
//   struct ItemByKey {
//     static std::string Write(const Ref<Item>& item) { return item->Key(); }
//     static void Read(const std::string& key, Ref<Item>& item) { item = Item::Find(key); }
//   };
//   Field("item", &Offer::item, SavedAs<ItemByKey>)
//
// A type that always has another form declares it: `using SavedForm = ItemByKey;`.
template <class Form>
struct SavedAsOption {};
template <class Form>
inline constexpr SavedAsOption<Form> SavedAs;

template <class T, class M, class Option>
constexpr FieldOf<T, M, Option> Field(const char* key, M T::* member, Option) {
  return {key, member};
}

}  // namespace engine
