// A number that can be read and set as text, integer or float, such as the content of an input field.
//
//   NumberField width("3");
//   const auto value = BindNumber<float>(*this, width);   // follows the field, and the field follows it
//   width.SetText("4.5");
#pragma once

#include <memory>
#include <string>

#include "engine/streams/property.h"
#include "engine/streams/subject.h"

namespace foundation {

class NumberField {
 public:
  explicit NumberField(const std::string& text = "0") { SetText(text); }

  const std::string& Text() const { return _text; }
  bool HasValue() const { return _int != 0; }
  int IntValue() const { return _int; }
  float FloatValue() const { return _float; }

  void SetText(const std::string& text);  // text that is not a number counts as 0
  void SetInt(int value);
  void SetFloat(float value);

  engine::Subject<engine::Unit> Changed;

 private:
  void Set(std::string text, int whole, float exact);

  std::string _text;
  int _int = 0;
  float _float = 0;
};

template <class T>
struct NumberAccess;  // for bool, int and float
template <>
struct NumberAccess<bool> {
  static bool Get(const NumberField& field) { return field.HasValue(); }
  static void Set(NumberField& field, bool value) { field.SetInt(value ? 1 : 0); }
};
template <>
struct NumberAccess<int> {
  static int Get(const NumberField& field) { return field.IntValue(); }
  static void Set(NumberField& field, int value) { field.SetInt(value); }
};
template <>
struct NumberAccess<float> {
  static float Get(const NumberField& field) { return field.FloatValue(); }
  static void Set(NumberField& field, float value) { field.SetFloat(value); }
};

// Keeps a value and a field equal until the owner ends.
template <class T>
std::shared_ptr<engine::Property<T>> BindNumber(engine::Owner& owner, NumberField& field) {
  auto value = std::make_shared<engine::Property<T>>(NumberAccess<T>::Get(field));
  field.Changed.Subscribe(owner, [value, &field] { value->Set(NumberAccess<T>::Get(field)); });
  value->Changes().Subscribe(owner, [&field](T now) {
    // Do not write back what the field itself has truncated, such as 4 for 4.5.
    if (NumberAccess<T>::Get(field) != now) NumberAccess<T>::Set(field, now);
  });
  return value;
}

}  // namespace foundation
