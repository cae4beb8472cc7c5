// Lists a record's fields. Everything that reads, writes and copies records builds on this list; options for saved
// fields are in engine/data/fields.h.
//
//   struct Person {
//     std::string name;
//     int age = 0;
//     static auto Fields() { return FieldList(Field("name", &Person::name), Field("age", &Person::age)); }
//   };
#pragma once

namespace engine {

// An entry of a list. T is the class that declares the member, M the member's type, Option void or one of those in
// engine/data/fields.h.
template <class T, class M, class Option = void>
struct FieldOf {
  const char* key;
  M T::* member;

  template <class Visit>
  constexpr void operator()(Visit& visit) const {
    visit(*this);
  }
};

template <class T, class M>
constexpr FieldOf<T, M> Field(const char* key, M T::* member) {
  return {key, member};
}

// A list is a function that passes each field to a visitor:
//
//   auto print = [](const auto& field) { Log::Message("{}", field.key); };
//   Person::Fields()(print);
template <class... F>
constexpr auto FieldList(F... fields) {
  return [=](auto& visit) { (fields(visit), ...); };
}

template <class T>
concept HasFields = requires { T::Fields(); };

}  // namespace engine
