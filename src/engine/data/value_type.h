// Describes types for reading, writing and copying: one constant for each, Description<T>::type. The work itself is
// compiled once, in json.cpp and copy.cpp, so that using a type costs little.
//
// There are descriptions for numbers, texts, enumerations (as numbers), dates, vectors, colors, types with Fields or a
// SavedForm; and for lists, sets, maps, pairs, optionals and owning pointers of these. Properties are described in
// property_type.h, observable lists and maps in observable_type.h, references to objects in engine/assets/ref_type.h.
#pragma once

#include <array>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

#include "engine/base/date_time.h"
#include "engine/base/vec.h"
#include "engine/data/fields.h"

namespace engine {

enum class ValueShape : std::uint8_t {
  Bool,
  Integer,
  Unsigned,
  Float,
  Text,
  Date,
  Numbers,    // a NumbersType
  Record,     // a RecordType
  List,       // a HolderType, as are the next three
  Map,        //
  Optional,   // one element or none
  Holder,     // always one element, which files hold directly
  Reference,  // a ReferenceType
  Opaque,     // can only be copied
};

struct ValueType {
  ValueShape shape;
  const std::type_info* type;
  std::size_t size = 0;                                  // unless 0, copied as this many bytes
  void (*assign)(void* to, const void* from) = nullptr;  // unless null, copied by this
};

// A type that is just a few numbers, such as a vector.
struct NumbersType : ValueType {
  const ValueType* number;
  std::array<const char*, 4> names;

  std::size_t Count() const { return size / number->size; }
};

// Calls back with an element and, where there are keys, its key.
template <class Pointer>
struct EachElement {
  void* context;
  void (*call)(void* context, Pointer element, Pointer key);

  void operator()(Pointer element, Pointer key = nullptr) const { call(context, element, key); }
};
using ShowElement = EachElement<const void*>;
using FillElement = EachElement<void*>;

struct HolderType : ValueType {
  const ValueType* element;
  const ValueType* key;  // for maps
  void (*show)(const void* holder, const ShowElement& show);
  // Replaces the content by `count` elements, each filled by the callback. If that throws, nothing changes.
  void (*fill)(void* holder, std::size_t count, const FillElement& fill);

  // The same with lambdas that take (element, key).
  template <class F>
  void Show(const void* holder, F f) const {
    show(holder, {&f, [](void* g, const void* element, const void* key) { (*static_cast<F*>(g))(element, key); }});
  }
  template <class F>
  void Fill(void* holder, std::size_t count, F f) const {
    fill(holder, count, {&f, [](void* g, void* element, void* key) { (*static_cast<F*>(g))(element, key); }});
  }
};

struct FieldInfo {
  const char* key;
  const ValueType* type;
  std::ptrdiff_t offset;
  bool isSaved;
};
struct RecordType : ValueType {
  const std::vector<FieldInfo>& (*fields)();
};

class Object;
struct ReferenceType : ValueType {
  const std::type_info* target;
  std::uint64_t (*id)(const void* reference);
  bool (*point)(void* reference,
                Object* object);  // false for an object of another type; null for `reference` only asks
};

// A compiler error about an undefined Description means that files cannot hold a field of this type. Give the type
// Fields or a SavedForm, or mark the field NotSaved.
template <class T>
struct Description;

namespace detail {

template <class T>
void Assign(void* to, const void* from) {
  *static_cast<T*>(to) = *static_cast<const T*>(from);
}

// A type that is copied as a whole, if it can be.
template <class T>
constexpr ValueType WholeType(ValueShape shape) {
  if constexpr (std::is_trivially_copyable_v<T>) {
    return {shape, &typeid(T), sizeof(T)};
  } else if constexpr (std::is_copy_assignable_v<T>) {
    return {shape, &typeid(T), 0, &Assign<T>};
  } else {
    return {shape, &typeid(T)};
  }
}

template <class T>
concept MapLike = requires { typename T::mapped_type; };
template <class T>
concept SetLike = !MapLike<T> && requires { typename T::key_type; };
template <class T>
concept ListLike = requires(T list, typename T::value_type element) { list.push_back(std::move(element)); };
template <class T>
concept OptionalLike = requires(T optional) { optional.has_value(); };
template <class T>
concept OwningPointer = requires(T pointer) { pointer.reset(pointer.get()); };

}  // namespace detail

// --- Simple types

template <class T>
  requires std::is_arithmetic_v<T>
struct Description<T> {
  static constexpr ValueType type = detail::WholeType<T>(std::same_as<T, bool>    ? ValueShape::Bool
                                                         : std::floating_point<T> ? ValueShape::Float
                                                         : std::is_signed_v<T>    ? ValueShape::Integer
                                                                                  : ValueShape::Unsigned);
};
template <class T>
  requires std::is_enum_v<T>
struct Description<T> : Description<std::underlying_type_t<T>> {};
template <>
struct Description<std::string> {
  static const ValueType type;
};
template <>
struct Description<DateTime> {
  static constexpr ValueType type = detail::WholeType<DateTime>(ValueShape::Date);
};

namespace detail {
template <class T, class Number>
constexpr NumbersType NumbersIn(std::array<const char*, 4> names) {
  return {WholeType<T>(ValueShape::Numbers), &Description<Number>::type, names};
}
}  // namespace detail

template <>
struct Description<Vec2> {
  static constexpr NumbersType type = detail::NumbersIn<Vec2, float>({"x", "y"});
};
template <>
struct Description<Vec3> {
  static constexpr NumbersType type = detail::NumbersIn<Vec3, float>({"x", "y", "z"});
};
template <>
struct Description<Vec2Int> {
  static constexpr NumbersType type = detail::NumbersIn<Vec2Int, int>({"x", "y"});
};
template <>
struct Description<Rect> {
  static constexpr NumbersType type = detail::NumbersIn<Rect, float>({"x", "y", "width", "height"});
};
template <>
struct Description<Color> {
  static constexpr NumbersType type = detail::NumbersIn<Color, float>({"r", "g", "b", "a"});
};

// --- Types that files hold in another form

namespace detail {
template <class T, class Form>
struct FormType {
  using Saved = std::remove_cvref_t<decltype(Form::Write(std::declval<const T&>()))>;

  static void Show(const void* value, const ShowElement& show) {
    const Saved saved = Form::Write(*static_cast<const T*>(value));
    show(&saved);
  }
  static void Fill(void* value, std::size_t, const FillElement& fill) {
    Saved saved{};
    fill(&saved);
    Form::Read(std::move(saved), *static_cast<T*>(value));
  }
  static constexpr HolderType type{WholeType<T>(ValueShape::Holder), &Description<Saved>::type, nullptr, &Show, &Fill};
};
}  // namespace detail

template <class T>
  requires requires { typename T::SavedForm; }
struct Description<T> : detail::FormType<T, typename T::SavedForm> {};

// --- Lists, sets, maps, optionals, pointers

template <class T>
  requires detail::ListLike<T> || detail::SetLike<T>
struct Description<T> {
  using Element = typename T::value_type;

  static void Show(const void* list, const ShowElement& show) {
    for (const Element& element : *static_cast<const T*>(list)) {
      if constexpr (std::same_as<Element, bool>) {  // packed into bits, which have no address
        static constexpr bool Values[]{false, true};
        show(&Values[element]);
      } else {
        show(&element);
      }
    }
  }
  static void Fill(void* list, std::size_t count, const FillElement& fill) {
    if constexpr (detail::SetLike<T> || std::same_as<Element, bool>) {
      T filled;
      for (; count > 0; --count) {
        Element element{};
        fill(&element);
        filled.insert(filled.end(), std::move(element));
      }
      *static_cast<T*>(list) = std::move(filled);
    } else {  // in place, also for elements that cannot be moved
      T filled(count);
      for (Element& element : filled) fill(&element);
      *static_cast<T*>(list) = std::move(filled);
    }
  }
  static constexpr HolderType type{{ValueShape::List, &typeid(T)}, &Description<Element>::type, nullptr, &Show, &Fill};
};

template <detail::MapLike T>
struct Description<T> {
  using Key = typename T::key_type;
  using Element = typename T::mapped_type;

  static void Show(const void* map, const ShowElement& show) {
    for (const auto& [key, element] : *static_cast<const T*>(map)) show(&element, &key);
  }
  static void Fill(void* map, std::size_t count, const FillElement& fill) {
    T filled;
    for (; count > 0; --count) {
      Key key{};
      Element element{};
      fill(&element, &key);
      filled.insert_or_assign(std::move(key), std::move(element));
    }
    *static_cast<T*>(map) = std::move(filled);
  }
  static constexpr HolderType type{
      {ValueShape::Map, &typeid(T)}, &Description<Element>::type, &Description<Key>::type, &Show, &Fill};
};

template <detail::OptionalLike T>
struct Description<T> {
  using Element = typename T::value_type;

  static void Show(const void* optional, const ShowElement& show) {
    if (const auto& value = *static_cast<const T*>(optional)) show(&*value);
  }
  static void Fill(void* optional, std::size_t count, const FillElement& fill) {
    T filled;
    if (count > 0) fill(&filled.emplace());
    *static_cast<T*>(optional) = std::move(filled);
  }
  static constexpr HolderType type{
      {ValueShape::Optional, &typeid(T)}, &Description<Element>::type, nullptr, &Show, &Fill};
};

// Shared objects stay shared in copies; uniquely owned ones are copied. Excludes pointers to base classes, because the
// fields of a derived object would be lost.
template <detail::OwningPointer T>
  requires(!std::is_polymorphic_v<typename T::element_type>)
struct Description<T> {
  using Element = std::remove_const_t<typename T::element_type>;

  static void Show(const void* pointer, const ShowElement& show) {
    if (const auto& value = *static_cast<const T*>(pointer)) show(value.get());
  }
  static void Fill(void* pointer, std::size_t count, const FillElement& fill) {
    std::unique_ptr<Element> filled;
    if (count > 0) fill((filled = std::make_unique<Element>()).get());
    *static_cast<T*>(pointer) = std::move(filled);
  }
  static constexpr HolderType type{detail::WholeType<T>(ValueShape::Optional), &Description<Element>::type, nullptr,
                                   &Show, &Fill};
};

// --- Records

namespace detail {

template <class T>
concept IsDescribed = requires { Description<T>::type; };

template <class M, class Option>
struct FieldType : FormType<M, Option> {};
template <class M>
struct FieldType<M, void> : Description<M> {};
template <class M, class Form>
struct FieldType<M, SavedAsOption<Form>> : FormType<M, Form> {};
template <IsDescribed M>
struct FieldType<M, NotSavedOption> : Description<M> {};
template <class M>
struct FieldType<M, NotSavedOption> {
  static constexpr ValueType type = WholeType<M>(ValueShape::Opaque);
};

void AddField(std::vector<FieldInfo>& fields, const FieldInfo& field);

template <class T>
struct FieldCollector {
  std::vector<FieldInfo>& fields;

  template <class C, class M, class Option>
  void operator()(const FieldOf<C, M, Option>& field) {
    M T::* const member = field.member;
    AddField(fields, {field.key, &FieldType<M, Option>::type, __builtin_bit_cast(std::ptrdiff_t, member),
                      !std::same_as<Option, NotSavedOption>});
  }
};

// The fields of T, as `List::Fields()` declares them.
template <class T, class List = T>
const std::vector<FieldInfo>& FieldsOf() {
  static const std::vector<FieldInfo> fields = [] {
    std::vector<FieldInfo> all;
    FieldCollector<T> collect{all};
    List::Fields()(collect);
    return all;
  }();
  return fields;
}

template <class A, class B>
struct PairFields {
  static auto Fields() {
    return FieldList(Field("Key", &std::pair<A, B>::first), Field("Value", &std::pair<A, B>::second));
  }
};

}  // namespace detail

template <HasFields T>
struct Description<T> {
  static constexpr RecordType type{{ValueShape::Record, &typeid(T)}, &detail::FieldsOf<T>};
};
template <class A, class B>
struct Description<std::pair<A, B>> {
  static constexpr RecordType type{{ValueShape::Record, &typeid(std::pair<A, B>)},
                                   &detail::FieldsOf<std::pair<A, B>, detail::PairFields<A, B>>};
};

}  // namespace engine
